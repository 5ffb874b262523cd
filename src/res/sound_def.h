#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/component_class.h"
#include "engine/sound/audio_clip.h"

namespace Lib::Snd {

// Sounds and music by name. None for a name that isn't there.
class ISoundDef {
public:
  struct SoundInfo {
    std::string Name;
    Ref<const Engine::AudioClip> Clip;  // None: it is loaded by its path when it is asked for.
    std::string ClipName;
    float Volume = 1;
    std::vector<float> Starts;  // Of music that comes often: the seconds at which it begins, each time the next one.
    FIELDS(Required(Name), Clip, ClipName, Volume, Starts)
  };

  virtual ~ISoundDef() = default;
  virtual const SoundInfo* GetSfxClipInfo(std::string_view name) const = 0;
  virtual const SoundInfo* GetMusicClipInfo(std::string_view name) const = 0;
};

// A table of them, on a template below "Prefabs/Snd".
class SoundDef final : public Engine::Component, public ISoundDef {
public:
  std::vector<SoundInfo> Sfx;
  std::vector<SoundInfo> Music;
  FIELDS(Sfx, Music)

  const SoundInfo* GetSfxClipInfo(std::string_view name) const override;
  const SoundInfo* GetMusicClipInfo(std::string_view name) const override;
  int GetSfxCount(std::string_view name) const;  // All whose names begin so.
};

// For a battle whose table is missing: it has music all the same.
class EmptySoundDef final : public ISoundDef {
public:
  const SoundInfo* GetSfxClipInfo(std::string_view) const override { return nullptr; }
  const SoundInfo* GetMusicClipInfo(std::string_view name) const override;
};

}  // namespace Lib::Snd
