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
  const Db::ClanDonationDefinition* rules = Player().Data.ClanDonations.Find(data.CardRarity);
  ShowCount(*LblRequestCount, data.CardRarity, data.CardDonationAmount, rules ? rules->DonationAmount : 0);
  if (!data.DailyDonation.IsCountdownRunning()) return ResetDailyDonations();
  SetDailyDonationTxt(false);
  OnCountdown(ChatCardDailyDonation::GetCountdown());
}

void DonationInfoController::SetDailyDonationTxt(bool isNewDay) {
  auto show = [&](const Label& coins, const Label& given, std::string_view rarity) {
    const Db::ClanDonationDefinition& rules = Player().Data.ClanDonations[rarity];
    const int* today = isNewDay ? nullptr : Player().Profile.DailyDonations.Find(rarity);
    coins->SetText(fmt::format("{}: +{}", TextUtils::GetUnitRarity(rarity), rules.RewardSC));
    ShowCount(*given, rarity, today ? *today : 0, rules.DailyLimit);
  };
  show(LblCommonCoins, LblCommon, "Common");
  show(LblRareCoins, LblRare, "Rare");
  show(LblEpicCoins, LblEpic, "Epic");
}

void DonationInfoController::OnCountdown(int64_t seconds) {
  LblTimer->SetText(Lib::Ui::Translate("STR_RESET_IN") + " " +
                    TimeUtils::FormatTime(float(std::max<int64_t>(seconds, 0))));
}

void DonationInfoController::ResetDailyDonations() {
  OnCountdown(Player().Data.Globals.DailyDonationResetTimer);
  SetDailyDonationTxt(true);
}

void DonationInfoController::Close() {
  if (!std::exchange(isClosing, true)) Animator->Trigger("Close");
}

void DonationInfoController::OnEvent(const std::string& name) {
  if (name == "CloseFinished") Owner()->Destroy();
}

}  // namespace App::Ui
