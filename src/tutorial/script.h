#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/coroutine.h"
#include "tutorial/narrator.h"
#include "tutorial/part.h"
#include "tutorial/spotlight.h"
#include "ui/event.h"

namespace App::Battle {
class EventReporter;
class IVisualUnit;
}  // namespace App::Battle

namespace App::Tut {

// Waits for a UI event and then calls `onEvent` once. All parameters of the event have to match exactly.
class WaitForEventAction final : public Tracked {
public:
  WaitForEventAction(Trigger trigger, std::function<void()> onEvent)
      : trigger(std::move(trigger)), onEvent(std::move(onEvent)) {}
  ~WaitForEventAction() { Cancel(); }
  void Perform();
  void Cancel();

private:
  void OnUiEvent(const Lib::Ui::Evt::Event& event);

  const Trigger trigger;
  std::function<void()> onEvent;
};

enum class BattleEventType { ENEMY_UNIT_SPAWN, PLAYER_UNIT_SPAWN, UNIT_DEAD };

// Depending on `eventType`, waits for the enemy's or the player's summoner to summon a unit, or for a unit with the ID
// `unitId` to die on either side. Calls `onEvent` only the first time or, if `repeat` is true, every time until the
// battle ends.
class WaitForBattleEventAction final : public Tracked {
public:
  WaitForBattleEventAction(BattleEventType eventType, bool repeat, std::string unitId, std::function<void()> onEvent)
      : eventType(eventType), repeat(repeat), unitId(std::move(unitId)), onEvent(std::move(onEvent)) {}
  void Perform();  // Starts waiting for the event. Must be called during a battle.

private:
  void OnUnitCreated(Battle::IVisualUnit* unit, Battle::IVisualUnit* owner);
  void OnEntityDestroyed(Battle::IVisualUnit* unit);
  void HandleEvent();

  const BattleEventType eventType;
  const bool repeat;
  const std::string unitId;
  const std::function<void()> onEvent;
  Battle::EventReporter* events = nullptr;
};

// What the narrator says, and how she is shown.
struct NarratorLine {
  NaratorEmotion Emotion = NaratorEmotion::HAPPY;
  const char* Text = "";                        // The text key.
  NaratorType Position = NaratorType::UP_LEFT;  // The position of the narrator and her speech bubble.
  bool HasMore = false;                         // Keeps the window open after a tap, because another line follows.
  bool IsCaption = false;                       // Shows the text without blocking touch input.
  bool HasVeil = true;                          // Covers the rest of the screen, so that nothing else can be touched.
};
// Shows the line in the narrator's window, opening it if necessary. Calls `next` when the player taps the window. The
// returned function closes the window unless the player has already tapped it.
std::function<void()> Say(const NarratorLine& line, std::function<void()> next = {});

// Shows the line when the event is sent, even if the lesson has ended by then.
void SayOnEvent(Trigger trigger, const NarratorLine& line);

void CancelVersusWindow();  // Prevents the map from automatically opening the next mission during a lesson.
// Interrupts the lesson when the versus window opens, where players prepare for a battle. The lesson can start again
// later.
void ResetOnVersus(Part& lesson);
bool IsMobile();  // True on Android and iOS, which have a touch screen, a store with ratings, and push notifications.
int ParseWholeNumber(const std::string& text);  // Throws an Error if `text` isn't an integer.

// Base class for the content of a lesson. Everything that a lesson shows, disables or waits for is cleaned up when the
// lesson ends, if not before.
class LessonScript : public Tracked {
public:
  explicit LessonScript(Part& lesson) : lesson(lesson) {}

protected:
  using Step = std::function<void()>;
  void Narrate(const NarratorLine& line, Step next = {});
  void ShowCaption(const char* text);  // Shows a caption for the highlighted object, without covering it.
  void CloseCaption();
  void When(Trigger trigger, Step next);
  void RunWhenIdle(Step next);  // Calls `next` once touch input is no longer blocked, for example by an animation.
  void Highlight(Spotlight::Options options);  // Highlights an object and removes the previous highlight.
  void RemoveHighlight();
  // Disables all buttons except those in messages, until UnlockButtons is called or 10 seconds have passed.
  void LockButtons();
  void UnlockButtons();
  Ref<Engine::Object> Target() const { return spotlight ? spotlight->Target() : nullptr; }
  void Abort();  // Interrupts the lesson. It can start again later.

  Part& lesson;

private:
  Engine::Coroutine WaitUntilIdle(Step next);

  Step closeCaption;
  std::shared_ptr<Spotlight> spotlight;
  std::shared_ptr<Ui::EnableAllButtons> buttonLock;
};

// Creates a lesson that calls Lesson::Begin when it starts.
template <class Lesson, class... Args>
std::unique_ptr<Part> MakeLesson(const std::string& id, Args&&... args) {
  auto lesson = std::make_unique<Part>(id);
  lesson->StartActions = {
      [script = std::make_shared<Lesson>(*lesson, std::forward<Args>(args)...)] { script->Begin(); }};
  return lesson;
}

}  // namespace App::Tut
