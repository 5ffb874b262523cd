/*
 * Fills a popover with today's donation counts, the coins per donation and the time until the
 * reset. Init subscribes to the countdown and daily reset of the given ChatCardDailyDonation and
 * fills the labels once, after which those events keep them current. Closing takes two steps:
 * Close starts the animation, and OnEvent destroys the object when "CloseFinished" arrives.
 */
#include "clans/donation_info.h"

#include <fmt/format.h>

#include <utility>

#include "data/chest_records.h"
#include "data/globals.h"
#include "data/user.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

// Shows the count in red if the limit has been reached.
static void ShowCount(Engine::Label& label, std::string_view rarity, int count, int limit) {
  label.SetStyle(count >= limit ? "line wrong" : "line ink");
  label.SetText(fmt::format("{}: {}/{}", TextUtils::GetUnitRarity(rarity), count, limit));
}

void DonationInfoController::Created() {
  BtnClose->Clicked.Add<&DonationInfoController::Close>(this);
  Animator->Trigger("Open");
}

void DonationInfoController::Init(const DonationInfoData& data) {
  data.DailyDonation.OnCountdown.Add<&DonationInfoController::OnCountdown>(this);
  data.DailyDonation.OnDailyReset.Add<&DonationInfoController::ResetDailyDonations>(this);
  LblRequestTitle->Owner()->SetActive(!data.IsPlayersRequest);
  LblRequestCount->Owner()->SetActive(!data.IsPlayersRequest);
  const Db::ClanDonationDefinition* definition = Player().Data.ClanDonations.Find(data.CardRarity);
  // Without a definition the limit is 0, so the count is shown in red.
  ShowCount(*LblRequestCount, data.CardRarity, data.CardDonationAmount, definition ? definition->DonationAmount : 0);
  // With no countdown running, the popover shows a fresh day: zero counts and the full reset time.
  if (!data.DailyDonation.IsCountdownRunning()) return ResetDailyDonations();
  SetDailyDonationTxt(false);
  OnCountdown(ChatCardDailyDonation::GetCountdown());
}

// For a new day, shows zeros without relying on the profile's counts having been cleared. A rarity
// missing from the profile also counts as 0.
void DonationInfoController::SetDailyDonationTxt(bool isNewDay) {
  auto showRarity = [&](const Label& coinsLabel, const Label& countLabel, std::string_view rarity) {
    const Db::ClanDonationDefinition& definition = Player().Data.ClanDonations[rarity];
    const int* donatedToday = isNewDay ? nullptr : Player().Profile.DailyDonations.Find(rarity);
    coinsLabel->SetText(fmt::format("{}: +{}", TextUtils::GetUnitRarity(rarity), definition.RewardSC));
    ShowCount(*countLabel, rarity, donatedToday ? *donatedToday : 0, definition.DailyLimit);
  };
  showRarity(LblCommonCoins, LblCommon, "Common");
  showRarity(LblRareCoins, LblRare, "Rare");
  showRarity(LblEpicCoins, LblEpic, "Epic");
}

// Clamps negative values, so -3 is shown as 0 seconds.
void DonationInfoController::OnCountdown(int64_t secondsLeft) {
  LblTimer->SetText(Lib::Ui::Translate("STR_RESET_IN") + " " +
                    TimeUtils::FormatTime(float(std::max<int64_t>(secondsLeft, 0))));
}

void DonationInfoController::ResetDailyDonations() {
  OnCountdown(Player().Data.Globals.DailyDonationResetTimer);
  SetDailyDonationTxt(true);
}

// The flag keeps repeated taps from triggering the animation again.
void DonationInfoController::Close() {
  if (isClosing) return;
  isClosing = true;
  Animator->Trigger("Close");
}

void DonationInfoController::OnEvent(const std::string& name) {
  if (name == "CloseFinished") Owner()->Destroy();
}

}  // namespace App::Ui
