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
  Ref<Engine::Animator> Animator;
  Ref<Engine::Object> Container;      // All of this, shown only while a card is out.
  Ref<Engine::Object> CardContainer;  // Where the card lies.
  Ref<Engine::Object> PlusCountPrefab;
  Ref<App::Ui::CardGrid> CardGrid;
  Ref<Engine::Label> HeroName, Rarity, Level;
  Ref<Engine::Object> UpgradeAvailable;
  Ref<CardCounterBar> CounterBarUnits;
  Ref<ResourcesCounterBar> CounterBarResources;
  Ref<Engine::Image> BackSideCardRarity;     // The card's back.
  std::vector<Ref<Engine::Object>> Colored;  // Pictures that take the card's colour.
  FIELDS(Required(Animator), Required(Container), Required(CardContainer), Required(PlusCountPrefab),
         Required(CardGrid), Required(HeroName), Required(Rarity), Required(Level), Required(UpgradeAvailable),
         Required(CounterBarUnits), Required(CounterBarResources), Required(BackSideCardRarity), Colored)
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
  void Declare(Engine::Needs& needs) const override;
  void Destroyed() override;

private:
  Engine::Routine ShowLater(bool visible, int delay);
  void Build(const ChestRewardData& reward);
  void Build(const CardData& unit);
  void Build(const ResourceData& resource);
  void Build(const GearData& gear);
  void Place(CardController& card, const std::string& colors, const std::string& back, const std::string& badge);

  std::string revealSound;  // Of the card's rarity.
  ResourceData resource;    // What flies to its counter. Nothing for a card.
};

}  // namespace App::Ui
