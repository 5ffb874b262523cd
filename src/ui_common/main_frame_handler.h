#pragma once

#include <string>

#include "ui/main_frame.h"

namespace App::Ui {

// The world map. It belongs to the scene behind the lobby's canvas, and is only visible in the "Battle" section.
class IWorldMap {
public:
  virtual ~IWorldMap() = default;
  virtual void Show(bool show) = 0;
  // Prevents the map from opening a window automatically. The only valid name is "versuswindow": the window that offers
  // the next mission.
  virtual void CancelAutomaticActions([[maybe_unused]] const std::string& name) {}
};

// Defines what each button on the lobby's bar opens, and the messages for locked buttons. Used as
// UiConfig::OnMainButtonSelected.
class KvMainFrameHandler {
public:
  static void OnMainButtonSelected(Lib::Ui::MainFrameButton& button, Lib::Ui::MainFrameController& frame);
};

}  // namespace App::Ui
