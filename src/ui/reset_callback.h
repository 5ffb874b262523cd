#pragma once

#include "engine/system/settings.h"

namespace Lib::Ui {
struct UiContext;
}

namespace App {

// Deletes everything that this device has stored about the player, except the options. Restart the game afterwards.
struct ResetCallback {
  static void Do(const Lib::Ui::UiContext& context);
  static void DeleteSavedData(Engine::Settings& dataSaver);  // Deletes only what screens and lessons have stored.
};

}  // namespace App
