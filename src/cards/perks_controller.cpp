/*
 * Builds a row of perk icons and opens a description when one is touched. PerksController::Init
 * rebuilds the row and compares the unlocked perks with those of the previous call, and
 * PlayNewPerksAnim then highlights the difference, so it has to follow Init. Icons report presses
 * and releases through MouseEvent to OnPerkEvent, which works with the PopoverManager to open and
 * close the description.
 */
#include "cards/perks_controller.h"

#include <fmt/format.h>

#include <algorithm>

#include "cards/card_info_utils.h"
#include "data/user.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/layout.h"
#include "engine/core/world.h"
#include "res/async_resource_factory.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::UiManager;

static Ref<const Engine::Sprite> GetPerkSprite(const std::string& iconName) {
  Ref<const Engine::Sprite> sprite =
      Engine::World::Current().Assets.Load<const Engine::Sprite>("Sprites/Perks/" + iconName);
  return sprite ? sprite : Game().AsyncFactory->GetPlaceholderIcon();
}

// A single perk

void PerkItemView::SetUnlocked(bool isUnlocked, const std::string& text) {
  Image->Color = isUnlocked ? UnlockedColor : LockedColor;
  // An empty text hides the level badge; unlocked perks use this.
  BgLevel->Owner()->SetActive(!text.empty());
  Title->SetText(text);
}

void PerkItemView::PlayAddAnimation() {
  constexpr float duration = 1.5f;
  Ref<Engine::Object> flash = Engine::Instantiate(Effect, Owner()->Parent());
  // The flash shares a parent with the icons. Without this, the layout would give it a place of
  // its own and push the icons aside.
  flash->GetOrAdd<Engine::LayoutElement>()->SetIgnore(true);
  flash->SetLastSibling();
  flash->SetPosition(Owner()->Position());
  // The timer runs on the flash, not on the icon, because the next Init destroys the icons.
  Engine::CallLater(flash->Get<Engine::Component>(), duration, [flash] { flash->Destroy(); });
  Lib::Snd::SoundManager::Current()->PlaySfx("ChestItemReveal");
}

void PerkItemController::Init(const Db::PerkDefinition& perk, Ref<const Engine::Sprite> sprite, bool isUnlocked,
                              int unlockedAtLevel) {
  // Stores a pointer, so the definition must outlive this item. PerkDef dereferences it and may
  // only be called after Init.
  perkDef = &perk;
  unlocked = isUnlocked;
  View().SetImage(sprite);
  View().SetUnlocked(unlocked, unlocked ? "" : fmt::format("{} {}", Lib::Ui::Translate("STR_LEVEL"), unlockedAtLevel));
}

void PerkItemController::OnPointerDown(const Engine::PointerEvent&) {
  if (MouseEvent) MouseEvent(*this, true);
}

void PerkItemController::OnPointerUp(const Engine::PointerEvent&) {
  if (MouseEvent) MouseEvent(*this, false);
}

void PerkDescription::Init(const std::string& name, const std::string& description, Ref<const Engine::Sprite> sprite) {
  Title->SetText(name);
  Description->SetText(description);
  Image->SetSprite(sprite);
}

// All perks

void PerksController::Init(const Db::UnitDefinition& definition, const Usr::Data::CardInfo* card) {
  ClosePerkDescription();
  // Must be worked out before unitId is overwritten below.
  bool isSameUnit = unitId == definition.Id;
  std::vector<std::string> knownPerks;
  for (const Ref<PerkItemController>& item : perkItems) {
    // Collects the perks that were already unlocked before their icons are destroyed. Locked ones
    // are left out, so that they count as new once they are unlocked.
    if (isSameUnit && item->Unlocked()) knownPerks.push_back(item->PerkDef().Id);
    item->Owner()->DestroyNow();
  }
  perkItems.clear();
  unitId = definition.Id;
  cardRarity = definition.Rarity;

  std::vector<std::string> unlockedPerks;
  // Without a card, the list stays empty and the perks are shown as locked.
  if (card) unlockedPerks = CardInfoUtils::GetUnlockedPerks(*card);
  constexpr int noLevel = -1;  // Only locked perks show a level.
  for (const std::string& id : unlockedPerks) AddPerk(id, /*isUnlocked*/ true, noLevel);
  for (const Db::UnitPerk& perk : CardInfoUtils::GetLockedPerks(definition, unlockedPerks)) {
    AddPerk(perk.Perk, /*isUnlocked*/ false, CardInfoUtils::GetPerkUnlockedLevel(perk.Star, definition.Rarity));
  }
  // If A was unlocked and B locked in the last call and both are unlocked now, the result is B.
  // For a different unit, knownPerks is empty and every unlocked perk counts as new.
  newPerkIds.clear();  // PlayNewPerksAnim highlights these perks after a level-up.
  std::ranges::copy_if(unlockedPerks, std::back_inserter(newPerkIds),
                       [&](const std::string& id) { return std::ranges::find(knownPerks, id) == knownPerks.end(); });
  Owner()->SetActive(!perkItems.empty() && !StatsUtils::IsSpell(definition));
  // Longer rows can be scrolled. Their icons are closer together, so that part of the next icon is visible.
  constexpr size_t maxVisibleItems = 7;
  // Seven icons are spaced 18 apart, eight or more 12 apart.
  PerkContainer->Get<Engine::Row>()->Gap = perkItems.size() > maxVisibleItems ? 12 : 18;
  // Keeps the scroll position when the same unit is refreshed, for example after a level-up.
  if (!isSameUnit) ScrollView->SetHorizontalPosition(0);
}

void PerksController::AddPerk(const std::string& id, bool isUnlocked, int unlockedAtLevel) {
  const Db::PerkDefinition& perk = Player().Data.Perks[id];
  // Such a perk gets no icon, so a unit that has only hidden perks leaves perkItems empty and the
  // panel hidden.
  if (!perk.ShowInGUI) return;
  Ref<PerkItemController> item =
      perkItems.emplace_back(Engine::Instantiate(PerkItemPrefab, PerkContainer)->Get<PerkItemController>());
  item->Init(perk, GetPerkSprite(perk.Icon), isUnlocked, unlockedAtLevel);
  item->MouseEvent = [this](PerkItemController& pressedItem, bool pressed) { OnPerkEvent(pressedItem, pressed); };
}

void PerksController::PlayNewPerksAnim() {
  for (const Ref<PerkItemController>& item : perkItems) {
    if (std::ranges::find(newPerkIds, item->PerkDef().Id) != newPerkIds.end()) item->View().PlayAddAnimation();
  }
}

// A release doesn't close the description here. It is passed to the PopoverManager, which received
// the closing function in OpenPerkDescription.
void PerksController::OnPerkEvent(PerkItemController& item, bool pressed) {
  if (pressed) OpenPerkDescription(item);
  else UiManager::Current()->PopoverManager.ReleaseTouch(*this);
}

void PerksController::OpenPerkDescription(const PerkItemController& item) {
  // Keeps at most one description open, since perkDescription can hold just one.
  ClosePerkDescription();
  UiManager::Current()->PopoverManager.Open(this, [this] { ClosePerkDescription(); });
  const Db::PerkDefinition& perk = item.PerkDef();
  const Db::Data& data = Player().Data;
  perkDescription = Engine::Instantiate(PerkDescriptionPrefab, DescriptionContainer);
  perkDescription->Get<PerkDescription>()->Init(TextUtils::GetPerkName(perk.Name),
                                                TextUtils::GetPerkDescription(perk, cardRarity, data),
                                                GetPerkSprite(perk.Icon));
}

void PerksController::ClosePerkDescription() {
  if (perkDescription) perkDescription->Destroy();
  perkDescription = nullptr;
}

void PerksController::Reset() {
  Owner()->SetActive(true);  // Init hides the panel for spells and for cards without perks.
  // Makes the next Init treat its unit as a different one: no perks are known and the row scrolls
  // back to the start. The old icons remain until then.
  unitId.clear();
  ClosePerkDescription();
}

}  // namespace App::Ui
