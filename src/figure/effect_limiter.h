#pragma once

#include <any>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace App::Vis {

// Decides whether effects in a certain category may start.
class ICustomEffectLimiter {
public:
  virtual ~ICustomEffectLimiter() = default;
  // The type of `context` depends on the category. For example, it can contain the body to show the effect on.
  virtual bool CanStart(std::string_view effectName, const std::any& context) const = 0;
  virtual void MarkStartedEffect(std::string_view effectName, const std::any& context) = 0;
};

// Limits how often effects in certain categories start. Limits aren't enforced automatically: call CanStartEffect
// before starting an effect in a limited category, and MarkStartedEffect afterwards.
class EffectLimiter {
public:
  // Does nothing if the category already has a limiter.
  void RegisterCustomLimiter(const std::string& category, std::unique_ptr<ICustomEffectLimiter> limiter);
  void UnRegisterCustomLimiter(std::string_view category);
  ICustomEffectLimiter* GetLimiter(std::string_view category) const;  // Returns null if there is none.

  // All effects are allowed in categories without a limiter.
  bool CanStartEffect(std::string_view category, std::string_view effectName, const std::any& context = {}) const;
  void MarkStartedEffect(std::string_view category, std::string_view effectName, const std::any& context = {});

private:
  std::map<std::string, std::unique_ptr<ICustomEffectLimiter>, std::less<>> customLimiters;
};

}  // namespace App::Vis
