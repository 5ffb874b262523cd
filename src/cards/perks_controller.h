#pragma once

#include <functional>
#include <string>
#include <vector>

#include "data/cards.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"
#include "engine/canvas/scroll_view.h"
#include "engine/core/coroutine.h"

namespace App::Ui {

class PerkItemView final : public Engine::Component {
public:
  Ref<Engine::Image> Image;
  Ref<Engine::Label> Title;
  Ref<Engine::Image> BgLevel;
  Color UnlockedColor;
  Color LockedColor;
  Ref<Engine::Object> Effect;
  FIELDS(Image, Title, BgLevel, UnlockedColor, LockedColor, Effect)

  void SetImage(Ref<const Engine::Sprite> sprite) { Image->SetSprite(sprite); }
  void SetUnlocked(bool isUnlocked, const std::string& text);
  void PlayAddAnimation();  // Call this when the perk has just been unlocked.
};

// A hero's perk. Touching it opens its description.
class PerkItemController final : public Engine::Component, public Engine::PressTarget {
public:
  std::function<void(PerkItemController&, bool pressed)> MouseEvent;

  void Init(const Db::PerkDefinition& perk, Ref<const Engine::Sprite> sprite, bool isUnlocked, int unlockedAtLevel);
  const Db::PerkDefinition& PerkDef() const { return *perkDef; }
  bool Unlocked() const { return unlocked; }
  PerkItemView& View() const { return *Get<PerkItemView>(); }

  void OnPointerDown(const Engine::PointerEvent&) override;
  void OnPointerUp(const Engine::PointerEvent&) override;

private:
  const Db::PerkDefinition* perkDef = nullptr;
  bool unlocked = false;
};

// The popover that describes a perk.
class PerkDescription final : public Engine::Component {
public:
  Ref<Engine::Label> Title;
  Ref<Engine::Label> Description;
  Ref<Engine::Image> Image;
  FIELDS(Title, Description, Image)
  void Init(const std::string& name, const std::string& description, Ref<const Engine::Sprite> sprite);
};

// A hero's perks: first the unlocked ones, then the locked ones in grey, each with its required level.
class PerksController final : public Engine::Component {
public:
  RequiredRef<Engine::ScrollView> ScrollView;
  RequiredRef<Engine::Object> PerkContainer;
  RequiredRef<Engine::Object> DescriptionContainer;
  RequiredRef<Engine::Object> PerkItemPrefab;
  RequiredRef<Engine::Object> PerkDescriptionPrefab;
  FIELDS(ScrollView, PerkContainer, DescriptionContainer, PerkItemPrefab, PerkDescriptionPrefab)

  void Init(const Db::UnitDefinition& definition, const Usr::Data::CardInfo* card);
  void PlayNewPerksAnim();  // Highlights the perks that were unlocked between the last two calls to Init.
  void Reset();

private:
  void AddPerk(const std::string& id, bool isUnlocked, int unlockedAtLevel);
  void OnPerkEvent(PerkItemController& item, bool pressed);
  void OpenPerkDescription(const PerkItemController& item);
  void ClosePerkDescription();

  std::vector<Ref<PerkItemController>> perkItems;
  std::vector<std::string> newPerkIds;
  std::string unitId;
  std::string cardRarity;
  Ref<Engine::Object> perkDescription;
};

}  // namespace App::Ui
