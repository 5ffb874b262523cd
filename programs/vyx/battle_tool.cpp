/*
 * Starts one battle from a scenario file, and gives scripts text commands to steer a running
 * battle or to open the windows around it. ShowBattle prepares the session class and the game's
 * services before it loads a scene. The script commands take their words as a list and throw Error
 * when a required one is missing. ControlBattle answers with the battle's state, while the others
 * return an empty string, because their result appears on the screen.
 */
#include "battle_tool.h"

#include <fmt/format.h>

#include <cstdio>
#include <cstdlib>

#include "battle/screens/matchmaker_window.h"
#include "battle/screens/versus_launcher.h"
#include "battle/view/battle_visual.h"
#include "battle/view/scenario_session.h"
#include "data/globals.h"
#include "data/user.h"
#include "map/world_map.h"
#include "net/battle_actions.h"
#include "res/sound_manager.h"
#include "startup/root.h"
#include "tools/battle_cheats.h"
#include "ui/event.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

using namespace App;

void ShowBattle(Engine::World& world, const std::string& file) {
  auto scenario = std::make_shared<Battle::Scenario>(Battle::Scenario::Load(file));
  // Unknown fields are only printed, so the battle still starts. Too many cards, in contrast, stop
  // the function before it has changed the world.
  for (const std::string& change : scenario->FindUnknownFields()) std::fprintf(stderr, "%s\n", change.c_str());
  constexpr size_t maxCards = Usr::Data::CardTeams::MaxInTeam;
  if (size_t cardCount = scenario->Left.Cards.size(); cardCount > maxCards)
    throw Error(fmt::format("{}: the left side has {} cards, but only {} can be shown", file, cardCount, maxCards));
  // The session gets its scenario through a static member, not as an argument, so set it before
  // the scene is loaded.
  Vis::ScenarioSession::Scenario = scenario;
  // Replaces the session that plays the player's own battles.
  world.Classes.Add<Vis::ScenarioSession>("BattleSession");
  Root::Instance();  // Creates the game's services, but doesn't start the game, so load its sounds here.
  Game().SoundManager->LoadSoundDef();
  // The scene depends on a rule of the battle, so a world is made from the scenario just to read
  // it. The name is kept as a string because the handler below needs its own copy.
  std::string scene(scenario->MakeWorld()->RandomDecks.Enabled ? Ui::KvUiConfig::Scene::GameRandomDeck
                                                               : Ui::KvUiConfig::Scene::Game);
  world.LoadScene(scene);
  // There is no lobby, so restart the battle when the player leaves it.
  using Lib::Ui::Evt::Types, Lib::Ui::Evt::EventDispatcher;
  // The handler runs after this function has returned, so it captures the scene by value.
  EventDispatcher::Current->ForType(Types::BattleQuit).Add([scene](const std::string&) {
    Lib::Ui::UiManager::Current()->LoadScene(scene);
  });
}

std::string ControlBattle(const std::vector<std::string>& arguments) {
  Ref<Vis::BattleSession> session = Engine::World::Current().Get<Vis::BattleSession>();
  // All commands, even unknown ones, get "no battle" until there is a session, its logic and a
  // model for the local player.
  const Battle::BattleLogic* loadedBattle = session ? session->BattleLogic() : nullptr;
  if (!loadedBattle || !loadedBattle->GetBattleModel(loadedBattle->LocalPlayerId())) return "no battle\n";
  // Without arguments the command is empty, which matches no branch and only reports the state.
  // "speed" without a number falls through to the error.
  std::string command = arguments.empty() ? "" : arguments[0];
  if (command == "pause") session->Pause(/*logicOnly*/ false);
  else if (command == "resume") session->Resume();
  else if (command == "speed" && arguments.size() > 1)
    session->SetDebugSpeed(std::strtof(arguments[1].c_str(), nullptr));
  else if (command == "autoplay") session->SetAutoplay(true);
  else if (command == "win") BattleCheats::WinGame();
  else if (!command.empty())
    throw Error("unknown command \"battle " + command + "\": expected pause, resume, speed NUMBER, autoplay or win");
  // The logic is fetched again so that the reply describes the battle after the command. For
  // example: "battle at 1500 ms, 30 steps, 12 bodies, paused".
  const Battle::BattleLogic& logic = *session->BattleLogic();
  return fmt::format("battle at {} ms, {} steps, {} bodies{}{}\n", logic.PlayTime, logic.Frame,
                     session->BattleVisual()->Manager.VisualEntities().size(), session->IsPaused() ? ", paused" : "",
                     logic.GameOver ? ", over" : "");
}

std::string OpenVersus(const std::vector<std::string>& arguments) {
  if (arguments.empty()) throw Error("\"versus\" needs a mission or \"arena\"");
  Net::NetActions& actions = *Player().Actions;
  if (arguments[0] == "arena") {
    // An arena window needs an opponent, so it is opened by the callback that receives the reply.
    actions.Battles->GetPvpCandidate(std::string(Db::Globals::FIRST_ARENA), /*refresh*/ false, /*missionId*/ "",
                                     /*isMap*/ false, /*adWatched*/ false,
                                     [](const auto& reply) { Ui::VersusWindowLauncher::LaunchForArenaBattle(reply); });
    return "";
  }
  const std::string& mission = arguments[0];
  if (Player().Data.Missions[mission].MissionType == Db::MissionTypes::MapPvp) {
    // The callback copies the mission ID, because the reference points into the caller's
    // arguments. Other mission types need no candidate, so their window opens directly.
    actions.Battles->GetPvpCandidate(
        "Map", /*refresh*/ false, mission, /*isMap*/ true, /*adWatched*/ false,
        [mission](const auto& reply) { Ui::VersusWindowLauncher::LaunchForMapPvpBattle(mission, reply); });
  } else {
    Ui::VersusWindowLauncher::LaunchForPveBattle(mission);
  }
  return "";
}

std::string FindMatch(const std::vector<std::string>&) {
  Lib::Ui::UiContext& context = Game();
  // The arguments are ignored. The reply's battle address is passed on to the matchmaker window as
  // its parameter, so the window opens only once the reply is there.
  context.User->Actions->Battles->StartSyncPvpMission(
      std::string(Db::Globals::FIRST_ARENA), [](const Net::Api::StartSyncPvpMissionResponse& reply) {
        Lib::Ui::UiManager::Current()->WindowManager.OpenWindow(
            Ui::KvUiConfig::Window::SyncPvpMatchmakerWindow,
            Ui::SyncPvpMatchmakerController::SyncPvpMatchmakerParams{reply.BattleUrl});
      });
  return "";
}

std::string ShowRegion(const std::vector<std::string>& arguments) {
  if (arguments.size() != 2) throw Error("\"region\" needs a league and a region, as in: region 2 1");
  // Both numbers are passed on as typed, without subtracting one. Text that doesn't start with a
  // number makes std::stoi throw its own exception instead of Error.
  Engine::World::Current().Get<App::Map::WorldMap>()->Set({std::stoi(arguments[0]), std::stoi(arguments[1])});
  return "";
}
