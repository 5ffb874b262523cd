#pragma once

// Cheats that let testers change the running battle. They do nothing if no battle is running.
namespace App::BattleCheats {

bool WinGame();  // Kills the opponent, which counts as a normal victory. Returns false if no battle is running.
void KillAllUnits();
void KillAllTeamUnits(int player);  // `player` is 0 for the left side and 1 for the right side.
void GiveMoreHp();                  // Increases the health of the player's summoner by its initial health.
void GiveEnemyMoreHp();

}  // namespace App::BattleCheats
