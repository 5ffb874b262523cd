/*
 * Builds a list of news from the inbox and answers which items are current and which are unseen.
 * Init fills and sorts the list, so it has to run before the queries; expiry is checked again on
 * each query that needs it. Seen state is a single number, the highest ID seen, which is kept in
 * the device's saved data.
 */
#include "events/game_events_controller.h"

#include <algorithm>

#include "data/globals.h"
#include "data/user.h"
#include "engine/system/settings.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"

namespace App {

using Lib::Ui::UiManager;
using Usr::Data::EventMessage;
constexpr auto SeenKey = Ui::KvUiConfig::DataKey::SeenEventMsg;

// The end time is in milliseconds and the clock in seconds. An item with 90000 runs while the
// clock is below 90 and has ended when it reads 90; -1 never ends.
static bool IsRunning(const GameEventsController::News& news) {
  return news->LastsUntil == -1 || news->LastsUntil / 1000 > Ui::TimeUtils::UnixTimeNow();
}
static bool PopsUpAlways(const GameEventsController::News& news) { return news->ShowPopup == "Always"; }

void GameEventsController::Init() {
  const Lib::Ui::UiContext& context = Game();
  // Clearing first keeps a repeated call from listing items twice, and leaves the list empty if
  // the requirements below aren't met.
  gameEvents.clear();
  seenMessageId = context.DataSaver->HasKey(SeenKey) ? context.DataSaver->GetInt(SeenKey) : -1;
  const Usr::User& player = Player();
  if (!player.Data.Utils.FulFillRequirements(player.Data.Globals.EventsLockedLevelOrMission, player)) return;
  player.Profile.Inbox.Accept(*this);  // Calls Visit for each news item.
  // Items of equal priority keep the order in which the inbox visited them.
  std::ranges::stable_sort(gameEvents, std::greater(), &EventMessage::Priority);
}

// Adds a news item from the inbox. Shares ownership of the message, because the inbox may change while a window
// shows the news.
void GameEventsController::Visit(const EventMessage& message) {
  const auto& inbox = Player().Profile.Inbox.Messages;
  gameEvents.push_back(std::static_pointer_cast<const EventMessage>(inbox.at(message.Id)));
}

std::vector<GameEventsController::News> GameEventsController::GetActiveEvents() const {
  std::vector<News> activeNews;
  std::ranges::copy_if(gameEvents, std::back_inserter(activeNews), IsRunning);
  return activeNews;
}

int64_t GameEventsController::GetEventsEndTime() const {
  // Stays 0 if nothing is running.
  int64_t lastEnd = 0;
  for (const News& news : GetActiveEvents()) {
    if (news->LastsUntil == -1) return -1;  // This item never expires.
    lastEnd = std::max<int64_t>(lastEnd, news->LastsUntil);
  }
  return lastEnd;
}

int GameEventsController::NewEventsCount() const {
  return int(std::ranges::count_if(gameEvents,
                                   [this](const News& news) { return news->Id > seenMessageId && IsRunning(news); }));
}

bool GameEventsController::CheckIsNew(int id) const {
  // Unlike NewEventsCount, this also accepts an item that has expired since Init.
  return id > seenMessageId && std::ranges::find(gameEvents, id, &EventMessage::Id) != gameEvents.end();
}

void GameEventsController::SaveSeenMessageId(int id) {
  // The stored ID only grows, so showing an older item again neither saves nor notifies.
  if (id <= seenMessageId) return;
  // Set before OnUpdated is raised, so listeners that ask for the count get the new one.
  seenMessageId = id;
  Game().DataSaver->Save(SeenKey, id);
  OnUpdated();
}

// Picks the lowest unseen ID rather than the highest priority. With 4 as the last seen ID and 9
// and 6 active, it returns 6; marking 9 first would mark 6 as seen too.
int GameEventsController::GetUnseenEventId(bool onAppStart) const {
  int firstUnseenId = NoEvent;  // Greater than any ID.
  std::vector<News> activeNews = GetActiveEvents();
  for (const News& news : activeNews) {
    if (news->Id > seenMessageId) firstUnseenId = std::min(firstUnseenId, news->Id);
  }
  if (firstUnseenId != NoEvent || !onAppStart) return firstUnseenId;
  // The list is sorted, so this finds the "Always" item with the highest priority.
  auto alwaysShown = std::ranges::find_if(activeNews, PopsUpAlways);
  return alwaysShown == activeNews.end() ? NoEvent : (*alwaysShown)->Id;
}

bool GameEventsController::ShowEventOnStartup() const {
  Ref<Lib::Ui::ITutorial> tutorial = UiManager::Current()->Tutorial;
  if (tutorial && tutorial->CanStartPortalTutorial()) return false;  // The tutorial comes first.
  // The same conditions under which GetUnseenEventId(true) finds an item, so the two must change
  // together.
  return IsNewEventExist() || std::ranges::any_of(GetActiveEvents(), PopsUpAlways);
}

}  // namespace App
