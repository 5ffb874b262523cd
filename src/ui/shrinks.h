#pragma once

#include "engine/core/component.h"

namespace Lib::Ui {

// Gets smaller, with all that lies on it, where there is less room around it than it was made for.
class Shrinks final : public Engine::Component {
public:
  void Late() override;
};

// A picture that gets larger until it covers all that it lies on.
class Grows final : public Engine::Component {
public:
  void Late() override;
};

}  // namespace Lib::Ui
