#pragma once

#include <string>
#include <vector>

#include "rewards/chest_info.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// A type of chest that players can win in an arena league.
struct ChestDropData {
  int CardCount = 0;  // The minimum number of cards, in total and per rarity.
  int RareCount = 0;
  int EpicCount = 0;
  int LegendaryCount = 0;
  int MinCoinsCount = 0;
  int MaxCoinsCount = 0;
  int MinGemsCount = 0;
  int MaxGemsCount = 0;
  std::string ChestType;
};

namespace ChestDropUtils {
std::vector<std::string> GetArenaChestIds(int leagueIndex);
std::vector<ChestDropData> GetChestDropsData(int leagueIndex);
}  // namespace ChestDropUtils

// A popover that summarises a chest's contents.
class ChestDropDetailItem final : public Engine::Component {
public:
  RequiredRef<Engine::Label> CardCounter, CoinsCounter, RareCounter, EpicCounter;
  RequiredRef<Engine::Object> AtLeastContainer, RareGo, EpicGo;
  FIELDS(CardCounter, CoinsCounter, RareCounter, EpicCounter, AtLeastContainer, RareGo, EpicGo)

  void Open(const ChestDropData& data, const Ref<Engine::Object>& container);
};

// A chest that players can win. Tapping it opens its summary.
class ChestDropItem final : public Engine::Component {
public:
  RequiredRef<Engine::Label> CardCounter;
  RequiredRef<Engine::Image> ChestImage;
  RequiredRef<Lib::Ui::Comp::CButton> ActionButton;
  RequiredRef<Engine::Object> DetailPrefab, DetailContainer;
  FIELDS(CardCounter, ChestImage, ActionButton, DetailPrefab, DetailContainer)

  void Init(const ChestDropData& drop);
  const ChestDropData& Data() const { return data; }
  int ChestIndex() const;  // The index of the chest's image in the "chests" resource list.

private:
  ChestDropData data;
};

// "ChestDropsWindow": shows the chests that players can win in an arena league.
class ChestDropsWindowController final : public Lib::Ui::WindowController {
public:
  struct ChestDropsData {
    int LeagueIndex = 0;
    std::string LeagueNumber;  // Used as the title.
  };

  RequiredRef<Engine::Label> LeagueNumber;
  std::vector<Ref<Engine::Object>> ChestRowsContainers;
  int ChestsPerRow = 3;
  RequiredRef<Engine::Object> DropPrefab;
  FIELDS_WITH_BASE(WindowController, LeagueNumber, Required(ChestRowsContainers), ChestsPerRow, DropPrefab)

  using WindowController::Init;
  void Init(const std::any& param) override;
};

}  // namespace App::Ui
