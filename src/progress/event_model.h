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

// The model for all screens of a live event: its definition and the player's progress. Always reflects the latest data
// from the server. If the server no longer lists the event, Active().Status is CLOSED.
class EventModel final : public Tracked {
public:
  using Status = Usr::Data::ActiveLiveOpsEvent::Statuses;

  explicit EventModel(std::string id);  // Throws an Error if the game database doesn't contain the event.

  Event<> OnUpdate;  // Raised when the player's live events have changed.

  const Db::LiveOpsEvent& Data() const { return data; }
  const Usr::Data::ActiveLiveOpsEvent& Active() const;  // The next OnUpdate invalidates the reference.
  const Db::EventMission* Mission() const;              // The next mission, or null if there is none.
  // Returns false when rewards can no longer be claimed, or when the next round of the event has started.
  bool IsOngoing() const;

  // In seconds, never negative.
  float GetTimeLeftToStart() const;
  float GetTimeLeftInSec() const;
  float GetTimeLeftUntilNextPhaseInSec() const;  // 0 if the player doesn't have to wait.
  bool HasTimePhases() const { return !Active().Phases.empty(); }
  const Usr::Data::ActiveLiveOpsEvent::Phase* GetCurrentTimePhase() const;

  // The player's points as a fraction of the maximum. Despite the name, not a percentage.
  float GetProgress100() const;
  int GetMaxPoints() const { return data.MaxPoints(); }
  bool MaxPointsReached() const { return Active().Progress >= GetMaxPoints(); }
  int GetRewardTierIndexForClaim() const { return Active().TierToClaim(data); }  // -1 if there is none.
  // Use this for events whose rewards can be won in any order.
  bool IsRewardClaimed(int tier) const { return Active().IsTierClaimed(tier); }

  int GetCurrentStamina() const;
  bool SupportSkip() const { return data.EventType == "SoloGrind"; }
  // The price of skipping the event's current step. Empty if the step has no price.
  Db::Cost GetSkippingCost() const;
  std::string GetMissionId() const;  // Empty if there is no next mission.
  bool IsPveMission() const;         // True if the next mission has a fixed enemy.
  bool IsScorePointsEvent() const { return data.IsScored(); }
  bool HasLeaderboard() const { return !data.LadderRewards.empty(); }

private:
  void HandleModelChanged() { OnUpdate(); }

  Ref<Usr::User> user;
  const Db::LiveOpsEvent& data;
  int64_t roundStart = 0;                           // When this round started.
  const Usr::Data::ActiveLiveOpsEvent closedEvent;  // Returned by Active if the server no longer lists the event.
};

using EventModelPtr = std::shared_ptr<EventModel>;  // Event windows take this as their parameter.

// These functions create models for the player's live events with the given statuses, in the order of `statuses`.
namespace EventModelFactory {
using Statuses = std::initializer_list<EventModel::Status>;
std::vector<EventModelPtr> CreateEventModels(Statuses statuses);
EventModelPtr CreateEventModel(Statuses statuses);  // Returns the first event, or null.
EventModelPtr CreateEventModel(std::string_view eventId, Statuses statuses);
}  // namespace EventModelFactory

// Functions for live event screens. For requests to the server, see User::Actions.
namespace EventUtils {
bool IsRewardInChest(const Db::LiveOpsEventTier& tier);  // True if the reward includes a chest, a card or gear.
void OpenEventChest(const Net::Api::ClaimLiveOpsRewardResponse& response, std::function<void()> onClose);
// Returns false if the event requires a hunter and the player's team has none. In this case, offers to open the card
// collection, and calls `openCards` if the player accepts.
bool CanStartHunterBattle(std::string_view eventId, std::function<void()> openCards);
void AskToAddHunter(std::function<void()> openCards);
}  // namespace EventUtils

}  // namespace App::Ui
