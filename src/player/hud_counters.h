#pragma once

namespace App::Usr {
class User;
}

namespace App::Ui {

// The value of coins or gems in the HUD. While a reward flies there, the value goes up by one step for each particle
// that arrives, instead of jumping to the player's new balance.
class CurrencyCounter {
public:
  int DisplayedValue = 0;
  bool IsManual = false;

  // Call this before a reward flies to the counter. `balance` is the player's balance, and `includedReward` the part of
  // the reward that it already contains. `startValue` is the value to start from; -1 means the current one.
  void ExpectReward(int reward, int particleCount, int balance, int includedReward, int startValue = -1);
  int OnParticleLanded(int balance);  // Returns how many particles of this reward have landed.

private:
  int valuePerParticle = 0;
  int expectedParticles = 0;
  int landedParticles = 0;
  int expectedValue = 0;
  int previousBalance = 0;  // The player's balance at the last call of ExpectReward.
};

// The experience points in the HUD, which also go up by one step for each particle. A reward can fill several levels.
class XpCounter {
public:
  int Xp = 0;
  int Level = 0;
  bool IsManual = false;

  // Call this before the player gets the reward.
  void ExpectReward(const Usr::User& player, int reward, int particleCount);
  void OnParticleLanded(const Usr::User& player);

private:
  int valuePerParticle = 0;
  int expectedParticles = 0;
  int landedParticles = 0;
  int finalLevel = 0;
  int finalXp = 0;
};

}  // namespace App::Ui
