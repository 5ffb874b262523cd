/*
 * Connects the news bell and the unread counter to the game's news controller. The bell's
 * visibility is checked on each timer tick, while the counter follows the controller's own
 * updates. Both treat a missing controller as no news.
 */
#include "events/news_button.h"

#include "events/game_events_controller.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;

static Ref<GameEventsController> GetNews() { return Game().GameEventsController; }

void GameEventsLandingBtn::Started() {
  Bell->Clicked.Add(this, [] {
    bool isAutomatic = false;  // The player tapped the bell.
    UiManager::Current()->WindowManager.OpenWindow(KvUiConfig::Window::EventInfoWindow, isAutomatic);
  });
  UiManager::Current()->OnTimerTick.Add<&GameEventsLandingBtn::Refresh>(this);
  if (GetNews() && Game().User) GetNews()->Init();
  // Sets the visibility now instead of waiting for the first tick.
  Refresh();
}

void GameEventsLandingBtn::Refresh() { Bell->Owner()->SetActive(GetNews() && GetNews()->IsEventRunning()); }

void GameEventsNotifController::Started() {
  if (GetNews()) GetNews()->OnUpdated.Add<&GameEventsNotifController::Refresh>(this);
  Refresh();
}

void GameEventsNotifController::Refresh() { Show(GetNews() ? GetNews()->NewEventsCount() : 0); }

}  // namespace App::Ui
