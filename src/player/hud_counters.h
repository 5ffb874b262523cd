#pragma once

namespace App::Usr {
class User;
}

namespace App::Ui {

// Coins or gems on the strip. While a reward flies there, the number goes up a step with each one that lands, and
// doesn't jump to what the player has by now.
class CurrencyCounter {
public:
  int Shown = 0;
  bool IsManual = false;

  // What the player has by now may already hold so much of the reward. A start of -1 goes on from what is shown.
  void Expect(int reward, int landings, int has, int held, int start = -1);
  int OnLanded(int has);  // Which one it was, from 1.

private:
  int step = 0;
  int expected = 0;
  int landed = 0;
  int target = 0;
  int had = 0;  // When it began.
};

// The same for experience, which fills one level after the other.
class XpCounter {
public:
  int Xp = 0;
  int Level = 0;
  bool IsManual = false;

  void Expect(const Usr::User& player, int reward, int landings);  // Before the player has it.
  void OnLanded(const Usr::User& player);

private:
  int step = 0;
  int expected = 0;
  int landed = 0;
  int finalLevel = 0;
  int finalXp = 0;
};

}  // namespace App::Ui
