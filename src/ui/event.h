#pragma once

#include <map>
#include <optional>
#include <string>

#include "base/event.h"
#include "base/fields.h"

namespace Lib::Ui::Evt {

// The types of UI events. Don't correct misspelt names: tutorial scripts use them as they are.
enum class Types {
  ActionFinished,
  Click,
  UiDrop,
  WindowOpen,
  WindowOpenFinished,
  WindowClose,
  WindowCloseFinisihed,
  AllWindowsClosed,
  SceneLoaded,
  UiSceneLoaded,
  BattleLoaded,
  BattleFinished,
  MissionWon,
  ChangeEnabled,
  ChangeInteractable,
  PlayerEnergyFull,
  BecameVisible,
  ZoomLimit,
  UnitLeveledUp,
  Back,
  EffectStarted,
  FreeChestBought,
  PlayerNameChanged,
  BossIntroFinished,
  MainFrameSectionLoaded,
  MainFrameSectionClosed,
  MissionUnlockFinished,
  LanguageChanged,
  MapRegionReady,
  MapPortalUnlocked,
  ArenaLeaderboardsLoaded,
  BattleIntroFinished,
  BattleQuit,
  BattleLoadStarted,
  ArenaChestOpened,
  GameRestart,
  VersusWindowRefresh,
  ArenaChestDetailOpened,
  SpellCasted,
};
ENUM_NAMES(Types, ActionFinished, Click, UiDrop, WindowOpen, WindowOpenFinished, WindowClose, WindowCloseFinisihed,
           AllWindowsClosed, SceneLoaded, UiSceneLoaded, BattleLoaded, BattleFinished, MissionWon, ChangeEnabled,
           ChangeInteractable, PlayerEnergyFull, BecameVisible, ZoomLimit, UnitLeveledUp, Back, EffectStarted,
           FreeChestBought, PlayerNameChanged, BossIntroFinished, MainFrameSectionLoaded, MainFrameSectionClosed,
           MissionUnlockFinished, LanguageChanged, MapRegionReady, MapPortalUnlocked, ArenaLeaderboardsLoaded,
           BattleIntroFinished, BattleQuit, BattleLoadStarted, ArenaChestOpened, GameRestart, VersusWindowRefresh,
           ArenaChestDetailOpened, SpellCasted)

// A UI event, such as a button click, a window opening or the end of a battle. Any code can send and receive UI events.
//
//   Event{Types::UnitLeveledUp, cardId}.Send();
//   Event::Register<&Inbox::OnEvent>(this);  // Calls OnEvent(const Event&) until the inbox is destroyed.
struct Event {
  Types Type = Types::ActionFinished;
  std::string Param;  // What the event is about: the name of a button or window, or an ID.
  // A second parameter, used by only a few event types. Unset and empty are different values.
  std::optional<std::string> Param2 = {};

  void Send() const;             // Calls all listeners synchronously. Does nothing if there is no UI.
  std::string Describe() const;  // Returns a string such as "WindowOpen MessageWindow".

  template <auto Method, class Owner>
  static void Register(Owner* owner);
  template <auto Method, class Owner>
  static void Unregister(Owner* owner);
};

// Dispatches all UI events. Owned by the UI manager.
class EventDispatcher {
public:
  static inline EventDispatcher* Current = nullptr;  // Null if there is no UI.
  // For tools. Like Any, but its listeners stay registered when the game restarts.
  static inline ::Event<const Event&> Trace;

  ::Event<const Event&> Any;
  // Returns the event that is raised only for UI events of this type. The listeners of Any are called first.
  ::Event<const std::string& /*param*/>& ForType(Types type) { return typeEvents[type]; }

  void Dispatch(const Event& event);

private:
  std::map<Types, ::Event<const std::string&>> typeEvents;
};

template <auto Method, class Owner>
void Event::Register(Owner* owner) {
  if (EventDispatcher* dispatcher = EventDispatcher::Current) dispatcher->Any.Add<Method>(owner);
}
template <auto Method, class Owner>
void Event::Unregister(Owner* owner) {
  if (EventDispatcher* dispatcher = EventDispatcher::Current) dispatcher->Any.Remove<Method>(owner);
}

}  // namespace Lib::Ui::Evt
