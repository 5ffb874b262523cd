/*
 * Puts load on the resource system in two ways. One component starts a burst of portrait requests
 * when it starts, and a static function loads a single unit template per call, using an index in
 * the saved settings to move through its list.
 */
#include "tools/load_testers.h"

#include "engine/core/random.h"
#include "engine/system/settings.h"
#include "res/async_resource_factory.h"
#include "res/resource_manager.h"
#include "ui/game.h"

namespace App {

void Res::LoadTester::Started() {
  constexpr size_t requestCount = 1000;
  if (Images.empty() || PortraitsToLoad.empty()) return;
  Ref<AsyncResourceFactory> factory = Game().AsyncFactory;
  for (size_t i = 0; i < requestCount; i++) {
    // With 3 images, requests 0, 3 and 6 share the first one, so portraits replace each other
    // there.
    Ref<Engine::Image> image = Images[i % Images.size()];
    const std::string& unit = Engine::Random.Pick(PortraitsToLoad);
    // Captures the image by value, because the callback may run after this iteration's variable is
    // gone.
    auto showPortrait = [image](const Ref<const Engine::Sprite>& portrait) {
      if (image) image->SetSprite(portrait);
    };
    int stars = 1 + Engine::Random.Int(5);
    Engine::Run(factory, factory->GetCardPortrait(unit, stars, showPortrait, image, /*isSquare*/ true));
  }
}

Ref<Engine::Object> LoadTest::LoadUnits() {
  static constexpr std::string_view templatePaths[] = {"Prefabs/Battle/Units/Prototypes/Peasant1",
                                                       "Prefabs/Battle/Units/Prototypes/Warrior1",
                                                       "Prefabs/Battle/Characters/Prototypes/FrankenMiniBoss",
                                                       "Prefabs/Battle/Units/Prototypes/Assassin1",
                                                       "Prefabs/Battle/Units/Prototypes/Archer1",
                                                       "Prefabs/Battle/Units/Prototypes/Kid1"};
  constexpr int count = std::size(templatePaths);
  constexpr auto settingKey = "unitIndex";
  Engine::Settings& settings = *Game().DataSaver;
  // With 6 templates, a saved 8 becomes 2, and -1 becomes 5.
  int index = (settings.GetInt(settingKey) % count + count) % count;  // The saved number may be out of range.
  // Saved before loading, so that a template that fails to load doesn't block the ones after it.
  settings.Save(settingKey, (index + 1) % count);
  return Lib::Res::ResourceManager::Current()->LoadPrefab(templatePaths[index]);
}

}  // namespace App
