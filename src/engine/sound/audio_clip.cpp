#include "engine/sound/audio_clip.h"

#include "engine/sound/samples.h"
#include "engine/system/log.h"

namespace Engine {

constexpr float MaxPreloadSeconds = 5;  // Longer clips, such as music, are streamed.

std::unique_ptr<AudioClip> AudioClip::Open(const std::string& path) {
  auto clip = std::make_unique<AudioClip>();
  clip->file = path;
  return clip;
}

std::unique_ptr<AudioClip> AudioClip::FromBytes(std::string name, std::string bytes) {
  auto clip = std::make_unique<AudioClip>();
  clip->Path = std::move(name);
  clip->bytes = std::make_shared<const std::string>(std::move(bytes));
  clip->OpenFile();  // Throws if it isn't a sound.
  return clip;
}

std::unique_ptr<AudioClip> AudioClip::Make(std::string name, const std::vector<float>& mono) {
  auto clip = std::make_unique<AudioClip>();
  clip->Path = std::move(name);
  clip->length = float(mono.size()) / Rate;
  clip->samples = std::make_shared<PreloadedSound>(mono);
  return clip;
}

SoundFile AudioClip::OpenFile() const { return bytes ? SoundFile(bytes, Path) : SoundFile(file); }

// Opens the file on the first call. If the file is broken, the clip is silent.
const AudioClip& AudioClip::EnsureOpened() const {
  if (length > 0) return *this;
  length = 1.0f / Rate;  // Above 0, so that a broken file isn't opened again.
  RunGuarded("Loading a sound", [this] {
    SoundFile soundFile = OpenFile();
    length = float(soundFile.Info.frames) / Rate;
    if (length <= MaxPreloadSeconds) samples = std::make_shared<PreloadedSound>(std::move(soundFile));
  });
  if (length <= MaxPreloadSeconds && !samples) samples = std::make_shared<PreloadedSound>(std::vector<float>{0});
  return *this;
}

std::shared_ptr<Samples> AudioClip::OpenSamples() const {
  return EnsureOpened().samples ? samples : std::make_shared<StreamedSound>(OpenFile());
}

}  // namespace Engine
