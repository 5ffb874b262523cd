#pragma once

#include <memory>
#include <vector>

#include "base/event.h"
#include "data/inbox.h"

namespace App {

// Keeps track of the news that the server sends to the player's inbox: which items are still current, and which are
// unread.
class GameEventsController final : public Tracked, Usr::Data::BaseInboxMessageVisitor {
public:
  static constexpr int NoEvent = 2147483647;

  // Shared with the inbox, which may change while a window shows the news.
  using News = std::shared_ptr<const Usr::Data::EventMessage>;

  void Init();  // Reads the inbox. News that arrives later isn't listed until the next call.

  ::Event<> OnUpdated;  // Raised when the player has seen a new item or returns after a long break.
  void TriggerChange() { OnUpdated(); }

  std::vector<News> GetActiveEvents() const;  // Sorted by priority, highest first.
  bool IsEventRunning() const { return !GetActiveEvents().empty(); }
  // Returns the time when the last item expires, as a Unix timestamp in milliseconds, or -1 if an item never expires.
  int64_t GetEventsEndTime() const;

  bool IsNewEventExist() const { return NewEventsCount() > 0; }
  int NewEventsCount() const;
  bool CheckIsNew(int id) const;
  void SaveSeenMessageId(int id);  // Marks all news up to this ID as seen. Saved on this device only.

  int GetUnseenEventId(bool onAppStart) const;  // Returns the ID of the item to show first, or NoEvent.
  bool ShowEventOnStartup() const;              // Returns true if the game should open "EventInfoWindow" at startup.

private:
  void Visit(const Usr::Data::EventMessage& message) override;

  std::vector<News> gameEvents;
  int seenMessageId = -1;
};

}  // namespace App
