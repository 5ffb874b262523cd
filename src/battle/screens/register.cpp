/*
 * Makes the battle screens' component classes known to a world, and fills the global table of
 * window samples. Each sample is a function that builds its window's parameters only when it is
 * called, so registration itself creates no battle data. The samples all rest on one helper, which
 * makes up a finished battle and also pushes a matching chest reward into the persistent data.
 */
#include "battle/screens/register.h"

#include "battle/screens/battle_end.h"
#include "battle/screens/difficulty_meter.h"
#include "battle/screens/endless_window.h"
#include "battle/screens/lose_window.h"
#include "battle/screens/matchmaker_window.h"
#include "battle/screens/post_battle_window.h"
#include "battle/screens/versus_view.h"
#include "battle/screens/versus_window.h"
#include "battle/screens/win_lose_window.h"
#include "data/data.h"
#include "data/globals.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui/window_samples.h"
#include "ui_common/chest_data.h"

namespace App {

// Returns a sample result of an arena battle, so that the windows can be shown without a battle.
static std::shared_ptr<const Vis::BattleResult> SampleResult(Vis::ResultStatus status = Vis::ResultStatus::Won) {
  // Any status other than Won gets the values of a defeat. A win gives 340 soft, 4 hard, 25
  // experience and +28 trophies, while a defeat gives an empty reward and -18 trophies.
  bool isWon = status == Vis::ResultStatus::Won;
  Ui::Data::ChestData reward(isWon ? Db::Reward{.Soft = 340, .Hard = 4, .Experience = 25} : Db::Reward(), "");
  reward.Trophies = isWon ? 28 : -18;
  // The reward isn't part of the returned result. It is stored under its own key, so each call
  // changes global state.
  Game().PersistentData->PushData(Ui::KvUiConfig::DataKey::ChestData, reward);
  auto battle = std::make_shared<Vis::PostBattleModel>();
  battle->InputBattleParams = std::make_shared<Vis::PreBattleModel>();
  battle->InputBattleParams->Mode = Battle::BattleModes::Pvp;
  battle->BattleRecord.Mode = Battle::BattleModes::Sync;  // So that no window waits for a response from the server.
  battle->InputBattleParams->Arena = Db::Globals::FIRST_ARENA;
  auto result = std::make_shared<Vis::BattleResult>();
  result->Status = status;
  result->PostBattleModel = battle;
  return result;
}

void RegisterBattleScreens(Engine::World& world) {
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<Vis::FinishBattleFlowResolver, Ui::DifficultyMeterWidget, Ui::WinEndlessController>();
  classes.Add<Ui::LoseController, Ui::SyncPvpMatchmakerController, Ui::PostBattleController, Ui::PostBattleView>();
  classes.Add<Ui::ScoreItem, Ui::VersusWindowController, Ui::VersusWindowView, Ui::WinLoseController>();
  classes.Add<Ui::WinLoseView, Ui::PostBattleRewardItem>();

  Lib::Ui::WindowSamples["EndlessRewardWindow"] = [] { return SampleResult(); };
  Lib::Ui::WindowSamples["LoseWindow"] = [] { return SampleResult(Vis::ResultStatus::Lost); };
  for (const char* window : {"PostBattleWindow", "PostBattleWindowNoEggs"}) {
    // Captures a pointer to a string literal, which stays valid after the loop has ended.
    Lib::Ui::WindowSamples[window] = [window] {
      Ui::PostBattleController::Params params;
      params.BattleResult = SampleResult();
      params.EnemyCustomization.BodyId = params.EnemyName = "Rocko";
      bool allSlotsFull = std::string_view(window) == "PostBattleWindowNoEggs";  // Each window shows one chest variant.
      params.RewardItems = {.ChestType = "golden", .AllSlotsFull = allSlotsFull, .Coins = 340};
      // Continue and rematch share one action: a sample has no battle to go on with, so both just
      // close the window.
      params.ContinueAction =
          params.RematchAction = [window] { Lib::Ui::UiManager::Current()->WindowManager.CloseWindow(window); };
      return params;
    };
  }
  for (const char* window : {"WinLoseWindow", "VyxOMatWinLoseWindow"})
    Lib::Ui::WindowSamples[window] = [] { return Ui::WinLoseController::WinLoseParams{SampleResult(), {}}; };
}

}  // namespace App
