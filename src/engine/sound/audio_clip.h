#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/asset.h"

namespace Engine {

struct Samples;

// A sound from a file: an effect, a piece of music. Music begins to play while the rest of it is still being read.
class AudioClip : public Asset {
public:
  static constexpr int Rate = 44100;  // Of all sounds; others are refused.

  static std::unique_ptr<AudioClip> Open(const std::string& file);
  static std::unique_ptr<AudioClip> Make(std::string name, const std::vector<float>& mono);

  std::string_view Name() const { return std::string_view(Path).substr(Path.rfind('/') + 1); }
  float Length() const;  // Seconds.
  const std::shared_ptr<const Samples>& Sound() const { return samples; }  // For the mixer.

private:
  std::shared_ptr<const Samples> samples;
};

}  // namespace Engine
