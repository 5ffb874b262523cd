#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/routine.h"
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
      : news(std::move(news)), evenAction(std::move(evenAction)) {}
  ~WaitForEventAction() { Cancel(); }
  void Perform();
  void Cancel();

private:
  void OnUiEvent(const Lib::Ui::Evt::Event& event);

  const Trigger news;
  std::function<void()> evenAction;
};

enum class BattleEventType { ENEMY_UNIT_SPAWN, PLAYER_UNIT_SPAWN, UNIT_DEAD };

// Calls back when a summoner of that side calls a unit, or when one of this kind falls, on whichever side: once, or each
// time until the battle's end.
class WaitForBattleEventAction final : public Tracked {
public:
  WaitForBattleEventAction(BattleEventType eventType, bool repeat, std::string unitId, std::function<void()> evenAction)
      : eventType(eventType), repeat(repeat), unitId(std::move(unitId)), evenAction(std::move(evenAction)) {}
  void Perform();  // In a battle.

private:
  void OnUnitCreated(Battle::IVisualUnit* unit, Battle::IVisualUnit* owner);
  void OnEntityDestroyed(Battle::IVisualUnit* unit);
  void Happened();

  const BattleEventType eventType;
  const bool repeat;
  const std::string unitId;
  const std::function<void()> evenAction;
  Battle::EventReporter* events = nullptr;
};

// What Wick says: the text's key, and how she looks.
struct Words {
  NaratorEmotion Emotion = NaratorEmotion::HAPPY;
  const char* Text = "";
  NaratorType Place = NaratorType::UP_LEFT;  // Where she stands, and her words.
  bool HasMore = false;                      // She stays, since what comes next are words, too.
  bool IsCaption = false;                    // The player can act meanwhile. It ends with the lesson.
  bool HasVeil = true;                       // Else what lies beside her can already be touched.
  bool HearsTaps = false;                    // Of a caption: a tap on her or on the words sends her away.
};
std::function<void()> Say(const Words& words, std::function<void()> next = {});  // The answer makes her stop.

void SayWhen(Trigger news, const Words& words);  // Later, when the lesson is over.

void NoVersusWindow();             // The map's next fight doesn't offer itself while somebody learns.
void WaitForFights(Part& lesson);  // Who comes back to a fight, from their team, learns it another time.
bool IsPhone();  // With a touch screen, a store that shows ratings, and messages that come while the game rests.
int WholeNumber(const std::string& text);  // An Error for anything else.

// What a lesson does from step to step. Whatever it takes from the player or waits for ends with the lesson, if not
// before.
class Script : public Tracked {
public:
  explicit Script(Part& lesson) : lesson(lesson) {}

protected:
  using Step = std::function<void()>;
  void Tell(const Words& words, Step next = {});
  void Comment(const char* words);  // A caption about what is in the light, on the side that is free.
  void Hush();                      // The caption goes.
  void When(Trigger news, Step next);
  void WhenCalm(Step next);        // Nothing moves that keeps fingers off.
  void Light(Spotlight::On what);  // In place of the one before.
  void Dim();
  void Lock();  // No button works until the next step.
  void Unlock();
  Ref<Engine::Object> Target() const { return light ? light->Target() : nullptr; }
  void Abort();  // It comes again another time.

  Part& lesson;

private:
  Engine::Routine WaitForCalm(Step next);

  Step hushCaption;
  std::shared_ptr<Spotlight> light;
  std::shared_ptr<Ui::EnableAllButtons> lock;
};

// A lesson whose first step is Begin of a class of its own.
template <class Lesson, class... Args>
std::unique_ptr<Part> Scripted(const std::string& id, Args&&... args) {
  auto part = std::make_unique<Part>(id);
  part->StartActions = {[script = std::make_shared<Lesson>(*part, std::forward<Args>(args)...)] { script->Begin(); }};
  return part;
}

}  // namespace App::Tut
