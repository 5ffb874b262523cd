/*
 * Preloads templates in small portions, so that the work is spread over several frames. Cache
 * collects the steps of all lists, caches the template of each step and passes it to PreloadStep,
 * which fills the object pool and builds lobby sections in advance. Sections are only built if the
 * main frame controller already exists. Finished stays false until the last step is done.
 */
#include "ui/ui_cache.h"

#include "data/user.h"
#include "engine/core/world.h"
#include "engine/system/clock.h"
#include "res/resource_manager.h"
#include "ui/game.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {

// Returns the steps of all lists in a folder, except those whose RandomDecks value doesn't match the game's setting.
static std::vector<UiCacheList::Step> LoadSteps(const std::string& folder) {
  const UiManager& ui = *UiManager::Current();
  // Without a signed-in user this is false, so steps that require random decks are dropped.
  bool hasRandomDecks = ui.Context.User && App::Player().Data.RandomDecks.Enabled;
  Engine::Assets& assets = Engine::World::Current().Assets;
  std::vector<UiCacheList::Step> steps;
  for (const std::string& path : assets.List(folder, ".json")) {
    if (auto list = assets.Load<UiCacheList>(path)) steps.insert(steps.end(), list->Steps.begin(), list->Steps.end());
  }
  std::erase_if(steps,
                [&](const UiCacheList::Step& step) { return step.RandomDecks && *step.RandomDecks != hasRandomDecks; });
  return steps;
}

static void PreloadStep(const UiCacheList::Step& step, const Ref<Engine::Object>& prefab, UiManager& ui,
                        const std::string& lockedSection) {
  Res::ResourceManager& resources = *ui.Context.ResourceManager;
  if (step.InitialCount > 0) resources.ObjectPool->CreatePool(prefab, step.InitialCount, step.MaxCount);
  Ref<MainFrameController> frame = ui.GetController<MainFrameController>();
  // The pool above is still created for a locked section, but no instance is built.
  if (step.Section.empty() || step.Section == lockedSection || !frame) return;
  Ref<Engine::Object> object = resources.Instantiate(prefab);
  object->Name = step.Section;
  Ref<MainFrameMiddleController> section = object->Get<MainFrameMiddleController>();
  section->InjectUiContext(&ui.Context);
  section->Load();
  frame->MoveMiddleControllerToCache(*section);
}

Engine::Coroutine KvUiCache::Cache(std::function<void()> loadTick) {
  Finished = false;
  double start = Engine::Clock::RealSeconds(), frameStart = start;
  UiManager& ui = *UiManager::Current();
  int stepsInFrame = 0;
  std::vector<UiCacheList::Step> steps = LoadSteps(Lists);
  for (const UiCacheList::Step& step : steps) {
    Ref<Engine::Object> prefab = ui.Context.ResourceManager->PrefabCache.Cache(step.Template);
    if (!prefab) continue;
    // If a step fails, continue with the others.
    Engine::RunGuarded("preloading the UI", [&] { PreloadStep(step, prefab, ui, LockedSection); });
    loadTick();
    stepsInFrame++;
    // Checked after the step, so a frame can exceed the budget: with 0.006 and steps of 4 ms, the
    // second step ends at 8 ms and the third waits for the next frame.
    bool isBudgetUsed = Engine::Clock::RealSeconds() - frameStart >= FrameBudget;
    // A manual clock doesn't advance during a frame, so count the steps instead.
    constexpr int maxStepsPerFrame = 5;
    if (Engine::Clock::IsManual() && stepsInFrame >= maxStepsPerFrame) isBudgetUsed = true;
    if (!isBudgetUsed) continue;
    stepsInFrame = 0;
    co_await Engine::NextFrame();
    // Restart the measurement here, or the wait for the frame would count as work.
    frameStart = Engine::Clock::RealSeconds();
  }
  Seconds = Engine::Clock::RealSeconds() - start;
  Finished = true;
}

}  // namespace Lib::Ui
