/*
 * Checks that EffectLimiter asks the limiter registered for a category and allows everything in
 * categories without one.
 */
#include "figure/effect_limiter.h"

#include <gtest/gtest.h>

using namespace App::Vis;

namespace {

// Doesn't allow the same effect twice in a row.
struct OnceLimiter final : ICustomEffectLimiter {
  bool CanStart(std::string_view effectName, const std::any&) const override { return effectName != last; }
  void MarkStartedEffect(std::string_view effectName, const std::any&) override { last = effectName; }
  std::string last;
};

}  // namespace

TEST(EffectLimiter, LimitsOnlyRegisteredCategories) {
  EffectLimiter limiter;
  // No limiter exists yet, so this mark is lost and Red stays allowed.
  limiter.MarkStartedEffect("Flashes", "Red");
  EXPECT_TRUE(limiter.CanStartEffect("Flashes", "Red"));

  limiter.RegisterCustomLimiter("Flashes", std::make_unique<OnceLimiter>());
  limiter.MarkStartedEffect("Flashes", "Red");
  limiter.RegisterCustomLimiter("Flashes", std::make_unique<OnceLimiter>());  // The first one stays.
  // Red was marked before the second registration. A replaced limiter would have forgotten it and
  // allowed Red.
  EXPECT_FALSE(limiter.CanStartEffect("Flashes", "Red"));
  EXPECT_TRUE(limiter.CanStartEffect("Flashes", "Blue"));
  // Category names are case-sensitive, so this one has no limiter.
  EXPECT_TRUE(limiter.CanStartEffect("flashes", "Red"));

  limiter.UnRegisterCustomLimiter("Flashes");
  EXPECT_TRUE(limiter.CanStartEffect("Flashes", "Red"));
}
