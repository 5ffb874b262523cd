#pragma once

#include "ui/ui_manager.h"

namespace App::Tut {

// Teaches the game. There are no lessons yet, so every player has learnt all of them.
class Tutorial final : public Lib::Ui::ITutorial {
public:
  bool IsTeaching() const override { return false; }
};

}  // namespace App::Tut
