#include "player/summoner_level_up.h"

#include <algorithm>
#include <map>

#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/input.h"
#include "engine/core/tween.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
namespace Windows = KvUiConfig::Window;

static std::string Number(int number) { return TextUtils::GetNumberWithSpacing(number); }

static Db::UserLevelDefinition GetLevelDefinition(int level) {
  const std::vector<Db::UserLevelDefinition>& levels = Player().Data.UserLevels;
  return size_t(level) <= levels.size() && level > 0 ? levels[size_t(level) - 1] : Db::UserLevelDefinition{};
}

Db::Reward SummonerLevelUpController::GetRewardsSince(int before) {
  Db::Reward rewards;
  for (int level = before + 1; level <= Player().Profile.Level; level++) {
    rewards.Soft += GetLevelDefinition(level).SC;
    rewards.Hard += GetLevelDefinition(level).HC;
  }
  return rewards;
}

void SummonerLevelUpController::Init(const std::any& param) {
  params = std::any_cast<const SummonerLvlUpParams&>(param);
  const Usr::User& player = Player();
  int after = player.Profile.Level, before = std::max(1, params.FromLevel == -1 ? after - 1 : params.FromLevel);
  Db::Reward rewards = GetRewardsSince(before);

  SummonerHeroNameTxt->SetText(TextUtils::GetPlayerName(player.Profile.Name));
  SummonerLevelTxt->SetText(Translate("STR_LEVEL") + " " + std::to_string(after));
  ShowExperience();
  Summoner->ShowPlayer();

  steps.clear();
  Prepare(Health, GetLevelDefinition(before).Health,
          GetLevelDefinition(after).Health - GetLevelDefinition(before).Health, true);
  const Db::CustomSettings* rules = player.Data.CustomSettings.Find("default");
  bool attacks = rules && rules->SummonerAttacks && rules->SummonerAttacks->Enabled;
  int attack = player.Data.Utils.ScaleCharacterAttack(before);
  Prepare(Attack, attack, player.Data.Utils.ScaleCharacterAttack(after) - attack, attacks);
  Prepare(Coins, player.Profile.SoftCurrency - rewards.Soft, rewards.Soft, rewards.Soft > 0);
  Prepare(Gems, player.Profile.HardCurrency - rewards.Hard, rewards.Hard, rewards.Hard > 0);
  wasTouched = false;
  show = Engine::Run(this, ShowGains());
}

void SummonerLevelUpController::Prepare(const SummonerUpgradeItem& gain, int before, int added, bool isShown) {
  gain.Row->Owner()->SetActive(isShown);
  gain.Value->SetText(Number(before));
  gain.Addon->SetText("+" + Number(added));
  if (isShown && added > 0) steps.push_back({&gain, before, added});
}

void SummonerLevelUpController::ShowExperience() {
  const Usr::User& player = Player();
  bool isLast = player.Profile.Level >= player.Data.Globals.MaxSummonerLevel();
  int xp = player.Profile.CurrentXp, needed = isLast ? 0 : player.XpToNextLevel();
  LblXP->SetText(isLast ? Translate("STR_UNIT_PROGRESS_MAX")
                        : TextUtils::GetNumberWithSpacing(xp) + "/" + TextUtils::GetNumberWithSpacing(needed));
  ImgXpBarFill->SetFill(needed > 0 ? float(std::max(xp, 0)) / float(needed) : 1);
}

Engine::Coroutine SummonerLevelUpController::ShowGains() {
  Context->SoundManager->PlaySfx("Player_levelup");
  co_await Engine::Seconds(StartAnimTimer);
  while (!steps.empty()) {
    Step step = steps.front();
    steps.erase(steps.begin());
    Reveal(step);
    if (!steps.empty()) co_await Engine::Seconds(StatsAnimTimer);
  }
}

void SummonerLevelUpController::Reveal(const Step& step) {
  step.Shown->Row->Trigger("Grow");
  Ref<Engine::Label> value = step.Shown->Value;
  Engine::Animate(value.Get(), 0.4f,
                  [=](float t) { value->SetText(Number(step.Before + int(float(step.Added) * t))); });
  Context->SoundManager->PlayNote("StatUp", ++revealed);
}

// Ignores the release of the touch that opened the window.
void SummonerLevelUpController::Frame() {
  if (Engine::Input.WasPressed()) wasTouched = true;
  bool isTap = wasTouched && Engine::Input.WasReleased();
  if (isTap || Engine::Input.WasKeyPressed(Engine::Key::Back)) Close();
}

void SummonerLevelUpController::Close() {
  if (show.IsRunning()) {
    show.Stop();
    for (const Step& step : steps) Reveal(step);
    steps.clear();
    return;
  }
  using After = SummonerLvlUpParams::Destination;
  Context->WindowManager->CloseWindow(Windows::ChestRewardWindow);
  Context->WindowManager->CloseWindow(Windows::WinEndlessWindow);
  if (params.OpenAfter == After::OTHER) return Context->WindowManager->CloseWindow(Name());
  Lib::Ui::LoadSceneParam scene{.UsedTransition = {{KvUiConfig::Transition::LoadingWithSplash, true}},
                                .MainFrameSection = "Battle"};
  if (params.OpenAfter == After::PVP) scene.MainFrameSection = "QxArena";
  else if (!params.GoToNextMission)
    scene.Data = std::map<std::string, std::string>{{"CancelAutomaticActions", "versuswindow"}};
  Context->UiManager->LoadScene(KvUiConfig::Scene::Map, std::move(scene));
}

}  // namespace App::Ui
