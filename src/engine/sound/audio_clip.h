#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/asset.h"

namespace Engine {

class Samples;
class SoundFile;

// A sound effect or a piece of music. The game has many more clips than are played in a single session, so a file is
// only opened when it is first needed.
class AudioClip : public Asset {
public:
  static constexpr int Rate = 44100;  // In Hz. Files with another sample rate are rejected.

  static std::unique_ptr<AudioClip> Open(const std::string& file);
  // Creates a clip from the content of a sound file, such as a download. Throws an Error if the file can't be used.
  static std::unique_ptr<AudioClip> FromBytes(std::string name, std::string bytes);
  static std::unique_ptr<AudioClip> Make(std::string name, const std::vector<float>& mono);

  std::string_view Name() const { return std::string_view(Path).substr(Path.rfind('/') + 1); }
  float Length() const { return EnsureOpened().length; }  // In seconds.
  // Returns the samples for one voice. All voices of a short clip share the same samples.
  std::shared_ptr<Samples> OpenSamples() const;

private:
  const AudioClip& EnsureOpened() const;
  SoundFile OpenFile() const;

  std::string file;
  std::shared_ptr<const std::string> bytes;  // The content of an in-memory file.
  mutable float length = 0;
  mutable std::shared_ptr<Samples> samples;  // Null before the first use, and for long clips, which are streamed.
};

}  // namespace Engine
