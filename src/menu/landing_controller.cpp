/*
 * Fills the landing page with tiles for leagues, live events and the arena, and handles their
 * clicks. Refresh loads a LandingModel, updates or creates the tiles from it, arranges them and
 * then lets the finisher check for a newly finished chapter. While the finisher's animation plays,
 * Refresh and OnEventsChanged do nothing, so that they don't disturb the tiles. League tiles are
 * stored by league number, separately from the order in which they are displayed. The arena tile
 * doubles as the sign that the page has been filled once.
 */
#include "menu/landing_controller.h"

#include <algorithm>

#include "data/user.h"
#include "engine/core/templates.h"
#include "engine/core/tween.h"
#include "engine/core/world.h"
#include "map/world_map.h"
#include "menu/landing_chapter_finisher.h"
#include "progress/world_map_utils.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;
namespace Windows = KvUiConfig::Window;

LandingController::LandingController() = default;
LandingController::~LandingController() = default;

void LandingController::Created() {
  MainFrameMiddleController::Created();
  // IsPlayingChapterUnlock dereferences the finisher, so it has to exist before the first Refresh
  // or event update.
  finisher = std::make_unique<LandingChapterFinisher>(*this);
  Lib::Ui::UiManager& ui = *Lib::Ui::UiManager::Current();
  // Keeps the normal threshold. Refresh doubles this stored value rather than the current one, so
  // repeated refreshes don't add up, and Close restores it.
  dragThreshold = ui.GetPixelDragThreshold();
  // There is no player in the gallery.
  if (ui.Context.User) Player().Events.OnLiveOpsUpdated.Add<&LandingController::OnEventsChanged>(this);
}

// Rearranges the tiles if resizing the game's window has changed the page's height.
void LandingController::Frame() {
  // ArrangeArenaAndEvents stores the height it has used, so this runs once per change and not in
  // each frame.
  if (arenaItem && ScrollRect->Get<Engine::Rectangle>()->Size().y != pageHeight) ArrangeArenaAndEvents();
}

void LandingController::Load() {
  Refresh();
  View->InitQuitButton([this] { Context->WindowManager->OpenWindow(Windows::QuitWindow); });
}

void LandingController::Refresh() {
  if (IsPlayingChapterUnlock()) return;  // The animation controls how the chapters look.
  model = LandingModel::Load();
  RefreshLeagues();
  RefreshArena();
  RefreshEvents();
  ArrangeArenaAndEvents();
  View->ActivateQuitButton(true);
  // Almost the whole page consists of buttons, so a finger has to move further than usual before the page scrolls.
  Context->UiManager->SetPixelDragThreshold(2 * dragThreshold);
  // Has to follow RefreshLeagues, because the finisher looks up the finished chapter's tile and
  // skips the animation if there is none.
  finisher->CheckFinishedChapters();
}

void LandingController::Close() {
  Context->UiManager->SetPixelDragThreshold(dragThreshold);
  View->ActivateQuitButton(false);
}

void LandingController::LanguageChanged(const std::string&) {
  if (arenaItem) arenaItem->OnLanguageChanged();
}

bool LandingController::IsPlayingChapterUnlock() const { return finisher->IsPlaying; }

// Creates a tile as the last child of `container`.
template <class Item>
static Ref<Item> CreateItem(const Ref<Engine::Object>& itemTemplate, const Ref<Engine::Object>& container,
                            const std::string& id) {
  Ref<Item> item = Engine::Instantiate(itemTemplate, container)->Get<Item>();
  item->SetId(id);
  return item;
}

void LandingController::OnEventsChanged() {
  // Updates that are ignored here aren't lost, since the next full Refresh loads the events again.
  if (!arenaItem || IsPlayingChapterUnlock()) return;
  model.Events = LandingModel::Load().Events;
  RefreshEvents();
  ArrangeArenaAndEvents();
}

// Updates the live event tiles. Reuses the tiles of events that are still active.
void LandingController::RefreshEvents() {
  // Outdated tiles are only set to null in this loop and erased after it, because erasing from the
  // vector here would invalidate the loop's iterators.
  for (Ref<LandingEventItem>& item : eventItems) {
    bool isStillActive = item && std::ranges::any_of(model.Events, [&](const EventModelPtr& event) {
                           return event->Data().EventId == item->Id();
                         });
    if (isStillActive) continue;
    if (item) item->Owner()->Destroy();
    item = nullptr;
  }
  std::erase_if(eventItems, [](const Ref<LandingEventItem>& item) { return !item; });

  for (const EventModelPtr& event : model.Events) {
    Ref<LandingEventItem> item = GetOrCreateEventItem(event->Data().EventId);
    item->Refresh(event);
    // Set again on each refresh, even for a reused tile, because the lambda holds its own copy of
    // the event pointer and would otherwise open the old model.
    item->ClickAction = [this, event] { Context->WindowManager->OpenWindow(Windows::EventIntroductionWindow, event); };
    // An ended tile has to leave the list before the arrangement, which calculates the columns
    // from the list's size.
    item->DestroyAction = [this](LandingEventItem& endedItem) {
      std::erase_if(eventItems, [&](const Ref<LandingEventItem>& other) { return other.Get() == &endedItem; });
      ArrangeArenaAndEvents();
    };
  }
}

// The event ID identifies the tile, so two events with the same ID would share one, showing the
// later event. Expects a list without null entries, which RefreshEvents ensures by erasing them
// first.
Ref<LandingEventItem> LandingController::GetOrCreateEventItem(const std::string& eventId) {
  auto existingItem = std::ranges::find_if(eventItems, [&](const auto& item) { return item->Id() == eventId; });
  if (existingItem != eventItems.end()) return *existingItem;
  return eventItems.emplace_back(CreateItem<LandingEventItem>(EventItem, OthersContainer->Owner(), eventId));
}

void LandingController::RefreshLeagues() {
  for (const LandingModel::LeagueModel& league : model.Leagues) {
    // Adds at most one tile per league, so the model has to list the leagues in ascending order
    // from 1 without gaps. League 1 creates the tile at index 0, league 2 the one at index 1.
    // Later refreshes find the tiles in place and keep their click handlers.
    if (leagueItems.size() < size_t(league.League)) {
      Ref<LandingLeagueItem> newItem =
          leagueItems.emplace_back(CreateItem<LandingLeagueItem>(LeagueItem, LeaguesContainer, league.Id));
      newItem->ClickAction = [this, item = newItem.Get()] { HandleLeagueClick(*item); };
      newItem->InfoClickAction = [this, number = league.League] {
        Context->WindowManager->OpenWindow(Windows::ChapterInfoWindow, number);
      };
    }
    leagueItems[size_t(league.League) - 1]->Refresh(league);
  }
  // Sorts a copy, because GetLeagueItem relies on leagueItems staying in the order of the league
  // numbers. Only the sibling indices follow the sorted order.
  std::vector<Ref<LandingLeagueItem>> sortedItems = leagueItems;
  std::ranges::sort(sortedItems, FinishedLeaguesLastSorter(),
                    [](const Ref<LandingLeagueItem>& item) -> const LandingModel::LeagueModel& { return item->Model; });
  for (size_t i = 0; i < sortedItems.size(); i++) sortedItems[i]->Owner()->SetSiblingIndex(int(i));
}

// Arranges the arena and live event tiles in two rows, or more if the page is tall enough, for example on a tablet.
void LandingController::ArrangeArenaAndEvents() {
  Engine::Grid& grid = *OthersContainer;
  pageHeight = ScrollRect->Get<Engine::Rectangle>()->Size().y;
  // The last row needs no gap below it, so one gap is added to the height before dividing. With
  // cells of 200 and gaps of 20, a height of 700 gives 720 / 220, so 3 rows. A height of 400 would
  // give 1, which is raised to 2. Four events and the arena in 2 rows then take (4 + 2) / 2 = 3
  // columns.
  int rowCount = std::max(2, int((pageHeight + grid.Gap.y) / (grid.Cell.y + grid.Gap.y)));
  // The number of tiles (the events and the arena), divided by `rowCount` and rounded up.
  grid.Columns = (int(eventItems.size()) + rowCount) / rowCount;
  auto columnCount = float(grid.Columns);
  // There is one gap fewer than there are columns: 3 columns of 200 with gaps of 20 are 640 wide.
  grid.Get<Engine::Rectangle>()->SetWidth(columnCount * grid.Cell.x + (columnCount - 1) * grid.Gap.x);
}

void LandingController::RefreshArena() {
  if (!arenaItem) {
    arenaItem = CreateItem<LandingArenaItem>(ArenaItem, OthersContainer->Owner(), "arena");
    arenaItem->ClickAction = [this] { HandleArenaClick(); };
  }
  arenaItem->Refresh(model.Arena);
}

void LandingController::HandleArenaClick() {
  if (!arenaItem->Model.Unlocked) return UiMessageBox::OpenArenaLockedDialog();
  Context->UiManager->GetController<Lib::Ui::MainFrameController>()->OpenContent("QxArenaContent");
}

// Also reached without a tap, when the finisher calls a tile's ClickAction at the end of its
// animation.
void LandingController::HandleLeagueClick(const LandingLeagueItem& item) {
  int league = item.Model.League;
  if (!item.Model.Unlocked) {
    // The message names the previous chapter, so league 1, which has none, must never be locked.
    const std::string& previousChapter = GetLeagueItem(league - 1)->Model.Name;
    bool isPortalOpen = Map::WorldMapUtils::CanFinishLeague(league - 1);
    const char* reason = isPortalOpen ? "STR_LANDING_SCREEN_PORTAL_OPEN" : "STR_LANDING_SCREEN_CHAPTER_LOCKED";
    return UiMessageBox::OpenMessage(Translate("STR_LOCKED"), Translate(reason, {{"chapterName", previousChapter}}));
  }
  Context->UiManager->GetController<Lib::Ui::MainFrameController>()->OpenContent("PveContentLanding");
  // Tiers are shown from 1 upwards, even if the lookup returns 0.
  int tier = std::max(1, Map::WorldMapUtils::TierForLastFinishedOrUnlockedMission(league));
  if (auto map = Engine::World::Current().Get<Map::WorldMap>()) map->Show({league, tier});
}

// Returns null for a league without a tile, which the finisher uses to recognise the last chapter.
// League 0 also gives null, because the unsigned subtraction wraps around to the largest index.
Ref<LandingLeagueItem> LandingController::GetLeagueItem(int league) const {
  auto index = size_t(league) - 1;
  return index < leagueItems.size() ? leagueItems[index] : nullptr;
}

// Scrolls until the item is centred, or as close to the centre as the page can scroll.
void LandingController::ScrollToItem(const LandingItem& item, float duration) {
  Engine::ScrollView& scrollView = *ScrollRect;
  // The tiles may just have been reordered, and their positions are only valid after the layout
  // has been rebuilt.
  Engine::Layout::Rebuild(scrollView.Content->Owner());
  float startX = scrollView.Content->AnchoredPosition().x;
  float distance = scrollView.Owner()->Position().x - item.GetContentPosition().x;
  // Converts the distance to the content's own units. With the view at 500, the item at 900 and a
  // scale of 2, the content moves by -400 / 2 = -200.
  float targetX = startX + distance / scrollView.Content->Owner()->Scale().x;
  // Checks the view on each call, since the animation may outlast it.
  auto setContentX = [view = ScrollRect](float x) {
    if (view) view->Content->SetAnchoredPosition({x, view->Content->AnchoredPosition().y});
  };
  // Jumps to the target first, so that the scroll view itself can work out the limits. Without a
  // duration, the page simply stays there.
  setContentX(targetX);
  // Don't scroll beyond the ends of the page.
  scrollView.SetHorizontalPosition(std::clamp(scrollView.NormalizedPosition().x, 0.0F, 1.0F));
  if (duration <= 0) return;
  // Reads back the limited position as the real target, then returns to the start before anything
  // is animated.
  targetX = scrollView.Content->AnchoredPosition().x;
  setContentX(startX);
  scrollView.Horizontal = false;  // The player can't scroll during the animation.
  Engine::Animate<float>(&scrollView, startX, targetX, duration, setContentX)
      ->With(Engine::Ease::OutCubic)
      .Then([view = ScrollRect] {
        if (view) view->Horizontal = true;
      });
}

void LandingController::CenterToCurrentChapter() {
  // Does nothing if the league has no tile, for example before the first Refresh.
  if (auto chapter = GetLeagueItem(Player().Profile.Progress.MapLeague)) ScrollToItem(*chapter, 0);
}

}  // namespace App::Ui
