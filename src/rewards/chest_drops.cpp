/*
 * Builds the list of chests that can be won in a league and shows it in a window. The window's
 * Init asks ChestDropUtils for the drops, which picks the league's chest ids and looks up the
 * coins, gems and guaranteed cards of each. Every drop becomes an item in a row, and tapping an
 * item creates a popover from the item's own copy of the data.
 */
#include "rewards/chest_drops.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/chest_records.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::UiManager;

// Returns this league's variants of the chests in the arena's default sequence.
std::vector<std::string> ChestDropUtils::GetArenaChestIds(int leagueIndex) {
  std::vector<std::string> ids;
  const auto* chestChain = Player().Data.ChestChain.Find("Default");
  if (!chestChain) return ids;
  for (const auto& [kind, chests] : Player().Data.SlotChestProgression) {
    if (kind == "ArenaLeague") continue;  // The table can also contain this key, which isn't a kind of chest.
    bool isInChain = std::ranges::find(*chestChain, kind) != chestChain->end();
    // A negative index becomes huge as a size_t, so it fails the range check just like a league
    // past the end of the list.
    if (!isInChain || size_t(leagueIndex) >= chests.size()) continue;
    const std::string& id = chests[size_t(leagueIndex)];
    if (!id.empty()) ids.push_back(id);
  }
  return ids;
}

std::vector<ChestDropData> ChestDropUtils::GetChestDropsData(int leagueIndex) {
  std::vector<ChestDropData> drops;
  for (const std::string& id : GetArenaChestIds(leagueIndex)) {
    const Db::SlotChestDefinition* chest = Player().Data.SlotChests.Find(id);
    if (!chest) continue;
    std::map<std::string, Db::ChestHint> chestHints = Player().Data.Utils.GetChestHints(id);
    int cardCount = 0;
    // Adds up all rarities, so guarantees of 8 Common and 2 Rare cards give a CardCount of 10 and
    // a RareCount of 2.
    for (const auto& [rarity, hint] : chestHints) cardCount += hint.Guaranteed;
    drops.push_back({.CardCount = cardCount,
                     .RareCount = chestHints["Rare"].Guaranteed,
                     .EpicCount = chestHints["Epic"].Guaranteed,
                     .LegendaryCount = chestHints["Legendary"].Guaranteed,
                     .MinCoinsCount = chest->MinSC,
                     .MaxCoinsCount = chest->MaxSC,
                     .MinGemsCount = chest->MinHC,
                     .MaxGemsCount = chest->MaxHC,
                     .ChestType = chest->ChestType});
  }
  return drops;
}

void ChestDropDetailItem::Open(const ChestDropData& data, const Ref<Engine::Object>& container) {
  constexpr int orderOffset = 50;
  constexpr float heightWithoutRarities = 102;
  CardCounter->SetText(fmt::format("x{}", data.CardCount));
  CoinsCounter->SetText(fmt::format("{} - {}", TextUtils::GetNumberWithSpacing(data.MinCoinsCount),
                                    TextUtils::GetNumberWithSpacing(data.MaxCoinsCount)));
  bool hasRarities = data.RareCount + data.EpicCount > 0;  // The panel has no rows for other rarities.
  AtLeastContainer->SetActive(hasRarities);
  if (!hasRarities) Get<Engine::Rectangle>()->SetHeight(heightWithoutRarities);
  RareGo->SetActive(data.RareCount > 0);
  RareCounter->SetText(fmt::format("x{}", data.RareCount));
  EpicGo->SetActive(data.EpicCount > 0);
  EpicCounter->SetText(fmt::format("x{}", data.EpicCount));

  // Look up the container's canvas before this object gets its own, which is ordered 50 above it:
  // a parent order of 20 gives 70, and no parent canvas gives 50.
  Ref<Engine::Canvas> parentCanvas = container->FindInParents<Engine::Canvas>();
  Owner()->SetParent(container, Engine::KeepTransform::Local);
  Owner()->SetLocalScale(1);
  Owner()->SetLocalPosition({});
  Ref<Engine::Canvas> canvas = UiManager::InsertCanvas(*Owner());
  canvas->Layer = Engine::SortingLayer::UI;
  canvas->Order = (parentCanvas ? parentCanvas->SortingCanvas()->Order : 0) + orderOffset;
  // Closing destroys the object, so each opening needs a new instance.
  UiManager::Current()->PopoverManager.Open(this, [this] { Owner()->Destroy(); });
}

void ChestDropItem::Init(const ChestDropData& drop) {
  data = drop;
  CardCounter->SetText(fmt::format("x{}", data.CardCount));
  ChestImage->SetSprite(UiManager::Current()->Resources->GetSprite("chests", "battlechest_" + data.ChestType));
  // Lets Init run again without a tap opening two popovers.
  ActionButton->Clicked.Clear();
  ActionButton->Clicked.Add(
      this, [this] { Engine::Instantiate(DetailPrefab)->Get<ChestDropDetailItem>()->Open(data, DetailContainer); });
}

// Gives 0 if there is no list, and the list's size if the image isn't in it.
int ChestDropItem::ChestIndex() const {
  const auto* chests = UiManager::Current()->Resources->GetList("chests");
  return chests ? int(std::ranges::find(*chests, ChestImage->GetSprite()) - chests->begin()) : 0;
}

void ChestDropsWindowController::Init(const std::any& param) {
  const auto& data = std::any_cast<const ChestDropsData&>(param);
  LeagueNumber->SetText(data.LeagueNumber);
  size_t dropIndex = 0;
  // At least 1, to avoid a division by zero.
  auto dropsPerRow = size_t(std::max(ChestsPerRow, 1));
  for (const ChestDropData& drop : ChestDropUtils::GetChestDropsData(data.LeagueIndex)) {
    // Fills the rows in order and puts any surplus in the last one. With 3 per row and two rows,
    // the seventh drop has index 6, and 6 / 3 = 2 is capped to row 1.
    size_t row = std::min(dropIndex++ / dropsPerRow, ChestRowsContainers.size() - 1);
    Engine::Instantiate(DropPrefab, ChestRowsContainers[row])->Get<ChestDropItem>()->Init(drop);
  }
}

}  // namespace App::Ui
