#include "engine/sound/register.h"

#include "engine/core/world.h"
#include "engine/sound/audio_source.h"

namespace Engine {

void RegisterSound(World& world) {
  world.Classes.Add<AudioSource>();
  world.Assets.AddLoader<AudioClip>([&assets = world.Assets](const std::string& path) -> std::unique_ptr<AudioClip> {
    for (const char* extension : {".ogg", ".wav"}) {
      if (assets.Has(path, extension)) return AudioClip::Open(assets.File(path, extension));
    }
    return nullptr;
  });
  // Without an audio device, advance the playback time ourselves, so that sounds still end.
  world.AfterDraw.Add([] {
    if (!Speakers.IsOpen()) Speakers.SkipTime(Time.UnscaledStep);
  });
}

}  // namespace Engine
