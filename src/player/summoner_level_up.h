#pragma once

#include <string>
#include <vector>

#include "data/reward.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/coroutine.h"
#include "player/summoner_stage.h"
#include "ui/window.h"

namespace App::Ui {

// The parameter of "NewSummonerLevelUpWindow".
struct SummonerLvlUpParams {
  enum class Destination { PVE, PVP, OTHER };  // Opens the map, opens the arena, or only closes the window.

  Destination OpenAfter = Destination::OTHER;
  bool GoToNextMission = false;  // Allows the map to offer the next mission automatically.
  int FromLevel = -1;            // The previous level. -1 means one less than the current level.
};

// Announces that the summoner has reached a new level. First shows the previous health, attack, coins and gems, and
// then reveals the gains line by line. A tap reveals all remaining gains or, after the last one, closes the window.
class SummonerLevelUpController final : public Lib::Ui::WindowController {
public:
  // A line with the previous value and the gain. The "Grow" trigger of the row's animator reveals the gain.
  struct SummonerUpgradeItem {
    Ref<Engine::Animator> Row;
    Ref<Engine::Label> Value;
    Ref<Engine::Label> Addon;
    FIELDS(Row, Value, Addon)
  };

  RequiredRef<SummonerStage> Summoner;
  RequiredRef<Engine::Label> SummonerLevelTxt;
  RequiredRef<Engine::Label> SummonerHeroNameTxt;
  RequiredRef<Engine::Label> LblXP;
  RequiredRef<Engine::Image> ImgXpBarFill;
  SummonerUpgradeItem Health, Attack, Coins, Gems;
  // Seconds until the first gain is shown, and between two gains.
  float StartAnimTimer = 1.5f;
  float StatsAnimTimer = 0.5f;
  FIELDS_WITH_BASE(WindowController, Summoner, SummonerLevelTxt, SummonerHeroNameTxt, LblXP, ImgXpBarFill, Health,
                   Attack, Coins, Gems, StartAnimTimer, StatsAnimTimer)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Frame() override;
  void Close();  // Does the same as a tap: shows the remaining gains or, after the last one, closes the window.
  static Db::Reward GetRewardsSince(int previousLevel);  // Returns the rewards of all levels after `previousLevel`.

private:
  void ShowExperience();
  void PrepareLine(const SummonerUpgradeItem& line, int previousValue, int addedValue, bool isVisible);
  Engine::Coroutine ShowGains();
  void RevealGain(const SummonerUpgradeItem& line);

  SummonerLvlUpParams params;
  std::vector<const SummonerUpgradeItem*> hiddenGains;  // The lines whose gain isn't shown yet.
  int revealedCount = 0;
  Engine::CoroutineHandle gainAnimation;
  bool wasTouched = false;  // True if a touch has begun since the window opened.
};

}  // namespace App::Ui
