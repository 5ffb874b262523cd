#pragma once

#include <memory>
#include <vector>

#include "base/event.h"
#include "data/inbox.h"

namespace App {

// The news that the server writes into the player's inbox: which of them are going on, and which the player hasn't seen
// yet.
class GameEventsController final : public Tracked, Usr::Data::BaseInboxMessageVisitor {
public:
  static constexpr int NoEvent = 2147483647;

  using News = std::shared_ptr<const Usr::Data::EventMessage>;  // The inbox may change while somebody reads them.

  void Init();  // Looks into the inbox. What comes later is seen the next time.

  ::Event<> OnUpdated;  // The player has seen something new.
  void TriggerChange() { OnUpdated(); }

  std::vector<News> GetActiveEvents() const;  // The most important first.
  bool IsEventRunning() const { return !GetActiveEvents().empty(); }
  int64_t GetEventsEndTime() const;  // Of the last one, in Unix milliseconds; -1 when there is no end.

  bool IsNewEventExist() const { return NewEventsCount() > 0; }
  int NewEventsCount() const;
  bool CheckIsNew(int id) const;
  void SaveSeenMessageId(int id);  // On this device. Older ones count as seen, too.

  int GetUnseenEventId(bool onAppStart) const;  // With which to begin, or NoEvent.
  bool ShowEventOnStartup() const;              // The lobby opens with "EventInfoWindow".

private:
  void Visit(const Usr::Data::EventMessage& message) override;

  std::vector<News> gameEvents;
  int seenMessageId = -1;
};

}  // namespace App
