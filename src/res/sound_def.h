#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/component_class.h"
#include "engine/sound/audio_clip.h"

namespace Lib::Snd {

// The table of sounds and music by name, on a template below "Prefabs/Snd".
class SoundDef final : public Engine::Component {
public:
  struct SoundInfo {
    std::string Name;
    Ref<const Engine::AudioClip> Clip;  // None: it is loaded by its path when it is asked for.
    std::string ClipName;
    float Volume = 1;
    FIELDS(Required(Name), Clip, ClipName, Volume)
  };
  std::vector<SoundInfo> Sfx;
  std::vector<SoundInfo> Music;
  FIELDS(Sfx, Music)

  // None for names that aren't in the table.
  const SoundInfo* GetSfxClipInfo(std::string_view name) const;
  const SoundInfo* GetMusicClipInfo(std::string_view name) const;
  int GetSfxCount(std::string_view name) const;  // All whose names begin so.
};

}  // namespace Lib::Snd
