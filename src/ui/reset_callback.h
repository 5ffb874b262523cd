#pragma once

#include "engine/system/settings.h"

namespace Lib::Ui {
struct UiContext;
}

namespace App {

// Deletes the player's login, the tutorial progress, all downloaded asset bundles and most of the UI state saved on
// this device. Restart the game afterwards.
struct ResetCallback {
  static void Do(const Lib::Ui::UiContext& context);
  static void DeleteSavedData(Engine::Settings& dataSaver);  // Deletes only the UI state.
};

}  // namespace App
