#pragma once

namespace App::Usr {
class User;
}

namespace App::Ui {

// The HUD's coin or gem counter. While a reward is flying to it, the value goes up by one step for each particle that
// arrives, instead of jumping to the player's new balance.
class CurrencyCounter {
public:
  int DisplayedValue = 0;
  bool IsManual = false;

  // Call this before a reward flies to the counter. `balance` is the player's current balance, and `includedReward` is
  // the part of the reward that it already includes. The counter starts at `startValue`; -1 means its current value.
  void ExpectReward(int reward, int particleCount, int balance, int includedReward, int startValue = -1);
  int OnParticleLanded(int balance);  // Returns how many particles of this reward have landed.

private:
  int valuePerParticle = 0;
  int expectedParticles = 0;
  int landedParticles = 0;
  int expectedValue = 0;
  int previousBalance = 0;  // The player's balance at the last call to ExpectReward.
};

// The HUD's counter for experience points. Also goes up by one step for each particle. A single reward can complete
// several levels.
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
