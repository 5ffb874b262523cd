#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/fields.h"
#include "engine/canvas/label.h"
#include "engine/core/animator.h"

namespace App::Ui {

// The chest that opens in the reward window, "RewardChest_silver": it falls in, can't wait to be opened, and lets a
// card out each time. Light in the colour of the next card comes out of its seams.
//
// The trigger "open" leads to a clip that calls OnOpenAnimationStart, OnChestCardRelease and OnOpenAnimationFinished.
class Chest final : public Engine::Component {
public:
  RequiredRef<Engine::Animator> Animator;
  RequiredRef<Engine::Label> CardLeft;             // How many more cards there are.
  std::vector<Ref<Engine::Object>> ChestStars;     // For two stars, for three, and so on.
  std::vector<Ref<Engine::Object>> ChestRarityFX;  // One for each kind of card, "EpicGlowFX".
  RequiredRef<Engine::Graphic> Seam;               // Between the chest and its lid.
  FIELDS(Animator, CardLeft, ChestStars, Required(ChestRarityFX), Seam)
  CALLABLE(OnOpenAnimationStart, OnChestCardRelease, OnOpenAnimationFinished, PlaySfx)

  std::function<void()> CardReleaseAction;
  bool Playing = false;  // It opens.

  void Open(const std::string& rarity);
  void SetRarityEffect(const std::string& rarity);  // One without an effect has none.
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
