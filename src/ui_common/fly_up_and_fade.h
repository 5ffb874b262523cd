#pragma once

#include <string>

#include "base/vector.h"
#include "engine/canvas/label.h"

namespace App::Ui {

// A few words that rise from where something happened, and fade: "+50" coins.
class FlyUpAndFade final : public Engine::Component {
public:
  RequiredRef<Engine::Label> Txt;
  float Distance = 300;
  float Duration = 10;
  FIELDS(Txt, Distance, Duration)

  void Init(const std::string& text, Vector3 worldPosition);  // It goes by itself in the end.
};

}  // namespace App::Ui
