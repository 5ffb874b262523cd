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

// Shows what the summoner has gained with a new level, line by line. A tap shows the remaining lines at once or, after
// the last line, closes the window.
class SummonerLevelUpController final : public Lib::Ui::WindowController {
public:
  // A line with a value that has grown. The animation of its row has the trigger "Grow".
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
  // Seconds until the first line changes, and between two lines.
  float StartAnimTimer = 1.5f;
  float StatsAnimTimer = 0.5f;
  FIELDS_WITH_BASE(WindowController, Summoner, SummonerLevelTxt, SummonerHeroNameTxt, LblXP, ImgXpBarFill, Health,
                   Attack, Coins, Gems, StartAnimTimer, StatsAnimTimer)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Frame() override;
  void Close();  // Does the same as a tap: shows the remaining lines or, after the last one, closes the window.
  static Db::Reward GetRewardsSince(int previousLevel);  // Returns the rewards of the levels since `previousLevel`.

private:
  struct Step {
    const SummonerUpgradeItem* Line;
    int PreviousValue;
    int AddedValue;
  };
  void ShowExperience();
  void PrepareLine(const SummonerUpgradeItem& line, int previousValue, int addedValue, bool isVisible);
  Engine::Coroutine ShowGains();
  void RevealLine(const Step& step);

  SummonerLvlUpParams params;
  std::vector<Step> steps;  // Lines that haven't changed yet.
  int revealedCount = 0;
  Engine::CoroutineHandle gainAnimation;
  bool wasTouched = false;  // True if the current touch began in this window.
};

}  // namespace App::Ui
