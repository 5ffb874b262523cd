#pragma once

#include <string>

#include "data/cards.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/animator.h"
#include "engine/core/coroutine.h"

namespace App::Ui {

// One of a unit's stats, and how much it changes with the next level.
class StatItemView final : public Engine::Component {
public:
  Ref<Engine::Label> Title;
  Ref<Engine::Image> RightIcon, LeftIcon;
  Ref<Engine::Label> Value;
  Ref<Engine::Label> UpgradedValue;
  Ref<Engine::Animator> NewValueEffect;
  FIELDS(Title, RightIcon, LeftIcon, Value, UpgradedValue, NewValueEffect)

  void SetValues(const std::string& value, const std::string& change = "");  // `change` is a number such as "-0.5".
  bool HasValueChanged() const { return mainValueChanged; }  // True if the last call to SetValues changed the value.
  void SetActive(bool show) { Owner()->SetActive(show); }
  bool IsActive() const { return Owner()->IsActiveSelf(); }
  void SetTitle(std::string_view text) { Title->SetText(text); }
  void SetRightIcon(Ref<const Engine::Sprite> sprite);  // Null hides the icon.
  void SetLeftIcon(Ref<const Engine::Sprite> sprite);
  void ShowBackground(bool show);
  void PlayNewValueEffect() { NewValueEffect->Trigger("play"); }

private:
  bool mainValueChanged = false;
};

// A unit's stats. Each child is a row with one stat. Only the rows that apply to the unit are visible.
class StatsController final : public Engine::Component {
public:
  Ref<StatItemView> FactionItem, ClassItem, AttackItem, HpItem, HealItem, DurationItem, AoeItem, MovementSpeedItem,
      AttackSpeedItem, CooldownItem, XpItem;
  FIELDS(FactionItem, ClassItem, AttackItem, HpItem, HealItem, DurationItem, AoeItem, MovementSpeedItem,
         AttackSpeedItem, CooldownItem, XpItem)

  // If `canDoUpgrade` is true, also shows how much each value changes with the next level.
  void Init(const Db::UnitDefinition& definition, const Usr::Data::CardInfo* card, bool canDoUpgrade, bool isEnemyUnit);
  Engine::Coroutine PlayStatsChangedAnim();  // Highlights the rows whose value has changed, one after the other.

private:
  void SetStatsForUnit(const Db::UnitDefinition& definition, const Usr::Data::CardInfo* card, bool canDoUpgrade);
  void FilterStatViews(const Db::UnitDefinition& definition, int xpGained);
  void ColorLines();
};

}  // namespace App::Ui
