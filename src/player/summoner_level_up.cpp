/*
 * Runs the window that announces a new level. Init works out the old values and the gains, writes
 * both into the lines, queues the lines that have something to reveal in hiddenGains, and starts
 * the ShowGains coroutine. That coroutine takes lines off the queue one at a time, while Frame
 * passes taps and the back key to Close. Close and the coroutine share the queue and the
 * coroutine's handle: while the animation runs, Close empties the queue at once, and afterwards it
 * closes windows or loads the map scene.
 */
#include "player/summoner_level_up.h"

#include <algorithm>
#include <map>

#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/input.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
namespace Windows = KvUiConfig::Window;

static std::string FormatNumber(int number) { return TextUtils::GetNumberWithSpacing(number); }

// Levels count from 1, so level 1 is at index 0. Level 0, a negative level or one past the end of
// the table gives a default definition instead of reading out of bounds.
static Db::UserLevelDefinition GetLevelDefinition(int level) {
  const std::vector<Db::UserLevelDefinition>& levels = Player().Data.UserLevels;
  return size_t(level) <= levels.size() && level > 0 ? levels[size_t(level) - 1] : Db::UserLevelDefinition{};
}

Db::Reward SummonerLevelUpController::GetRewardsSince(int previousLevel) {
  Db::Reward rewards;
  // Going from level 5 to level 7 adds up levels 6 and 7. If previousLevel is the current level or
  // higher, the loop doesn't run and the reward stays as constructed.
  for (int level = previousLevel + 1; level <= Player().Profile.Level; level++) {
    rewards.Soft += GetLevelDefinition(level).SC;
    rewards.Hard += GetLevelDefinition(level).HC;
  }
  return rewards;
}

void SummonerLevelUpController::Init(const std::any& param) {
  // Throws std::bad_any_cast if the window is opened with a parameter of another type, or with
  // none.
  params = std::any_cast<const SummonerLvlUpParams&>(param);
  const Usr::User& player = Player();
  int currentLevel = player.Profile.Level;
  // The lower limit matters at level 1, where -1 would otherwise lead to level 0. Both levels are
  // then 1 and there are no gains to show.
  int previousLevel = std::max(1, params.FromLevel == -1 ? currentLevel - 1 : params.FromLevel);
  Db::Reward rewards = GetRewardsSince(previousLevel);

  SummonerHeroNameTxt->SetText(TextUtils::GetOwnName(player.Profile.Name));
  SummonerLevelTxt->SetText(Translate("STR_LEVEL") + " " + std::to_string(currentLevel));
  ShowExperience();
  Summoner->ShowPlayer();

  hiddenGains.clear();
  int previousHealth = GetLevelDefinition(previousLevel).Health;
  PrepareLine(Health, previousHealth, GetLevelDefinition(currentLevel).Health - previousHealth,
              /*isVisible*/ true);
  const Db::CustomSettings* settings = player.Data.CustomSettings.Find("default");
  bool canAttack = settings && settings->SummonerAttacks && settings->SummonerAttacks->Enabled;
  int previousAttack = player.Data.Utils.ScaleCharacterAttack(previousLevel);
  PrepareLine(Attack, previousAttack, player.Data.Utils.ScaleCharacterAttack(currentLevel) - previousAttack, canAttack);
  // The balance in the profile is taken to include the rewards already. With 1000 coins and a
  // reward of 200, the line reads 800 and +200.
  PrepareLine(Coins, player.Profile.SoftCurrency - rewards.Soft, rewards.Soft, rewards.Soft > 0);
  PrepareLine(Gems, player.Profile.HardCurrency - rewards.Hard, rewards.Hard, rewards.Hard > 0);
  wasTouched = false;
  gainAnimation = Engine::Run(this, ShowGains());
}

void SummonerLevelUpController::PrepareLine(const SummonerUpgradeItem& line, int previousValue, int addedValue,
                                            bool isVisible) {
  line.Row->Owner()->SetActive(isVisible);
  line.Value->SetText(FormatNumber(previousValue));
  line.Addon->SetText("+" + FormatNumber(addedValue));
  // The queue stores addresses, so the lines passed in must outlive it, as the controller's own
  // members do. A visible line without a gain shows its "+0" text but is never triggered.
  if (isVisible && addedValue > 0) hiddenGains.push_back(&line);
}

void SummonerLevelUpController::ShowExperience() {
  const Usr::User& player = Player();
  bool isMaxLevel = player.Profile.Level >= player.Data.Globals.MaxSummonerLevel();
  int xp = player.Profile.CurrentXp;
  // Zero marks the highest level, for which the bar is drawn full below. Otherwise 150 of 600
  // points fill a quarter of it, and negative experience counts as an empty bar.
  int requiredXp = isMaxLevel ? 0 : player.XpToNextLevel();
  LblXP->SetText(isMaxLevel ? Translate("STR_UNIT_PROGRESS_MAX")
                            : TextUtils::GetNumberWithSpacing(xp) + "/" + TextUtils::GetNumberWithSpacing(requiredXp));
  ImgXpBarFill->SetFill(requiredXp > 0 ? float(std::max(xp, 0)) / float(requiredXp) : 1);
}

Engine::Coroutine SummonerLevelUpController::ShowGains() {
  Context->SoundManager->PlaySfx("Player_levelup");
  co_await Engine::Seconds(StartAnimTimer);
  while (!hiddenGains.empty()) {
    const SummonerUpgradeItem& line = *hiddenGains.front();
    // The line leaves the queue before the coroutine waits again, so a tap during the wait doesn't
    // reveal it a second time.
    hiddenGains.erase(hiddenGains.begin());
    RevealGain(line);
    // There is no wait after the last line, so the coroutine ends right away and the next tap can
    // close the window. With the default timers, four gains appear after 1.5, 2, 2.5 and 3
    // seconds.
    if (!hiddenGains.empty()) co_await Engine::Seconds(StatsAnimTimer);
  }
}

void SummonerLevelUpController::RevealGain(const SummonerUpgradeItem& line) {
  line.Row->Trigger("Grow");
  // The number passed with the sound rises by one for each gain, whether the coroutine or a tap
  // reveals it.
  Context->SoundManager->PlayNote("StatUp", ++revealedCount);
}

// Reacts to taps and the back key. Ignores the release of the touch that opened the window.
void SummonerLevelUpController::Frame() {
  if (Engine::Input.WasPressed()) wasTouched = true;
  bool isTap = wasTouched && Engine::Input.WasReleased();
  if (isTap || Engine::Input.WasKeyPressed(Engine::Key::Back)) Close();
}

void SummonerLevelUpController::Close() {
  if (gainAnimation.IsRunning()) {  // The first tap only shows the remaining gains.
    // The coroutine is also running during the initial wait, so a tap in that time ends here even
    // if no line has a gain.
    gainAnimation.Stop();
    for (const SummonerUpgradeItem* line : hiddenGains) RevealGain(*line);
    hiddenGains.clear();
    return;
  }
  using After = SummonerLvlUpParams::Destination;
  // After a battle, one of these windows is still open behind this one.
  Context->WindowManager->CloseWindow(Windows::ChestRewardWindow);
  Context->WindowManager->CloseWindow(Windows::WinEndlessWindow);
  // Only the PVE and PVP destinations go on to load the map scene.
  if (params.OpenAfter == After::OTHER) return Context->WindowManager->CloseWindow(Name());
  constexpr bool skipFade = true;
  Lib::Ui::LoadSceneParam sceneParam{.UsedTransition = {{KvUiConfig::Transition::LoadingWithSplash, skipFade}},
                                     .MainFrameSection = "Battle"};
  // GoToNextMission has no effect for PVP, since it is only looked at in the other branch.
  if (params.OpenAfter == After::PVP) sceneParam.MainFrameSection = "QxArena";
  else if (!params.GoToNextMission)  // Keep the map from offering the next mission automatically.
    sceneParam.Data = std::map<std::string, std::string>{{"CancelAutomaticActions", "versuswindow"}};
  Context->UiManager->LoadScene(KvUiConfig::Scene::Map, std::move(sceneParam));
}

}  // namespace App::Ui
