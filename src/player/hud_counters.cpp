#include "player/hud_counters.h"

#include <algorithm>

#include "data/user.h"

namespace App::Ui {

void CurrencyCounter::Expect(int reward, int landings, int has, int held, int start) {
  // True if the server hasn't responded to the request for the previous reward yet.
  bool isAwaited = held == 0 && has == had && (IsManual || Shown == target);
  IsManual = true;
  expected += landings;  // If two rewards overlap, both end together.
  step = reward / std::max(landings, 1);
  had = has;
  target = (isAwaited ? target : has) + reward - held;
  if (start != -1) Shown = start;
}

int CurrencyCounter::OnLanded(int has) {
  if (!IsManual) return 1;  // The manual update was cancelled in the meantime, so the real balance is visible.
  Shown = std::min(target, Shown + step);
  int number = ++landed;
  if (landed >= expected) {
    // If the balance hasn't changed yet, the server hasn't responded: show the expected balance. Otherwise, show the
    // real one, which may contain other changes.
    Shown = has == had ? target : has;
    landed = expected = 0;
    IsManual = false;
  }
  return number;
}

// Returns how many experience points complete a level, or 0 for the last level.
static int GetXpNeeded(const Usr::User& player, int level) {
  const auto& levels = player.Data.UserLevels;
  return level >= 1 && size_t(level) < levels.size() ? levels[size_t(level) - 1].XPNeeded : 0;
}

void XpCounter::Expect(const Usr::User& player, int reward, int landings) {
  IsManual = true;
  expected = std::max(landings, 1);
  landed = 0;
  step = (reward + expected - 1) / expected;
  Xp = player.Profile.CurrentXp;
  Level = finalLevel = player.Profile.Level;
  finalXp = Xp + reward;
  for (int needed; (needed = GetXpNeeded(player, finalLevel)) > 0 && needed <= finalXp; finalLevel++) finalXp -= needed;
}

void XpCounter::OnLanded(const Usr::User& player) {
  Xp += step;
  if (int needed = GetXpNeeded(player, Level); Level < finalLevel && Xp >= needed) {
    Xp -= needed;
    Level++;
  }
  if (Level == finalLevel) Xp = std::min(Xp, finalXp);
  if (++landed < expected) return;
  Xp = finalXp;
  Level = finalLevel;
  IsManual = false;
}

}  // namespace App::Ui
