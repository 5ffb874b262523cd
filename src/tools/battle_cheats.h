#pragma once

// Turns the running battle as a tester wants it. Without a battle they do nothing.
namespace App::BattleCheats {

bool WinGame();  // By the death of the opponent, as any victory. False without a battle.
void KillAllUnits();
void KillAllTeamUnits(int player);  // 0 is the summoner on the left, 1 the other one.
void GiveMoreHp();                  // As much again as the summoner began with.
void GiveEnemyMoreHp();

}  // namespace App::BattleCheats
