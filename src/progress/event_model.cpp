/*
 * Joins an event's fixed definition from the game database with the player's changing state in the
 * profile. An EventModel keeps a reference to the definition but looks up the state by ID on each
 * call to Active, so it needs no refresh when the server's data changes, and it passes that change
 * on through OnUpdate. The factory filters the profile's events by status and wraps each match in
 * a model. The chest and hunter helpers work without a model, directly from a server response or
 * an event ID.
 */
#include "progress/event_model.h"

#include <algorithm>
#include <cstdlib>

#include "data/user.h"
#include "net/event_actions.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/chest_data.h"
#include "ui_common/chest_params.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::UiManager;
using Usr::Data::ActiveLiveOpsEvent;

// A missing definition is an error, whereas FindActive returns null for a missing event, because
// the server may stop listing one at any time.
static const Db::LiveOpsEvent& FindDefinition(std::string_view eventId) {
  if (const Db::LiveOpsEvent* event = Player().Data.LiveOpsEvents.Find(eventId)) return *event;
  throw Error("the game database has no live event \"" + std::string(eventId) + "\"");
}

// The result points into the profile's own list, so don't keep it after that list changes.
static const ActiveLiveOpsEvent* FindActive(const Usr::User& player, std::string_view eventId) {
  const auto& events = player.Profile.LiveOpsEvents;
  auto event = std::ranges::find(events, eventId, &ActiveLiveOpsEvent::Id);
  return event == events.end() ? nullptr : &*event;
}

// The definition is looked up before `id` is moved, because members are initialized in the order
// of their declaration. The body may call Active because `closedEvent`, which also holds the
// model's ID, is ready by then.
EventModel::EventModel(std::string id)
    : user(&Player()), data(FindDefinition(id)), closedEvent{.Id = std::move(id), .Status = Status::CLOSED} {
  roundStart = Active().StartTime;
  user->Events.OnLiveOpsUpdated.Add<&EventModel::HandleModelChanged>(this);
}

bool EventModel::IsOngoing() const {
  const ActiveLiveOpsEvent& active = Active();
  // The start time can change slightly when the device's clock is corrected. A new round starts much later.
  int64_t halfDuration = (active.EndTime - active.StartTime) / 2;
  // A GraceEndTime of 0 means that there is no deadline for claiming.
  bool isTooLateToClaim = active.GraceEndTime > 0 && active.GraceEndTime < TimeUtils::UnixTimeNowMilliseconds();
  // Example: a round lasts 600,000 ms, so half of it is 300,000. A start that moves by 2,000 ms is
  // still the same round, but one that moves by 600,000 ms belongs to the next.
  return active.Status != Status::CLOSED && !isTooLateToClaim &&
         std::abs(active.StartTime - roundStart) <= halfDuration;
}

// Falls back to `closedEvent`, so callers get a valid reference with the status CLOSED instead of
// null.
const ActiveLiveOpsEvent& EventModel::Active() const {
  const ActiveLiveOpsEvent* active = FindActive(*user, closedEvent.Id);
  return active ? *active : closedEvent;
}

const Db::EventMission* EventModel::Mission() const {
  const std::vector<Db::EventMission>* missions = user->Data.LiveOpsMissions.Find(closedEvent.Id);
  size_t next = Active().NextMission(data);
  return missions && next < missions->size() ? &(*missions)[next] : nullptr;
}

// Subtracts whole milliseconds before converting to float. A float holds a current Unix time in
// milliseconds only to within about two minutes, so converting first would ruin a countdown.
// Example: 1,500 ms ahead gives 1.5, and a time in the past gives 0.
static float SecondsUntil(int64_t time) {
  return float(std::max<int64_t>(time - TimeUtils::UnixTimeNowMilliseconds(), 0)) / 1000;
}
float EventModel::GetTimeLeftToStart() const { return SecondsUntil(Active().StartTime); }
float EventModel::GetTimeLeftInSec() const { return SecondsUntil(Active().EndTime); }
float EventModel::GetTimeLeftUntilNextPhaseInSec() const {
  const auto* phase = GetCurrentTimePhase();
  return phase ? SecondsUntil(phase->UnlocksAt) : 0;
}

// Returns the phase whose point limit the player has exceeded, or null. The player may have to wait until it unlocks.
const ActiveLiveOpsEvent::Phase* EventModel::GetCurrentTimePhase() const {
  const ActiveLiveOpsEvent& active = Active();
  // The comparison is strict: with a limit of 10, a progress of 10 doesn't match but 11 does. The
  // first match in list order wins.
  auto currentPhase =
      std::ranges::find_if(active.Phases, [&](const auto& phase) { return phase.PointLimit < active.Progress; });
  return currentPhase == active.Phases.end() ? nullptr : &*currentPhase;
}

float EventModel::GetProgress100() const {
  // An event without points counts as complete, which also avoids dividing by zero. The result
  // isn't capped: 30 points of 20 give 1.5.
  int maxPoints = GetMaxPoints();
  return maxPoints > 0 ? float(Active().Progress) / float(maxPoints) : 1;
}

int EventModel::GetCurrentStamina() const { return Active().StaminaAt(TimeUtils::UnixTimeNowMilliseconds(), data); }

Db::Cost EventModel::GetSkippingCost() const {
  // Progress serves as the index of the current step. A negative value would become a huge index
  // and so end in the empty cost too.
  auto step = size_t(Active().Progress);
  return step < data.SkippingCosts.size() ? data.SkippingCosts[step] : Db::Cost{};
}

std::string EventModel::GetMissionId() const {
  size_t next = Active().NextMission(data);
  return next < data.MissionIds.size() ? data.MissionIds[next] : "";
}

bool EventModel::IsPveMission() const {
  const Db::EventMission* mission = Mission();
  return mission && !mission->UseGenerator;
}

std::vector<EventModelPtr> EventModelFactory::CreateEventModels(Statuses statuses) {
  std::vector<EventModelPtr> models;
  const Usr::User& player = Player();
  // The statuses form the outer loop, so their order decides which event comes first. Within one
  // status, the profile's order is kept.
  for (EventModel::Status status : statuses) {
    for (const ActiveLiveOpsEvent& event : player.Profile.LiveOpsEvents) {
      // Skips events that the game database doesn't know, because the constructor would throw for
      // them and no model would be returned.
      if (event.Status == status && player.Data.LiveOpsEvents.Find(event.Id))
        models.push_back(std::make_shared<EventModel>(event.Id));
    }
  }
  return models;
}

EventModelPtr EventModelFactory::CreateEventModel(Statuses statuses) {
  std::vector<EventModelPtr> models = CreateEventModels(statuses);
  return models.empty() ? nullptr : models.front();
}

EventModelPtr EventModelFactory::CreateEventModel(std::string_view eventId, Statuses statuses) {
  for (EventModelPtr& model : CreateEventModels(statuses)) {
    // `model` refers to an element of the temporary vector, so the pointer can be moved out
    // instead of copied.
    if (model->Active().Id == eventId) return std::move(model);
  }
  return nullptr;
}

bool EventUtils::IsRewardInChest(const Db::LiveOpsEventTier& tier) {
  return !tier.ChestId.empty() || !tier.CardId.empty() || !tier.GearId.empty();
}

void EventUtils::OpenEventChest(const Net::Api::ClaimLiveOpsRewardResponse& response, std::function<void()> onClose) {
  Data::ChestData chest(response);
  // Has to happen before the push, which moves the chest away. The push in turn precedes
  // OpenWindow, so the data is in place when the window opens.
  if (chest.ChestVisual.empty()) chest.ChestVisual = "silver";
  Game().PersistentData->PushData(KvUiConfig::DataKey::ChestData, std::move(chest));
  UiManager::Current()->WindowManager.OpenWindow(KvUiConfig::Window::ChestRewardWindow,
                                                 ChestParams{.OnWindowClose = std::move(onClose)}, {.AddBg = false});
}

// In "Hunter" events, the player's team has to contain at least one hunter. The next reward determines which cards are
// hunters.
bool EventUtils::CanStartHunterBattle(std::string_view eventId, std::function<void()> openCards) {
  // Comes before the lookup, which throws for an ID without a definition.
  if (eventId.empty()) return true;
  const Db::LiveOpsEvent& event = FindDefinition(eventId);
  // The check for empty tiers also protects the `size() - 1` below from wrapping around.
  if (event.EventType != "Hunter" || event.RewardTiers.empty()) return true;
  const ActiveLiveOpsEvent* active = FindActive(Player(), eventId);
  int claimedTier = active ? active->RewardTierClaimed : -1;  // -1 if no reward has been claimed.
  // Example with three tiers: nothing claimed (-1) gives tier 0, and a claimed tier 0 gives tier
  // 1. A claimed tier 2 gives 3, which is then limited to 2, the last one.
  auto nextTier = size_t(std::max(claimedTier + 1, 0));       // Never negative, whatever the server sends.
  // Once all rewards have been claimed, the hunters for the last one still count.
  std::vector<std::string> hunters = event.RewardTiers[std::min(nextTier, event.RewardTiers.size() - 1)].GetHunterIds();
  for (const Usr::Data::CardInfo* card : Player().CurrentTeam()) {
    // One hunter is enough. Null entries in the team are skipped.
    if (card && std::ranges::find(hunters, card->Id) != hunters.end()) return true;
  }
  AskToAddHunter(std::move(openCards));
  return false;
}

void EventUtils::AskToAddHunter(std::function<void()> openCards) {
  UiMessageBox::OpenYesNoMessage(Lib::Ui::Translate("STR_EVENT_HUNTER_NO_REQUIRED_HEROES"), "STR_CARDS",
                                 std::move(openCards));
}

}  // namespace App::Ui
