/*
 * Picks the window for an event's type and opens it with an EventModel as its parameter. A deep
 * link leads to the introduction, from which OpenFromIntroduction goes on to the event's own
 * window. After a battle, the same window is handed to the scene loader instead, to be opened with
 * the lobby.
 */
#include "progress/event_window_opener.h"

#include "common/experimentation.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui::EventWindowOpener {

using Lib::Ui::UiManager;
using enum EventModel::Status;
namespace Window = KvUiConfig::Window;

// Types without a window of their own get SoloEventWindow.
std::string GetWindowName(const Db::LiveOpsEvent& event) {
  if (event.EventType == "BeatThemUp") return Window::BeatThemUpEventWindow;
  if (event.EventType == "Hunter") return Window::HunterWindow;
  if (event.EventType == "DungeonLoot") return Window::DungeonLootWindow;
  return Window::SoloEventWindow;
}

void OpenFromIntroduction(EventModelPtr model) {
  UiManager::Current()->WindowManager.OpenWindow(GetWindowName(model->Data()), model, {.AddBg = false});
}

void DeepLinkOpen(std::string_view eventId) {
  // The order is a priority: without an ID, a closing event is chosen before an ongoing one, and a
  // ready one comes last.
  static constexpr auto visibleStatuses = {CLOSING, ONGOING, READY};
  EventModelPtr model = eventId.empty() ? EventModelFactory::CreateEventModel(visibleStatuses)
                                        : EventModelFactory::CreateEventModel(eventId, visibleStatuses);
  if (model) UiManager::Current()->WindowManager.OpenWindow(Window::EventIntroductionWindow, model);
}

void ReturnFromBattle(bool useSplash, const std::string& closeWindowId, std::string_view eventId) {
  const Usr::User& player = Player();
  std::string section = player.HasFeature(Experimentation::LandingScreen) ? "Landing" : "Battle";
  // READY is left out here, so an event with that status is treated like one that has ended.
  EventModelPtr model = EventModelFactory::CreateEventModel(eventId, {CLOSING, ONGOING});
  // The event has ended. Return to the lobby as after most other battles, without the splash screen.
  if (!model) return SceneUtils::LoadSceneTransparent(section, closeWindowId, /*skipFade*/ true);
  Lib::Ui::LoadSceneParam::WindowToOpen window{.Name = GetWindowName(model->Data()), .Param = model};
  auto loadScene = useSplash ? SceneUtils::LoadSceneSplashWithWindow : SceneUtils::LoadSceneTransparentWithWindow;
  loadScene(section, closeWindowId, /*skipFade*/ true, window);
}

}  // namespace App::Ui::EventWindowOpener
