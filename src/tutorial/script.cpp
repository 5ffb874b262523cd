#include "tutorial/script.h"

#include <charconv>
#include <utility>

#include "base/if_alive.h"
#include "battle/sim/battle_logic.h"
#include "battle/view/battle_session.h"
#include "engine/core/frame_time.h"
#include "engine/core/world.h"
#include "engine/system/device.h"
#include "figure/prototype.h"
#include "figure/visual.h"
#include "tutorial/tutorial.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui_common/main_frame_handler.h"

namespace App::Tut {

using Lib::Ui::UiManager;
using Lib::Ui::Evt::Event;

void WaitForEventAction::Perform() { Event::Register<&WaitForEventAction::OnUiEvent>(this); }
void WaitForEventAction::Cancel() { Event::Unregister<&WaitForEventAction::OnUiEvent>(this); }

void WaitForEventAction::OnUiEvent(const Event& event) {
  bool isExpected =
      event.Param == trigger.Param && event.Param2 == trigger.Param2 && NameOf(event.Type) == trigger.Name;
  if (!onEvent || !isExpected) return;
  Cancel();
  std::exchange(onEvent, nullptr)();
}

void WaitForBattleEventAction::Perform() {
  events = &Engine::World::Current().Get<Vis::IBattleSession>()->BattleLogic()->Events;
  if (eventType == BattleEventType::UNIT_DEAD)
    events->OnEntityDestroyed.Add<&WaitForBattleEventAction::OnEntityDestroyed>(this);
  else events->OnUnitCreated.Add<&WaitForBattleEventAction::OnUnitCreated>(this);
}

void WaitForBattleEventAction::OnUnitCreated(Battle::IVisualUnit*, Battle::IVisualUnit* owner) {
  using Battle::CombatSide;
  auto* summoner = dynamic_cast<Vis::Visual*>(owner);
  CombatSide side = eventType == BattleEventType::ENEMY_UNIT_SPAWN ? CombatSide::Enemy : CombatSide::Player;
  if (summoner && summoner->Side == side) HandleEvent();
}

void WaitForBattleEventAction::OnEntityDestroyed(Battle::IVisualUnit* unit) {
  auto* visual = dynamic_cast<Vis::Visual*>(unit);
  if (visual && visual->Prototype && visual->Prototype->Id() == unitId) HandleEvent();
}

void WaitForBattleEventAction::HandleEvent() {
  if (!repeat) {
    events->OnUnitCreated.Remove<&WaitForBattleEventAction::OnUnitCreated>(this);
    events->OnEntityDestroyed.Remove<&WaitForBattleEventAction::OnEntityDestroyed>(this);
  }
  onEvent();
}

// Calls `callback` the next time the event is sent. The listener keeps itself alive until then, so the caller doesn't
// have to store it.
static void CallOnce(Trigger trigger, std::function<void()> callback) {
  auto listener = std::make_shared<std::unique_ptr<WaitForEventAction>>();
  *listener = std::make_unique<WaitForEventAction>(std::move(trigger), [listener, callback = std::move(callback)] {
    std::unique_ptr<WaitForEventAction> keptAlive = std::move(*listener);
    callback();
  });
  (*listener)->Perform();
}

static const char* GetWindowName(const NarratorLine& line) {
  return line.Position == NaratorType::DOWN_RIGHT ? Ui::KvUiConfig::Window::TutorialNarratorDown
                                                  : Ui::KvUiConfig::Window::TutorialNarrator;
}

static bool IsBattleRunning() {
  Ref<Vis::IBattleSession> session = Engine::World::Current().Get<Vis::IBattleSession>();
  return session && !session->IsPaused() && session->BattleLogic() && !session->BattleLogic()->GameOver;
}

std::function<void()> Say(const NarratorLine& line, std::function<void()> next) {
  auto isClosed = std::make_shared<bool>(false);
  NarratorController::Param param{.Type = line.Position,
                                  .Emotion = line.Emotion,
                                  .Text = Lib::Ui::Translate(line.Text),
                                  .TapToContinue = !line.IsCaption,
                                  .UseOkButton = !line.IsCaption,
                                  .HasVeil = line.HasVeil,
                                  .CloseWindow = !line.HasMore && !line.IsCaption,
                                  .OkAction = [isClosed, next = std::move(next)] {
                                    *isClosed = true;
                                    if (next) next();
                                  }};
  Lib::Ui::WindowManager& windows = UiManager::Current()->WindowManager;
  const char* name = GetWindowName(line);
  // Open captions in the front layer, so that they appear in front of the darkened screen. While a battle is running,
  // nothing is darkened, but the pause menu can open at any moment and has to cover the narrator.
  Lib::Ui::WindowOptions options{.AddBg = false, .ToFrontLayer = line.IsCaption && !IsBattleRunning()};
  if (Ref<Lib::Ui::WindowController> window = windows.GetWindow(name)) {
    window->Init(param);
  } else if (!windows.OpenWindow(name, param, options)) {  // The old window is still closing. Open the new one later.
    CallOnce({"WindowCloseFinisihed", name}, [=] {
      if (!*isClosed) UiManager::Current()->WindowManager.OpenWindow(name, param, options);
    });
  }
  return [isClosed, name] {
    if (!std::exchange(*isClosed, true)) UiManager::Current()->WindowManager.CloseWindow(name);
  };
}

void SayOnEvent(Trigger trigger, const NarratorLine& line) {
  CallOnce(std::move(trigger), [line] { Say(line); });
}

void CancelVersusWindow() {
  if (Ref<Ui::IWorldMap> map = Engine::World::Current().Get<Ui::IWorldMap>())
    map->CancelAutomaticActions("versuswindow");
}

void ResetOnVersus(Part& lesson) {
  for (const char* window : {"VersusWindow 3x2", "VersusWindow 4x2"})
    lesson.ResetTriggers.push_back({"WindowOpen", window});
}

bool IsMobile() {
  std::string system = Engine::Device.System();
  return system.starts_with("Android") || system.starts_with("iOS");
}

int ParseWholeNumber(const std::string& text) {
  int number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size()) throw Error("\"" + text + "\" isn't a whole number");
  return number;
}

void LessonScript::CloseCaption() {
  if (closeCaption) std::exchange(closeCaption, nullptr)();
}

namespace {
struct MapReadyListener final : Tracked {
  bool IsReady = false;
  void OnUiEvent(const Event& event) {
    using enum Lib::Ui::Evt::Types;
    // MissionUnlockFinished is only sent if there is a new mission.
    IsReady |= event.Type == MapRegionReady || event.Type == MissionUnlockFinished;
  }
};
}  // namespace

// Waits while touches can't reach the narrator, because the player's flag is moving across the map or new terms have to
// be accepted. Once the map accepts touches, continues immediately, because the next tap may start a battle.
Engine::Coroutine LessonScript::WaitUntilIdle(Step next) {
  const UiManager& ui = *UiManager::Current();
  auto isBusy = [&] {
    return ui.SceneCanvas->NetActionLoading->IsActive() || ui.WindowManager.IsOpen(Ui::KvUiConfig::Window::GDPRWindow);
  };
  constexpr float minIdleTime = 0.3F;
  MapReadyListener mapListener;
  Event::Register<&MapReadyListener::OnUiEvent>(&mapListener);
  for (float idleTime = 0; isBusy() || (idleTime < minIdleTime && !mapListener.IsReady);) {
    co_await Engine::EndOfFrame();  // Continue before the next touch is handled.
    idleTime = isBusy() ? 0 : idleTime + Engine::Time.UnscaledStep;
  }
  next();
}

void LessonScript::RunWhenIdle(Step next) {
  Engine::CoroutineHandle waitingCoroutine = Engine::Run(UiManager::Current(), WaitUntilIdle(std::move(next)));
  lesson.AddCleanup([waitingCoroutine]() mutable { waitingCoroutine.Stop(); });
}

void LessonScript::Narrate(const NarratorLine& line, Step next) {
  if (line.IsCaption) {
    closeCaption = Say(line);
    return lesson.AddCleanup([this] { CloseCaption(); });
  }
  auto openNarrator = [this, line, next = std::move(next)] { lesson.AddCleanup(Say(line, next)); };
  // If the narrator is already on the screen, she continues immediately.
  if (UiManager::Current()->WindowManager.GetWindow(GetWindowName(line))) openNarrator();
  else RunWhenIdle(openNarrator);
}

void LessonScript::ShowCaption(const char* text) {
  NaratorType position = NaratorType::UP_LEFT;  // Changed below if the text would be near the target.
  if (Ref<Engine::Object> target = Target()) {
    Ref<Engine::Rectangle> screen = UiManager::Current()->SceneCanvas->Get<Engine::Rectangle>();
    Ref<Engine::Rectangle> rectangle = target->Get<Engine::Rectangle>();
    Vector3 worldCenter = rectangle ? target->ToWorld(Vector3(rectangle->Area().Center())) : target->Position();
    Vector3 center = screen->Owner()->ToLocal(worldCenter);
    Vector2 screenPosition = screen->ToNormalized({center.x, center.y});  // (0, 0) is the lower left corner.
    if (screenPosition.y > 0.5F) position = NaratorType::DOWN_RIGHT;
    else if (screenPosition.x < 0.3F) position = NaratorType::UP_RIGHT;
  }
  Narrate({.Emotion = NaratorEmotion::NEUTRAL, .Text = text, .Position = position, .IsCaption = true});
}

void LessonScript::When(Trigger trigger, Step next) {
  auto listener = std::make_shared<WaitForEventAction>(std::move(trigger), std::move(next));
  listener->Perform();
  lesson.AddCleanup([listener] { listener->Cancel(); });
}

void LessonScript::Highlight(Spotlight::Options options) {
  RemoveHighlight();
  spotlight = Spotlight::CreateFor(lesson, std::move(options));
  // Interrupt the lesson if the highlighted object disappears, for example because a deep link opens another page.
  spotlight->OnLost = IfAlive(this, [this, highlighted = std::weak_ptr(spotlight)] {
    if (spotlight && spotlight == highlighted.lock()) Abort();
  });
  spotlight->Show();
}
void LessonScript::RemoveHighlight() {
  if (spotlight) spotlight->Hide();
}

void LessonScript::LockButtons() {
  if (buttonLock) return;
  buttonLock = std::make_shared<Ui::EnableAllButtons>(false);
  buttonLock->Perform();
  lesson.AddCleanup([this] { UnlockButtons(); });
  constexpr float maxLockSeconds = 10;
  Engine::CallLater(UiManager::Current(), maxLockSeconds,
                    IfAlive(this, [this, currentLock = std::weak_ptr(buttonLock)] {
                      // Don't lock the player out if the expected event never comes.
                      if (buttonLock && buttonLock == currentLock.lock()) UnlockButtons();
                    }));
}
void LessonScript::UnlockButtons() {
  std::shared_ptr<Ui::EnableAllButtons> previousLock = std::exchange(buttonLock, nullptr);
  if (!previousLock) return;
  previousLock->SetEnabled(true);
  previousLock->Perform();
}

void LessonScript::Abort() {
  if (auto* tutorial = dynamic_cast<Tutorial*>(UiManager::Current()->Tutorial.Get())) tutorial->ResetStep(lesson);
}

}  // namespace App::Tut
