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

// Loads resources by their path: templates, sprites, sounds. If a template has a pool, Instantiate usually takes
// copies from there, and DestroyGameObject returns them.
class ResourceManager final : public Core::BehaviourGod {
public:
  static Ref<ResourceManager> CreateInstance(Engine::HttpClient& http, Engine::DataFolder& folder);
  static Ref<ResourceManager> Current() { return current; }  // The game's only instance.

  Ref<Res::ObjectPool> ObjectPool;
  ResourceCache PrefabCache;
  Ref<Ab::AssetBundleManager> ABundles;
  std::unique_ptr<ExternTextureManager> ExTextureLoader;
  Engine::HttpClient* Http = nullptr;

  // Creates an object at the top of the scene. Throws an Error if there is no such template.
  Ref<Engine::Object> Instantiate(std::string_view prefabPath);
  template <class T>
  Ref<T> Instantiate(std::string_view prefabPath) {
    return Instantiate(prefabPath)->template Get<T>();
  }
  Ref<Engine::Object> Instantiate(Ref<Engine::Object> original, bool useObjectPool = true,
                                  std::string_view objectPoolHint = {});

  // Destroys an object that Instantiate has created. If the object belongs to a pool, returns it to the pool instead.
  void DestroyGameObject(const Ref<Engine::Object>& object);

  void Created() override;

  // Returns null if the resource doesn't exist.
  Ref<Engine::Object> LoadPrefab(std::string_view prefabPath);
  template <class T>
  Ref<T> Load(std::string_view path) {
    if constexpr (std::is_same_v<T, Engine::Object>) return LoadPrefab(path);
    else return Engine::World::Current().Assets.Load<T>(path);
  }

  // Like the functions above, but wait for the next frame if the time for loading in this frame is used up. Cached
  // templates are always available immediately.
  Engine::Coroutine LoadPrefab(std::string prefabPath, std::function<void(Ref<Engine::Object>)> onFinished);
  // Also accepts old paths such as "Assets/Resources/Audio/Music/Menu.wav".
  template <class T>
  Engine::Coroutine LoadAsync(std::string path, std::function<void(Ref<T>)> onFinished) {
    return LoadWithinBudget<T>(PackagePath(std::move(path)), std::move(onFinished));
  }

  // Reads a file of the game without converting it: "Data/gamedb.json".
  Engine::Coroutine LoadFromStreamingAssetPath(std::string path,
                                               std::function<void(const std::string& bytes)> onFinished,
                                               std::function<void(const std::string& error)> onFailed);

  // For tools: sent after each template or asynchronous resource that was loaded, and after each copy that Instantiate
  // creates outside a pool.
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
  double loadTime = 0;         // How many seconds were spent on loading in that frame.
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
