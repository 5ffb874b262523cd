#pragma once

#include <string>
#include <vector>

#include "cards/card_controller.h"
#include "engine/core/animator.h"
#include "rewards/card_grid.h"
#include "rewards/chest_reward_data.h"
#include "rewards/resources_counter_bar.h"

namespace App::Ui {

// Animates a card from the chest to the grid. The card flies out face down, in the colours of its rarity. It turns
// over, and its details appear beside it. Then it joins the other cards in the grid.
//
// The animator has a "release" trigger, and separate triggers for legendary and ultimate cards. Their clips call
// OnEvent with "start", "reveal" (when the sound for the card's rarity begins), "turn", "placed" and "finish".
class CardReleaser final : public Engine::Component {
public:
  RequiredRef<Engine::Animator> Animator;
  RequiredRef<Engine::Object> Container;      // Contains everything that is shown with the card. Hidden between cards.
  RequiredRef<Engine::Object> CardContainer;  // Contains the current card.
  RequiredRef<Engine::Object> PlusCountPrefab;
  RequiredRef<App::Ui::CardGrid> CardGrid;
  RequiredRef<Engine::Label> HeroName, Rarity, Level;
  RequiredRef<Engine::Object> UpgradeAvailable;
  RequiredRef<CardCounterBar> CounterBarUnits;
  RequiredRef<ResourcesCounterBar> CounterBarResources;
  RequiredRef<Engine::Image> BackSideCardRarity;   // The back of the card.
  std::vector<Ref<Engine::Object>> TintedObjects;  // Tinted in the card's colour.
  Ref<Engine::Object> RarityFXContainer;  // Contains effects, each shown if its name contains the card's rarity.
  FIELDS(Animator, Container, CardContainer, PlusCountPrefab, CardGrid, HeroName, Rarity, Level, UpgradeAvailable,
         CounterBarUnits, CounterBarResources, BackSideCardRarity, TintedObjects, RarityFXContainer)
  CALLABLE(OnEvent)

  ::Event<CardController*> CardReleaseStarted, CardReleaseCardPlaced, CardReleaseFinished;  // The card can be null.
  bool Playing = false;

  void Release(const ChestRewardData& reward);
  void SkipToGrid(const ChestRewardData& reward);  // Puts the card into the grid without showing it first.
  Ref<CardController> CurrentCard() const;         // Null if there is none, or if it is already in the grid.
  void PlaceCurrentCardToGrid();
  void SetVisible(bool isVisible, int delay);  // Shows or hides the card and its details after `delay` frames.
  void SpeedUp();
  void Cancel();
  void ToggleInfoPanelVisibility(bool isVisible);

  void OnEvent(const std::string& event);
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;
  void Destroyed() override;

private:
  Engine::Coroutine SetVisibleDelayed(bool isVisible, int delay);
  void BuildCard(const ChestRewardData& reward);
  void BuildCard(const CardData& unit);
  void BuildCard(const ResourceData& reward);
  void BuildCard(const GearData& gear);
  void ShowRarityEffects(const std::string& rarity) const;  // An empty rarity hides all effects.
  // Tints the details in the colour for `colorName`: a rarity, a resource or "gear". `backName` selects the image for
  // the back of the card. `badge` is the text on the card's badge, or empty for none.
  void FinishCard(CardController& card, const std::string& colorName, const std::string& backName,
                  const std::string& badge);

  std::string revealSound;  // Depends on the card's rarity. Empty for rewards that aren't units.
  ResourceData resource;    // The resource that flies to its counter. Empty for other rewards.
};

}  // namespace App::Ui
