#pragma once

#include "base/ref.h"

namespace Engine {
class Settings;
}
namespace Lib::Snd {
class SoundManager;
}

namespace App {

// Options that the player can switch on and off. Stored on the device.
class Options : public Tracked {
public:
  static constexpr auto SfxEnabled = "SfxEnabled", MusicEnabled = "MusicEnabled", UseFacebookPhoto = "UseFcbPhoto";

  // Applies the stored options. Everything is on by default.
  Options(Engine::Settings& dataSaver, Lib::Snd::SoundManager& sound);

  void SetSfx(bool on);
  void SetMusic(bool on);
  void SetFacebookPhoto(bool on);  // Visible portraits don't change until their next update.

private:
  Engine::Settings& dataSaver;
  Lib::Snd::SoundManager& sound;
};

}  // namespace App
