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

void ResourcesCounterBar::Show(int shown) {
  size_t level = 0;
  for (; level < levels.size() && shown >= levels[level]; level++) shown -= levels[level];
  Counter->SetText(GetNumberWithSpacing(shown) +
                   (level < levels.size() ? " / " + GetNumberWithSpacing(levels[level]) : ""));
}

void ResourcesCounterBar::SetValues(int newCount, std::vector<int> newLevels, const std::string& resourceType) {
  type = resourceType;
  count = newCount;
  levels = std::move(newLevels);
  Disabled();
  Show(count);
  for (const Ref<Engine::Object>& image : ResImages) image->SetActive(image->Name == type);
}

// Removes particles that are still flying, because their target is hidden.
void ResourcesCounterBar::Disabled() {
  if (flying) flying->Owner()->DestroyNow();
  flying = nullptr;
}

void ResourcesCounterBar::Collect(int amount, Vector3 from) {
  constexpr int most = 12;
  const char* kind = type == "gem" ? "Gems" : type == "xp" ? "Xp" : "Coins";
  Ref<Engine::Object> original =
      Lib::Res::ResourceManager::Current()->LoadPrefab("Prefabs/Ui/Components/Flying/" + std::string(kind));
  flying = Engine::Instantiate(original, Lib::Ui::UiManager::Current()->SceneCanvas->Owner())
               ->Get<Vis::CustomParticlePool>();
  flying->Owner()->SetLocalScale({1, 1, 1});
  flying->Owner()->SetPosition(from);
  flying->ParticleCount = std::min(amount, most);
  auto landed = std::make_shared<int>(0);
  auto land = [this, landed, amount, all = flying->ParticleCount, was = type, before = count] {
    if (type != was || count != before) return;
    ++*landed;
    Show(count + int(int64_t(amount) * *landed / all));
    Ref<Lib::Snd::SoundManager> sounds = Lib::Snd::SoundManager::Current();
    if (type == "xp") sounds->PlaySfx("XpLand");
    else sounds->PlayNote(type == "gem" ? "GemLand" : "CoinLand", *landed);
    Engine::ScaleTo(Counter->Owner(), {1, 1, 1}, 0.12f);
    Counter->Owner()->SetLocalScale(1.25f);
  };
  flying->OnParticleFinish.Add(this, land);
  flying->Emit(true, ResImages.front()->Parent());
}

}  // namespace App::Ui
