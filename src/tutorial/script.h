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

// Calls back once when the given UI event is sent. All parameters have to match exactly.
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

// Calls back when a summoner of the given side summons a unit, or when a unit with the given ID dies on either side.
// With `repeat`, calls back each time until the end of the battle, otherwise once.
class WaitForBattleEventAction final : public Tracked {
public:
  WaitForBattleEventAction(BattleEventType eventType, bool repeat, std::string unitId, std::function<void()> onEvent)
      : eventType(eventType), repeat(repeat), unitId(std::move(unitId)), onEvent(std::move(onEvent)) {}
  void Perform();  // Starts to wait for the event. Has to be called during a battle.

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

// A text that the narrator says, and how she is shown.
struct NarratorLine {
  NaratorEmotion Emotion = NaratorEmotion::HAPPY;
  const char* Text = "";                        // The key of the translated text.
  NaratorType Position = NaratorType::UP_LEFT;  // The position of the narrator and her speech bubble.
  bool HasMore = false;                         // Keeps the window open, because the narrator says more afterwards.
  bool IsCaption = false;                       // Lets the player act while the text is shown.
  bool HasVeil = true;                          // Covers the rest of the screen, so that nothing else can be touched.
};
// Opens the narrator's window and calls `next` when it is tapped. The returned function closes the window, unless it
// has been tapped.
std::function<void()> Say(const NarratorLine& line, std::function<void()> next = {});

// Says the line when the event is sent, even if the lesson has ended by then.
void SayOnEvent(Trigger trigger, const NarratorLine& line);

void CancelVersusWindow();  // Keeps the map from opening the next mission by itself during a lesson.
// Interrupts the lesson when the window before a battle (versus window) opens. The lesson starts again another time.
void ResetOnVersus(Part& lesson);
bool IsMobile();  // True on Android and iOS: there is a touch screen, a store with ratings, and push notifications.
int ParseWholeNumber(const std::string& text);  // Throws an Error if the text isn't a whole number.

// Base class for the steps of a lesson. Everything that these steps show, disable or wait for ends with the lesson at
// the latest.
class LessonScript : public Tracked {
public:
  explicit LessonScript(Part& lesson) : lesson(lesson) {}

protected:
  using Step = std::function<void()>;
  void Narrate(const NarratorLine& line, Step next = {});
  void ShowCaption(const char* text);  // Shows a text about the highlighted object without covering it.
  void CloseCaption();
  void When(Trigger trigger, Step next);
  void RunWhenIdle(Step next);  // Calls `next` when touch input isn't blocked, for example by an animation.
  void Highlight(Spotlight::Options options);  // Highlights an object instead of the previous one.
  void RemoveHighlight();
  void LockButtons();  // Disables all buttons except in messages, until UnlockButtons or for 10 seconds.
  void UnlockButtons();
  Ref<Engine::Object> Target() const { return spotlight ? spotlight->Target() : nullptr; }
  void Abort();  // Interrupts the lesson. It starts again another time.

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
