#pragma once

#include "engine/system/settings.h"

namespace Lib::Ui {
struct UiContext;
}

namespace App {

// Forgets the player of this device. What they chose in the options stays; the game has to be restarted afterwards.
struct ResetCallback {
  static void Do(const Lib::Ui::UiContext& context);
  static void DeleteSavedData(Engine::Settings& dataSaver);  // Only what the screens and lessons remember.
};

}  // namespace App
