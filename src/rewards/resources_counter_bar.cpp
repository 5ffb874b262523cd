/*
 * Shows one resource as a number and lets new rewards fly to it as particles. SetValues must come
 * before Collect, because it sets the type and the base count that the flight starts from. Each
 * arriving particle redraws the number from that base, while `count` itself stays unchanged until
 * the next SetValues.
 */
#include "rewards/resources_counter_bar.h"

#include <algorithm>

#include "engine/core/templates.h"
#include "engine/core/tween.h"
#include "motion/custom_particle_pool.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using TextUtils::GetNumberWithSpacing;

void ResourcesCounterBar::ShowAmount(int remaining) {
  // There may be enough XP for several levels. Show only the progress in the last one.
  size_t level = 0;
  // With levels {100, 200}, 250 XP becomes 150 in the second level and is shown as "150 / 200".
  // When `levels` is empty or used up, only the remaining number is shown.
  for (; level < levels.size() && remaining >= levels[level]; level++) remaining -= levels[level];
  Counter->SetText(GetNumberWithSpacing(remaining) +
                   (level < levels.size() ? " / " + GetNumberWithSpacing(levels[level]) : ""));
}

void ResourcesCounterBar::SetValues(int newCount, std::vector<int> newLevels, const std::string& resourceType) {
  type = resourceType;
  count = newCount;
  levels = std::move(newLevels);
  Disabled();  // Removes the previous reward if it is still flying.
  ShowAmount(count);
  for (const Ref<Engine::Object>& image : ResImages) image->SetActive(image->Name == type);
}

// Removes particles that are still flying, because their target is hidden or shows another reward now.
void ResourcesCounterBar::Disabled() {
  if (particles) particles->Owner()->DestroyNow();
  particles = nullptr;
}

void ResourcesCounterBar::Collect(int amount, Vector3 startPosition) {
  constexpr int maxParticles = 12;
  // A type other than "gem" or "xp" flies as coins.
  std::string prefabName = "Coins";
  if (type == "gem") prefabName = "Gems";
  if (type == "xp") prefabName = "Xp";
  Ref<Engine::Object> prefab =
      Lib::Res::ResourceManager::Current()->LoadPrefab("Prefabs/Ui/Components/Flying/" + prefabName);
  particles =
      Engine::Instantiate(prefab, Lib::Ui::UiManager::Current()->SceneCanvas->Owner())->Get<Vis::CustomParticlePool>();
  particles->Owner()->SetLocalScale({1, 1, 1});
  particles->Owner()->SetPosition(startPosition);
  particles->ParticleCount = std::min(amount, maxParticles);
  // Shared through a pointer, because the handler's own captures are const and it has to count
  // across calls.
  auto arrivedCount = std::make_shared<int>(0);
  auto onArrived = [this, arrivedCount, amount, particleCount = particles->ParticleCount, expectedType = type,
                    expectedCount = count] {
    if (type != expectedType || count != expectedCount) return;  // The bar already shows another reward.
    ++*arrivedCount;
    // Multiplying before dividing makes the last particle land on the exact total: 50 coins in 12
    // particles show 4 more after the first and 50 more after the twelfth. The 64-bit product
    // keeps large amounts from overflowing.
    ShowAmount(count + int(int64_t(amount) * *arrivedCount / particleCount));
    Ref<Lib::Snd::SoundManager> sounds = Lib::Snd::SoundManager::Current();
    if (type == "xp") sounds->PlaySfx("XpLand");
    else sounds->PlayNote(type == "gem" ? "GemLand" : "CoinLand", *arrivedCount);
    constexpr float largeScale = 1.25f, duration = 0.12f;
    Counter->Owner()->SetLocalScale(largeScale);
    Engine::ScaleTo(Counter->Owner(), {1, 1, 1}, duration);
  };
  particles->OnParticleFinish.Add(this, onArrived);
  constexpr bool destroyAfterEmit = true;
  // The target is the parent of the first image, not the image itself, which is inactive while
  // another resource is shown.
  particles->Emit(destroyAfterEmit, ResImages.front()->Parent());
}

}  // namespace App::Ui
