/*
 * Shows the leaderboard of a live event: the ranked players under headings for their reward
 * brackets, the list of rewards, and the player's own row. Init fills what is known locally and
 * sends the request, and the reply then builds a flat list of entries in which an entry is either
 * a heading or a player. A limited set of row objects displays those entries, and the scroll area
 * asks for a row to be refilled through OnItemRefresh. The request is repeated when the game
 * resumes, so handling a reply has to work on rows that already exist.
 */
#include "events/event_leaderboard.h"

#include <algorithm>

#include "base/if_alive.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "net/leaderboard_actions.h"
#include "social/leaderboard_utils.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;

// Null is accepted, because not every member prefab has both panels.
static void SetVisible(const Ref<Engine::Object>& object, bool isVisible) {
  if (object) object->SetActive(isVisible);
}

// Turns the row into a player's row. The same object may have been a heading before, so everything
// FillSection changes is set back, including the shield, which tier -1 hides.
void EventLeaderboardMember::FillEventLeaderboardMember(const Record& record,
                                                        std::function<void(const std::string&)> onProfileClick) {
  SetVisible(PnlSection, false);
  SetVisible(PnlMember, true);
  if (BtnProfile) BtnProfile->SetInteractable(true);
  FillMember(record, std::move(onProfileClick));
  MemberScoreTxt->SetText(TextUtils::GetNumberWithSpacing(record.Trophies));
  SetSectionTier(-1);
}

// Turns the row into a bracket heading, such as "2 - 10". The profile button is disabled, as a
// heading has no player to show.
void EventLeaderboardMember::FillSection(const Db::LadderRewards& bracket, int tier) {
  SetVisible(PnlSection, true);
  SetVisible(PnlMember, false);
  if (LblPosition)
    LblPosition->SetText(TextUtils::GetNumberWithSpacing(bracket.From) + " - " +
                         TextUtils::GetNumberWithSpacing(bracket.Top));
  if (BtnProfile) BtnProfile->SetInteractable(false);
  SetSectionTier(tier);
}

// Tiers start at 0, and a negative tier hides the shield. There are pictures only up to tier_3, so
// higher tiers share the last one while the number keeps counting: tier 5 shows the picture tier_3
// with the text "6".
void EventLeaderboardMember::SetSectionTier(int tier) {
  if (!ImgShield) return;
  ImgShield->Owner()->SetActive(tier >= 0);
  if (tier < 0) return;
  constexpr int lastShield = 3;
  ImgShield->SetSprite(UiManager::Current()->Resources->GetSprite(
      "hunter_leaderdoard_tier", "tier_" + std::to_string(std::min(tier, lastShield))));
  if (ShieldText) ShieldText->SetText(std::to_string(tier + 1));
}

void EventLeaderboardController::Created() {
  WindowController::Created();
  BtnClose->Clicked.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
  ScrollArea->OnItemRefresh.Add<&EventLeaderboardController::OnItemRefresh>(this);
}

void EventLeaderboardController::Init(const std::any& param) {
  // Stored first, because the expiry check, the timer, the rewards and the request all read it.
  evtParam = std::any_cast<EvtLeaderParams>(param);
  const Usr::User& user = Player();
  NetLoadingWheel->SetActive(true);
  LblSegment->SetText("");
  // On event leaderboards, `Trophies` contains the player's points in the event.
  PlayersItem->FillEventLeaderboardMember({.Id = user.Profile.Id,
                                           .Nick = user.Profile.Name,
                                           .Customization = user.Profile.Customization,
                                           .Trophies = evtParam.EvtModel->Active().Progress},
                                          /*onProfileClick*/ [](const std::string&) {});
  CloseWhenExpired(
      *this, [this] { return evtParam.EvtModel->IsOngoing(); }, "STR_MISSED_EVENT");
  ShowTimeLeft();
  Context->UiManager->OnTimerTick.Add<&EventLeaderboardController::ShowTimeLeft>(this);
  ShowRewards();
  SendRequest();
}

void EventLeaderboardController::SendRequest() {
  constexpr bool positionOnly = false;
  // The reply may arrive after the window is closed, and IfAlive keeps it from reaching a
  // destroyed controller.
  Player().Actions->Leaderboards->GetEventLeaderboard(
      evtParam.EvtModel->Active().Id, Net::Api::LeaderboardTypes::LiveOps, positionOnly,
      IfAlive(this, [this](const auto& reply) { OnLeaderboardResponse(reply); }));
}

// Reloads the leaderboard when the player returns to the game, because it has probably changed.
void EventLeaderboardController::Paused(bool isPaused) {
  // The game may resume before Init has supplied a model, and then there is nothing to request.
  if (!isPaused && evtParam.EvtModel) SendRequest();
}

void EventLeaderboardController::ShowTimeLeft() {
  float secondsLeft = evtParam.EvtModel->GetTimeLeftInSec();
  LblTimer->SetText(secondsLeft > 0 ? Translate("STR_ENDS_IN") + " " + TimeUtils::FormatTime(secondsLeft)
                                    : Translate("STR_EVENT_ENDED"));
}

void EventLeaderboardController::ShowRewards() {
  Ref<EventRewardFactory> factory = Get<EventRewardFactory>();
  if (!factory) return;
  for (size_t i = 0; i < Brackets().size(); i++) {
    Ref<EventLeaderboardReward> row = factory->CreateLeadeboardReward(Brackets()[i], LeaderRewardItemPrefab);
    row->SetRewardShield(int(i));
    row->Owner()->SetParent(PnlLeaderRewards, Engine::KeepTransform::Local);
    row->Owner()->SetLocalScale(1);
  }
}

// Both ends of a bracket are included. With the brackets 1-1 and 2-10, position 5 gives index 1,
// and position 50 gives -1, which SetSectionTier shows as no shield.
int EventLeaderboardController::GetRewardTier(int position) const {
  auto rewardBracket = std::ranges::find_if(
      Brackets(), [&](const auto& bracket) { return bracket.From <= position && position <= bracket.Top; });
  return rewardBracket == Brackets().end() ? -1 : int(rewardBracket - Brackets().begin());
}

// Prefers the player's record in the list, and falls back on the position the server reports if
// the list doesn't include the player. A result of 0 means unranked.
int EventLeaderboardController::GetPlayersPosition(const Net::Api::GetLeaderboardResponse& reply) const {
  auto ownRecord = std::ranges::find(reply.Records, Player().Profile.Id, &EventLeaderboardMember::Record::Id);
  if (ownRecord == reply.Records.end()) return reply.PlayersPosition;
  return ownRecord->Trophies < 1 ? 0 : ownRecord->Position;  // Players without points aren't ranked.
}

void EventLeaderboardController::OnLeaderboardResponse(const Net::Api::GetLeaderboardResponse& reply) {
  NetLoadingWheel->SetActive(false);
  LblSegment->SetText(Translate("STR_SEGMENT", {{"value", reply.CohortId}}));
  records = reply.Records;
  entries.clear();
  for (int i = 0; i < int(records.size()); i++) {
    // Each bracket has a heading above its first player.
    auto startingBracket = std::ranges::find(Brackets(), i + 1, &Db::LadderRewards::From);
    if (startingBracket != Brackets().end()) entries.push_back({.Section = int(startingBracket - Brackets().begin())});
    entries.push_back({.Member = i});
  }
  // Counts headings as well as players, because OnItemRefresh receives an index into entries.
  ScrollArea->Init(int(entries.size()));
  size_t rowCount = std::min(entries.size(), LEADERBOARD_LIMIT);  // The list reuses these rows while scrolling.
  for (size_t i = 0; i < rowCount; i++) {
    // Rows from an earlier reply are reused, and new ones are created only when the list has
    // grown. Each row is filled before it is handed to the scroll area.
    bool isNewRow = i == rows.size();
    Engine::Object& row = *(isNewRow ? rows.emplace_back(Engine::Instantiate(MemberItemPrefab)) : rows[i]);
    OnItemRefresh(row, int(i));
    if (isNewRow) ScrollArea->AddItem(row);
    else ScrollArea->ResetItem(row);
  }
  // A shorter reply leaves rows over from the previous one, which must not show outdated players.
  for (size_t i = 0; i < rows.size(); i++) rows[i]->SetActive(i < entries.size());
  int position = GetPlayersPosition(reply);
  // An unranked player gets neither a position nor a shield from this reply, and the listener
  // isn't called.
  if (position < 1) return;
  PlayersItem->SetPosition(position);
  PlayersItem->SetSectionTier(GetRewardTier(position));
  if (evtParam.OnPlayerPositionUpdate) evtParam.OnPlayerPositionUpdate(position);
}

// The entries must be complete before this runs, since it looks up the index without a check. A
// heading is recognized by a Section of 0 or more.
void EventLeaderboardController::OnItemRefresh(Engine::Object& object, int index) {
  EventLeaderboardMember& row = *object.Get<EventLeaderboardMember>();
  const Entry& entry = entries[size_t(index)];
  if (entry.Section >= 0) return row.FillSection(Brackets()[size_t(entry.Section)], entry.Section);
  row.FillEventLeaderboardMember(records[size_t(entry.Member)], LeaderboardUtils::ShowUserDetail);
}

}  // namespace App::Ui
