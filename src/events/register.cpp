/*
 * Registers the component classes of the live event windows with a world and fills the table of
 * window samples. Each sample is a function that builds its parameter when called, so registering
 * creates no models. The samples have to match what the windows' Init methods read, including
 * nested objects.
 */
#include "events/register.h"

#include "events/beat_them_up.h"
#include "events/booster_strip.h"
#include "events/dungeon_loot.h"
#include "events/event_controller.h"
#include "events/event_info.h"
#include "events/event_introduction.h"
#include "events/event_leaderboard.h"
#include "events/event_result.h"
#include "events/hunter.h"
#include "events/map_notif_item.h"
#include "events/news_button.h"
#include "ui/window_samples.h"

namespace App {

void RegisterEvents(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<MapNotifItemController, GameEventsLandingBtn, GameEventsNotifController, EventTheme, EventView>();
  classes.Add<EventController, StaminaController, EventIntroductionController>();

  classes.Add<BeatThemUpController, BeatEmUpRewardController, HunterEventController, HunterResultController>();
  classes.Add<EventButtonController, EventInfoData, EventInfoController, BoosterItemController, BoostersController>();
  classes.Add<DungeonReward, DungeonRewardFactory, DungeonLootAnimSequence, DungeonLootController>();
  classes.Add<EventLeaderRewardController, EventLeaderboardController, EventLeaderboardMember>();

  // Sample parameters that let tools open each window on its own.
  auto& samples = Lib::Ui::WindowSamples;
  // Returns a function that keeps only the pointer to the ID, so pass string literals, which
  // outlive it.
  auto makeEventModel = [](const char* id) { return [id] { return std::make_shared<EventModel>(id); }; };
  samples["EventIntroductionWindow"] = makeEventModel("cake_run");
  // The same parameter that the bell passes: the window was not opened automatically.
  samples["EventInfoWindow"] = [] { return false; };
  samples["SoloEventWindow"] = makeEventModel("cake_run");
  samples["BeatThemUpWindow"] = makeEventModel("big_drum");
  samples["DungeonLootWindow"] = makeEventModel("wishing_well");
  samples["HunterWindow"] = makeEventModel("fox_hunt");
  samples["EventLeaderboardWindow"] = [] { return EvtLeaderParams{std::make_shared<EventModel>("big_drum")}; };
  // Copies the entry, so the line above must run first.
  samples["EventLeaderboardWindow2"] = samples["EventLeaderboardWindow"];
  samples["EventLeaderboardRewardWindow"] = [] {
    auto message = std::make_shared<Usr::Data::EventResultMessage>();
    message->EventNameTxtId = "STR_EVENT_BIG_DRUM";
    message->Score = 40250;
    message->LeaderboardPosition = 3;
    message->TierRewards = {{.SC = 1000,
                             .HC = 50,
                             .CardId = "Knight1",
                             .CardAmount = 15,
                             .ChestId = "giant_1",
                             .ChestReward = {.Soft = 120, .Hard = 5}}};
    return EventResultParams{message};
  };
  // HunterResultController::Init follows PostBattleModel and InputBattleParams without null
  // checks, so both must be filled in here.
  auto makeBattleResult = [](const char* id) {
    return [id] {
      auto input = std::make_shared<Vis::PreBattleModel>();
      input->EventId = id;
      auto result = std::make_shared<Vis::BattleResult>();
      result->PostBattleModel = std::make_shared<Vis::PostBattleModel>();
      result->PostBattleModel->InputBattleParams = std::move(input);
      result->PostBattleModel->DamageDone = 12480;
      // Gives the first four rarities 7, 5, 3 and 1 kills, 16 in total.
      for (int i = 0; i < 4; i++) result->PostBattleModel->HunterKills.Set(Db::Rarities[i], 7 - 2 * i);
      // Init receives a std::any, which can only be read as the exact type it holds. The
      // conversion therefore fixes the type as a pointer to a const result.
      return std::shared_ptr<const Vis::BattleResult>(std::move(result));
    };
  };
  samples["BeatEmUpRewardWindow"] = makeBattleResult("big_drum");
  samples["HunterResultWindow"] = makeBattleResult("fox_hunt");
}

}  // namespace App
