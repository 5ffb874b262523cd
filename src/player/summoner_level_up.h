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

// What "NewSummonerLevelUpWindow" gets.
struct SummonerLvlUpParams {
  enum class Destination { PVE, PVP, OTHER };  // It leads on to the map, to the arena, or just closes.

  Destination OpenAfter = Destination::OTHER;
  bool GoToNextMission = false;  // The map may offer it by itself.
  int FromLevel = -1;            // The one before; -1 is one less than now.
};

// The summoner has reached a new level: what it brought appears line by line. A tap shows all of it at once, the next
// one leads on.
class SummonerLevelUpController final : public Lib::Ui::WindowController {
public:
  // One line of what grows. Its row shows that by the trigger "Grow".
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
  float StartAnimTimer = 1.5f;  // Seconds until the first gain, and from one to the next.
  float StatsAnimTimer = 0.5f;
  FIELDS_WITH_BASE(WindowController, Summoner, SummonerLevelTxt, SummonerHeroNameTxt, LblXP, ImgXpBarFill, Health,
                   Attack, Coins, Gems, StartAnimTimer, StatsAnimTimer)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Frame() override;
  void Close();                                   // As a tap.
  static Db::Reward GetRewardsSince(int before);  // What the levels after that one have brought.

private:
  struct Step {
    const SummonerUpgradeItem* Shown;
    int Before;
    int Added;
  };
  void ShowExperience();
  void Prepare(const SummonerUpgradeItem& gain, int before, int added, bool isShown);
  Engine::Coroutine ShowGains();
  void Reveal(const Step& step);

  SummonerLvlUpParams params;
  std::vector<Step> steps;  // Gains that are still to come.
  int revealed = 0;
  Engine::CoroutineHandle show;
  bool wasTouched = false;  // By the finger that is down.
};

}  // namespace App::Ui
