/*
 * Adds the component types for chests, chest windows and event rewards to the world's registry,
 * and stores sample parameters for two chest windows. The samples are functions, so the sample
 * chest is built when a tool asks for it. That matters because building it reads Player() and
 * Game(), which the registration itself doesn't touch.
 */
#include "rewards/register.h"

#include "rewards/chest_card.h"
#include "rewards/chest_drops.h"
#include "rewards/chest_reward_window.h"
#include "rewards/chest_slot_controller.h"
#include "rewards/event_reward.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/window_samples.h"
#include "ui_common/chest_data.h"

namespace App {

// A chest with coins, gems, XP and cards of each rarity.
static Ui::ChestParams CreateSampleChest() {
  Ui::Data::ChestData chest;
  chest.ChestVisual = "golden";
  chest.ChestStars = 3;
  chest.SC = 340;
  chest.HC = 12;
  chest.UserXp = 20;
  // Takes the first unit of each rarity that isn't marked ComingSoon and adds 5 of it. A rarity
  // without such a unit adds nothing.
  for (std::string_view rarity : Db::Rarities) {
    for (const auto& [id, unit] : Player().Data.Units) {
      if (unit.Rarity != rarity || unit.ComingSoon) continue;
      chest.Drops.Set(id, 5);
      break;
    }
  }
  // The contents travel through PersistentData under the ChestData key, while the returned
  // ChestParams keep their defaults.
  Game().PersistentData->PushData(Ui::KvUiConfig::DataKey::ChestData, std::move(chest));
  return {};
}

void RegisterRewards(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<CardGrid, CardReleaser, CardZCoordModifier, Chest, ChestDetail, ChestDropDetailItem, ChestDropItem>();
  classes.Add<ChestDropsWindowController, ChestInfoController, ChestInfoOpener, ChestRewardController>();
  classes.Add<ChestRewardInfo, ChestSlotController, EventLeaderboardReward, EventReward, EventRewardFactory>();
  classes.Add<ItemChestCardController, ResourcesCounterBar, UnitChestCardController>();

  // Sample parameters for tools that open a single window.
  Lib::Ui::WindowSamples["ChestRewardWindow"] = [] { return CreateSampleChest(); };
  Lib::Ui::WindowSamples["ChestDropsWindow"] = [] { return ChestDropsWindowController::ChestDropsData{2, "Arena 3"}; };
}

}  // namespace App
