#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/asset.h"

namespace Engine {

class Samples;

// A sound from a file: an effect, a piece of music. The game knows many more than it plays, so each is opened when it
// is first asked for.
class AudioClip : public Asset {
public:
  static constexpr int Rate = 44100;  // Of all sounds; others are refused.

  static std::unique_ptr<AudioClip> Open(const std::string& file);
  static std::unique_ptr<AudioClip> Make(std::string name, const std::vector<float>& mono);

  std::string_view Name() const { return std::string_view(Path).substr(Path.rfind('/') + 1); }
  float Length() const { return EnsureOpened().length; }  // Seconds.
  std::shared_ptr<Samples> Sound() const;                 // For one voice of the mixer.

private:
  const AudioClip& EnsureOpened() const;

  std::string file;
  mutable float length = 0;
  mutable std::shared_ptr<Samples> samples;  // None of long ones: they are read while they sound.
};

}  // namespace Engine
