/*
 * Turns units, resources and gear into filled cards. The caller passes a loaded prefab to
 * CreateCard, which takes an object from the pool and connects its button, and then one of the
 * FillCard overloads writes the content. The overloads for units go through ShowPortrait and the
 * others start with FillItemCard. Both store the current content in the name of the portrait's
 * object, and images that finish loading late compare that name before they touch the card. The
 * list functions at the end combine these steps for enemies, teams and the collection.
 */
#include "cards/base_card_content_loader.h"

#include <fmt/format.h>

#include <algorithm>

#include "cards/card_info_utils.h"
#include "cards/card_utils.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "figure/customisation.h"
#include "res/async_resource_factory.h"
#include "res/resource_manager.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/text_utils.h"

namespace App::Ui::BaseCardContentLoader {

using Db::UnitDefinition;
using Engine::Object;
using Engine::Sprite;
using Lib::Res::ResourceManager;
using Lib::Ui::UiManager;
using Usr::Data::CardInfo;

static Ref<Object> LoadComponentPrefab(std::string_view name) {
  return ResourceManager::Current()->LoadPrefab(
      fmt::format("Prefabs/Ui/Components/Menu/MainFrame/Components/{}", name));
}

Ref<Object> LoadCardPrefab(std::string_view alternatePath) {
  return alternatePath.empty() ? LoadComponentPrefab("Card") : ResourceManager::Current()->LoadPrefab(alternatePath);
}
Ref<Object> LoadArenaCardPrefab() { return LoadComponentPrefab("ArenaCard"); }
Ref<Object> LoadInventorySlotPrefab() { return LoadComponentPrefab("CardInventorySlot"); }

Ref<CardController> CreateCard(Ref<Object> cardPrefab, std::string_view cardId) {
  constexpr bool useObjectPool = true;
  // The pool prefers a card that has already shown the same unit, which avoids loading the portrait again.
  Ref<Object> object = ResourceManager::Current()->Instantiate(cardPrefab, useObjectPool, cardId);
  Ref<CardController> card = object->Get<CardController>();
  // Runs for pooled objects as well as new ones, so the button is connected before the caller
  // fills the card.
  card->Init();
  return card;
}

// Works on a copy, so the player's stored card doesn't change. For example, with 3 owned copies
// and `newCopies` = 5 the count becomes 8. If the card isn't owned, the same call adds only 4, and
// `newCopies` = 0 adds 0 rather than -1.
CardInfo CreateUnitInfo(std::string_view unitId, int newCopies) {
  const CardInfo* owned = Player().FindCard(unitId);
  CardInfo info = owned ? *owned : CreateUnitInfo(Player().Data.Units[unitId], /*level*/ 1);
  // A new card's first copy becomes the card itself, so it isn't counted.
  info.Count += owned ? newCopies : std::max(newCopies - 1, 0);
  return info;
}

CardInfo CreateUnitInfo(const UnitDefinition& unitDef, int level) {
  CardInfo info;
  info.Id = unitDef.Id;
  info.Level = level;
  // Needs the ID set above, because nothing else in `info` tells which unit it is.
  info.SetUnitDefinition(Player().Data);
  return info;
}

// Starts from the unit's definition and not from the player's card, so the player's own level and
// perks for the same unit have no influence on the enemy.
CardInfo CreateUnitInfo(std::string_view unitId, const Db::EnemyDefinition::EnemyUnit& enemyUnit) {
  CardInfo info = CreateUnitInfo(Player().Data.Units[unitId], enemyUnit.Level);
  info.EquippedPerks = enemyUnit.ExtraPerks;
  return info;
}

// Shows the unit's portrait and names the image's object after it. This way, a pooled card doesn't reload a portrait
// that it already shows, and ignores one that finishes loading after the card has been reused.
static void ShowPortrait(CardView& view, const UnitDefinition& unit, int stars) {
  Ref<Engine::Image> image = view.UnitPortraitImg;
  std::string name = fmt::format("Portrait_{}_{}", unit.PrototypeId, stars);
  // The name alone isn't enough: if the sprite is still missing, for example because an earlier
  // load hasn't finished, the portrait is requested again.
  if (image->Owner()->Name == name && image->GetSprite()) return;
  // Has to happen before the load starts, because onLoaded only accepts the sprite while the
  // object still has this name.
  image->Owner()->Name = name;
  // Removes the previous unit's portrait, which would otherwise stay visible under the new name
  // until the load ends.
  image->SetSprite(nullptr);
  Ref<AsyncResourceFactory> factory = Game().AsyncFactory;
  // Captures the name by value, since the callback may run after this function has returned.
  auto onLoaded = [image, name](Ref<const Sprite> sprite) {
    if (image->Owner()->Name == name) image->SetSprite(sprite);
  };
  constexpr bool isSquare = true;
  Engine::Run(factory, factory->GetCardPortrait(unit.PrototypeId, stars, onLoaded, image, isSquare));
}

static bool CanStopRunners(const CardInfo& card) {
  return std::ranges::count(CardInfoUtils::GetUnlockedPerks(card), "Shieldwall1") > 0;
}

void FillCard(const CardInfo& unitInfo, CardController& card) {
  const UnitDefinition& unit = unitInfo.Definition();
  CardView& view = *card.View;
  card.Owner()->Name = unitInfo.Id;
  // SetId copies the card info, so `unitInfo` may be a temporary, as it is for enemy cards.
  card.SetId(unitInfo.Id, &unitInfo);
  // NotUpgradable has to be set before this call. Both counter functions create a missing counter,
  // so an enemy card would otherwise get back the one that SetOwned(false) removed.
  if (!card.NotUpgradable) {
    if (unitInfo.Level < unitInfo.MaxLevel()) card.SetCardCounter(unitInfo.Count, unitInfo.CopiesRequired());
    else card.SetCardCounterToMax();
  }
  int stars = unitInfo.Stars();
  view.EnergyTxt->SetText(std::to_string(unitInfo.Cost()));
  view.SetName(TextUtils::GetUnitName(unit.Name, stars));
  constexpr bool isLocked = false, updateEnergyCost = true;
  view.ShowLock(isLocked, updateEnergyCost);
  view.ShowShieldWall(CanStopRunners(unitInfo));
  view.ShowLevel(true);
  view.SetLevelText(fmt::format("{} {}", Lib::Ui::Translate("STR_LEVEL"), unitInfo.Level));
  view.ShowNewRibon(false);
  view.ShowComingSoon(false);
  ShowPortrait(view, unit, stars);
  card.SetRarity(unit.Rarity);
}

void FillCard(std::string_view cardId, CardController& card) {
  if (const CardInfo* owned = Player().FindCard(cardId)) return FillCard(*owned, card);
  constexpr bool isLocked = true;
  FillCard(Player().Data.Units[cardId], card, isLocked);
}

// Shows the bare definition: the base energy cost, one star and no level. SetId gets null, so the
// card's Info is null afterwards.
void FillCard(const UnitDefinition& unitDef, CardController& card, bool isLocked) {
  CardView& view = *card.View;
  card.Owner()->Name = unitDef.Id;
  card.SetId(unitDef.Id, nullptr);
  view.ShowLevel(false);
  view.ShowNewRibon(false);
  card.SetRarity(unitDef.Rarity);
  view.SetName(TextUtils::GetUnitName(unitDef.Name));
  view.EnergyTxt->SetText(std::to_string(unitDef.EnergyCost));
  // The perk check needs a card info, so a temporary one at level 1 stands for the unit. The
  // shield wall therefore shows only if the perk is unlocked at that level.
  view.ShowShieldWall(CanStopRunners(CreateUnitInfo(unitDef, /*level*/ 1)));
  constexpr int stars = 1;
  ShowPortrait(view, unitDef, stars);
  constexpr bool hideEnergyCost = true;
  if (isLocked) view.ShowLock(true, hideEnergyCost);
}

// Resources and gear

static void FillItemCard(CardController& card, const std::string& id, const std::string& rarity) {
  // Hides the parts that only make sense for units, because the pooled object may have shown a
  // unit before. SetId isn't called, so Id and Definition still return the values from that
  // earlier use.
  CardView& view = *card.View;
  card.Owner()->Name = id;
  view.ShowLevel(false);
  view.ShowNewRibon(false);
  view.ShowEnergyEgg(false);
  view.ShowShieldWall(false);
  view.SetName("");
  card.SetRarity(rarity);
  card.SetDraggable(false);
  view.UnitPortraitImg->Owner()->Name = "Portrait_" + id;  // Makes ShowPortrait ignore portraits that arrive late.
  view.UnitPortraitImg->SetEnabled(true);
}

void FillCard(CardController& card, const std::string& resourceType) {
  // Each resource has its own card style, so its name is also passed as the rarity.
  FillItemCard(card, resourceType, resourceType);
  const char* spriteName = resourceType == "coin"  ? "shop_coins_pile"
                           : resourceType == "gem" ? "shop_gems_free"
                           : resourceType == "xp"  ? "shop_xp"
                                                   : nullptr;
  if (!spriteName) return;
  Ref<Engine::Image> image = card.View->UnitPortraitImg;
  image->SetSprite(Engine::World::Current().Assets.Load<const Sprite>(fmt::format("Sprites/Shop/{}", spriteName)));
}

void FillCard(CardController& card, const std::string& gearId, const std::string& gearType, const std::string& icon) {
  FillItemCard(card, gearId, "gear");
  Ref<Engine::Image> image = card.View->UnitPortraitImg;
  Ref<AsyncResourceFactory> factory = Game().AsyncFactory;
  // Returns false if the card was reused for another item while the image was loading.
  auto isSameItem = [image, name = image->Owner()->Name] { return image && image->Owner()->Name == name; };
  // `sprite` is null if this version of the game is older than the server and doesn't contain the gear.
  auto showSprite = [=](Ref<const Sprite> sprite) {
    if (isSameItem()) image->SetSprite(sprite ? sprite : factory->GetPlaceholderIcon());
  };
  // This item is a whole body for the summoner, not a piece of clothing, and has its own icon.
  if (gearType == "bodyId") return factory->GetProfileIcon(gearId, showSprite, image);
  // Loads the group of options for this gear type and looks up the gear in it. The lambda copies
  // the gear ID and the icon name, which the caller passed by reference and may have destroyed by
  // the time the group arrives.
  Engine::Run(factory, factory->LoadSummonerCustoms(gearType, [=](const Ref<Object>& group) {
    // showSprite makes this check too, but the code below also changes the scale, sprite and color
    // directly.
    if (!isSameItem()) return;
    const auto* option = group ? group->Get<Vis::SummonerCustomGroup>()->Find(gearId) : nullptr;
    // A missing group and a missing option both end here and show the placeholder.
    if (!option) return showSprite(nullptr);
    image->Owner()->SetLocalScale(0.8f);
    Ref<const Sprite> sprite =
        icon.empty() ? nullptr
                     : Engine::World::Current().Assets.Load<const Sprite>("Sprites/CustomisationIcons/" + icon);
    // Without a usable icon, the option's first sprite stands in for it.
    if (!sprite && !option->Sprites.empty()) sprite = option->Sprites.front();
    image->SetSprite(sprite);
    image->Color = option->Color;
  }));
}

// Lists of cards

Cards GetInitializedEnemyCards(Ref<Object> cardPrefab, std::span<const Db::EnemyDefinition::EnemyUnit> enemyUnits) {
  Cards cards;
  for (const Db::EnemyDefinition::EnemyUnit& unit : enemyUnits) {
    Ref<CardController> card = cards.emplace_back(CreateCard(cardPrefab, unit.UnitId));
    // Set before FillCard, which reads it to decide whether to show the number of copies.
    card->NotUpgradable = true;
    card->SetOwned(false);
    FillCard(CreateUnitInfo(unit.UnitId, unit), *card);
  }
  return cards;
}

Cards GetInitializedPlayerTeamCards(Ref<Object> cardPrefab, int teamIndex) {
  Cards cards;
  bool isCurrentTeam = teamIndex == -1;
  for (const CardInfo* info : isCurrentTeam ? Player().CurrentTeam() : Player().GetTeam(teamIndex)) {
    // Adds the entry before the check for an empty slot, so that an index in the result is also
    // the slot's index. A team of A, empty, B gives three entries with null at index 1.
    Ref<CardController>& card = cards.emplace_back();
    if (!info) continue;  // The slot is empty, so its card stays null.
    card = CreateCard(cardPrefab, info->Id);
    card->SetOwned(true);
    FillCard(*info, *card);
  }
  return cards;
}

std::pair<Cards, Cards> GetInitializedInventoryCards(Ref<Object> cardPrefab,
                                                     std::span<const std::string> sortedCardIds) {
  int teamIndex = Player().Profile.Cards.CurrentTeam;
  constexpr bool skipCardsInTeam = false;
  // Includes the cards in the team, because the loop below needs them for the second list.
  CardUtils::Units units = CardUtils::GetInventoryUnitDefs(skipCardsInTeam, teamIndex);
  // Gives the unit's position in `sortedCardIds`, or -1 if it isn't listed. With the IDs a, b, the
  // unit b gets 1, and an unlisted unit moves to the front. The stable sort keeps unlisted units
  // in their previous order.
  auto getSortIndex = [&](const UnitDefinition* unit) {
    auto found = std::ranges::find(sortedCardIds, unit->Id);
    return found == sortedCardIds.end() ? -1 : found - sortedCardIds.begin();
  };
  std::ranges::stable_sort(units, {}, getSortIndex);

  Cards inventory, cardsInUse;
  std::vector<std::string> newUnits = Data::NewUnitsHelper::GetNewUnits();
  for (const UnitDefinition* unit : units) {
    Ref<CardController> card = CreateCard(cardPrefab, unit->Id);
    card->SetOwned(CardUtils::IsCardOwned(unit->Id));
    FillCard(unit->Id, *card);
    if (CardUtils::IsCardInTeam(unit->Id, teamIndex)) {
      // Has to follow FillCard, which would show the level and the number of copies again.
      card->SetToInUse();
      cardsInUse.push_back(card);
    } else {
      card->View->ShowNewRibon(std::ranges::find(newUnits, unit->Id) != newUnits.end());
      card->View->ShowComingSoon(unit->ComingSoon && !card->Owned());
      inventory.push_back(card);
    }
  }
  return {inventory, cardsInUse};
}

}  // namespace App::Ui::BaseCardContentLoader
