#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "figure/skin_color.h"
#include "motion/sprite_swapper.h"

// How the player's summoner is dressed. What can be worn is sorted into categories: "hat", "f_skirt". Each has a
// template with its pieces, and a slot on the body that shows one of them; further slots, for sleeves and pony-tails,
// change along.
namespace App::Vis {

// Category to piece, and "skin_color" or "f_skin_color".
using CustomOptions = Lib::DbDictionary<std::string, std::string>;

// All pieces of one category. Its child objects are groups for the slots that change along.
class SummonerCustomGroup final : public Engine::Component {
public:
  struct ExtraParams {
    std::string Id;  // "ShowHair": whether it fits on top of the hair.
    bool Value = false;
    FIELDS(Id, Value)
  };
  struct SummonerCustoms {
    std::string Name;
    ::Color Color;
    std::vector<Ref<const Engine::Sprite>> Sprites;  // Several are an animation.
    std::vector<std::string> ConnectedGroupIds;
    std::vector<SummonerCustomGroup::ExtraParams> ExtraParams;
    FIELDS(Required(Name), Color, Sprites, ConnectedGroupIds, ExtraParams)
  };
  std::vector<SummonerCustoms> Customs;
  const SummonerCustoms* Find(std::string_view name) const;  // Null for none.
  FIELDS(Required(Customs))
};

class CustomVisualDataContainer;

// A slot: a picture on the body that shows what is worn there.
class CustomVisualData final : public Engine::Component {
public:
  std::string Type;      // Its category.
  std::string VisualId;  // What it shows. Empty is its own look.

  void Refresh(CustomVisualDataContainer& container);
  void LoadVisual(Engine::Object& group, std::string_view defaultVisualId, CustomVisualDataContainer& container);
  void SetVisual(const std::vector<Ref<const Engine::Sprite>>& sprites, ::Color color, std::string id);
  void SetDefaultVisual();
  void SetVisualColor(::Color color);
  void Show(bool isShown);

  void Created() override;
  FIELDS(Required(Type), Named("DefaultColor", defaultColor))

private:
  void SetPictures(const std::vector<Ref<const Engine::Sprite>>& sprites, ::Color color);

  ::Color defaultColor;
  Ref<Engine::SpriteRenderer> visualRenderer;
  Ref<SpriteSwapper> spriteSwapper;
  std::vector<Ref<const Engine::Sprite>> defaultVisuals;
};

// The rules between slots: hats hide hair, and a bare chest has the colour of the skin.
class CustomVisualDataResolver final : public Engine::Component {
public:
  void ResolveVisuals(const std::vector<Ref<CustomVisualData>>& slots);
  FIELDS(Named("SkinColor", skinColor))

private:
  Ref<Vis::SkinColor> skinColor;
};

// All that a summoner wears. It sits on the body's root.
class CustomVisualDataContainer final : public Engine::Component {
public:
  static constexpr std::array<std::string_view, 10> MainCustomCategories = {
      "hair", "f_hair", "beard", "hat", "f_hat", "tshirt", "f_tshirt", "tshirt_logo", "shorts", "f_skirt"};

  // What isn't chosen is as that body usually wears it. Pieces come as soon as their category is loaded.
  void SetCustomisations(const CustomOptions& options, std::string_view summonerId, bool enemy);
  void ClearVisuals();  // All of it.
  void RefreshCustomVisuals();
  void ResolveVisuals();

  Ref<CustomVisualData> GetCustomVisualData(std::string_view type) const;  // None when this body has no such slot.
  CustomOptions GetCustomVisualSet() const;                                // What is worn now, by main category.

  CustomOptions SpriteOptions, DefaultOptions;  // As they were applied last.
  void Created() override;

private:
  std::vector<Ref<CustomVisualData>> customData;
};

}  // namespace App::Vis
