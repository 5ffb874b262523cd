/*
 * Looks up table entries by exact name; the returned pointers point into the table's own vectors,
 * so they are valid only while those stay unchanged.
 */
#include "res/sound_def.h"

#include <algorithm>

namespace Lib::Snd {

static const SoundDef::SoundInfo* FindInfo(const std::vector<SoundDef::SoundInfo>& infos, std::string_view name) {
  auto info = std::ranges::find(infos, name, &SoundDef::SoundInfo::Name);
  return info == infos.end() ? nullptr : &*info;
}

const SoundDef::SoundInfo* SoundDef::GetSfxClipInfo(std::string_view name) const { return FindInfo(Sfx, name); }
const SoundDef::SoundInfo* SoundDef::GetMusicClipInfo(std::string_view name) const { return FindInfo(Music, name); }

// A name equal to the prefix counts too, so a sound without numbered variants gives 1.
int SoundDef::GetSfxCount(std::string_view name) const {
  return int(std::ranges::count_if(Sfx, [&](const SoundInfo& info) { return info.Name.starts_with(name); }));
}

const SoundDef::SoundInfo* EmptySoundDef::GetMusicClipInfo(std::string_view) const {
  static const SoundInfo battleMusic{
      .Name = "", .Clip = nullptr, .ClipName = "Assets/Resources/Audio/Music/Battle/episode_3.wav"};
  return &battleMusic;
}

}  // namespace Lib::Snd
