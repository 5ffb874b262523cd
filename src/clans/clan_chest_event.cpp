/*
 * Runs the clan chest's display as a state machine driven by the timer tick. Refresh copies the
 * chest's data from the clan and starts the tick. UpdateEventDuration compares the times in that
 * copy with the clock and moves it from RUNNING to CLAIMING to CLOSED, while ShowState draws the
 * result. When the next start time has passed, ReloadClan requests the clan again. State changes
 * affect just the local copy, which the next Refresh replaces. During a claim, claimingReward
 * suspends the tick.
 */
#include "clans/clan_chest_event.h"

#include <fmt/format.h>

#include <algorithm>

#include "clans/active_clan_controller.h"
#include "data/user.h"
#include "net/clan_actions.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/chest_params.h"
#include "ui_common/input_lock.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;

void ClanChestEventController::Init(ClanEventController& clanEvents) {
  // Must be set before Refresh, which reaches the clan through it.
  clanEventCntr = &clanEvents;
  BtnClaim->Clicked.Add<&ClanChestEventController::OnClaimClick>(this);
  Refresh();
}

void ClanChestEventController::Refresh() {
  Close();  // Avoids a duplicate handler if the countdown is already running.
  UiManager::Current()->OnTimerTick.Add<&ClanChestEventController::UpdateEventDuration>(this);
  const Net::Api::Clan* clan = clanEventCntr->ActiveClanController->ClanCntr->Clan();
  // Without a clan, an empty event replaces the data of the previous one.
  clanChestData = clan ? clan->ClanChest : Net::Api::ClanChestEvent{};
  ShowState(clanChestData.State);
}

void ClanChestEventController::Close() {
  UiManager::Current()->OnTimerTick.Remove<&ClanChestEventController::UpdateEventDuration>(this);
}

int ClanChestEventController::GetChestLevelIndex(int victories, const std::vector<Db::ClanChestTier>& tiers) {
  // Expects tiers in ascending order. With tiers at 10, 30 and 60 victories, 0 gives index 0, 10
  // gives 1, and 60 or more gives 2. An empty list gives -1, so callers must check for that before
  // indexing.
  auto unreachedTier =
      std::ranges::find_if(tiers, [&](const Db::ClanChestTier& tier) { return tier.Victories > victories; });
  if (unreachedTier == tiers.end()) return int(tiers.size()) - 1;
  return int(unreachedTier - tiers.begin());
}

void ClanChestEventController::ShowState(EventState state) {
  const Lib::Ui::UiContext& context = Game();
  const std::string& userKey = context.Session->UserKey();
  const std::vector<Db::ClanChestTier>& tiers = Player().Data.ClanChestTiers;
  amIParticipating = clanChestData.IsParticipating(userKey);
  int totalVictories = 0;
  for (const auto& [member, victories] : clanChestData.Contributors) totalVictories += victories;
  int levelIndex = GetChestLevelIndex(totalVictories, tiers);

  // Testing for empty tiers first keeps the index of -1 away from the branches below.
  if (tiers.empty() || !clanChestData.IsEventActive() || !amIParticipating) {
    ShowLocked();
    if (!clanChestData.IsEventActive()) LblEndsIn->SetText("");
  } else if (state == EventState::RUNNING) {
    // Progress is counted within the current level. With tiers at 10, 30 and 60, 25 victories show
    // 15/20 at level 2 of 3. With 70, the difference is 40 of 30, which ShowProgress displays as
    // the maximum.
    int levelStart = levelIndex > 0 ? tiers[size_t(levelIndex) - 1].Victories : 0;
    int levelEnd = tiers[size_t(levelIndex)].Victories;
    ShowProgress(totalVictories - levelStart, levelEnd - levelStart, levelIndex + 1, int(tiers.size()));
  } else if (state == EventState::CLAIMING) {
    const int* ownVictories = clanChestData.Contributors.Find(userKey);
    // An index above 0 means that the first tier has been reached. A member without an entry, or
    // with 0 victories, hasn't contributed.
    ShowClaim(/*isGoalReached*/ levelIndex > 0, /*hasContributed*/ ownVictories && *ownVictories > 0);
  }
  // Has to come last: the Show methods reset LblDesc, which holds the countdown to the next chest
  // while the event is closed.
  UpdateEventDuration();
}

// Updates the remaining time and, when the time is up, the chest's state. Also called once a second by the countdown.
void ClanChestEventController::UpdateEventDuration() {
  // Keeps the grace period from closing the event while a claim is in progress.
  if (claimingReward) return;
  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  // Texts are updated only while the page is open, but state changes happen regardless.
  bool isPageOpen = clanEventCntr->IsShown();
  auto formatTimeUntil = [&](int64_t endTime) {
    // Past times show as 0, and partial seconds are dropped: 1,999 ms becomes 1 second.
    return TimeUtils::FormatTime(float(std::max<int64_t>(endTime - now, 0) / 1000));
  };
  switch (clanChestData.State) {
    case EventState::RUNNING:
      if (isPageOpen) LblEndsIn->SetText(Translate("STR_ENDS_IN") + " " + formatTimeUntil(clanChestData.EndTime));
      if (clanChestData.EndTime > now) return;
      // ShowState calls this method again, so the state must change first. Otherwise, the two
      // would call each other endlessly.
      clanChestData.State = EventState::CLAIMING;
      return ShowState(EventState::CLAIMING);
    case EventState::CLAIMING:
      // Players who don't take part have nothing to claim, so they skip straight to the countdown
      // for the next chest.
      if (!amIParticipating || clanChestData.EndGraceTime <= now) CloseEvent();
      return;
    case EventState::CLOSED:
      if (isPageOpen)
        LblDesc->SetText(
            fmt::format("<size=40>{} {}</size>", Translate("STR_STARTS_IN"), formatTimeUntil(clanChestData.StarTime)));
      if (clanChestData.StarTime < now) ReloadClan();
      return;
    case EventState::NONE: return;
  }
}

// Reloads the clan when the next chest should have started. The server's clock may be slightly behind, so the request
// is repeated if necessary, but at most every ten seconds.
void ClanChestEventController::ReloadClan() {
  constexpr int64_t retryInterval = 10'000;
  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  // If the reloaded clan still has the same start time, the next attempt waits until 10,000 ms
  // have passed. A different start time is reloaded at once.
  if (reloadedStartTime == clanChestData.StarTime && now - lastReloadTime < retryInterval) return;
  reloadedStartTime = clanChestData.StarTime;
  lastReloadTime = now;
  clanChestData.State = EventState::NONE;  // Stops the countdown until the clan has been reloaded.
  // Shared with the callback, which keeps the lock alive until it runs.
  auto inputLock = std::make_shared<InputLock>("ClanChestReload", InputLock::Spinner::Delayed);
  clanEventCntr->ActiveClanController->ClanCntr->Init(Player().Profile.ClanKey, [inputLock] { inputLock->End(); });
}

void ClanChestEventController::OnClaimClick() {
  if (claimingReward) return;
  // Stays set until CloseEvent, so further taps are ignored even while the chest window is open.
  claimingReward = true;
  Data::UserSnapshot::Save();  // Lets the chest window show which cards are new.
  // Used for all three outcomes: the chest window is closed, the response has no reward, or the
  // chest is outdated.
  auto closeEvent = IfAlive(this, [this] { CloseEvent(); });
  auto onClaimed = [closeEvent](const Net::Api::ClaimClanChestResponse& response) {
    ChestParams params{.OnWindowClose = closeEvent};
    if (response.Reward) UiMessageBox::OpenNewChestWindow(*response.Reward, "clan", /*chestStars*/ 1, params);
    else closeEvent();
  };
  const auto& onOutdated = closeEvent;  // Called if the chest is no longer available.
  Player().Actions->Clans->ClaimClanChest({WithInputLock(onClaimed, "ClaimClanChest"), onOutdated});
}

void ClanChestEventController::CloseEvent() {
  clanChestData.State = EventState::CLOSED;
  // Cleared before ShowState, because UpdateEventDuration would otherwise return early and not
  // show the next countdown.
  claimingReward = false;
  clanEventCntr->ActiveClanController->ClanCntr->HideVictories();
  ShowState(EventState::CLOSED);
}

// ---------- Appearance

void ClanChestEventController::ResetAppearance() {
  // Common starting point of the Show methods. It undoes what another state has hidden, greyed out
  // or restyled, so a new change of that kind in one of them needs its counterpart here.
  PnlProgress->SetActive(true);
  PnlClaim->SetActive(false);
  PnlVictoryEffect->SetActive(false);
  ImgBarBg->Owner()->SetActive(true);
  ImgLock->SetActive(false);
  ImgChestIcon->SetMaterial(nullptr);
  ImgDescBanner->SetStyle("note blue");
  LblDesc->SetText(Translate("STR_CLAN_CHEST_DESC"));
}

void ClanChestEventController::ShowLocked() {
  ResetAppearance();
  LblProgress->SetText("");
  LblChestLevel->SetText("");
  LblDesc->SetText(Translate("STR_CLAN_CHEST_NOT_IN_CLAN"));
  ImgChestIcon->SetMaterial(UiManager::Current()->Resources->GetSharedMaterial("UiGrayscale"));
  ImgDescBanner->SetStyle("note red");
  ImgLock->SetActive(true);
  ImgBarBg->Owner()->SetActive(false);  // An empty bar would look like a chest without any progress.
}

void ClanChestEventController::ShowProgress(int progress, int maxProgress, int chestLevel, int maxChestLevel) {
  ResetAppearance();
  // The maximum appears only when the last tier has been reached, because reaching an earlier one
  // already moves the index on to the next level.
  LblProgress->SetText(progress < maxProgress ? fmt::format("{}/{}", progress, maxProgress) : Translate("STR_MAX"));
  LblChestLevel->SetText(fmt::format("{}: {}/{}", Translate("STR_LEVEL"), chestLevel, maxChestLevel));
  // Avoids a division by zero if a level needs no further victories. 15 of 20 fills 0.75 of the
  // bar, and 40 of 30 is capped at 1.
  ImgBarFill->SetFill(maxProgress > 0 ? std::min(float(progress) / float(maxProgress), 1.0f) : 0);
}

void ClanChestEventController::ShowClaim(bool isGoalReached, bool hasContributed) {
  bool canClaim = isGoalReached && hasContributed;
  ResetAppearance();
  PnlProgress->SetActive(false);
  PnlClaim->SetActive(true);
  PnlVictoryEffect->SetActive(canClaim);
  LblClaimTitle->Owner()->SetActive(canClaim);
  BtnClaim->Owner()->SetActive(canClaim);
  PnlNotParticipate->SetActive(!canClaim);
  // A missed goal takes precedence: the player is told about not having helped only if the clan
  // did reach a tier.
  LblNotParticipate->SetText(Translate(isGoalReached ? "STR_CLAN_CHEST_NOT_HELPED" : "STR_CLAN_CHEST_NO_REWARD"));
}

}  // namespace App::Ui
