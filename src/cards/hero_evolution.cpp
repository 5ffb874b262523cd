/*
 * Fills a window that sets a card's current stars and stats beside those of a higher star count.
 * Init writes the numbers and starts loading two portraits. When the right one has loaded, its
 * callback runs PlayStars, which adds the missing stars on the right.
 */
#include "cards/hero_evolution.h"

#include "cards/card_info_utils.h"
#include "data/user.h"
#include "engine/canvas/canvas.h"
#include "ui/game.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

void HeroEvolutionController::Init(const std::any& param) {
  constexpr int orderAboveWindow = 100;
  constexpr float delay = 0.5f;
  const auto& hero = std::any_cast<const HeroParams&>(param);
  const Usr::Data::CardInfo& card = Player().Profile.Cards.OwnedCards[hero.UnitDefId];
  const Db::UnitDefinition& unit = card.Definition();
  // The hero gets the new star at the level that also unlocks the star's perk.
  int newLevel = CardInfoUtils::GetPerkUnlockedLevel(hero.ToStar, unit.Rarity);
  int stars = card.Stars();
  LblOrigAttack->SetText(TextUtils::GetNumberWithSpacing(card.Attack()));
  LblOrigHP->SetText(TextUtils::GetNumberWithSpacing(card.Health()));
  LblNewAttack->SetText(TextUtils::GetNumberWithSpacing(StatsUtils::GetAttack(unit, newLevel, card.EquippedPerks)));
  LblNewHP->SetText(TextUtils::GetNumberWithSpacing(StatsUtils::GetHp(unit, newLevel, card.EquippedPerks)));
  StarsLeft->SetStars(stars);
  StarsRight->SetStars(stars);  // PlayStars adds the new stars once the hero has been loaded.

  int order = Get<Engine::Canvas>()->SortingCanvas()->Order + orderAboveWindow;
  // Copies the star counts, because the callback can run after Init has returned and its locals
  // are gone.
  auto onLoaded = [this, stars, to = hero.ToStar] { Engine::Run(this, PlayStars(stars, to)); };
  Engine::Run(SpriteLoaderLeft, SpriteLoaderLeft->LoadPortraitAnimation(&unit, stars, delay, /*onLoaded*/ {}, order));
  Engine::Run(SpriteLoaderRight, SpriteLoaderRight->LoadPortraitAnimation(&unit, hero.ToStar, delay, onLoaded, order));
}

// Waits for each star before adding the next: from 2 to 4, it plays star 3, then star 4. Plays
// nothing if `from` isn't below `to`.
Engine::Coroutine HeroEvolutionController::PlayStars(int from, int to) {
  while (from < to) co_await StarsRight->PlayStarAddAnimation(++from);
}

}  // namespace App::Ui
