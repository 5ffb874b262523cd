#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/unit_records.h"
#include "engine/canvas/label.h"

namespace App::Ui {

// A panel with a card's stats. Set each stat by its name: SetValue("attack", 38).
class CardDetailInfo final : public Engine::Component {
public:
  // A row in the panel. Shows a single stat.
  struct Stat {
    std::string Name;
    std::string Unit;  // The text key of the unit of measurement, such as "STR_SECOND_S".
    bool IsLowerBetter = false;
    Ref<Engine::Label> Value;
    Ref<Engine::Label> Upgrade;
    Ref<Engine::Object> Row;  // Hidden for cards that don't have this stat.
    FIELDS(Name, Unit, IsLowerBetter, Value, Upgrade, Row)
  };
  RequiredRef<Engine::Object> PnlStats;
  std::vector<Stat> Stats;
  FIELDS(PnlStats, Stats)

  // Shows the rows for the stats that the card has. Every other row gets a background in the rarity's colour.
  void SetRarity(std::string_view rarity, const Db::UnitDefinition& definition);
  void SetValue(std::string_view name, const std::string& text);  // No-op if there is no such stat.
  void SetValue(std::string_view name, float number);
  void SetUpgrade(std::string_view name, float number);
  void Reset();

private:
  void SetupStatsRows(const Db::UnitDefinition& definition);
  const Stat* FindStat(std::string_view name) const;
};

}  // namespace App::Ui
