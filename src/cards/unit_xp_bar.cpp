/*
 * Animates a bar from an old amount of XP or card copies to the new one. Init sets the starting
 * point, and Frame then adds a fixed share of a level per frame while IsPlaying is set, carrying
 * the remainder into the next level. At the end the bar takes the real values from the card copied
 * in Init or from the player's profile, so these must include the reward by then.
 */
#include "cards/unit_xp_bar.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/globals.h"
#include "data/user.h"
#include "ui/game.h"
#include "ui/text_ext.h"

namespace App::Ui {

void UnitXpBarController::Created() {
  // The width at creation stands for a full bar. It has to be stored, because SetFillAndText
  // changes the width later.
  if (ImgXpBarFill) fullWidth = ImgXpBarFill->Get<Engine::Rectangle>()->Size().x;
}

float UnitXpBarController::GetRequiredXp(int level) const {
  const Db::Data& data = Player().Data;
  if (level >= maxLevel) return levelUpXP;  // There is no next level, so the bar keeps its range.
  // A card needs copies instead of XP.
  if (unitStats) return float(data.Utils.GetLevelUpCount(level, unitStats->Definition().Rarity));
  // Levels count from 1, but the table starts at index 0.
  return float(data.UserLevels.at(size_t(level - 1)).XPNeeded);
}

void UnitXpBarController::Init(float actualXp, float xpGained, int level, const Usr::Data::CardInfo* stats) {
  unitStats = stats ? std::optional(*stats) : std::nullopt;
  xpCounter = 0;
  IsPlaying = false;
  actualXP = actualXp;
  totalXp = xpGained;
  actualLevel = level;
  levelUpXP = 0;  // At the highest level, GetRequiredXp returns this value.
  maxLevel = stats ? stats->MaxLevel() : Player().Data.Globals.MaxSummonerLevel();
  levelUpXP = GetRequiredXp(level);
  SetBarProgress(actualXP, levelUpXP);
}

void UnitXpBarController::SetFillAndText(float fill, const std::string& text) {
  if (ImgXpBarFill) ImgXpBarFill->Get<Engine::Rectangle>()->SetWidth(fullWidth * fill);
  if (LblXpPercent) LblXpPercent->SetText(text);
}

void UnitXpBarController::SetBarProgress(float xp, float levelUpXp) {
  // Init at the highest level passes a levelUpXp of 0, so the check also prevents a division by
  // zero.
  SetFillAndText(xp > 0 && levelUpXp > 0 ? xp / levelUpXp : 0, fmt::format("{}/{}", int(xp), int(levelUpXp)));
}

void UnitXpBarController::SetFullBar() { SetFillAndText(1, Lib::Ui::Translate("STR_UNIT_PROGRESS_MAX")); }

void UnitXpBarController::Frame() {
  if (IsPlaying) UpdateXpBar();
}

void UnitXpBarController::AddXpOfOneFrame() {
  // The step scales with the level: if a level needs 200 and the speed is 5, it is 200 / 100 * 5 =
  // 10, so every full level takes 20 frames.
  float onePercent = levelUpXP / 100;
  float step = onePercent * BarStepSpeed;
  xpCounter += step;
  actualXP += step;
  if (actualXP < levelUpXP) return;
  // The surplus counts towards the next level: 205 of 200 leaves 5. At most one level is completed
  // per frame.
  actualXP -= levelUpXP;
  actualLevel++;
  levelUpXP = GetRequiredXp(actualLevel);
  if (OnLevelUp) OnLevelUp(actualLevel);
}

void UnitXpBarController::UpdateXpBar() {
  if (xpCounter >= totalXp) return;
  if (actualLevel < maxLevel) AddXpOfOneFrame();
  else xpCounter = totalXp;    // The highest level has been reached.
  if (xpCounter >= totalXp) {  // Use the real values, because the last step may have gone too far.
    const Usr::Data::UserProfile& profile = Player().Profile;
    actualXP = float(unitStats ? unitStats->Count : profile.CurrentXp);
    actualLevel = unitStats ? unitStats->Level : profile.Level;
    IsPlaying = false;
  }
  if (actualLevel < maxLevel) {
    if (OnXpUp) OnXpUp(actualXP, levelUpXP);
    SetBarProgress(actualXP, levelUpXP);
  } else {
    SetFullBar();
    IsPlaying = false;
  }
  // Comes last, so that the callback finds the bar in its final state.
  if (!IsPlaying && OnFinished) OnFinished();
}

}  // namespace App::Ui
