#pragma once

// Cheats that change the running battle for testers. Without a battle, they do nothing.
namespace App::BattleCheats {

bool WinGame();  // Kills the opponent, which counts as a normal victory. Returns false if no battle is running.
void KillAllUnits();
void KillAllTeamUnits(int player);  // `player` is 0 for the side on the left, and 1 for the side on the right.
void GiveMoreHp();                  // Adds the health with which the summoner has started.
void GiveEnemyMoreHp();

}  // namespace App::BattleCheats
