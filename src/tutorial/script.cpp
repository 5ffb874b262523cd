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
  if (!onEvent || event.Param != trigger.Param || event.Param2 != trigger.Param2 || NameOf(event.Type) != trigger.Name)
    return;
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
  auto* body = dynamic_cast<Vis::Visual*>(unit);
  if (body && body->Prototype && body->Prototype->Id() == unitId) HandleEvent();
}

void WaitForBattleEventAction::HandleEvent() {
  if (!repeat) {
    events->OnUnitCreated.Remove<&WaitForBattleEventAction::OnUnitCreated>(this);
    events->OnEntityDestroyed.Remove<&WaitForBattleEventAction::OnEntityDestroyed>(this);
  }
  onEvent();
}

// Calls back once. The pending callback keeps itself alive, so nobody has to store it.
static void Once(Trigger news, std::function<void()> call) {
  auto wait = std::make_shared<std::unique_ptr<WaitForEventAction>>();
  *wait = std::make_unique<WaitForEventAction>(std::move(news), [wait, call = std::move(call)] {
    std::unique_ptr<WaitForEventAction> done = std::move(*wait);
    call();
  });
  (*wait)->Perform();
}

static const char* WindowOf(const NarratorLine& words) {
  return words.Position == NaratorType::DOWN_RIGHT ? Ui::KvUiConfig::Window::TutorialNarratorDown
                                                   : Ui::KvUiConfig::Window::TutorialNarrator;
}

static bool IsFightGoingOn() {
  Ref<Vis::IBattleSession> fight = Engine::World::Current().Get<Vis::IBattleSession>();
  return fight && !fight->IsPaused() && fight->BattleLogic() && !fight->BattleLogic()->GameOver;
}

std::function<void()> Say(const NarratorLine& words, std::function<void()> next) {
  auto isOver = std::make_shared<bool>(false);
  NarratorController::Param param{.Type = words.Position,
                                  .Emotion = words.Emotion,
                                  .Text = Lib::Ui::Translate(words.Text),
                                  .TapToContinue = !words.IsCaption,
                                  .UseOkButton = !words.IsCaption || words.IsDismissible,
                                  .HasVeil = words.HasVeil && !words.IsCaption,
                                  .CloseWindow = !words.HasMore && (!words.IsCaption || words.IsDismissible),
                                  .OkAction = [isOver, next = std::move(next)] {
                                    *isOver = true;
                                    if (next) next();
                                  }};
  Lib::Ui::WindowManager& windows = UiManager::Current()->WindowManager;
  const char* name = WindowOf(words);
  // Captions have to be in front of the darkened screen. While a fight is running, nothing is darkened, but the menu
  // may open at any moment and has to cover Wick.
  Lib::Ui::WindowOptions options{.AddBg = false, .ToFrontLayer = words.IsCaption && !IsFightGoingOn()};
  if (Ref<Lib::Ui::WindowController> speaking = windows.GetWindow(name)) {
    speaking->Init(param);
  } else if (!windows.OpenWindow(name, param, options)) {  // The window is still closing.
    Once({"WindowCloseFinisihed", name}, [=] {
      if (!*isOver) UiManager::Current()->WindowManager.OpenWindow(name, param, options);
    });
  }
  return [isOver, name] {
    if (!std::exchange(*isOver, true)) UiManager::Current()->WindowManager.CloseWindow(name);
  };
}

void SayOnEvent(Trigger news, const NarratorLine& words) {
  Once(std::move(news), [words] { Say(words); });
}

void CancelVersusWindow() {
  if (Ref<Ui::IWorldMap> map = Engine::World::Current().Get<Ui::IWorldMap>())
    map->CancelAutomaticActions("versuswindow");
}

void ResetOnVersus(Part& lesson) {
  for (const char* window : {"VersusWindow 3x2", "VersusWindow 4x2"})
    lesson.ResetTriggers.push_back({"WindowOpen", window});
}

bool IsPhone() {
  std::string system = Engine::Device.System();
  return system.starts_with("Android") || system.starts_with("iOS");
}

int ParseWholeNumber(const std::string& text) {
  int number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size()) throw Error("\"" + text + "\" is no whole number");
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
    // The second event is only sent if there is a new mission.
    IsReady |= event.Type == MapRegionReady || event.Type == MissionUnlockFinished;
  }
};
}  // namespace

// Waits while the flag moves over the map or the new terms are shown, because the player couldn't answer Wick. Doesn't
// wait any longer once the map accepts touches: the next tap may start a fight.
Engine::Coroutine LessonScript::WaitUntilIdle(Step next) {
  const UiManager& ui = *UiManager::Current();
  auto isBusy = [&] {
    return ui.SceneCanvas->NetActionLoading->IsActive() || ui.WindowManager.IsOpen(Ui::KvUiConfig::Window::GDPRWindow);
  };
  MapReadyListener map;
  Event::Register<&MapReadyListener::OnUiEvent>(&map);
  for (float calm = 0; isBusy() || (calm < 0.3F && !map.IsReady);) {
    co_await Engine::EndOfFrame();  // Continue before the next touch is handled.
    calm = isBusy() ? 0 : calm + Engine::Time.UnscaledStep;
  }
  next();
}

void LessonScript::RunWhenIdle(Step next) {
  Engine::CoroutineHandle wait = Engine::Run(UiManager::Current(), WaitUntilIdle(std::move(next)));
  lesson.AddCleanup([wait]() mutable { wait.Stop(); });
}

void LessonScript::Narrate(const NarratorLine& words, Step next) {
  if (words.IsCaption) {
    closeCaption = Say(words);
    return lesson.AddCleanup([this] { CloseCaption(); });
  }
  auto tell = [this, words, next = std::move(next)] { lesson.AddCleanup(Say(words, next)); };
  if (UiManager::Current()->WindowManager.GetWindow(WindowOf(words))) tell();
  else RunWhenIdle(tell);
}

void LessonScript::ShowCaption(const char* words) {
  NaratorType place = NaratorType::UP_LEFT;
  if (Ref<Engine::Object> shown = Target()) {
    Ref<Engine::Rectangle> screen = UiManager::Current()->SceneCanvas->Get<Engine::Rectangle>(),
                           area = shown->Get<Engine::Rectangle>();
    Vector3 middle =
        screen->Owner()->ToLocal(area ? shown->ToWorld(Vector3(area->Area().Center())) : shown->Position());
    Vector2 at = screen->ToNormalized({middle.x, middle.y});
    if (at.y > 0.5F) place = NaratorType::DOWN_RIGHT;
    else if (at.x < 0.3F) place = NaratorType::UP_RIGHT;
  }
  Narrate({.Emotion = NaratorEmotion::NEUTRAL, .Text = words, .Position = place, .IsCaption = true});
}

void LessonScript::When(Trigger news, Step next) {
  auto wait = std::make_shared<WaitForEventAction>(std::move(news), std::move(next));
  wait->Perform();
  lesson.AddCleanup([wait] { wait->Cancel(); });
}

void LessonScript::Light(Spotlight::On what) {
  Dim();
  spotlight = Spotlight::CreateFor(lesson, std::move(what));
  // For example because a link has opened another page.
  spotlight->OnLost = IfAlive(this, [this, lost = std::weak_ptr(spotlight)] {
    if (spotlight && spotlight == lost.lock()) Abort();
  });
  spotlight->Show();
}
void LessonScript::Dim() {
  if (spotlight) spotlight->Hide();
}

void LessonScript::Lock() {
  if (lock) return;
  lock = std::make_shared<Ui::EnableAllButtons>(false);
  lock->Perform();
  lesson.AddCleanup([this] { Unlock(); });
  Engine::CallLater(UiManager::Current(), 10, IfAlive(this, [this, mine = std::weak_ptr(lock)] {
                      // The expected event hasn't come. Don't lock the player out.
                      if (lock && lock == mine.lock()) Unlock();
                    }));
}
void LessonScript::Unlock() {
  std::shared_ptr<Ui::EnableAllButtons> before = std::exchange(lock, nullptr);
  if (!before) return;
  before->SetEnabled(true);
  before->Perform();
}

void LessonScript::Abort() {
  if (auto* tutorial = dynamic_cast<Tutorial*>(UiManager::Current()->Tutorial.Get())) tutorial->ResetStep(lesson);
}

}  // namespace App::Tut
