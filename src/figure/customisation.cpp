/*
 * Dresses a summoner by filling sprite slots with items from one group per category.
 * SetCustomisations stores the chosen and default items, then each main slot loads its group and
 * puts its item on. That item can also fill additional slots, through groups connected to its own.
 * Groups are delivered through callbacks, which may run after the slots have changed or gone. The
 * rules for hair and skin are applied separately, based on the `VisualId` of the slots.
 */
#include "figure/customisation.h"

#include <algorithm>

#include "base/if_alive.h"
#include "data/globals.h"
#include "res/async_resource_factory.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_utils.h"

namespace App::Vis {

using Engine::Object;

namespace {

// Loads the object that lists a category's items, and passes it to `onLoaded`.
void LoadGroup(const std::string& category, std::function<void(Object& group)> onLoaded) {
  Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
  Ref<AsyncResourceFactory> factory = ui ? ui->Context.AsyncFactory : nullptr;
  // Without a UI manager or a factory, or if the group is null, `onLoaded` is never called, and
  // the slot keeps what it shows.
  if (!factory) return;
  Engine::Run(factory,
              factory->LoadSummonerCustoms(category, [onLoaded = std::move(onLoaded)](const Ref<Object>& group) {
                if (group) onLoaded(*group);
              }));
}

std::string FindItem(const CustomOptions& options, std::string_view category) {
  const std::string* item = options.Find(category);
  return item ? *item : "";
}

bool IsInMainCategory(const Ref<CustomVisualData>& slot) {
  return std::ranges::find(CustomVisualDataContainer::MainCustomCategories, slot->Type) !=
         CustomVisualDataContainer::MainCustomCategories.end();
}

// Returns the first slot of this type, or null if the body has none. Callers have to check for
// null.
Ref<CustomVisualData> FindSlot(const std::vector<Ref<CustomVisualData>>& slots, std::string_view type) {
  auto found = std::ranges::find_if(slots, [&](const Ref<CustomVisualData>& slot) { return slot->Type == type; });
  return found == slots.end() ? nullptr : *found;
}

void ShowSlots(const std::vector<Ref<CustomVisualData>>& slots, std::initializer_list<std::string_view> types,
               bool isShown) {
  for (std::string_view type : types) {
    if (Ref<CustomVisualData> slot = FindSlot(slots, type)) slot->Show(isShown);
  }
}

}  // namespace

// The result points into `Customs`, so it is valid only while the group exists and the list is
// unchanged.
const SummonerCustomGroup::SummonerCustoms* SummonerCustomGroup::Find(std::string_view name) const {
  auto found = std::ranges::find(Customs, name, &SummonerCustoms::Name);
  return found == Customs.end() ? nullptr : &*found;
}

// ---------- CustomVisualData

void CustomVisualData::Created() {
  visualRenderer = Get<Engine::SpriteRenderer>();
  spriteSwapper = Get<SpriteSwapper>();
  if (!spriteSwapper) {
    if (visualRenderer->Sprite) defaultVisuals.push_back(visualRenderer->Sprite);
    return;
  }
  // The last sprite isn't part of the default look.
  for (size_t i = 0; i + 1 < spriteSwapper->Sprites.size(); i++) {
    // Of four sprites, the first three are kept. With one sprite or none, nothing is kept: `i + 1`
    // avoids the wrap-around that `size() - 1` would cause for an empty list.
    if (spriteSwapper->Sprites[i]) defaultVisuals.push_back(spriteSwapper->Sprites[i]);
  }
}

void CustomVisualData::Refresh(CustomVisualDataContainer& container) {
  std::string defaultId = FindItem(container.DefaultOptions, Type);
  // `VisualId` is set before the group is loaded, because CustomVisualDataResolver reads it
  // without waiting for the sprites.
  VisualId = FindItem(container.SpriteOptions, Type);
  if (VisualId.empty()) VisualId = defaultId;
  if (VisualId.empty()) return SetDefaultVisual();
  // The callback may outlive this call, so it holds its own copy of `defaultId` and checks that
  // the container still exists.
  LoadGroup(Type, IfAlive(this, [this, defaultId, containerRef = Ref(&container)](Object& group) {
              if (containerRef) LoadVisual(group, defaultId, *containerRef);
            }));
}

void CustomVisualData::LoadVisual(Object& group, std::string_view defaultVisualId,
                                  CustomVisualDataContainer& container) {
  Ref<SummonerCustomGroup> items = group.Get<SummonerCustomGroup>();
  const SummonerCustomGroup::SummonerCustoms* item = items->Find(VisualId);
  // If the chosen item isn't in the group, the default one is used. If that is missing too, the
  // slot stays as it is.
  if (!item) item = items->Find(defaultVisualId);
  if (!item) return;
  Show(true);
  // Bare skin has to match the rest of the body, so "naked" takes the current skin colour instead
  // of the item's own.
  SetSprites(item->Sprites, item->Name == "naked" ? container.Get<SkinColor>()->CurrentColor.Color : item->Color);
  // Connected groups are children of the loaded group, and use the same item names. If item A
  // lists category B, the sprites of A in child B go to slot B. If the child, the item or the slot
  // is missing, that category is skipped.
  for (const std::string& category : item->ConnectedGroupIds) {
    Ref<Object> child = group.Find(category);
    const SummonerCustomGroup::SummonerCustoms* connectedItem =
        child ? child->Get<SummonerCustomGroup>()->Find(item->Name) : nullptr;
    Ref<CustomVisualData> slot = container.GetCustomVisualData(category);
    if (connectedItem && slot) slot->SetVisual(connectedItem->Sprites, connectedItem->Color, item->Name);
  }
}

void CustomVisualData::SetVisual(const std::vector<Ref<const Engine::Sprite>>& sprites, ::Color color, std::string id) {
  VisualId = std::move(id);
  SetSprites(sprites, color);
  // A slot without a sprite is hidden, so passing an empty list is the way to clear it. SetSprites
  // alone leaves the visibility unchanged.
  Show(bool(visualRenderer->Sprite));
}

void CustomVisualData::SetDefaultVisual() { SetSprites(defaultVisuals, defaultColor); }

void CustomVisualData::SetSprites(const std::vector<Ref<const Engine::Sprite>>& sprites, ::Color color) {
  visualRenderer->Sprite = sprites.empty() ? nullptr : sprites.front();
  visualRenderer->Color = color;
  if (!spriteSwapper) return;
  // The swapper's list keeps its length. Three sprites for a list of four replace the first three
  // and leave the last, and surplus sprites are dropped.
  size_t count = std::min(sprites.size(), spriteSwapper->Sprites.size());
  std::copy_n(sprites.begin(), count, spriteSwapper->Sprites.begin());
}

void CustomVisualData::SetVisualColor(::Color color) { visualRenderer->Color = color; }
void CustomVisualData::Show(bool isShown) { visualRenderer->SetEnabled(isShown); }

// ---------- CustomVisualDataResolver

void CustomVisualDataResolver::ResolveVisuals(const std::vector<Ref<CustomVisualData>>& slots) {
  for (const Ref<CustomVisualData>& slot : slots) {
    if (!IsInMainCategory(slot) || slot->VisualId.empty()) continue;
    // The callback keeps copies of the list and of the id, so that it can tell later whether the
    // slot still holds the item it was started for.
    LoadGroup(slot->Type, [slots, slot, id = slot->VisualId](Object& group) {
      const SummonerCustomGroup::SummonerCustoms* item = slot ? group.Get<SummonerCustomGroup>()->Find(id) : nullptr;
      if (!item || slot->VisualId != id) return;  // The item doesn't exist, or the slot has changed in the meantime.
      for (const SummonerCustomGroup::ExtraParams& param : item->ExtraParams) {
        if (param.Id == "ShowHair") ShowSlots(slots, {"hair", "f_hair", "f_hair_ponytail"}, param.Value);
      }
    });
  }
  Ref<CustomVisualData> shirt = FindSlot(slots, "tshirt");
  Ref<CustomVisualData> hat = FindSlot(slots, "hat");
  Ref<CustomVisualData> femaleHat = FindSlot(slots, "f_hat");
  if (shirt && shirt->VisualId == "naked") shirt->SetVisualColor(skinColor->CurrentColor.Color);
  // Without a hat, nothing hides the hair.
  if (hat && hat->VisualId.empty()) ShowSlots(slots, {"hair"}, true);
  // A body with a "hat" slot is judged by that slot alone. "f_hat" counts only if there is none.
  if (!hat && femaleHat && femaleHat->VisualId.empty()) ShowSlots(slots, {"f_hair", "f_hair_ponytail"}, true);
}

// ---------- CustomVisualDataContainer

void CustomVisualDataContainer::Created() {
  customData = Owner()->FindAllInChildren<CustomVisualData>(Engine::Include::Inactive);
}

void CustomVisualDataContainer::SetCustomisations(const CustomOptions& options, std::string_view summonerId,
                                                  bool enemy) {
  SpriteOptions = options;
  DefaultOptions = Ui::UiHelper::GetDefaultCustoms(summonerId, enemy);
  // The skin colour must be known before the slots are refreshed, because LoadVisual reads it for
  // "naked" items.
  Get<SkinColor>()->SetSkinColor(
      FindItem(options, summonerId == Db::Globals::SummonerMale ? "skin_color" : "f_skin_color"));
  // This must come before ResolveVisuals, which decides by the `VisualId` that each main slot gets
  // here.
  RefreshCustomVisuals();
  ResolveVisuals();
}

void CustomVisualDataContainer::ClearVisuals() {
  for (const Ref<CustomVisualData>& slot : customData) slot->SetVisual({}, {}, "");
}

void CustomVisualDataContainer::RefreshCustomVisuals() {
  for (const Ref<CustomVisualData>& slot : customData) {
    // Empty the additional slots, such as the back of a hat. The new items might not use them.
    if (!IsInMainCategory(slot)) slot->SetVisual({}, {}, "");
  }
  // This needs a loop of its own. Refreshing a main slot can fill additional slots, and emptying
  // them afterwards would remove parts of the new items.
  for (const Ref<CustomVisualData>& slot : customData) {
    if (IsInMainCategory(slot)) slot->Refresh(*this);
  }
}

void CustomVisualDataContainer::ResolveVisuals() { Get<CustomVisualDataResolver>()->ResolveVisuals(customData); }

Ref<CustomVisualData> CustomVisualDataContainer::GetCustomVisualData(std::string_view type) const {
  return FindSlot(customData, type);
}

CustomOptions CustomVisualDataContainer::GetCustomVisualSet() const {
  CustomOptions items;
  for (const Ref<CustomVisualData>& slot : customData) {
    // Additional slots are left out, because LoadVisual fills them again from the main items.
    if (IsInMainCategory(slot)) items.Set(slot->Type, slot->VisualId);
  }
  return items;
}

}  // namespace App::Vis
