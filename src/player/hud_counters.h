#pragma once

namespace App::Usr {
class User;
}

namespace App::Ui {

// The value of coins or gems in the HUD. While a reward flies there, the value goes up by one step for each particle
// that arrives, instead of jumping to the player's new balance.
class CurrencyCounter {
public:
  int Shown = 0;
  bool IsManual = false;

  // `balance` is the player's balance, and `included` the part of the reward that it already contains. `start` is the
  // value to start from; -1 means the current one.
  void Expect(int reward, int particles, int balance, int included, int start = -1);
  int OnLanded(int balance);  // Returns the number of the particle, from 1.

private:
  int step = 0;
  int expectedParticles = 0;
  int landedParticles = 0;
  int target = 0;
  int previousBalance = 0;  // The player's balance at the last call of Expect.
};

// Does the same for experience points, which can fill several levels.
class XpCounter {
public:
  int Xp = 0;
  int Level = 0;
  bool IsManual = false;

  void Expect(const Usr::User& player, int reward, int particles);  // Call this before the player gets the reward.
  void OnLanded(const Usr::User& player);

private:
  int step = 0;
  int expectedParticles = 0;
  int landedParticles = 0;
  int finalLevel = 0;
  int finalXp = 0;
};

}  // namespace App::Ui
