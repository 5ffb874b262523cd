/*
 * Adds the card component classes to a world's registry and provides sample parameters for three
 * windows. The samples are functions, so player data is read when a sample is requested, not
 * during registration.
 */
#include "cards/register.h"

#include "cards/card_detail_info.h"
#include "cards/card_info_controller.h"
#include "cards/cards_content_controller.h"
#include "cards/cards_notif_controller.h"
#include "cards/hero_evolution.h"
#include "cards/hero_level_up.h"
#include "cards/unit_icon.h"
#include "cards/unit_xp_bar.h"
#include "data/user.h"
#include "ui/game.h"
#include "ui/window_samples.h"

namespace App {

void RegisterCards(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<CardController, CardView, CardCounterBar, SlotController, SlotView, CardsContentController>();
  classes.Add<CardsContentView, FactionPanel, InventorySlot, CardsNotifController>();

  classes.Add<CardDetailInfo, HeroLevelUpController, HeroEvolutionController, CardInfoController, CardInfoView>();
  classes.Add<CardSpriteLoader, UnitDescription, StatsController, StatItemView, PerksController>();
  classes.Add<PerkItemController, PerkItemView, PerkDescription, StarsController, SingleStar, UnitStarsController>();
  classes.Add<UnitIconController, UnitXpBarController>();

  auto& samples = Lib::Ui::WindowSamples;  // Sample parameters that let tools open a window on its own.
  // Dereferences the first place of the current team, so a sample can only be used while that
  // place holds a card.
  auto hero = []() -> const Usr::Data::CardInfo& { return *Player().CurrentTeam().front(); };
  samples["CardInfoWindow"] = [=] { return CardInfoParam{.UnitId = hero().Id}; };
  // For a hero with 2 stars, the window adds the third; with 3 or more, no star is animated.
  samples["HeroEvolutionWindow"] = [=] {
    return HeroEvolutionController::HeroParams{.UnitDefId = hero().Id, .ToStar = 3};
  };
  // CurrentVisual stays null, so the window starts without a figure and fades in the loaded one.
  samples["NewHeroLevelUpWindow"] = [=] { return HeroLevelUpController::Param{.UnitInfo = hero()}; };
}

}  // namespace App
