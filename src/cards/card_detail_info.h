#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/unit_records.h"
#include "engine/canvas/label.h"

namespace App::Ui {

// A panel of a card's values that its screen fills one by one, by their names: SetValue("attack", 38).
class CardDetailInfo final : public Engine::Component {
public:
  // One of them, as the template has it.
  struct Stat {
    std::string Name;
    std::string Unit;            // The key of what stands behind the number: "STR_SECOND_S".
    bool IsLowerBetter = false;  // Less of it is a gain, too.
    Ref<Engine::Label> Value;
    Ref<Engine::Label> Upgrade;
    Ref<Engine::Object> Row;  // Hidden for the spells that haven't got it.
    FIELDS(Name, Unit, IsLowerBetter, Value, Upgrade, Row)
  };
  RequiredRef<Engine::Object> PnlStats;
  std::vector<Stat> Stats;
  FIELDS(PnlStats, Stats)

  void SetRarity(std::string_view rarity, const Db::UnitDefinition& definition);  // Every other row gets its colour.
  void SetValue(std::string_view name, const std::string& text);                  // An unknown name changes nothing.
  void SetValue(std::string_view name, float number);
  void SetUpgrade(std::string_view name, float number);
  void Reset();

private:
  void SetupStatsRows(const Db::UnitDefinition& definition);
  const Stat* Find(std::string_view name) const;
};

}  // namespace App::Ui
