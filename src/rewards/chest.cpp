/*
 * Starts the chest's opening clip and updates its glow, stars and count of remaining cards.
 */
#include "rewards/chest.h"

#include "engine/core/template_requirements.h"
#include "res/sound_manager.h"

namespace App::Ui {

// Opening depends on these calls from the clip: they release the card and reset Playing.
void Chest::DeclareRequirements(Engine::TemplateRequirements& needs) const {
  for (const char* event : {"OnOpenAnimationStart", "OnChestCardRelease", "OnOpenAnimationFinished"})
    needs.Trigger(Animator, "open", event);
}

void Chest::Open(const std::string& rarity) {
  Playing = true;  // The animation also sets this, but not until the next frame.
  Animator->Trigger("open");
  SetRarityEffect(rarity);
}

void Chest::SetRarityEffect(const std::string& rarity) {
  for (const Ref<Engine::Object>& effect : ChestRarityFX) {
    bool isShown = effect->Name == rarity + "GlowFX";
    effect->SetActive(isShown);
    // Mixes 30% white into the effect's colour, so a channel of 0 becomes 0.3.
    if (isShown) Seam->Color = Lerp({1, 1, 1, 1}, effect->Get<Engine::Graphic>()->Color, 0.7f);
  }
}

void Chest::SetStars(int stars) {
  constexpr int starsOfFirstObject = 2;  // A chest with one star shows none.
  // At most one object is shown. Three stars select index 1, because 1 + 2 = 3.
  for (size_t i = 0; i < ChestStars.size(); i++) ChestStars[i]->SetActive(stars == int(i) + starsOfFirstObject);
}

void Chest::SetCardsLeft(int count) {
  CardLeft->Owner()->Parent()->SetActive(count > 0);
  CardLeft->SetText(std::to_string(count));
}

void Chest::PlaySfx(const std::string& name) { Lib::Snd::SoundManager::Current()->PlaySfx(name); }

}  // namespace App::Ui
