#pragma once

#include <memory>
#include <vector>

#include "base/event.h"
#include "data/inbox.h"

namespace App {

// Manages the news that the server sends to the player's inbox: which are still current, and which ones the player
// hasn't seen yet.
class GameEventsController final : public Tracked, Usr::Data::BaseInboxMessageVisitor {
public:
  static constexpr int NoEvent = 2147483647;

  // Shared, because the inbox may change while a window shows the news.
  using News = std::shared_ptr<const Usr::Data::EventMessage>;

  void Init();  // Reads the inbox. News that arrives later isn't listed until the next call.

  ::Event<> OnUpdated;  // Sent when the player has seen a new piece of news or returns after a long break.
  void TriggerChange() { OnUpdated(); }

  std::vector<News> GetActiveEvents() const;  // Sorted by priority, the most important first.
  bool IsEventRunning() const { return !GetActiveEvents().empty(); }
  // Returns when the last of the news ends, in Unix milliseconds, or -1 if one of them never ends.
  int64_t GetEventsEndTime() const;

  bool IsNewEventExist() const { return NewEventsCount() > 0; }
  int NewEventsCount() const;
  bool CheckIsNew(int id) const;
  void SaveSeenMessageId(int id);  // Saved on this device only. News with a smaller ID counts as seen, too.

  int GetUnseenEventId(bool onAppStart) const;  // Returns the news to show first, or NoEvent.
  bool ShowEventOnStartup() const;              // Returns true if the lobby should open "EventInfoWindow" at the start.

private:
  void Visit(const Usr::Data::EventMessage& message) override;

  std::vector<News> gameEvents;
  int seenMessageId = -1;
};

}  // namespace App
