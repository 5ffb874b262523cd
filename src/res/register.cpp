#include "res/register.h"

#include "res/async_resource_factory.h"
#include "res/data_downloader.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "res/sound_triggers.h"

namespace Lib::Res {

void RegisterResources(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<PoolableGameObject>("PoolableGameObject");
  classes.Add<ResourceManager>("ResourceManager");
  classes.Add<App::Res::LocalizedDataDownloader>("LocalizedDataDownloader");
  classes.Add<App::AsyncResourceFactory>("AsyncResourceFactory");
  classes.Add<Snd::SoundManager>("SoundManager");
  classes.Add<Snd::SoundDef>("SoundDef");
  classes.Add<Kelvar::Sounds::AnimatorTriggerSounds>("AnimatorTriggerSounds");
  classes.Add<App::AudioSourceController>("AudioSourceController");
}

}  // namespace Lib::Res
