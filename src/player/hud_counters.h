#pragma once

namespace App::Usr {
class User;
}

namespace App::Ui {

// The counter for coins or gems in the HUD. While a reward flies there, the value rises by one step for each particle
// that arrives, instead of jumping to the player's new balance.
class CurrencyCounter {
public:
  int DisplayedValue = 0;
  bool IsManual = false;

  // Call this before a reward flies to the counter. `balance` is the player's balance, which already includes
  // `includedReward` of the reward. The counter starts at `startValue`; -1 means its current value.
  void ExpectReward(int reward, int particleCount, int balance, int includedReward, int startValue = -1);
  int OnParticleLanded(int balance);  // Returns how many particles of this reward have landed.

private:
  int valuePerParticle = 0;
  int expectedParticles = 0;
  int landedParticles = 0;
  int expectedValue = 0;
  int previousBalance = 0;  // The player's balance at the last call to ExpectReward.
};

// The counter for experience points in the HUD. Also rises by one step for each particle. A reward can complete several
// levels.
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
