/*
 * Builds one slot and one card for each hero that a chapter unlocks, and removes them again. Show
 * always starts with Clear, so calling it again replaces the row. The returned list is the
 * component's own: it changes with the next Show and is emptied when the component is destroyed.
 */
#include "map/chapter_heroes.h"

#include "cards/base_card_content_loader.h"
#include "cards/card_utils.h"
#include "engine/core/templates.h"

namespace App::Ui {

const std::vector<Ref<CardController>>& ChapterHeroes::Show(int chapter) {
  Clear();
  Slot->SetActive(false);  // This is only the template for the slots below.
  for (const Db::UnitDefinition* hero : CardUtils::GetHeroUnlocksInChapter(chapter)) {
    Ref<Engine::Object> slot = Engine::Instantiate(Slot, Owner());
    // The copy comes from a template that was just made inactive, so it has to be switched on.
    slot->SetActive(true);
    Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), hero->Id);
    constexpr bool isLocked = false, changesEnergyCost = true;
    BaseCardContentLoader::FillCard(*hero, *card, isLocked);
    card->View->SetParent(slot);
    card->View->ShowLevel(false);
    card->View->ShowLock(isLocked, changesEnergyCost);
    card->SetDraggable(false);
    card->ShowCardCounter(false);
    cards.push_back(card);
  }
  return cards;
}

void ChapterHeroes::Clear() {
  for (const Ref<CardController>& card : cards) {
    // A card may have been destroyed elsewhere in the meantime.
    if (!card) continue;
    // The parent is the slot that Show made for this card. It must be read before the card is
    // destroyed.
    Ref<Engine::Object> slot = card->Owner()->Parent();
    card->Destroy();
    if (slot) slot->Destroy();
  }
  cards.clear();
}

}  // namespace App::Ui
