#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/component_class.h"
#include "engine/sound/audio_clip.h"

namespace Lib::Snd {

// Finds sounds and music by name. Returns null for unknown names.
class ISoundDef {
public:
  struct SoundInfo {
    std::string Name;
    Ref<const Engine::AudioClip> Clip;  // Can be null for music, which is then loaded on demand from ClipName.
    std::string ClipName;
    float Volume = 1;
    // Start positions in seconds, for music that is played often. Each playback starts at the next one.
    std::vector<float> Starts;
    FIELDS(Required(Name), Clip, ClipName, Volume, Starts)
  };

  virtual ~ISoundDef() = default;
  virtual const SoundInfo* GetSfxClipInfo(std::string_view name) const = 0;
  virtual const SoundInfo* GetMusicClipInfo(std::string_view name) const = 0;
};

// A table of sounds and music, on a template in "Prefabs/Snd".
class SoundDef final : public Engine::Component, public ISoundDef {
public:
  std::vector<SoundInfo> Sfx;
  std::vector<SoundInfo> Music;
  FIELDS(Sfx, Music)

  const SoundInfo* GetSfxClipInfo(std::string_view name) const override;
  const SoundInfo* GetMusicClipInfo(std::string_view name) const override;
  int GetSfxCount(std::string_view name) const;  // Counts the sounds whose names start with `name`.
};

// Used for battles without a sound table. Has no sound effects, and returns the same music for every name.
class EmptySoundDef final : public ISoundDef {
public:
  const SoundInfo* GetSfxClipInfo(std::string_view) const override { return nullptr; }
  const SoundInfo* GetMusicClipInfo(std::string_view name) const override;
};

}  // namespace Lib::Snd
