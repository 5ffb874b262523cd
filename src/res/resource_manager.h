#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/coroutine.h"
#include "engine/core/world.h"
#include "engine/system/clock.h"
#include "framework/behaviour_god.h"
#include "res/asset_bundles.h"
#include "res/extern_texture_manager.h"
#include "res/load_times.h"
#include "res/object_pool.h"
#include "res/resource_cache.h"

namespace Engine {
class HttpClient;
}

namespace Lib::Res {

// Gives the game its things by their path: templates, pictures, sounds. What it makes from a template comes from that
// one's pool if it has one, and goes back there in the end.
class ResourceManager final : public Core::BehaviourGod {
public:
  static Ref<ResourceManager> CreateInstance(Engine::HttpClient& http, Engine::DataFolder& folder);
  static Ref<ResourceManager> Current() { return current; }  // The game's one.

  Ref<Res::ObjectPool> ObjectPool;
  ResourceCache PrefabCache;
  Ab::AssetBundleManager ABundles;
  std::unique_ptr<ExternTextureManager> ExTextureLoader;
  Engine::HttpClient* Http = nullptr;

  // A new thing at the top of the scene. A path or template that leads nowhere is an error.
  Ref<Engine::Object> Instantiate(std::string_view prefabPath);
  template <class T>
  Ref<T> Instantiate(std::string_view prefabPath) {
    return Instantiate(prefabPath)->template Get<T>();
  }
  Ref<Engine::Object> Instantiate(Ref<Engine::Object> original, bool useObjectPool = true,
                                  std::string_view objectPoolHint = {});

  // Whatever Instantiate made ends here: in its pool, or for good.
  void DestroyGameObject(const Ref<Engine::Object>& object);

  void Created() override;

  // None when there is no such thing.
  Ref<Engine::Object> LoadPrefab(std::string_view prefabPath);
  template <class T>
  Ref<T> Load(std::string_view path) {
    if constexpr (std::is_same_v<T, Engine::Object>) return LoadPrefab(path);
    else return Engine::World::Current().Assets.Load<T>(path);
  }

  // The same without holding up the frame: as much as fits into one is loaded at once, the rest in the next ones. What
  // is in the cache never waits.
  Engine::Coroutine LoadPrefab(std::string prefabPath, std::function<void(Ref<Engine::Object>)> onFinished);
  template <class T>  // Takes paths of the project, too: "Assets/Resources/Audio/Music/Menu.wav".
  Engine::Coroutine LoadAsync(std::string path, std::function<void(Ref<T>)> onFinished) {
    return LoadWithinBudget<T>(PackagePath(std::move(path)), std::move(onFinished));
  }

  // Any file that came with the game, as it is: "Data/gamedb.json".
  Engine::Coroutine LoadFromStreamingAssetPath(std::string path,
                                               std::function<void(const std::string& bytes)> onFinished,
                                               std::function<void(const std::string& error)> err);

  // For tools: every load and every copy, as soon as it is done.
  static inline ::Event<const LoadObjectDetail&> ObjectLoadAction;

private:
  static std::string PackagePath(std::string path);
  template <class T>
  Engine::Coroutine LoadWithinBudget(std::string path, std::function<void(Ref<T>)> onFinished);
  bool HasLoadBudget() const;  // Whether this frame bears another load.
  void AddLoadTime(double seconds);
  Ref<Engine::Object> FindPrefab(std::string_view path);

  static inline Ref<ResourceManager> current;
  int64_t frame = -1;
  double loadTime = 0;  // Seconds of that frame.
};

template <class T>
Engine::Coroutine ResourceManager::LoadWithinBudget(std::string path, std::function<void(Ref<T>)> onFinished) {
  constexpr bool isTemplate = std::is_same_v<T, Engine::Object>;
  while (!HasLoadBudget() && !(isTemplate && PrefabCache.Get(path))) co_await Engine::NextFrame();
  double began = Engine::Clock::RealSeconds();
  Ref<T> loaded;
  {
    LoadTimer watch(path, LoadType::PrefabLoadAsync);
    if constexpr (isTemplate) loaded = FindPrefab(path);
    else loaded = Load<T>(path);
  }
  AddLoadTime(Engine::Clock::RealSeconds() - began);
  onFinished(loaded);
}

}  // namespace Lib::Res
