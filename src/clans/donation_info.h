#pragma once

#include "clans/card_donations.h"
#include "engine/core/animator.h"

namespace App::Ui {

// A bubble that tells what the player gave: here, and today, and what they get for it.
class DonationInfoController final : public Engine::Component {
public:
  struct DonationInfoData {
    ChatCardDailyDonation& DailyDonation;
    std::string CardRarity;
    int CardDonationAmount = 0;  // In the request beside which it stands.
    bool IsPlayersRequest = false;
  };
  using Label = Ref<Engine::Label>;

  Ref<Engine::Animator> Animator;
  Ref<Lib::Ui::Comp::CButton> BtnClose;
  Label LblRequestTitle, LblRequestCount;
  Label LblCommonCoins, LblRareCoins, LblEpicCoins, LblCommon, LblRare, LblEpic, LblTimer;
  FIELDS(Required(Animator), Required(BtnClose), Required(LblRequestTitle), Required(LblRequestCount),
         Required(LblCommonCoins), Required(LblRareCoins), Required(LblEpicCoins), Required(LblCommon),
         Required(LblRare), Required(LblEpic), Required(LblTimer))
  CALLABLE(OnEvent)

  void Init(const DonationInfoData& data);
  void Close();
  void OnEvent(const std::string& name);
  void Created() override;

private:
  void OnCountdown(int64_t seconds);
  void ResetDailyDonations();
  void SetDailyDonationTxt(bool isNewDay);

  bool isClosing = false;
};

}  // namespace App::Ui
