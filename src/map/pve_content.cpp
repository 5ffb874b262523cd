/*
 * Runs the lobby section in front of the world map: a panel of news and event buttons, the quests
 * button and the quit button. Load hands its context to the notification panel before initializing
 * it, because the panel reaches the events controller through that context. From then on, two
 * events rebuild the panel, and so does a refresh of the section, until Destroyed unsubscribes.
 */
#include "map/pve_content.h"

#include "data/data.h"
#include "data/globals.h"
#include "data/user.h"
#include "events/event_icon_factory.h"
#include "events/game_events_controller.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui {

namespace Windows = KvUiConfig::Window;

void MapNotifController::Init() {
  Player().Events.OnLiveOpsUpdated.Add<&MapNotifController::Refresh>(this);
  Context->GameEventsController->OnUpdated.Add<&MapNotifController::Refresh>(this);
  Refresh();
}

void MapNotifController::Destroyed() {
  // Init dereferences Context, so without one it can't have subscribed to anything.
  if (!Context) return;
  if (Context->User) Context->User->Events.OnLiveOpsUpdated.Remove<&MapNotifController::Refresh>(this);
  if (Context->GameEventsController)
    Context->GameEventsController->OnUpdated.Remove<&MapNotifController::Refresh>(this);
}

void MapNotifController::Refresh() {
  // Starts from an empty panel, so that repeated refreshes don't duplicate the buttons.
  for (const Ref<Engine::Object>& child : PnlNotif->Children()) child->Destroy();
  auto addButton = [&](const Ref<MapNotifItemController>& button) {
    button->Owner()->SetParent(PnlNotif, Engine::KeepTransform::Local);
    button->Owner()->SetLocalScale(1);
  };
  Context->GameEventsController->Init();  // Rereads the news from the player's inbox.
  if (Ref<MapNotifItemController> news = EventIconFactory::CreateForNews()) addButton(news);
  for (const Ref<MapNotifItemController>& event : EventIconFactory::CreateMapNotifItemsForActiveEvents())
    addButton(event);
}

void PveContentController::Created() {
  MainFrameMiddleController::Created();
  BtnNewQuests->Clicked.Add(this, [this] { Context->WindowManager->OpenWindow(Windows::QuestsLandingWindow); });
}

void PveContentController::ShowNewQuests() {
  const Usr::User& user = Player();
  // Evaluated again on each Load and Refresh, so a newly met requirement shows up at the next one.
  PnlNewQuests->SetActive(user.Data.Utils.FulFillRequirements(user.Data.Globals.QuestsLockedLevelOrMission, user));
}

void PveContentController::Load() {
  ShowNewQuests();
  if (Notifications) {
    Notifications->InjectUiContext(Context);
    Notifications->Init();
  }
  View->InitQuitButton([this] { Context->WindowManager->OpenWindow(Windows::QuitWindow); });
}

void PveContentController::Refresh() {
  ShowNewQuests();
  if (Notifications) Notifications->Refresh();
  View->ActivateQuitButton(true);
}

// The quit button is controlled through View, so it is hidden explicitly here. Refresh shows it
// again.
void PveContentController::Close() { View->ActivateQuitButton(false); }

}  // namespace App::Ui
