#pragma once

#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "data/event_records.h"
#include "data/profile.h"
#include "data/user.h"

namespace App::Net::Api {
struct ClaimLiveOpsRewardResponse;
}

namespace App::Ui {

// One live event as all its screens see it: what it is, and how far the player is in it. It follows the server's word
// for as long as somebody holds it. When the event has left the player's list, Active says CLOSED.
class EventModel final : public Tracked {
public:
  using Status = Usr::Data::ActiveLiveOpsEvent::Statuses;

  explicit EventModel(std::string id);  // An Error for an event that the game database doesn't know.

  Event<> OnUpdate;  // The player's events have changed.

  const Db::LiveOpsEvent& Data() const { return data; }
  const Usr::Data::ActiveLiveOpsEvent& Active() const;  // Ask anew after an OnUpdate.
  const Db::EventMission* Mission() const;              // The one to play next; none after the last.
  bool IsOngoing() const;                               // Prizes can still be claimed, and it isn't the next round yet.

  // Seconds, never below 0.
  float GetTimeLeftToStart() const;
  float GetTimeLeftInSec() const;
  float GetTimeLeftUntilNextPhaseInSec() const;  // 0 when nothing holds the player up.
  bool HasTimePhases() const { return !Active().Phases.empty(); }
  const Usr::Data::ActiveLiveOpsEvent::Phase* GetCurrentTimePhase() const;

  float GetProgress100() const;  // 1 at the most points.
  int GetMaxPoints() const { return data.MaxPoints(); }
  bool MaxPointsReached() const { return Active().Progress >= GetMaxPoints(); }
  int GetRewardTierIndexForClaim() const { return Active().TierToClaim(data); }  // -1 for none.
  bool IsRewardClaimed(int tier) const { return Active().IsLooted(tier); }       // Where they are won in any order.

  int GetCurrentStamina() const;
  bool SupportSkip() const { return data.EventType == "SoloGrind"; }
  Db::Cost GetSkippingCost() const;  // Of the present step; nothing when it has no price.
  std::string GetMissionId() const;  // Empty after the last.
  bool IsPveMission() const;         // Its enemy is always the same.
  bool IsScorePointsEvent() const { return data.IsScored(); }
  bool HasLeaderboard() const { return !data.LadderRewards.empty(); }

private:
  void HandleModelChanged() { OnUpdate(); }

  Ref<Usr::User> user;
  const Db::LiveOpsEvent& data;
  int64_t start = 0;                         // Of this round.
  const Usr::Data::ActiveLiveOpsEvent over;  // What it is when the server doesn't list it any longer.
};

using EventModelPtr = std::shared_ptr<EventModel>;  // What event windows take as their parameter.

// The player's events of some statuses, in the order of these.
namespace EventModelFactory {
using Statuses = std::initializer_list<EventModel::Status>;
std::vector<EventModelPtr> CreateEventModels(Statuses statuses);
EventModelPtr CreateEventModel(Statuses statuses);  // The first one, or none.
EventModelPtr CreateEventModel(std::string_view eventId, Statuses statuses);
}  // namespace EventModelFactory

// What the server does in an event, User::Actions asks of it.
namespace EventUtils {
bool IsRewardInChest(const Db::LiveOpsEventTier& tier);  // More than coins and gems.
void OpenEventChest(const Net::Api::ClaimLiveOpsRewardResponse& reply, std::function<void()> onClose);
// Else it offers to take a hunter into the team.
bool CanStartHunterBattle(std::string_view eventId, std::function<void()> toCards);
void AskToAddHunter(std::function<void()> toCards);
}  // namespace EventUtils

}  // namespace App::Ui
