#pragma once

#include "engine/core/component.h"

namespace App::Ui {

// Makes a button close the window on which it lies.
class ClosesWindow final : public Engine::Component {
public:
  void Created() override;

private:
  void Close();
};

}  // namespace App::Ui
