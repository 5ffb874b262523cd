#pragma once

#include "engine/system/settings.h"

namespace Lib::Ui {
struct UiContext;
}

namespace App {

// Deletes the player's login, the progress of the lessons and what most screens have stored on this device. Restart the
// game afterwards.
struct ResetCallback {
  static void Do(const Lib::Ui::UiContext& context);
  static void DeleteSavedData(Engine::Settings& dataSaver);  // Deletes only what most screens have stored.
};

}  // namespace App
