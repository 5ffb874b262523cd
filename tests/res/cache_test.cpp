/*
 * Checks how resources are found, cached and reported once they are loaded. Templates and clips
 * are registered in the test world, then requested through the resource manager or its PrefabCache
 * by path. Loads run as coroutines that share a time budget per frame, so the test of that budget
 * replaces the system clock and has to restore it at the end.
 */
#include "../allocations.h"
#include "engine/sound/audio_clip.h"
#include "engine/system/clock.h"
#include "game.h"

// Battles and lists look up templates and sounds all the time.
TEST_F(ResourceTest, CachedLookupsDontAllocate) {
  constexpr const char* path = "Prefabs/Ui/Components/Menu/Card";
  Template("Ui/Components/Menu/Card");
  Template("Ui/Components/Menu/Row");
  res->PrefabCache.Cache(path);
  world.Assets.AddLoader<Engine::AudioClip>([](const std::string& name) { return Engine::AudioClip::Make(name, {0}); });
  // The first load creates the clip through the loader and may allocate. The one measured below
  // has to come from the cache.
  res->Load<Engine::AudioClip>("Audio/Sfx/Battle/SummonOpponent");

  // Read after all preparations, so that just the three lookups are measured.
  size_t before = allocations;
  EXPECT_TRUE(res->LoadPrefab(path));
  EXPECT_TRUE(res->LoadPrefab("Prefabs/Ui/Components/Menu/Row"));
  EXPECT_TRUE(res->Load<Engine::AudioClip>("Audio/Sfx/Battle/SummonOpponent"));
  EXPECT_EQ(allocations, before);
}

TEST_F(ResourceTest, CachesTemplatesByName) {
  Ref<Engine::Object> card = Template("Ui/CardDetail"), shop = Template("Ui/Shop");
  Lib::Res::ResourceCache& cache = res->PrefabCache;
  EXPECT_EQ(cache.Cache("Prefabs/Ui/CardDetail"), card);
  EXPECT_FALSE(cache.Cache("Prefabs/Ui/Nothing"));
  // Stores the template under a name that isn't its path.
  cache.Cache("battle", shop);
  EXPECT_EQ(res->LoadPrefab("battle"), shop);
  EXPECT_EQ(res->LoadPrefab("assets/resources/Prefabs/Ui/CardDetail"), card);
  // Get() distinguishes upper and lower case, whereas Clear() below doesn't.
  EXPECT_FALSE(cache.Get("prefabs/Ui/CardDetail"));
  // Keeps entries whose name contains "card" in any case. "battle" goes, and
  // "Prefabs/Ui/CardDetail" stays until Clear() removes it, which works only once.
  cache.ClearAll({"carD"});
  EXPECT_FALSE(cache.Get("battle"));
  EXPECT_TRUE(cache.Clear("prefabs/ui/carddetail"));
  EXPECT_FALSE(cache.Clear("prefabs/ui/carddetail"));
  EXPECT_THROW(res->Instantiate("Prefabs/Ui/Nothing"), Error);

  std::vector<Ref<Engine::Object>> cached;
  auto note = [&](Ref<Engine::Object> one) { cached.push_back(one); };
  Engine::Run(res, cache.CacheAsync("Prefabs/Ui/Shop", note));
  Engine::Run(res, cache.CacheAsync("Prefabs/Ui/Nothing", note));
  // The callback isn't called for a template that doesn't exist.
  EXPECT_EQ(cached, std::vector{shop});
  EXPECT_EQ(cache.Get("Prefabs/Ui/Shop"), shop);
}

TEST_F(ResourceTest, LoadsAsMuchAsFitsIntoAFrame) {
  Ref<Engine::Object> offer = Template("com.gems.10"), cached = Template("Cached");
  res->PrefabCache.Cache("Prefabs/Cached");
  Engine::Clock::UseManualTime(0);
  world.Assets.AddLoader<Engine::AudioClip>([](const std::string& name) {
    // Each clip takes 0.05 seconds of the manual clock, which uses up the time for loading in this
    // frame.
    Engine::Clock::Advance(0.05);
    return Engine::AudioClip::Make(name, {0});
  });
  std::vector<Ref<Engine::Object>> loaded;
  auto note = [&](Ref<Engine::Object> one) { loaded.push_back(one); };
  Engine::Run(res, res->LoadAsync<Engine::AudioClip>("Assets/Resources/Audio/Slow.wav",
                                                     [](auto clip) { EXPECT_EQ(clip->Path, "Audio/Slow"); }));
  // ".10" belongs to the name and must not be cut off like the ".wav" above. As no time is left,
  // this load waits for the next frame.
  Engine::Run(res, res->LoadPrefab("Prefabs/com.gems.10", note));
  Engine::Run(res, res->LoadPrefab("assets/resources/Prefabs/Cached", note));
  // A cached template costs no time, so it arrives at once and overtakes the earlier request.
  EXPECT_EQ(loaded, std::vector{cached});
  Frames(1);
  EXPECT_EQ(loaded, (std::vector{cached, offer}));
  // The clock is shared by all tests, so later ones would otherwise run with stopped time.
  Engine::Clock::UseSystemTime();
}

TEST_F(ResourceTest, ReadsPackagedFiles) {
  std::string result;
  // Contents and errors end up in the same string. It can be returned right away, because the
  // coroutine finishes within Run().
  auto read = [&](const char* path) {
    Engine::Run(res, res->LoadFromStreamingAssetPath(
                         path, [&](const std::string& bytes) { result = bytes; },
                         [&](const std::string& error) { result = error; }));
    return result;
  };
  world.Assets.AddText("Data/notes.bin", "a\nb");
  EXPECT_EQ(read("Data/notes.bin"), "a\nb");
  // Paths that lead out of the packaged files are reported as missing.
  EXPECT_EQ(read("../CMakeLists.txt"), "there is no file ../CMakeLists.txt");
}

TEST_F(ResourceTest, ReportsLoadTimes) {
  Lib::Res::ResourceLoadObserver loads;
  loads.OnObserve({"Card", Lib::Res::LoadType::Instantiate, 0.1f});
  loads.OnObserve({"Map", Lib::Res::LoadType::PrefabLoad, 0.2f});
  loads.OnObserve({"Card", Lib::Res::LoadType::Instantiate, 0.3f});
  // Loads are grouped by name: both times of "Card" share a line, in the order in which they were
  // observed.
  EXPECT_EQ(loads.Print(),
            "LTime Card:Instantiate D:0.1000sec|Instantiate D:0.3000sec|\nLTime Map:PrefabLoad D:0.2000sec|\n");

  std::string reported;
  Subscription listener =
      res->ObjectLoadAction.Add([&](const Lib::Res::LoadObjectDetail& load) { reported += load.Id + " "; });
  Template("Row");
  res->Instantiate("Prefabs/Row");
  // The listener refers to the local `reported`, so it must not outlive this test.
  res->ObjectLoadAction.Remove(listener);
  // One Instantiate() reports two steps: loading the template by its path, then creating the
  // object by its name.
  EXPECT_EQ(reported, "Prefabs/Row Row ");
}
