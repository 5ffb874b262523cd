// Commands for test scenarios. They act like a player, or send requests directly to the server.
#include <fmt/format.h>

#include <algorithm>
#include <optional>
#include <ranges>

#include "battle/hud/battle_button.h"
#include "battle/sim/battle_logic.h"
#include "cards/card_controller.h"
#include "data/globals.h"
#include "engine/canvas/text_field.h"
#include "engine/core/coroutine.h"
#include "engine/core/world.h"
#include "map/map_finish_button.h"
#include "map/mission_pin.h"
#include "map/world_map.h"
#include "net/battle_actions.h"
#include "net/leaderboard_actions.h"
#include "player/summoner_level_up.h"
#include "progress/world_map_utils.h"
#include "rewards/chest_reward_window.h"
#include "tools/battle_cheats.h"
#include "tools/test_lab.h"
#include "tools/test_queries.h"
#include "tools/test_scenario.h"
#include "tools/test_state.h"
#include "tools/test_steps.h"
#include "ui/game.h"
#include "ui/reset_callback.h"
#include "ui/ui_manager.h"

namespace App::Ts {
namespace {

using Lib::Ui::UiManager;
// Shared by the arena steps, so that the battles, the league and the trophies they deal with
// belong to the same arena.
constexpr std::string_view arena = Db::Globals::FIRST_ARENA;

Engine::World& World() { return Engine::World::Current(); }

// Closes all windows, topmost first. Returns false if there were none.
bool CloseAllWindows() {
  Lib::Ui::WindowManager& manager = UiManager::Current()->WindowManager;
  // This is a copy, so closing windows can't disturb the loop. A reference in it may have become
  // null by the time its turn comes, hence the check below.
  std::vector<Ref<Lib::Ui::WindowController>> openWindows = manager.Windows();
  for (const Ref<Lib::Ui::WindowController>& window : std::views::reverse(openWindows)) {
    if (window) manager.CloseWindow(window->Name(), /*immediately*/ true);
  }
  // Tells whether windows were open before this pass, not whether some are open now. CloseWindow
  // relies on this to repeat until a pass finds nothing.
  return !openWindows.empty();
}

// Returns a battle record in which the opponent dies immediately.
Battle::MissionRecordData MakeVictoryRecord() {
  using enum Battle::MissionRecordEventTypes;
  // Two events are enough: the player spawns a unit, then the enemy player dies. Both the mission
  // and the arena step send this record.
  return {.Events = {{.EventType = UnitSpawn, .Side = Battle::CombatSide::Player},
                     {.EventType = PlayerDeath, .Side = Battle::CombatSide::Enemy}}};
}

// Every mission type except MapPvp counts as a campaign mission. Starting and finishing a battle
// both use this function, so they report the same kind for the same mission.
bool IsCampaign(const std::string& mission) {
  return Player().Data.Missions[mission].MissionType != Db::MissionTypes::MapPvp;
}

struct FinalState : Command {};  // Base class for the final steps of a scenario.

struct IncrementLoop final : Command {
  std::string Name() const override { return "IncrementLoop"; }
  void Perform() override {
    Scenario().IncrementLoop();
    Finish();
  }
};

// Perform() only arms the command, and Update() tries until the map is ready. A missing or
// inactive map means waiting, as does a map that doesn't accept touches yet. An active map without
// an unlocked mission is a failure, even while touches are still blocked.
struct ClickMissionOnTheMap final : Command {
  std::string Name() const override { return "ClickMissionOnTheMap"; }
  void Perform() override { isPending = true; }
  void Update() override {
    Ref<Map::WorldMap> map = World().Get<Map::WorldMap>();
    if (!isPending || !map || !map->Active()) return;
    Ref<Map::BaseMission> pin = FindUnlockedMission();
    if (!pin) return Fail("No unlocked mission on the map found");
    if (!map->CanProcessTouchOnTheMap()) return;
    // Cleared before the click, so that another Update() can't click a second time.
    isPending = false;
    SetInfo("ClickMission " + pin->Id());
    pin->OnClick(pin->Id());
    Finish();
  }
  void Release() override { isPending = false; }
  bool isPending = false;  // Not in FIELDS: only needed while the command runs.
};

struct ClickPortalOnTheMap final : Command {
  std::string Name() const override { return "ClickPortalOnTheMap"; }
  void Perform() override {
    // Unlike ClickMissionOnTheMap, this step doesn't wait: windows are closed at once, and a
    // portal that isn't there yet is a failure.
    CloseAllWindows();
    Ref<Map::MapFinishButton> portal = World().Get<Map::MapFinishButton>();
    if (!portal) return Fail("No portal on the map found");
    SetInfo("Click Portal");
    portal->OnClick();
    Finish();
  }
};

// Closes either one window, which must be open, or all of them. With All set, WindowName is
// ignored and closing nothing is no failure.
struct CloseWindow final : Command {
  std::string WindowName;
  bool All = false;
  FIELDS_WITH_BASE(Command, WindowName, All)
  std::string Name() const override { return "CloseWindow: " + (All ? "All" : WindowName); }

  void Perform() override {
    if (All) {
      SetInfo("Closing all windows");
      CloseAllWindows();
      // Closing a window can let a queued one open. If that happens within the first second, the
      // first tick closes it and goes on waiting; the step finishes at the first tick that finds
      // no window. Without All, the timer stays empty and Update() does nothing.
      timer.emplace(1.0f);
    } else if (!UiManager::Current()->WindowManager.IsOpen(WindowName)) {
      Fail("No window " + WindowName + " found");
    } else {
      UiManager::Current()->WindowManager.CloseWindow(WindowName, /*immediately*/ true);
      Finish();
    }
  }
  void Update() override {
    // Queued windows may have opened in the meantime. Continue until there are none left.
    if (timer && timer->Update() && !CloseAllWindows()) Finish();
  }
  void Release() override { timer.reset(); }
  std::optional<Timer> timer;  // Not in FIELDS: only needed while the command runs.
};

// Polls once per second until the event has occurred. There is no time limit in the command
// itself.
struct WaitFor final : Command {
  enum class EventType { WindowExists, LoadingLayerOff };
  std::string ParamName;
  EventType Event = EventType::WindowExists;
  FIELDS_WITH_BASE(Command, ParamName, Event)
  std::string Name() const override { return "WaitFor"; }

  void Perform() override { CheckRepeatedly(); }
  // Each call either finishes the step or schedules the next check, so only one chain of checks
  // runs at a time.
  void CheckRepeatedly() {
    UiManager& ui = *UiManager::Current();
    if (Event == EventType::LoadingLayerOff) {
      // Without a scene canvas there is no loading layer to wait for, so this counts as done.
      if (!ui.SceneCanvas || !ui.SceneCanvas->NetActionLoading->IsActive()) return Finish();
      CallLater(this, 1, [this] { CheckRepeatedly(); });
    } else {
      // ParamName may be any part of the window's name, in any case. If it is empty, any open
      // window will do. The result is captured by value below, so it is the state before the delay
      // that counts: a window that opens after 0.4 seconds is missed at 0, found at 1 and ends the
      // step at 2.
      bool windowExists = std::ranges::any_of(ui.WindowManager.Windows(), [&](const auto& window) {
        return ContainsIgnoringCase(window->Name(), ParamName);
      });
      // Even if the window already exists, give it a second to finish opening.
      CallLater(this, 1, [this, windowExists] {
        if (windowExists) Finish();
        else CheckRepeatedly();
      });
    }
  }
  static bool ContainsIgnoringCase(std::string_view text, std::string_view part) {
    // The casts are needed because std::tolower is undefined for negative values, which a plain
    // char can have outside ASCII.
    auto areEqual = [](char a, char b) { return std::tolower(uint8_t(a)) == std::tolower(uint8_t(b)); };
    // An empty part needs its own test: the search would return an empty range for it, which
    // otherwise means that nothing was found.
    return part.empty() || !std::ranges::search(text, part, areEqual).empty();
  }
};
ENUM_NAMES(WaitFor::EventType, WindowExists, LoadingLayerOff)

struct OpenCardDetailForLeveledUpUnit final : Command {
  std::string Name() const override { return "OpenCardDetailForLeveledUpUnit"; }
  void Perform() override {
    Ref<Ui::CardController> card = FindCardForLevelUp();
    if (!card) return Fail("No card for a level up found");
    SetInfo("Openning CardDetail for " + card->Name());
    // SelectAction can be called without a check, because FindCardForLevelUp() skips cards that
    // have none.
    card->SelectAction(*card);
    Finish();
  }
};

// Taps the chest at intervals until its window closes. The taps come from Update(), but the end
// comes from the UI event, so the number of taps doesn't have to be known.
struct OpenChest final : Command {
  float TimeBetweenTap = 1;
  FIELDS_WITH_BASE(Command, TimeBetweenTap)
  std::string Name() const override { return "OpenChest"; }

  void Perform() override {
    Ref<Ui::ChestRewardController> chest = World().Get<Ui::ChestRewardController>();
    if (!chest) return Fail("No chest found");
    SetInfo("Openning Chest");
    button = chest->ChestButton;
    // The timer and the event handler are set up together, after the last possible failure.
    // Release() uses the timer as the sign that a handler was registered, so the two must stay
    // together. The first tap follows after one full interval.
    timer.emplace(TimeBetweenTap);
    Lib::Ui::Evt::Event::Register<&OpenChest::OnUiEvent>(this);
  }
  void Update() override {
    if (!timer || !timer->Update()) return;
    // The button may disappear with its window while the timer is still running, so it is checked
    // at each tap.
    if (button) button->Click();
    // The reward can raise the player's level, which opens another window.
    if (Ref<Ui::SummonerLevelUpController> level = World().Get<Ui::SummonerLevelUpController>()) level->Close();
  }
  void OnUiEvent(const Lib::Ui::Evt::Event& event) {
    if (event.Type == Lib::Ui::Evt::Types::WindowClose && event.Param == "ChestRewardWindow") Finish();
  }
  void Release() override {
    // Must be read before the timer is reset below. If no chest was found, it is false and there
    // is nothing to unregister.
    bool hasStarted = timer.has_value();  // Otherwise there is no event handler to remove.
    if (hasStarted && Lib::Ui::Evt::EventDispatcher::Current)
      Lib::Ui::Evt::Event::Unregister<&OpenChest::OnUiEvent>(this);
    timer.reset();
  }
  Ref<Engine::Button> button;  // Not in FIELDS: only needed while the command runs.
  std::optional<Timer> timer;  // Not in FIELDS: only needed while the command runs.
};

struct ResetProgress final : Command {
  std::string Name() const override { return "ResetProgress"; }
  void Perform() override {
    SetInfo("Reseting progress");
    Ref<Root> root = Root::Current();
    // Until the game has finished booting, the whole method is run again every second.
    if (!root || !root->BootFinished) return CallLater(this, 1, [this] { Perform(); });
    // The progress is reset before the restart, while the current game object can still be passed
    // to the callback.
    ResetCallback::Do(Game());
    root->Restart();
    Finish();
  }
};

// Plays the first unit card that is available. If there is none, the step doesn't fail but looks
// again after the next interval.
struct SpawnUnit final : Command {
  float Interval = 1;  // Seconds between checks for a playable card.
  FIELDS_WITH_BASE(Command, Interval)
  std::string Name() const override { return "SpawnUnit"; }
  void Perform() override { timer.emplace(Interval); }
  void Release() override { timer.reset(); }
  void Update() override {
    if (!timer || !timer->Update()) return;
    for (const Ref<Ui::BattleButtonController>& card : World().GetAll<Ui::BattleButtonController>()) {
      const Battle::UnitStats* unit = FindPlayableUnit(card->Params);
      if (!unit) continue;
      // Stops the checks before the card is used, so that one step plays one card.
      timer.reset();
      // The unit is only borrowed from the battle's data, so its name is read before the card is
      // played.
      SetInfo("Spawnig unit " + unit->Name);
      card->CallUseAction();
      return Finish();
    }
  }
  // Returns null if the card can't be played now or is a spell.
  static const Battle::UnitStats* FindPlayableUnit(const Ui::BattleButtonController::Param& card) {
    // The button at the index Next is skipped, and so are buttons that aren't connected to a
    // battle yet.
    if (!card.BattleButton || !card.Session || card.CardIndex == Ui::BattleButtonController::Next) return nullptr;
    if (!card.BattleButton->Available()) return nullptr;
    Battle::ComponentLookup& lookup = card.Session->BattleLogic()->Lookup;
    int entity = card.BattleButton->Entity;
    // Has() comes first, so that the lookup below is only made for an entity with stats. Entities
    // without them can't be spawned as units.
    if (!lookup.Stats.Has(entity)) return nullptr;
    const Battle::UnitStats* stats = lookup.Stats[entity].get();
    // EffectOnly marks a spell. The returned pointer still belongs to the lookup and shouldn't be
    // stored.
    return stats && !stats->EffectOnly ? stats : nullptr;
  }
  std::optional<Timer> timer;  // Not in FIELDS: only needed while the command runs.
};

struct WinTheBattle final : Command {
  std::string Name() const override { return "WinTheBattle"; }
  void Perform() override {
    SetInfo("WinTheBattle");
    // A false result is taken to mean that no battle is running. In contrast, NetWinBattle reports
    // a victory to the server and needs no battle on the screen.
    if (BattleCheats::WinGame()) Finish();
    else Fail("No BattleSession found");
  }
};

struct TestLabScenarioFinished final : Command {
  std::string Name() const override { return "TestLabScenarioFinished"; }
  // Adds the component on which Perform() depends. If several of these steps share an object, they
  // also share one TestLab.
  void Created() override { Owner()->GetOrAdd<TestLab>(); }
  void Perform() override {
    Get<TestLab>()->ScenarioFinished();
    Finish();
  }
};

struct WriteToInputField final : Command {
  std::string Text, TextFieldName;
  FIELDS_WITH_BASE(Command, Text, TextFieldName)
  std::string Name() const override { return "WriteToInputField: " + TextFieldName + " text: " + Text; }
  void Perform() override {
    for (const Ref<Engine::TextField>& field : World().GetAll<Engine::TextField>()) {
      // A part of the name is enough, but upper and lower case matter. Only the first matching
      // field is filled, so "Name" may hit "UserName" if that comes first.
      if (field->Owner()->Name.find(TextFieldName) == std::string::npos) continue;
      SetInfo("Writing to input " + Text);
      field->SetValue(Text);
      return Finish();
    }
    Fail("No input field " + TextFieldName + " found");
  }
};

// Commands that require the player to be signed in. Most of them send a request to the server directly.

struct FinishScenario final : NetCommand {
  // Hands over to the scenario's own OnFinish() and doesn't call Finish() for this step.
  void SendRequest() override { Scenario().OnFinish(); }
};

struct MoveToNextLeague final : NetCommand {
  void SendRequest() override {
    SetInfo("Actions.FinishMapLeague");
    // As in the other steps with a request, Finish() is called in the response handler, so the
    // step lasts until the server has answered.
    Player().Actions->Battles->FinishMapLeague(
        MakeHandler<Net::Api::FinishMapLeagueResponse>([this](auto&) { Finish(); }));
  }
};

struct NetStartBattle final : NetCommand {
  void SendRequest() override {
    // Prefers the last unlocked mission on the main path and falls back to the highest mission
    // reached. The step only fails if both are empty.
    std::string mission = Map::WorldMapUtils::GetLastUnlockedMainPathMissionId();
    if (mission.empty()) mission = Player().GetHighestMissionReached();
    if (mission.empty()) return Fail("No mission to start found");
    // NetWinBattle reads the mission under this key, so the two steps belong together in this
    // order. The ID is known before the request, so it can be saved without waiting for the
    // response.
    SaveData("battleMissionId", mission);
    SetInfo("Actions.StartMission " + mission);
    Player().Actions->Battles->StartMission(mission, IsCampaign(mission), Player().Profile.Cards.CurrentTeam,
                                            MakeHandler<Net::Api::StartMissionResponse>([this](auto&) { Finish(); }));
  }
};

struct NetWinBattle final : NetCommand {
  void SendRequest() override {
    auto mission = TakeData<std::string>("battleMissionId");
    Player().Actions->Battles->FinishMission(mission, IsCampaign(mission), MakeVictoryRecord(),
                                             MakeHandler<Net::Api::FinishMissionResponse>([this](const auto& response) {
                                               // Stored before Finish(), so that the response is
                                               // available as soon as the next step runs.
                                               Game().PersistentData->PushData("FinishMissionResp", response);
                                               Finish();
                                             }));
    SetInfo("Actions.FinishMission " + mission);
  }
};

struct NetGetPvpCandiate final : NetCommand {
  std::string Name() const override { return "GetPvpCandidate"; }
  void SendRequest() override {
    SetInfo("Actions.GetPvpCandidate");
    // The response isn't used here; the step only waits for it.
    Player().Actions->Battles->GetPvpCandidate(
        std::string(arena), /*refresh*/ false, /*missionId*/ "", /*map*/ false, /*adWatched*/ false,
        MakeHandler<Net::Api::GetPvpCandidateResponse>([this](auto&) { Finish(); }));
  }
};

struct NetStartArenaBattle final : NetCommand {
  std::string Name() const override { return "NetStartArenaBattle"; }
  void SendRequest() override {
    SetInfo("Actions.StartMission ");
    Player().Actions->Battles->StartPvpMission(
        std::string(arena), Player().Profile.Cards.CurrentTeam,
        MakeHandler<Net::Api::StartPvpMissionResponse>([this](const auto& response) {
          // The server assigns this ID, so unlike a campaign mission it can only be saved once the
          // response is there.
          SaveData("pvpMissionId", response.PvpMissionId);
          Finish();
        }));
  }
  void OnResponseLost() override { SendRequest(); }  // Try again, because the next step needs the battle's ID.
};

struct NetWinArenaBattle final : NetCommand {
  std::string Name() const override { return "NetWinArenaBattle"; }
  void SendRequest() override {
    // Needs the ID that NetStartArenaBattle saved under the same key.
    auto battle = TakeData<int64_t>("pvpMissionId");
    Player().Actions->Battles->FinishPvpMission(
        std::string(arena), battle, /*win*/ true, MakeVictoryRecord(),
        MakeHandler<Net::Api::FinishPvpMissionResponse>([this](auto&) { Finish(); }));
    SetInfo("Actions.FinishPvpMission");
  }
};

// A player without an entry for the arena is treated as being in league 0.
int ArenaLeague() {
  const int* league = Player().Profile.LeagueIndexes.Find(arena);
  return league ? *league : 0;
}

struct NetGetArenaLeaderboard final : NetCommand {
  std::string Name() const override { return "NetGetArenaLeaderboard"; }
  void SendRequest() override {
    SetInfo(fmt::format("Actions.GetLeagueLeaderboard {}", ArenaLeague()));
    Player().Actions->Leaderboards->GetLeagueLeaderboard(
        std::string(arena), ArenaLeague(), MakeHandler<Net::Api::GetLeaderboardResponse>([this](const auto& response) {
          // PrintPlayerLeagueStatus evaluates this later, so it must run after this step. That is
          // also why a lost response leads to another request.
          SaveData("leaderboardResponse", response);
          Finish();
        }));
  }
  void OnResponseLost() override { SendRequest(); }
};

struct PrintPlayerLeagueStatus final : NetCommand {
  void SendRequest() override {
    auto leaderboard = TakeData<Net::Api::GetLeaderboardResponse>("leaderboardResponse");
    const int* trophies = Player().Profile.Trophies.Find(arena);
    // Searches for the record whose Key is the user's own key, relying on the server's order for
    // the rank.
    auto ownRecord = std::ranges::find(leaderboard.Records, Game().Session->UserKey(),
                                       &Net::Api::GetLeaderboardResponse::Record::Key);
    bool isListed = ownRecord != leaderboard.Records.end();
    // Ranks start at 1 and 0 means not listed: the third of 50 records has index 2 and is shown as
    // "3/50", a missing player as "0/50".
    auto rank = isListed ? ownRecord - leaderboard.Records.begin() + 1 : 0;
    SetInfo(fmt::format("League:{} trophies:{}  {}/{}", ArenaLeague(), trophies ? *trophies : 0, rank,
                        leaderboard.Records.size()));
    Finish();
  }
};

}  // namespace

void RegisterCommands(Engine::ComponentRegistry& classes) {
  // These three have no behavior of their own and differ only in their registered names. They are
  // local to this function, where their names don't get mixed up with the methods Fail() and
  // Finish() of the commands.
  struct Fail final : FinalState {};
  struct Finish final : FinalState {};
  struct InternalFail final : FinalState {};
  classes.Add<Fail>("Ts.Fail");
  classes.Add<Finish>("Ts.Finish");
  classes.Add<InternalFail>("Ts.InternalFail");
// Derives the registered name from the class name, so STEP(WaitFor) registers "Ts.WaitFor".
// Renaming a class therefore changes this name as well, while the text from its Name() method has
// no influence on it.
#define STEP(name) classes.Add<name>("Ts." #name)
  STEP(IncrementLoop);
  STEP(ClickMissionOnTheMap);
  STEP(ClickPortalOnTheMap);
  STEP(CloseWindow);
  STEP(WaitFor);
  STEP(OpenCardDetailForLeveledUpUnit);
  STEP(OpenChest);
  STEP(ResetProgress);
  STEP(SpawnUnit);
  STEP(TestLabScenarioFinished);
  STEP(WinTheBattle);
  STEP(WriteToInputField);
  STEP(FinishScenario);
  STEP(MoveToNextLeague);
  STEP(NetStartBattle);
  STEP(NetWinBattle);
  STEP(NetGetPvpCandiate);
  STEP(NetStartArenaBattle);
  STEP(NetWinArenaBattle);
  STEP(NetGetArenaLeaderboard);
  STEP(PrintPlayerLeagueStatus);
#undef STEP
}

}  // namespace App::Ts
