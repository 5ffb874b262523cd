#pragma once

#include <string>
#include <vector>

#include "cards/card_controller.h"
#include "engine/core/animator.h"
#include "rewards/card_grid.h"
#include "rewards/chest_reward_data.h"
#include "rewards/resources_counter_bar.h"

namespace App::Ui {

// Lets one card fly out of a chest: face down, in the colours of its rarity. It turns over, and beside it stands what
// it means to the player. Then it joins the others in the grid.
//
// Its animator has the trigger "release", and others for the best cards. The clips call OnEvent("start"), ("reveal")
// when the card's tune begins, ("turn"), ("placed") and ("finish").
class CardReleaser final : public Engine::Component {
public:
  RequiredRef<Engine::Animator> Animator;
  RequiredRef<Engine::Object> Container;      // All of this, shown only while a card is out.
  RequiredRef<Engine::Object> CardContainer;  // Where the card lies.
  RequiredRef<Engine::Object> PlusCountPrefab;
  RequiredRef<App::Ui::CardGrid> CardGrid;
  RequiredRef<Engine::Label> HeroName, Rarity, Level;
  RequiredRef<Engine::Object> UpgradeAvailable;
  RequiredRef<CardCounterBar> CounterBarUnits;
  RequiredRef<ResourcesCounterBar> CounterBarResources;
  RequiredRef<Engine::Image> BackSideCardRarity;   // The card's back.
  std::vector<Ref<Engine::Object>> TintedObjects;  // Pictures that take the card's colour.
  Ref<Engine::Object> RarityFXContainer;  // Of its children, those whose names hold the card's rarity are shown.
  FIELDS(Animator, Container, CardContainer, PlusCountPrefab, CardGrid, HeroName, Rarity, Level, UpgradeAvailable,
         CounterBarUnits, CounterBarResources, BackSideCardRarity, TintedObjects, RarityFXContainer)
  CALLABLE(OnEvent)

  ::Event<CardController*> CardReleaseStarted, CardReleaseCardPlaced, CardReleaseFinished;  // Maybe without a card.
  bool Playing = false;

  void Release(const ChestRewardData& reward);
  void SkipToGrid(const ChestRewardData& reward);  // Nobody sees it before the grid does.
  Ref<CardController> CurrentCard() const;         // None when the last one lies in the grid.
  void PlaceCurrentCardToGrid();
  void SetVisible(bool visible, int delay);  // After so many frames.
  void SpeedUp();
  void Cancel();
  void ToggleInfoPanelVisibility(bool visible);

  void OnEvent(const std::string& event);
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;
  void Destroyed() override;

private:
  Engine::Coroutine SetVisibleDelayed(bool visible, int delay);
  void Build(const ChestRewardData& reward);
  void Build(const CardData& unit);
  void Build(const ResourceData& resource);
  void Build(const GearData& gear);
  void ShowRarityEffects(const std::string& rarity) const;  // None for an empty one.
  void SetUpCard(CardController& card, const std::string& colors, const std::string& back, const std::string& badge);

  std::string revealSound;  // Of the card's rarity.
  ResourceData resource;    // What flies to its counter. Nothing for a card.
};

}  // namespace App::Ui
