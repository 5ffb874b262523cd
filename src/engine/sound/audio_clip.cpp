#include "engine/sound/audio_clip.h"

#include "engine/sound/samples.h"
#include "engine/system/log.h"

namespace Engine {

constexpr float LongestWhole = 5;  // Seconds. Only music and great endings are read while they play.

std::unique_ptr<AudioClip> AudioClip::Open(const std::string& path) {
  auto clip = std::make_unique<AudioClip>();
  clip->file = path;
  return clip;
}

std::unique_ptr<AudioClip> AudioClip::Make(std::string name, const std::vector<float>& mono) {
  auto clip = std::make_unique<AudioClip>();
  clip->Path = std::move(name);
  clip->length = float(mono.size()) / Rate;
  clip->whole = std::make_shared<WholeSound>(mono);
  return clip;
}

// A damaged one is silent.
const AudioClip& AudioClip::Opened() const {
  if (length > 0) return *this;
  length = 1.0f / Rate;
  Guard("A sound", [this] {
    SoundFile opened(file);
    length = float(opened.Info.frames) / Rate;
    if (length <= LongestWhole) whole = std::make_shared<WholeSound>(std::move(opened));
  });
  if (length <= LongestWhole && !whole) whole = std::make_shared<WholeSound>(std::vector<float>{0});
  return *this;
}

std::shared_ptr<Samples> AudioClip::Sound() const {
  return Opened().whole ? whole : std::make_shared<Tape>(SoundFile(file));
}

}  // namespace Engine
