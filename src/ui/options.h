#pragma once

#include "base/ref.h"

namespace Engine {
class Settings;
}
namespace Lib::Snd {
class SoundManager;
}

namespace App {

// What the player switches on and off, and the device remembers.
class Options : public Tracked {
public:
  static constexpr auto SfxEnabled = "SfxEnabled", MusicEnabled = "MusicEnabled", UseFacebookPhoto = "UseFcbPhoto";

  // Takes over what was chosen last time; at first all is on.
  Options(Engine::Settings& dataSaver, Lib::Snd::SoundManager& sound);

  void SetSfx(bool on);
  void SetMusic(bool on);
  void SetFacebookPhoto(bool on);  // Portraits ask the settings when they are next drawn.

private:
  Engine::Settings& dataSaver;
  Lib::Snd::SoundManager& sound;
};

}  // namespace App
