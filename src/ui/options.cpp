/*
 * Keeps the sound manager and the stored settings in step: the constructor applies what is stored,
 * and the sound setters apply and save each change.
 */
#include "ui/options.h"

#include "engine/system/settings.h"
#include "res/sound_manager.h"

namespace App {

Options::Options(Engine::Settings& dataSaver, Lib::Snd::SoundManager& sound) : dataSaver(dataSaver), sound(sound) {
  for (const char* option : {SfxEnabled, MusicEnabled, UseFacebookPhoto}) {
    // Fills in missing keys before they are read below, so a stored false is kept.
    if (!dataSaver.HasKey(option)) dataSaver.Save(option, true);
  }
  sound.MuteSfx(!dataSaver.GetBool(SfxEnabled));
  sound.MuteMusic(!dataSaver.GetBool(MusicEnabled));
}

void Options::SetSfx(bool on) {
  sound.MuteSfx(!on);
  dataSaver.Save(SfxEnabled, on);
}

void Options::SetMusic(bool on) {
  sound.MuteMusic(!on);
  dataSaver.Save(MusicEnabled, on);
}

void Options::SetFacebookPhoto(bool on) { dataSaver.Save(UseFacebookPhoto, on); }

}  // namespace App
