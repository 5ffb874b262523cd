#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "figure/skin_color.h"
#include "motion/sprite_swapper.h"

// The clothes, hair and skin colour of summoners. Items belong to categories such as "hat" or "f_skirt". Each category
// has a template file that lists its items, and a slot on the body that shows one of them. An item can also fill
// additional slots, such as those for sleeves or a ponytail.
namespace App::Vis {

// Maps categories to items. Also contains the skin colour, as "skin_color" or "f_skin_color".
using CustomOptions = Lib::DbDictionary<std::string, std::string>;

// All items in a category. Each child object lists the same items' sprites for one additional slot.
class SummonerCustomGroup final : public Engine::Component {
public:
  struct ExtraParams {
    std::string Id;  // If this is "ShowHair", Value defines whether the hair stays visible when the item is worn.
    bool Value = false;
    FIELDS(Id, Value)
  };
  struct SummonerCustoms {
    std::string Name;
    ::Color Color;
    std::vector<Ref<const Engine::Sprite>> Sprites;  // More than one if the slot is animated.
    std::vector<std::string> ConnectedGroupIds;
    std::vector<SummonerCustomGroup::ExtraParams> ExtraParams;
    FIELDS(Required(Name), Color, Sprites, ConnectedGroupIds, ExtraParams)
  };
  std::vector<SummonerCustoms> Customs;
  const SummonerCustoms* Find(std::string_view name) const;  // Returns null if there is no such item.
  FIELDS(Required(Customs))
};

class CustomVisualDataContainer;

// A slot: a sprite on the body that shows an item.
class CustomVisualData final : public Engine::Component {
public:
  std::string Type;      // The category of the items that the slot can show.
  std::string VisualId;  // The chosen item. Empty if the slot shows its default sprite or nothing.

  void Refresh(CustomVisualDataContainer& container);
  void LoadVisual(Engine::Object& group, std::string_view defaultVisualId, CustomVisualDataContainer& container);
  void SetVisual(const std::vector<Ref<const Engine::Sprite>>& sprites, ::Color color, std::string id);
  void SetDefaultVisual();
  void SetVisualColor(::Color color);
  void Show(bool isShown);

  void Created() override;
  FIELDS(Required(Type), Named("DefaultColor", defaultColor))

private:
  void SetSprites(const std::vector<Ref<const Engine::Sprite>>& sprites, ::Color color);

  ::Color defaultColor;
  Ref<Engine::SpriteRenderer> visualRenderer;
  Ref<SpriteSwapper> spriteSwapper;
  std::vector<Ref<const Engine::Sprite>> defaultVisuals;
};

// Resolves dependencies between slots: hats can hide hair, and a bare chest is tinted with the skin colour.
class CustomVisualDataResolver final : public Engine::Component {
public:
  void ResolveVisuals(const std::vector<Ref<CustomVisualData>>& slots);
  FIELDS(Named("SkinColor", skinColor))

private:
  Ref<Vis::SkinColor> skinColor;
};

// All of a summoner's slots. Attached to the body's root object.
class CustomVisualDataContainer final : public Engine::Component {
public:
  static constexpr std::array<std::string_view, 10> MainCustomCategories = {
      "hair", "f_hair", "beard", "hat", "f_hat", "tshirt", "f_tshirt", "tshirt_logo", "shorts", "f_skirt"};

  // Categories that are missing from `options` get the summoner's default item. Items appear as soon as their
  // category's template has loaded.
  void SetCustomisations(const CustomOptions& options, std::string_view summonerId, bool enemy);
  void ClearVisuals();  // Empties all slots.
  void RefreshCustomVisuals();
  void ResolveVisuals();

  Ref<CustomVisualData> GetCustomVisualData(std::string_view type) const;  // Returns null if the body has no such slot.
  CustomOptions GetCustomVisualSet() const;                                // Returns the item for each main category.

  // The options passed to the last call to SetCustomisations, and that summoner's default items.
  CustomOptions SpriteOptions, DefaultOptions;
  void Created() override;

private:
  std::vector<Ref<CustomVisualData>> customData;
};

}  // namespace App::Vis
