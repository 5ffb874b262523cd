/*
 * Finds templates by path and creates copies of them, taken from a pool if possible. Template
 * lookups end in FindPrefab, which asks PrefabCache before the world's templates. The budgeted
 * coroutines share one allowance per frame: they wait while HasLoadBudget is false, then load and
 * report the time to AddLoadTime. Synchronous calls neither wait nor count towards it. Created has
 * to run before Current() returns the instance.
 */
#include "res/resource_manager.h"

#include "base/text.h"
#include "engine/core/templates.h"
#include "res/asset_bundles.h"

namespace Lib::Res {

using Engine::Object;

namespace {

constexpr std::string_view ProjectFolder = "assets/resources/";  // Legacy template paths start with this.
constexpr double LoadBudget = 0.012;                             // In seconds per frame. A third of a frame at 30 fps.

// Searches from the start after each removal, so it also finds matches that a removal has just
// joined together: removing "ab" from "aabb" leaves an empty string. `part` must not be empty, or
// the loop would never end.
void RemoveAll(std::string& text, std::string_view part) {
  size_t position = text.find(part);
  while (position != text.npos) {
    text.erase(position, part.size());
    position = text.find(part);
  }
}

}  // namespace

Ref<ResourceManager> ResourceManager::CreateInstance(Engine::HttpClient& http, Engine::DataFolder& folder) {
  Ref<Object> object = Engine::Instantiate(Engine::World::Current().Templates.Load("Prefabs/Lib/Res/ResourceManager"));
  Ref<ResourceManager> manager = object->Get<ResourceManager>();
  manager->Http = &http;
  manager->ABundles = Ab::AssetBundleManager::CreateInstance(object, http, folder);
  manager->ExTextureLoader = std::make_unique<ExternTextureManager>(folder);
  return manager;
}

void ResourceManager::Created() {
  current = this;
  ObjectPool = Owner()->Add<Res::ObjectPool>();
}

Ref<Object> ResourceManager::LoadPrefab(std::string_view prefabPath) {
  std::string path;                                         // Owns the string if `prefabPath` is changed below.
  if (prefabPath.find(ProjectFolder) != prefabPath.npos) {  // Only legacy paths contain it.
    path = prefabPath;
    RemoveAll(path, ProjectFolder);
    prefabPath = path;
  }
  // The timer keeps only a view of the path and reads it when destroyed. `path` is declared
  // earlier and therefore outlives it.
  LoadTimer timer(prefabPath, LoadType::PrefabLoad);
  return FindPrefab(prefabPath);
}

Ref<Object> ResourceManager::FindPrefab(std::string_view path) {
  Ref<Object> cached = PrefabCache.Get(path);
  return cached ? cached : Engine::World::Current().Templates.Load(path);
}

Ref<Object> ResourceManager::Instantiate(std::string_view prefabPath) {
  Ref<Object> original = LoadPrefab(prefabPath);
  if (!original) throw Error("there is no template \"" + std::string(prefabPath) + "\"");
  return Instantiate(original);
}

Ref<Object> ResourceManager::Instantiate(Ref<Object> original, bool useObjectPool, std::string_view objectPoolHint) {
  MicroPool* pool = useObjectPool ? ObjectPool->GetMicroPool(original) : nullptr;
  Ref<Object> pooledCopy = pool ? pool->GetObject(objectPoolHint) : nullptr;
  // A pool that has reached its limit returns null. The copy created below then stays outside the
  // pool.
  if (pooledCopy) return pooledCopy;
  LoadTimer timer(original->Name, LoadType::Instantiate);
  return Engine::Instantiate(original);
}

void ResourceManager::ReleasePrefab(std::string_view prefabPath) {
  PrefabCache.Clear(prefabPath);
  ABundles->UnloadBundle(Extensions::ToLower(prefabPath), /*allObjects*/ true);
}

void ResourceManager::DestroyGameObject(const Ref<Object>& object) {
  Ref<PoolableGameObject> poolable = object->Get<PoolableGameObject>();
  if (poolable && poolable->UsingPoolSystem) poolable->Destroy();
  else object->Destroy();
}

Engine::Coroutine ResourceManager::LoadPrefab(std::string prefabPath, std::function<void(Ref<Object>)> onFinished) {
  // Done before the wait, so that the wait loop looks in PrefabCache under the same name as
  // FindPrefab.
  RemoveAll(prefabPath, ProjectFolder);
  return LoadWithinBudget<Object>(std::move(prefabPath), std::move(onFinished));
}

Engine::Coroutine ResourceManager::LoadWithinBudget(std::function<void()> load) {
  while (!HasLoadBudget()) co_await Engine::NextFrame();
  // Started after the wait, so that only the loading itself counts towards the budget.
  double start = Engine::Clock::RealSeconds();
  load();
  AddLoadTime(Engine::Clock::RealSeconds() - start);
}

Engine::Coroutine ResourceManager::LoadFromStreamingAssetPath(std::string path,
                                                              std::function<void(const std::string& bytes)> onFinished,
                                                              std::function<void(const std::string& error)> onFailed) {
  std::string bytes, error;
  try {
    bytes = Engine::World::Current().Assets.Read(path, "");
  } catch (const Error& failure) {
    error = failure.what();
  }
  // Call the callbacks outside the "try" block, so that their exceptions aren't mistaken for read errors.
  if (error.empty() && onFinished) onFinished(bytes);
  if (!error.empty() && onFailed) onFailed(error);
  // Nothing here waits; this statement is what makes the function a coroutine.
  co_return;
}

// Turns "Assets/Resources/Audio/Music/Menu.wav" into "Audio/Music/Menu". A path without a dot
// isn't shortened, because `substr` accepts `npos` as a length.
std::string ResourceManager::PackagePath(std::string path) {
  RemoveAll(path, "Assets/Resources/");
  return path.substr(0, path.rfind('.'));
}

// The first load in a frame may always run, however long it takes, so no request waits forever for
// a large enough gap. With loads of 5 ms each, the third starts at 10 ms and ends at 15 ms, and
// the fourth has to wait for the next frame.
bool ResourceManager::HasLoadBudget() const { return lastLoadFrame != Engine::Time.Frame || loadTime < LoadBudget; }

void ResourceManager::AddLoadTime(double seconds) {
  if (lastLoadFrame != Engine::Time.Frame) loadTime = 0;
  lastLoadFrame = Engine::Time.Frame;
  loadTime += seconds;
}

}  // namespace Lib::Res
