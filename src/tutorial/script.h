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

// Calls back once when this news comes, word by word.
class WaitForEventAction final : public Tracked {
public:
  WaitForEventAction(Trigger news, std::function<void()> evenAction)
      : trigger(std::move(news)), onEvent(std::move(evenAction)) {}
  ~WaitForEventAction() { Cancel(); }
  void Perform();
  void Cancel();

private:
  void OnUiEvent(const Lib::Ui::Evt::Event& event);

  const Trigger trigger;
  std::function<void()> onEvent;
};

enum class BattleEventType { ENEMY_UNIT_SPAWN, PLAYER_UNIT_SPAWN, UNIT_DEAD };

// Calls back when a summoner of that side calls a unit, or when one of this kind falls, on whichever side: once, or each
// time until the battle's end.
class WaitForBattleEventAction final : public Tracked {
public:
  WaitForBattleEventAction(BattleEventType eventType, bool repeat, std::string unitId, std::function<void()> evenAction)
      : eventType(eventType), repeat(repeat), unitId(std::move(unitId)), onEvent(std::move(evenAction)) {}
  void Perform();  // In a battle.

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

// What Wick says: the text's key, and how she looks.
struct NarratorLine {
  NaratorEmotion Emotion = NaratorEmotion::HAPPY;
  const char* Text = "";
  NaratorType Position = NaratorType::UP_LEFT;  // Where she stands, and her words.
  bool HasMore = false;                         // She stays, since what comes next are words, too.
  bool IsCaption = false;                       // The player can act meanwhile. It ends with the lesson.
  bool HasVeil = true;                          // Else what lies beside her can already be touched.
  bool IsDismissible = false;                   // Of a caption: a tap on her or on the words sends her away.
};
std::function<void()> Say(const NarratorLine& words, std::function<void()> next = {});  // The answer makes her stop.

void SayOnEvent(Trigger news, const NarratorLine& words);  // Later, when the lesson is over.

void CancelVersusWindow();         // The map's next fight doesn't offer itself while somebody learns.
void ResetOnVersus(Part& lesson);  // Who comes back to a fight, from their team, learns it another time.
bool IsPhone();  // With a touch screen, a store that shows ratings, and messages that come while the game rests.
int ParseWholeNumber(const std::string& text);  // An Error for anything else.

// What a lesson does from step to step. Whatever it takes from the player or waits for ends with the lesson, if not
// before.
class LessonScript : public Tracked {
public:
  explicit LessonScript(Part& lesson) : lesson(lesson) {}

protected:
  using Step = std::function<void()>;
  void Narrate(const NarratorLine& words, Step next = {});
  void ShowCaption(const char* words);  // A caption about what is in the light, on the side that is free.
  void CloseCaption();                  // The caption goes.
  void When(Trigger news, Step next);
  void RunWhenIdle(Step next);     // Nothing moves that keeps fingers off.
  void Light(Spotlight::On what);  // In place of the one before.
  void Dim();
  void Lock();  // No button works until the next step.
  void Unlock();
  Ref<Engine::Object> Target() const { return spotlight ? spotlight->Target() : nullptr; }
  void Abort();  // It comes again another time.

  Part& lesson;

private:
  Engine::Coroutine WaitUntilIdle(Step next);

  Step closeCaption;
  std::shared_ptr<Spotlight> spotlight;
  std::shared_ptr<Ui::EnableAllButtons> lock;
};

// A lesson whose first step is Begin of a class of its own.
template <class Lesson, class... Args>
std::unique_ptr<Part> MakeLesson(const std::string& id, Args&&... args) {
  auto part = std::make_unique<Part>(id);
  part->StartActions = {[script = std::make_shared<Lesson>(*part, std::forward<Args>(args)...)] { script->Begin(); }};
  return part;
}

}  // namespace App::Tut
