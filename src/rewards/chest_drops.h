#pragma once

#include <string>
#include <vector>

#include "rewards/chest_info.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// One kind of chest that a league of the arena gives.
struct ChestDropData {
  int CardCount = 0;  // So many at least, all together and of each kind.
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

// A chest's content in a few lines. The next touch anywhere ends it.
class ChestDropDetailItem final : public Engine::Component {
public:
  Ref<Engine::Label> CardCounter, CoinsCounter, RareCounter, EpicCounter;
  Ref<Engine::Object> AtLeastContainer, RareGo, EpicGo;
  FIELDS(Required(CardCounter), Required(CoinsCounter), Required(RareCounter), Required(EpicCounter),
         Required(AtLeastContainer), Required(RareGo), Required(EpicGo))

  void Open(const ChestDropData& data, const Ref<Engine::Object>& container);
  void Frame() override;
};

// A chest that can be won. A tap tells what is in it.
class ChestDropItem final : public Engine::Component {
public:
  Ref<Engine::Label> CardCounter;
  Ref<Engine::Image> ChestImage;
  Ref<Lib::Ui::Comp::CButton> ActionButton;
  Ref<Engine::Object> DetailPrefab, DetailContainer;
  FIELDS(Required(CardCounter), Required(ChestImage), Required(ActionButton), Required(DetailPrefab),
         Required(DetailContainer))

  void Init(const ChestDropData& drop);
  const ChestDropData& Data() const { return data; }
  int ChestIndex() const;  // Its place among all kinds of chests.

private:
  ChestDropData data;
};

// "ChestDropsWindow": the chests of one league.
class ChestDropsWindowController final : public Lib::Ui::WindowController {
public:
  struct ChestDropsData {
    int LeagueIndex = 0;
    std::string LeagueNumber;  // The title.
  };

  Ref<Engine::Label> LeagueNumber;
  std::vector<Ref<Engine::Object>> ChestRowsContainers;
  int ChestsPerRow = 3;
  Ref<Engine::Object> DropPrefab;
  FIELDS_AFTER(WindowController, Required(LeagueNumber), Required(ChestRowsContainers), ChestsPerRow,
               Required(DropPrefab))

  using WindowController::Init;
  void Init(const std::any& param) override;
};

}  // namespace App::Ui
