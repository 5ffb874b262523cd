#pragma once

#include <map>
#include <optional>
#include <string>

#include "base/event.h"
#include "base/fields.h"

namespace Lib::Ui::Evt {

// What the screens tell each other. Tutorial scripts know these names, so they stay as they are, misspelt or not.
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

// News for whoever cares: a button was pressed, a window has opened, a battle is over.
//
//   Event{Types::UnitLeveledUp, cardId}.Send();
//   Event::Register<&Inbox::OnEvent>(this);  // void OnEvent(const Event&), for as long as the inbox lives.
struct Event {
  Types Type = Types::ActionFinished;
  std::string Param;                       // Whose news it is: the name of a button or window, an id.
  std::optional<std::string> Param2 = {};  // Few have a second one. None is something else than an empty one.

  void Send() const;             // To all who listen, inside the call. Without a UI nobody does.
  std::string Describe() const;  // "WindowOpen MessageWindow".

  template <auto Method, class Owner>
  static void Register(Owner* owner);
  template <auto Method, class Owner>
  static void Unregister(Owner* owner);
};

// The one channel for them. It lives and ends with the UI manager.
class EventDispatcher {
public:
  static inline EventDispatcher* Current = nullptr;  // None when there is no UI.
  static inline ::Event<const Event&> Trace;         // For tools, which outlive a restart.

  ::Event<const Event&> Any;
  ::Event<const std::string& /*param*/>& ForType(Types type) {
    return typeEvents[type];
  }  // They hear it after the others.

  void Dispatch(const Event& event);

private:
  std::map<Types, ::Event<const std::string&>> typeEvents;
};

template <auto Method, class Owner>
void Event::Register(Owner* owner) {
  if (EventDispatcher* to = EventDispatcher::Current) to->Any.Add<Method>(owner);
}
template <auto Method, class Owner>
void Event::Unregister(Owner* owner) {
  if (EventDispatcher* from = EventDispatcher::Current) from->Any.Remove<Method>(owner);
}

}  // namespace Lib::Ui::Evt
