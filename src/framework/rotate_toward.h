#pragma once

#include "engine/core/object.h"

// Keeps its object's local x axis pointed at another object.
class RotateToward final : public Engine::Component {
public:
  Ref<Engine::Object> TowardTr;
  FIELDS(TowardTr)

  void Frame() override {
    if (TowardTr) Owner()->LookAlong((TowardTr->Position() - Owner()->Position()).xy());
  }
};
