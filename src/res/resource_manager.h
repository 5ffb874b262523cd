#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/coroutine.h"
#include "engine/core/world.h"
#include "engine/system/clock.h"
#include "framework/behaviour_god.h"
#include "res/extern_texture_manager.h"
#include "res/load_times.h"
#include "res/object_pool.h"
#include "res/resource_cache.h"

namespace Engine {
class HttpClient;
}

namespace Lib::Res {

namespace Ab {
class AssetBundleManager;
}

// Loads resources, such as templates, sprites and sounds, by path. If a template has a pool, Instantiate usually takes
// copies from it, and DestroyGameObject returns them to it.
class ResourceManager final : public Core::BehaviourGod {
public:
  static Ref<ResourceManager> CreateInstance(Engine::HttpClient& http, Engine::DataFolder& folder);
  static Ref<ResourceManager> Current() { return current; }  // The game's only instance.

  Ref<Res::ObjectPool> ObjectPool;
  ResourceCache PrefabCache;
  Ref<Ab::AssetBundleManager> ABundles;
  std::unique_ptr<ExternTextureManager> ExTextureLoader;
  Engine::HttpClient* Http = nullptr;

  // Creates an object at the root of the scene. Throws an Error if there is no such template.
  Ref<Engine::Object> Instantiate(std::string_view prefabPath);
  template <class T>
  Ref<T> Instantiate(std::string_view prefabPath) {
    return Instantiate(prefabPath)->template Get<T>();
  }
  Ref<Engine::Object> Instantiate(Ref<Engine::Object> original, bool useObjectPool = true,
                                  std::string_view objectPoolHint = {});

  // Removes a template from PrefabCache. Also unloads the asset bundle whose name is the template's path in lower case,
  // if there is one.
  void ReleasePrefab(std::string_view prefabPath);

  // Destroys an object created by Instantiate, or returns it to its pool if it has one.
  void DestroyGameObject(const Ref<Engine::Object>& object);

  void Created() override;

  // Returns null if the resource doesn't exist.
  Ref<Engine::Object> LoadPrefab(std::string_view prefabPath);
  template <class T>
  Ref<T> Load(std::string_view path) {
    if constexpr (std::is_same_v<T, Engine::Object>) return LoadPrefab(path);
    else return Engine::World::Current().Assets.Load<T>(path);
  }

  // Like the functions above, but wait for a later frame if this frame's time budget for loading is used up. Cached
  // templates are always available immediately.
  Engine::Coroutine LoadPrefab(std::string prefabPath, std::function<void(Ref<Engine::Object>)> onFinished);
  // Also accepts legacy paths such as "Assets/Resources/Audio/Music/Menu.wav".
  template <class T>
  Engine::Coroutine LoadAsync(std::string path, std::function<void(Ref<T>)> onFinished) {
    return LoadWithinBudget<T>(PackagePath(std::move(path)), std::move(onFinished));
  }

  // Calls `load` in the first frame that has time left for loading, starting with the current one.
  Engine::Coroutine LoadWithinBudget(std::function<void()> load);

  // Reads the raw content of a game file, such as "Data/gamedb.json".
  Engine::Coroutine LoadFromStreamingAssetPath(std::string path,
                                               std::function<void(const std::string& bytes)> onFinished,
                                               std::function<void(const std::string& error)> onFailed);

  // For tools: raised when a template has been loaded, when any resource has been loaded asynchronously, and when
  // Instantiate has created a copy outside a pool.
  static inline ::Event<const LoadObjectDetail&> ObjectLoadAction;

private:
  static std::string PackagePath(std::string path);
  template <class T>
  Engine::Coroutine LoadWithinBudget(std::string path, std::function<void(Ref<T>)> onFinished);
  bool HasLoadBudget() const;  // True if there is time left for loading in this frame.
  void AddLoadTime(double seconds);
  Ref<Engine::Object> FindPrefab(std::string_view path);

  static inline Ref<ResourceManager> current;
  int64_t lastLoadFrame = -1;  // The last frame in which something was loaded.
  double loadTime = 0;         // The time spent on loading in that frame, in seconds.
};

template <class T>
Engine::Coroutine ResourceManager::LoadWithinBudget(std::string path, std::function<void(Ref<T>)> onFinished) {
  constexpr bool isTemplate = std::is_same_v<T, Engine::Object>;
  while (!HasLoadBudget() && !(isTemplate && PrefabCache.Get(path))) co_await Engine::NextFrame();
  double start = Engine::Clock::RealSeconds();
  Ref<T> resource;
  {
    LoadTimer timer(path, LoadType::PrefabLoadAsync);
    if constexpr (isTemplate) resource = FindPrefab(path);
    else resource = Load<T>(path);
  }
  AddLoadTime(Engine::Clock::RealSeconds() - start);
  onFinished(resource);
}

}  // namespace Lib::Res
