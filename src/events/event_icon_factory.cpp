/*
 * Builds the map buttons for live events and for news from prefabs. Each button gets a tap action
 * that opens a window, an alert mark, and a timer that deactivates it. Live event buttons pass
 * their model to the introduction window, while the news button passes a flag.
 */
#include "events/event_icon_factory.h"

#include "data/user.h"
#include "events/game_events_controller.h"
#include "inbox/banner.h"
#include "res/resource_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;
using enum EventModel::Status;
namespace Window = KvUiConfig::Window;

// The name serves both as the file name of the prefab and as the name of the new object. The UI
// context is injected here, before callers initialize the item.
static Ref<MapNotifItemController> CreateItem(const std::string& name) {
  auto item = Lib::Res::ResourceManager::Current()->Instantiate<MapNotifItemController>(
      "Prefabs/Ui/Components/Menu/MapScene/" + name);
  item->Owner()->Name = name;
  item->InjectUiContext(&Game());
  return item;
}

std::vector<Ref<MapNotifItemController>> EventIconFactory::CreateMapNotifItemsForActiveEvents() {
  std::vector<Ref<MapNotifItemController>> items;
  for (const EventModelPtr& model : EventModelFactory::CreateEventModels({WAITING, ONGOING, CLOSING, READY})) {
    items.push_back(Create(model));
    ObjectTimeDeactivator::CreateDeactivator(model->Active().GraceEndTime, *items.back()->Owner());
  }
  return items;
}

Ref<MapNotifItemController> EventIconFactory::Create(EventModelPtr model) {
  Ref<MapNotifItemController> item = CreateItem("MapEventLiveOpsNotifItem");
  // The tap action holds a shared pointer, so the model lives at least as long as the action.
  item->Init("live_ops_event",
             [model] { UiManager::Current()->WindowManager.OpenWindow(Window::EventIntroductionWindow, model); });
  // Alerts the player to an event that is ready to join or has a reward to claim; tier 0 counts as
  // a reward, hence >= 0.
  item->SetAlert(model->Active().Status == READY || model->GetRewardTierIndexForClaim() >= 0);
  if (!model->Data().Icon.empty())
    item->Owner()->FindInChildren<Banner>()->Show("LiveOpsEvents", model->Data().Icon, /*onLoaded*/ {},
                                                  /*onFailed*/ [] {});
  return item;
}

Ref<MapNotifItemController> EventIconFactory::CreateForNews() {
  const GameEventsController& news = *Game().GameEventsController;
  if (!news.IsEventRunning()) return nullptr;
  Ref<MapNotifItemController> item = CreateItem("MapEventNotifItem");
  // Replaces the prefab's name, which CreateItem has just assigned.
  item->Owner()->Name = "EventNotifItem";
  item->Init("event", [] {
    // The window's Init looks for a bool in its parameter, so the type matters here.
    bool isAutomatic = false;  // The player tapped the button.
    UiManager::Current()->WindowManager.OpenWindow(Window::EventInfoWindow, isAutomatic);
  });
  item->SetAlert(news.NewEventsCount());
  ObjectTimeDeactivator::CreateDeactivator(news.GetEventsEndTime(), *item->Owner());
  return item;
}

}  // namespace App::Ui
