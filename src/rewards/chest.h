#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/fields.h"
#include "engine/canvas/label.h"
#include "engine/core/animator.h"

namespace App::Ui {

// The chest in the reward window, such as "RewardChest_silver". It falls in and shakes until it is opened. Each time
// it is opened, it releases a card. Light in the colour of the next card shines through the gap below its lid.
//
// The "open" trigger starts a clip that calls OnOpenAnimationStart, OnChestCardRelease and OnOpenAnimationFinished.
class Chest final : public Engine::Component {
public:
  RequiredRef<Engine::Animator> Animator;
  RequiredRef<Engine::Label> CardLeft;  // How many cards are left.
  // The first object is shown for two stars, the next one for three, and so on.
  std::vector<Ref<Engine::Object>> ChestStars;
  std::vector<Ref<Engine::Object>> ChestRarityFX;  // One for each kind of card, with names such as "EpicGlowFX".
  RequiredRef<Engine::Graphic> Seam;               // The gap between the chest and its lid.
  FIELDS(Animator, CardLeft, ChestStars, Required(ChestRarityFX), Seam)
  CALLABLE(OnOpenAnimationStart, OnChestCardRelease, OnOpenAnimationFinished, PlaySfx)

  std::function<void()> CardReleaseAction;
  bool Playing = false;  // True while the chest is opening.

  void Open(const std::string& rarity);
  void SetRarityEffect(const std::string& rarity);  // Hides all effects if there is none for this rarity.
  void SetStars(int stars);
  void SetCardsLeft(int count);

  void OnOpenAnimationStart() { Playing = true; }
  void OnChestCardRelease() {
    if (CardReleaseAction) CardReleaseAction();
  }
  void OnOpenAnimationFinished() { Playing = false; }
  void PlaySfx(const std::string& name);
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;
};

}  // namespace App::Ui
