/*
 * Plays the reward sequence after a victory and then leads the player onwards. Init takes the
 * rewards out of PersistentData, prepares the counters and works out where the experience bar
 * stood before the battle. A coroutine then counts up one reward after another, and a flag that it
 * polls lets the player skip the waiting. Both exit buttons take the same path: an ad if there is
 * one, then the level-up window if the level has changed, otherwise the next scene. The level
 * found for the bar is kept, as it later decides whether the level-up window opens.
 */
#include "battle/screens/endless_window.h"

#include <algorithm>

#include "base/if_alive.h"
#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/frame_time.h"
#include "engine/core/tween.h"
#include "player/summoner_level_up.h"
#include "res/sound_manager.h"
#include "services/ad_controller.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/chest_data.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Engine::Time;

void WinEndlessController::Created() {
  WindowController::Created();
  DestroyOnSceneLoad = false;
  BtnOK->Clicked.Add(this, [this] { OnOkClick(/*shouldContinue*/ true); });
  BtnMap->Clicked.Add(this, [this] { OnOkClick(/*shouldContinue*/ false); });
  BtnSkipSequence->Clicked.Add<&WinEndlessController::SkipAnimSequence>(this);
}

void WinEndlessController::Init(const std::any& param) {
  // The cast needs exactly this type. A pointer to a non-const BattleResult would throw
  // std::bad_any_cast.
  battleResult = std::any_cast<const std::shared_ptr<const Vis::BattleResult>&>(param);
  std::optional<Data::ChestData> reward =
      Context->PersistentData->PopData<Data::ChestData>(KvUiConfig::DataKey::ChestData);
  // Without stored rewards, a default entry lets the window still run through to its buttons.
  if (!reward) reward.emplace();
  Xp.Amount = reward->UserXp;
  Coins.Amount = reward->SC;
  Gems.Amount = reward->HC;
  Trophies.Amount = reward->Trophies;
  // The order of this list is the order in which the rewards are counted up. Amounts below 1 lose
  // their slot and are left out of the sequence.
  for (Counter* counter : {&Xp, &Coins, &Gems, &Trophies}) {
    counter->Panel->SetActive(false);
    counter->Panel->Parent()->SetActive(counter->Amount >= 1);  // The panel's parent is its slot in the row.
    if (counter->Amount >= 1) counters.push_back(counter);
  }
  PnlButtons->SetActive(false);
  Summoner->Show(Player().Profile.Customization.BodyId);
  if (LevelUpEffect) LevelUpEffect->SetActive(false);
  SetXpBar(reward->UserXp);
  // Started last, because the sequence relies on the counters and the bar prepared above.
  Engine::Run(this, ShowRewards());
}

// Prepares the experience bar, which starts at the value from before the battle. The profile already contains the new
// experience.
void WinEndlessController::SetXpBar(int gainedXp) {
  const Usr::User& player = Player();
  const Db::Data& data = player.Data;
  tmpPlayerLevel = player.Profile.Level;
  XpBar->InjectUiContext(Context);
  if (tmpPlayerLevel >= data.Globals.MaxSummonerLevel()) {
    XpBar->SetFullBar();
    return ShowLevel(data.Globals.MaxSummonerLevel());
  }
  int startXp = player.Profile.CurrentXp - gainedXp;  // Negative if the player was at a lower level.
  // Walks back through the levels that were gained. Example: a player now at level 5 with 30 XP
  // who gained 100 starts at -70. If level 4 needs 200 XP, the loop ends at level 4 with 130, and
  // 130 + 100 leads back to level 5 with 30.
  while (startXp < 0 && tmpPlayerLevel > 1) {
    --tmpPlayerLevel;
    startXp += data.UserLevels.at(size_t(tmpPlayerLevel - 1)).XPNeeded;
  }
  ShowLevel(tmpPlayerLevel);
  // At level 1 the loop stops even if the value is still negative, hence the lower limit of 0.
  XpBar->Init(float(std::max(0, startXp)), float(gainedXp), tmpPlayerLevel);
  if (gainedXp < 1) return;
  // Changes the label but not tmpPlayerLevel, which must keep the old level for CheckIfLevelUp.
  XpBar->OnLevelUp = [this](int level) {
    ShowLevel(level);
    Lib::Snd::SoundManager::Current()->PlaySfx("LevelUp");
    if (!LevelUpEffect) return;
    LevelUpEffect->SetActive(false);  // Restarts the effect if it is still active.
    LevelUpEffect->SetActive(true);
  };
}

void WinEndlessController::ShowLevel(int level) {
  LblLevel->SetText(Lib::Ui::Translate("STR_LEVEL") + " " + std::to_string(level));
}

// Checks the flag once per frame, so a skip ends a running wait by the next frame and later waits
// return at once.
Engine::Coroutine WinEndlessController::WaitUnlessSkipped(float seconds) {
  double endTime = Time.Now + double(seconds);
  while (!isSkipped && Time.Now < endTime) co_await Engine::NextFrame();
}

Engine::Coroutine WinEndlessController::ShowRewards() {
  co_await WaitUnlessSkipped(0.5f);
  // With no counters, the loop body and its call to back() never run, and the buttons appear after
  // the first pause.
  for (Counter* counter : counters) co_await CountUp(*counter, counter == counters.back());
  PnlButtons->SetActive(true);
  BtnSkipSequence->Owner()->SetActive(false);
}

Engine::Coroutine WinEndlessController::CountUp(Counter& counter, bool isLast) {
  counter.Panel->SetActive(true);
  // A few particles are enough, even for large amounts.
  counter.Pool->ParticleCount = std::min(counter.Amount, MaxParticles);
  // Each counter's handler has its own count, so the sound receives 1, 2, 3 and so on as the
  // particles land.
  counter.Pool->OnParticleFinish.Add(this, [this, arrivalSound = counter.LandSfx, arrivedCount = 0]() mutable {
    ProfileAnimator->Trigger("Bump");
    Lib::Snd::SoundManager::Current()->PlayNote(arrivalSound, ++arrivedCount);
  });
  counter.Pool->Emit(/*destroyAfterEmit*/ false);
  if (&counter == &Xp) XpBar->StartAnimation();
  double startTime = Time.Now;
  // Follows the elapsed time, not the number of frames. With an amount of 50 and a CountTime of 2
  // seconds, the label shows +12 after half a second.
  for (float progress = 0; progress < 1 && !isSkipped;) {
    progress = std::min(1.f, float(Time.Now - startTime) / counter.CountTime);
    counter.Value->SetText("+" + TextUtils::GetNumberWithSpacing(int(float(counter.Amount) * progress)));
    co_await Engine::NextFrame();
  }
  // Sets the exact amount, because a skip can end the loop early.
  counter.Value->SetText("+" + TextUtils::GetNumberWithSpacing(counter.Amount));
  Ref<Engine::Animator> panelAnimator = counter.Panel->Get<Engine::Animator>();
  panelAnimator->Trigger("RewardBump");
  co_await WaitUnlessSkipped(BumpAnimTimer);
  // The last reward stays visible beside the buttons instead of fading out.
  if (isLast) co_return;
  panelAnimator->Trigger("RewardOut");
  co_await WaitUnlessSkipped(FadeOutAnimTimer);
}

void WinEndlessController::SkipAnimSequence() {
  isSkipped = true;
  BtnSkipSequence->Owner()->SetActive(false);
}

// ---------- Leaving the window

// Shows an ad first, if there is one. When the ad ends, this function is called again.
void WinEndlessController::OnOkClick(bool shouldContinue) {
  goToNextMission = shouldContinue;
  // After an ad, adShown is already true, so the second call goes straight on instead of
  // requesting another one.
  if (!adShown) {
    // The window may be gone by the time the ad ends, so the callback is tied to its lifetime.
    auto continueAfterAd = IfAlive(this, [this, shouldContinue] { OnOkClick(shouldContinue); });
    adShown = AdHelper::ShowInterstitial(Ads::AdPlaces::INT_EndlessMode, continueAfterAd);
    if (adShown) return;
  }
  if (CheckIfLevelUp()) return;
  Leave();
}

// Returns false if the level is unchanged or the window can't be opened. The caller then leaves by
// the normal route, so the player isn't stuck.
bool WinEndlessController::CheckIfLevelUp() {
  const Usr::User& player = Player();
  // tmpPlayerLevel is the level before the battle.
  if (tmpPlayerLevel < 1 || tmpPlayerLevel == player.Profile.Level) return false;
  bool isInArena = battleResult->PostBattleModel->InputBattleParams->Arena == Db::Globals::FIRST_ARENA;
  using Destination = SummonerLvlUpParams::Destination;
  SummonerLvlUpParams params{.OpenAfter = isInArena && goToNextMission ? Destination::PVP : Destination::PVE,
                             .GoToNextMission = goToNextMission,
                             .FromLevel = tmpPlayerLevel};
  return bool(Context->WindowManager->OpenWindow("NewSummonerLevelUpWindow", params));
}

void WinEndlessController::Leave() {
  // Prevents a second click while the next scene loads.
  PnlButtons->SetActive(false);
  const Vis::PreBattleModel& battle = *battleResult->PostBattleModel->InputBattleParams;
  const Usr::User& player = Player();
  // A Pvp battle in the map's arena counts as part of the map, as it does when the result is
  // reported.
  bool wasInArena = battle.Mode == Battle::BattleModes::Pvp && battle.Arena != player.Data.Globals.MapArena;
  std::string section = "Battle";
  // From the arena, the OK button leads to "QxArena". The map button leads to "Landing" if the
  // player has that feature, and otherwise to "Battle".
  if (wasInArena && goToNextMission) section = "QxArena";
  else if (wasInArena && player.HasFeature(Experimentation::LandingScreen)) section = "Landing";
  SceneUtils::LoadSceneTransparent(section, Name(), /*skipFade*/ true);
}

}  // namespace App::Ui
