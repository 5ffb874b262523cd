#include "player/hud_counters.h"

#include <algorithm>

#include "data/user.h"

namespace App::Ui {

void CurrencyCounter::Expect(int reward, int particles, int balance, int included, int start) {
  // True if the server hasn't responded to the request for the previous reward yet.
  bool isResponsePending = included == 0 && balance == previousBalance && (IsManual || Shown == target);
  IsManual = true;
  expectedParticles += particles;  // If two rewards overlap, both end together.
  step = reward / std::max(particles, 1);
  previousBalance = balance;
  target = (isResponsePending ? target : balance) + reward - included;
  if (start != -1) Shown = start;
}

int CurrencyCounter::OnLanded(int balance) {
  if (!IsManual) return 1;  // The manual update was cancelled in the meantime, so the real balance is visible.
  Shown = std::min(target, Shown + step);
  int number = ++landedParticles;
  if (landedParticles >= expectedParticles) {
    // If the balance hasn't changed yet, the server hasn't responded: show the expected balance. Otherwise, show the
    // real one, which may contain other changes.
    Shown = balance == previousBalance ? target : balance;
    landedParticles = expectedParticles = 0;
    IsManual = false;
  }
  return number;
}

// Returns how many experience points complete a level, or 0 for the last level.
static int GetXpNeeded(const Usr::User& player, int level) {
  const auto& levels = player.Data.UserLevels;
  return level >= 1 && size_t(level) < levels.size() ? levels[size_t(level) - 1].XPNeeded : 0;
}

void XpCounter::Expect(const Usr::User& player, int reward, int particles) {
  IsManual = true;
  expectedParticles = std::max(particles, 1);
  landedParticles = 0;
  step = (reward + expectedParticles - 1) / expectedParticles;
  Xp = player.Profile.CurrentXp;
  Level = finalLevel = player.Profile.Level;
  finalXp = Xp + reward;
  int needed = GetXpNeeded(player, finalLevel);
  while (needed > 0 && needed <= finalXp) {
    finalXp -= needed;
    finalLevel++;
    needed = GetXpNeeded(player, finalLevel);
  }
}

void XpCounter::OnLanded(const Usr::User& player) {
  Xp += step;
  if (int needed = GetXpNeeded(player, Level); Level < finalLevel && Xp >= needed) {
    Xp -= needed;
    Level++;
  }
  if (Level == finalLevel) Xp = std::min(Xp, finalXp);
  if (++landedParticles < expectedParticles) return;
  Xp = finalXp;
  Level = finalLevel;
  IsManual = false;
}

}  // namespace App::Ui
