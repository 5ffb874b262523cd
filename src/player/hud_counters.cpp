#include "player/hud_counters.h"

#include <algorithm>

#include "data/user.h"

namespace App::Ui {

void CurrencyCounter::ExpectReward(int reward, int particleCount, int balance, int includedReward, int startValue) {
  bool isPreviousRewardShown = IsManual || DisplayedValue == expectedValue;
  // If the balance is still the same, the server hasn't responded to the request for the previous reward yet.
  bool isResponsePending = isPreviousRewardShown && includedReward == 0 && balance == previousBalance;
  IsManual = true;
  expectedParticles += particleCount;  // If rewards overlap, wait for the particles of all of them.
  valuePerParticle = reward / std::max(particleCount, 1);
  previousBalance = balance;
  expectedValue = (isResponsePending ? expectedValue : balance) + reward - includedReward;
  if (startValue != -1) DisplayedValue = startValue;
}

// Counts a particle that has arrived. The returned number determines the pitch of its sound.
int CurrencyCounter::OnParticleLanded(int balance) {
  if (!IsManual) return 1;  // The manual update was cancelled in the meantime, so the real balance is visible.
  DisplayedValue = std::min(expectedValue, DisplayedValue + valuePerParticle);
  int number = ++landedParticles;
  if (landedParticles >= expectedParticles) {
    // If the balance hasn't changed yet, the server hasn't responded: show the expected balance. Otherwise, show the
    // real one, which may include other changes.
    DisplayedValue = balance == previousBalance ? expectedValue : balance;
    landedParticles = expectedParticles = 0;
    IsManual = false;
  }
  return number;
}

// Returns how many experience points are needed to complete a level, or 0 for the last level.
static int GetXpNeeded(const Usr::User& player, int level) {
  const auto& levels = player.Data.UserLevels;
  return level >= 1 && size_t(level) < levels.size() ? levels[size_t(level) - 1].XPNeeded : 0;
}

void XpCounter::ExpectReward(const Usr::User& player, int reward, int particleCount) {
  IsManual = true;
  expectedParticles = std::max(particleCount, 1);
  landedParticles = 0;
  valuePerParticle = (reward + expectedParticles - 1) / expectedParticles;  // Rounded up.
  Xp = player.Profile.CurrentXp;
  Level = finalLevel = player.Profile.Level;
  finalXp = Xp + reward;
  int requiredXp = GetXpNeeded(player, finalLevel);
  while (requiredXp > 0 && requiredXp <= finalXp) {
    finalXp -= requiredXp;
    finalLevel++;
    requiredXp = GetXpNeeded(player, finalLevel);
  }
}

void XpCounter::OnParticleLanded(const Usr::User& player) {
  Xp += valuePerParticle;
  if (int requiredXp = GetXpNeeded(player, Level); Level < finalLevel && Xp >= requiredXp) {
    Xp -= requiredXp;
    Level++;
  }
  if (Level == finalLevel) Xp = std::min(Xp, finalXp);
  if (++landedParticles < expectedParticles) return;
  Xp = finalXp;
  Level = finalLevel;
  IsManual = false;
}

}  // namespace App::Ui
