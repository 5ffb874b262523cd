#include "events/news_button.h"

#include "events/game_events_controller.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;

static Ref<GameEventsController> News() { return Game().GameEventsController; }

void GameEventsLandingBtn::Started() {
  Bell->Clicked.Add(this,
                    [] { UiManager::Current()->WindowManager.OpenWindow(KvUiConfig::Window::EventInfoWindow, false); });
  UiManager::Current()->OnTimerTick.Add<&GameEventsLandingBtn::Refresh>(this);
  if (News() && Game().User) News()->Init();
  Refresh();
}

void GameEventsLandingBtn::Refresh() { Bell->Owner()->SetActive(News() && News()->IsEventRunning()); }

void GameEventsNotifController::Started() {
  if (News()) News()->OnUpdated.Add<&GameEventsNotifController::Refresh>(this);
  Refresh();
}

void GameEventsNotifController::Refresh() { Show(News() ? News()->NewEventsCount() : 0); }

}  // namespace App::Ui
