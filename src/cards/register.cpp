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
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<CardController>("CardController");
  classes.Add<CardView>("CardView");
  classes.Add<CardCounterBar>("CardCounterBar");
  classes.Add<SlotController>("SlotController");
  classes.Add<SlotView>("SlotView");
  classes.Add<CardsContentController>("CardsContentController");
  classes.Add<CardsContentView>("CardsContentView");
  classes.Add<FactionPanel>("FactionPanel");
  classes.Add<InventorySlot>("InventorySlot");
  classes.Add<CardsNotifController>("CardsNotifController");

  classes.Add<CardDetailInfo>("CardDetailInfo");
  classes.Add<HeroLevelUpController>("HeroLevelUpController");
  classes.Add<HeroEvolutionController>("HeroEvolutionController");
  classes.Add<CardInfoController>("CardInfoController");
  classes.Add<CardInfoView>("CardInfoView");
  classes.Add<CardSpriteLoader>("CardSpriteLoader");
  classes.Add<UnitDescription>("UnitDescription");
  classes.Add<StatsController>("StatsController");
  classes.Add<StatItemView>("StatItemView");
  classes.Add<PerksController>("PerksController");
  classes.Add<PerkItemController>("PerkItemController");
  classes.Add<PerkItemView>("PerkItemView");
  classes.Add<PerkDescription>("PerkDescription");
  classes.Add<StarsController>("StarsController");
  classes.Add<SingleStar>("SingleStar");
  classes.Add<UnitStarsController>("UnitStarsController");
  classes.Add<UnitIconController>("UnitIconController");
  classes.Add<UnitXpBarController>("UnitXpBarController");

  auto& samples = Lib::Ui::WindowSamples;
  auto hero = []() -> const Usr::Data::CardInfo& { return *Player().CurrentTeam().front(); };
  samples["CardInfoWindow"] = [=] { return CardInfoParam{.UnitId = hero().Id}; };
  samples["HeroEvolutionWindow"] = [=] { return HeroEvolutionController::HeroParams{hero().Id, 3}; };
  samples["NewHeroLevelUpWindow"] = [=] { return HeroLevelUpController::Param{.UnitInfo = hero()}; };
}

}  // namespace App
