#include "engine/sound/audio_clip.h"

#include "engine/sound/samples.h"

namespace Engine {

constexpr float LongestWhole = 5;  // Seconds. Only music and great endings are read while they play.

std::unique_ptr<AudioClip> AudioClip::Open(const std::string& path) {
  SoundFile opened(path);
  auto clip = std::make_unique<AudioClip>();
  clip->file = path;
  clip->length = float(opened.Info.frames) / Rate;
  if (clip->length <= LongestWhole) clip->whole = std::make_shared<WholeSound>(std::move(opened));
  return clip;
}

std::unique_ptr<AudioClip> AudioClip::Make(std::string name, const std::vector<float>& mono) {
  auto clip = std::make_unique<AudioClip>();
  clip->Path = std::move(name);
  clip->length = float(mono.size()) / Rate;
  clip->whole = std::make_shared<WholeSound>(mono);
  return clip;
}

std::shared_ptr<Samples> AudioClip::Sound() const { return whole ? whole : std::make_shared<Tape>(SoundFile(file)); }

}  // namespace Engine
