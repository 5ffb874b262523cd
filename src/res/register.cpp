/*
 * Adds component classes for loading, pooling and sound to a world's ComponentRegistry. ObjectPool
 * isn't among them; ResourceManager::Created attaches it directly.
 */
#include "res/register.h"

#include "res/async_resource_factory.h"
#include "res/data_downloader.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "res/sound_triggers.h"

namespace Lib::Res {

void RegisterResources(Engine::World& world) {
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<PoolableGameObject, ResourceManager, DataDownloader, App::Res::LocalizedDataDownloader>();
  classes.Add<App::AsyncResourceFactory, Snd::SoundManager, Snd::SoundDef, Kelvar::Sounds::AnimatorTriggerSounds>();
  classes.Add<App::AudioSourceController>();
}

}  // namespace Lib::Res
