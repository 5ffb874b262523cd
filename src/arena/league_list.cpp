/*
 * Shows the leagues as a horizontal strip of rising steps, each with the cards it unlocks or, if
 * there are none, its chest drops. Open creates missing items, refreshes all of them and centres
 * the requested league. Swipes and the mouse wheel share one path: BeginSwipe notes the starting
 * league and ScrollByOne picks the target. `targetIndex` holds that target while the strip moves
 * and is -1 otherwise, which lets quick swipes add up. LateFrame shifts the strip vertically to
 * match its horizontal position.
 */
#include "arena/league_list.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "arena/league_window.h"
#include "cards/base_card_content_loader.h"
#include "cards/card_utils.h"
#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/styles.h"
#include "engine/core/input.h"
#include "engine/core/templates.h"
#include "player/hud_helper.h"
#include "progress/arena_utils.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/overlay.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;

void LeagueListItem::Created() {
  InfoButton->Clicked.Add(this, [this] {
    // The index is read at the time of the tap, so an item that has been shown again for another
    // league sends the current one.
    ChestDropsWindowController::ChestDropsData data{index, LeagueNumber->Text()};
    UiManager::Current()->WindowManager.OpenWindow(KvUiConfig::Window::ChestDropsWindow, data);
  });
}

void LeagueListItem::Show(int leagueIndex) {
  index = leagueIndex;
  const Db::LeagueDefinition& league = *ArenaUtils::GetLeagueDefinition(Db::Globals::FIRST_ARENA, index);
  LeagueNumber->SetText(fmt::format("{} {}", Translate("STR_PVP"), index + 1));
  LeagueName->SetText(Translate(league.LeagueName));
  Trophies->Owner()->Parent()->SetActive(league.Start >= 1);  // The first league requires no trophies.
  Trophies->SetText(TextUtils::GetNumberWithSpacing(league.Start) + "+");
  LeagueEmblem::Show(ImageContainer, index);
  std::string stepStyle = fmt::format("step league{}", index + 1);
  // If no style exists for this league, the step keeps the one it has.
  if (Engine::Styles::Instance().HasBoxStyle(stepStyle)) Step->SetStyle(stepStyle);

  // Items are reused each time the list opens, so the old cards and chests must go first. The
  // sizes of both lists also decide which row the next entry goes to, and must start from zero.
  ReturnCards();
  for (const Ref<Engine::Object>& chest : chests) chest->Destroy();
  chests.clear();
  CardUtils::Units units = CardUtils::GetUnitsUnlockedInLeague(index);
  InfoButton->Owner()->SetActive(!units.empty());
  if (units.empty()) return ShowChests();
  CardSorter::Sort(units, CardSorter::RarityComparer(CardSorter::FractionComparer(CardSorter::NameComparer())));
  // Depends on the highest league, not the current one: with a highest index of 2, the cards of
  // index 3 are locked.
  bool isLocked = ArenaUtils::GetHighestLeagueIndex(Db::Globals::FIRST_ARENA) < index;
  ShowCards(units, isLocked);
}

Ref<Engine::Object> LeagueListItem::GetRow(size_t itemIndex, int itemsPerRow) const {
  // With 5 items per row, item 7 goes to row 1. Items beyond the last row's share all go into the
  // last row. The lower limit of 1 prevents a division by zero. At least one container is
  // required, because size() - 1 would wrap round for an empty list.
  size_t rowIndex = itemIndex / size_t(std::max(itemsPerRow, 1));
  return CardRowContainers[std::min(rowIndex, CardRowContainers.size() - 1)];
}

void LeagueListItem::ShowCards(const CardUtils::Units& units, bool locked) {
  for (const Db::UnitDefinition* unit : units) {
    Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), unit->Id);
    BaseCardContentLoader::FillCard(*unit, *card, locked);
    card->ShowCardCounter(false);
    card->View->ShowEnergyEgg(false);
    card->SetDraggable(false);
    constexpr bool showAsEnemy = true;  // Hides the upgrade button.
    if (!locked) card->SelectAction = [](CardController& tapped) { tapped.ShowDetail(showAsEnemy); };
    // The card isn't in the list yet, so the size is its own zero-based index.
    card->Owner()->SetParent(GetRow(cards.size(), MaxCardsInRow), Engine::KeepTransform::Local);
    card->Owner()->SetLocalScale(CardScale);
    cards.push_back(card);
  }
  ArrangeRows(CardSpacing);
}

void LeagueListItem::ArrangeRows(float spacing) {
  for (const Ref<Engine::Object>& row : CardRowContainers) {
    row->SetActive(row->ChildCount() > 0);
    Ref<Engine::Row> layout = row->Get<Engine::Row>();
    layout->Gap = spacing;
    layout->MarkDirty();
  }
}

void LeagueListItem::ShowChests() {
  std::vector<Ref<ChestDropItem>> drops;
  for (const ChestDropData& drop : ChestDropUtils::GetChestDropsData(index)) {
    drops.push_back(Engine::Instantiate(ChestPrefab, CardRowContainers.front())->Get<ChestDropItem>());
    drops.back()->Init(drop);
  }
  // The drops are sorted as items because the order comes from ChestIndex, which is read after
  // Init. Drops with equal indexes keep the order they were delivered in.
  std::ranges::stable_sort(drops, {}, [](const Ref<ChestDropItem>& item) { return item->ChestIndex(); });
  for (const Ref<ChestDropItem>& item : drops) {
    item->Owner()->SetParent(GetRow(chests.size(), MaxChestsInRow), Engine::KeepTransform::Local);
    // The items were all created in the first row, unsorted. Moving each to the end in turn gives
    // the children the sorted order.
    item->Owner()->SetLastSibling();
    item->Owner()->SetLocalScale(ChestScale);
    chests.push_back(item->Owner());
  }
  ArrangeRows(ChestDropSpacing);
}

void LeagueListItem::ReturnCards() {
  for (const Ref<CardController>& card : cards) {
    if (card) card->Destroy();
  }
  cards.clear();
}

static void ShowLobbyFrame(bool isVisible) {
  Ref<Lib::Ui::MainFrameController> frame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  if (!frame) return;
  if (frame->Hud) frame->Hud->Owner()->SetActive(isVisible);
  const Usr::User& player = Player();
  // If the lobby has a home page, the arena has no button bar.
  frame->SetButtonsVisible(isVisible && !player.HasFeature(Experimentation::LandingScreen));
}

void LeagueList::Created() {
  BackButton->Clicked.Add(this, [this] { Close(); });
}

void LeagueList::Open(int leagueIndex) {
  size_t leagueCount = ArenaUtils::GetLeaguesDefinition(Db::Globals::FIRST_ARENA).size();
  // Items are only ever added, and later openings reuse them.
  while (items.size() < leagueCount)
    items.push_back(Engine::Instantiate(LeagueItemPrefab, LeaguesContainer)->Get<LeagueListItem>());
  for (size_t i = 0; i < leagueCount; i++) {
    items[i]->Show(int(i));
    // Each step is StepHeight above the one before, so index 2 is raised by twice that. LateFrame
    // cancels this for the centred league.
    items[i]->Content->SetLocalY(StepHeight * float(i));
  }
  ShowLobbyFrame(false);
  Owner()->SetActive(true);
  MakeOverlay(*Owner());
  CenterToLeague(leagueIndex);
}

void LeagueList::CenterToLeague(int leagueIndex) {
  float itemWidth = items.front()->Get<Engine::Rectangle>()->Size().x;
  Engine::Layout::Rebuild(LeaguesContainer);
  targetIndex = -1;
  Strip->CenterToItem(nullptr);  // Stops scrolling to another league.
  // League 3 with items 400 wide puts the strip at -1200.
  LeaguesContainer->SetLocalX(-float(leagueIndex) * itemWidth);
  Strip->Init();  // Updates the strip's list of items, because leagues may have been added.
}

int LeagueList::FindCenteredLeague() const {
  float centerX = Strip->Center->Owner()->Position().x;
  auto getDistance = [&](const Ref<LeagueListItem>& item) { return std::abs(item->Owner()->Position().x - centerX); };
  return int(std::ranges::min_element(items, {}, getDistance) - items.begin());
}

void LeagueList::BeginSwipe() {
  // While the strip is still moving, the count starts from its target. A second quick swipe
  // towards target 4 then leads to 5, even if league 3 is still in the centre.
  swipeStartIndex = targetIndex >= 0 ? targetIndex : FindCenteredLeague();
  targetIndex = -1;
  Strip->CenterToItem(nullptr);  // Stops scrolling to another league.
}

void LeagueList::EndSwipe(Vector2 distance) {
  // Movements of up to twice the tap tolerance don't count as swipes. Swiping left leads to a
  // higher league.
  if (std::abs(distance.x) > 2 * Engine::EventSystem::TapTolerance()) ScrollByOne(distance.x < 0);
}

void LeagueList::ScrollByOne(bool isUp) {
  int centeredLeague = FindCenteredLeague();  // A long swipe may already have moved the list by several leagues.
  // Moves at least one league from the start but never pulls the strip back: from 2, with 5
  // already in the centre, max(3, 5) keeps 5.
  targetIndex = isUp ? std::max(swipeStartIndex + 1, centeredLeague) : std::min(swipeStartIndex - 1, centeredLeague);
  targetIndex = std::clamp(targetIndex, 0, int(items.size()) - 1);
  Strip->CenterToItem(items[size_t(targetIndex)]->Owner(), [this] { targetIndex = -1; });
}

// Scrolls by one league for each notch of the mouse wheel.
void LeagueList::Frame() {
  float wheelSteps = Engine::Input.Wheel() - Engine::Input.HorizontalWheel();
  if (wheelSteps == 0 || !Strip->Get<Engine::ScrollView>()->ContainsPixel(Engine::Input.Pointer())) return;
  // Opposite signs give a negative product. The leftover is then dropped, so that turning back
  // takes effect without first working it off.
  bool hasTurnedBack = pendingWheelSteps * wheelSteps < 0;
  if (hasTurnedBack) pendingWheelSteps = 0;
  pendingWheelSteps += wheelSteps;
  // Devices may report parts of a notch, so these are added up: three times 0.4 scrolls one league
  // and leaves 0.2. Several whole notches in one frame each move one league further, because
  // BeginSwipe continues from the last target.
  while (std::abs(pendingWheelSteps) >= 1) {
    BeginSwipe();
    ScrollByOne(pendingWheelSteps < 0);
    pendingWheelSteps -= std::copysign(1.f, pendingWheelSteps);
  }
}

// Moves the strip vertically while it scrolls horizontally, so that the step in the centre is always at the same
// height.
void LeagueList::LateFrame() {
  if (items.empty()) return;
  float itemWidth = items.front()->Get<Engine::Rectangle>()->Size().x;
  auto stripRectangle = LeaguesContainer->Get<Engine::Rectangle>();
  Vector2 position = stripRectangle->AnchoredPosition();
  // With league 3 in the centre, x is -3 item widths and y becomes -3 * StepHeight, which cancels
  // the height that Open gave that step.
  stripRectangle->SetAnchoredPosition({position.x, StepHeight * position.x / itemWidth});
}

void LeagueList::Close() {
  Owner()->SetActive(false);
  Engine::Input.DebounceTaps();  // Otherwise a double tap on the back button would also open the player's profile.
  ShowLobbyFrame(true);
  if (CloseAction) CloseAction();
}

}  // namespace App::Ui
