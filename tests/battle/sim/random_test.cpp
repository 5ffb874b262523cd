/*
 * Pins the exact numbers of the random generator and of the rounding helpers. Battles calculate
 * with both, so a different last digit here would change the outcome for a given seed.
 */
#include "battle/sim/random.h"

#include <gtest/gtest.h>

#include <vector>

#include "base/error.h"
#include "battle/sim/arithmetic.h"

using namespace App::Battle;

TEST(BattleRandom, MatchesKnownSequences) {
  auto draws = [](int seed, int count) {
    BattleRandom rng(seed);
    std::vector<int> drawn(size_t(count), 0);
    for (int& number : drawn) number = rng.Next();
    return drawn;
  };
  EXPECT_EQ(draws(0, 3), (std::vector{1559595546, 1755192844, 1649316166}));
  EXPECT_EQ(draws(12345, 4), (std::vector{143337951, 150666398, 1663795458, 1097663221}));
  // The sign of a seed is ignored. INT32_MIN has no positive counterpart, so it counts as
  // INT32_MAX.
  EXPECT_EQ(draws(-12345, 4), draws(12345, 4));
  EXPECT_EQ(draws(1500000000, 3), (std::vector{21351662, 434683075, 1040233230}));
  EXPECT_EQ(draws(INT32_MIN, 3), draws(INT32_MAX, 3));
}

TEST(BattleRandom, EachCallAdvancesStateOnce) {
  BattleRandom rng(12345);
  std::vector<int> drawn;
  // Scales one draw to the limit: 143337951 / INT32_MAX * 100 is 6.67, which gives 6.
  for (int i = 0; i < 5; i++) drawn.push_back(rng.Next(100));
  EXPECT_EQ(drawn, (std::vector{6, 7, 77, 51, 79}));

  BattleRandom again = rng.CreateNewFromSameSeed();
  // Ranges with a single possible result still use up a draw, so the third call returns the third
  // number of the sequence.
  EXPECT_EQ(again.Next(0), 0);
  EXPECT_EQ(again.Next(7, 7), 7);
  EXPECT_EQ(again.Next(), 1663795458);
  again.Next(INT32_MIN, INT32_MAX);  // Draws two numbers.
  BattleRandom plain(12345);
  for (int i = 0; i < 5; i++) plain.Next();
  EXPECT_EQ(again.Next(), plain.Next());
  EXPECT_THROW(again.Next(-1), Error);
  EXPECT_THROW(again.Next(2, 1), Error);

  std::vector cards{1, 2, 3, 4, 5, 6, 7, 8};
  BattleRandom shuffling(12345);
  BattleRandomUtis::Shuffle(cards, shuffling);
  EXPECT_EQ(cards, (std::vector{2, 7, 6, 4, 3, 5, 8, 1}));
}

TEST(Arithmetic, RoundsAfterEveryOperation) {
  // 0.02F is slightly below 0.02. The product only becomes 6 when it's rounded to a float;
  // truncating a double would give 5.
  EXPECT_EQ(Scale(0.02F, 300), 6);
  EXPECT_EQ(Scale(0.7F, 10), 7);
  EXPECT_EQ(Scale(0.9F, 10), 9);
  EXPECT_EQ(ToMilliseconds(0.35F), 350);
  // As a float, the product is just below 8030.
  EXPECT_EQ(ToMilliseconds(8.03F), 8029);
  EXPECT_EQ(Truncate(-2.9F), -2);
  // Truncate limits values that are too large and turns NaN into 0, whereas Round throws.
  EXPECT_EQ(Truncate(1e30F), INT32_MAX);
  EXPECT_EQ(Truncate(-1e30F), INT32_MIN);
  EXPECT_EQ(Truncate(0.0F / 0.0F), 0);
  // Halves go to the even neighbour.
  for (auto [value, whole] : {std::pair{7.5F, 8}, {10.5F, 10}, {-0.5F, 0}, {-1.5F, -2}, {2.4F, 2}, {-2.6F, -3}}) {
    EXPECT_EQ(Round(value), whole) << value;
  }
  EXPECT_THROW(Round(3e9F), Error);
  EXPECT_EQ(Power(100.0, 0.5), 10.0);
  EXPECT_EQ(Power(2.0, -3.0), 0.125);
  EXPECT_EQ(Power(150.0, 0.8), 0x1.b8846f7866638p+5);
  EXPECT_NEAR(Power(0.945, 10), 0.56796, 1e-5);
}
