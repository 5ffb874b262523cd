#pragma once

// Cheats that change the running battle for testers. Without a battle, they do nothing.
namespace App::BattleCheats {

bool WinGame();  // Kills the opponent, which counts as a normal victory. Returns false if no battle is running.
void KillAllUnits();
void KillAllTeamUnits(int player);  // 0 for the units of the summoner on the left, 1 for the others.
void GiveMoreHp();                  // Adds the health with which the summoner has started.
void GiveEnemyMoreHp();

}  // namespace App::BattleCheats
