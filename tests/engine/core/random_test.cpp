/*
 * Draws many values from the random source and the noise function and checks their ranges, their
 * spread and that a seed repeats its sequence.
 */
#include "engine/core/random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "engine/core/noise.h"

using namespace Engine;

TEST(Random, StaysInRangeAndRepeatsFromSeed) {
  RandomSource random;
  random.Seed(7);
  float first = random.Float(0, 1), low = 1, high = 0;
  for (int i = 0; i < 10000; i++) {
    float value = random.Float(0, 1);
    low = std::min(low, value);
    high = std::max(high, value);
    int whole = random.Int(3);
    ASSERT_TRUE(whole >= 0 && whole < 3);
    ASSERT_LE(random.InDisc().Length(), 1.0001f);
    ASSERT_NEAR(random.OnSphere().Length(), 1, 1e-4);
  }
  // Among 10000 even draws, missing the lowest or highest hundredth is practically impossible.
  EXPECT_LT(low, 0.01f);
  EXPECT_GT(high, 0.99f);
  // An empty range gives 0 instead of failing.
  EXPECT_EQ(random.Int(0), 0);
  random.Seed(7);
  EXPECT_EQ(random.Float(0, 1), first);
}

TEST(Noise, IsSmoothAndInRange) {
  float low = 1, high = 0;
  for (float x = -20; x < 20; x += 0.01f) {
    float here = Noise(x, 0.3f * x);
    low = std::min(low, here);
    high = std::max(high, here);
    // A step of 0.01 may change the value by less than 0.05.
    ASSERT_LT(std::abs(Noise(x + 0.01f, 0.3f * x) - here), 0.05f) << x;
  }
  EXPECT_GE(low, 0);
  EXPECT_LE(high, 1);
  EXPECT_GT(high - low, 0.5f);
}
