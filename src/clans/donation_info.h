#pragma once

#include "clans/card_donations.h"
#include "engine/core/animator.h"

namespace App::Ui {

// A popover that shows how many cards the player has donated today, and how many coins each donation earns. For other
// members' requests, it also shows how many cards the player has donated to that request.
class DonationInfoController final : public Engine::Component {
public:
  struct DonationInfoData {
    ChatCardDailyDonation& DailyDonation;
    std::string CardRarity;
    int CardDonationAmount = 0;  // How many cards the player has donated to this request.
    bool IsPlayersRequest = false;
  };
  using Label = Ref<Engine::Label>;

  RequiredRef<Engine::Animator> Animator;
  RequiredRef<Lib::Ui::Comp::CButton> BtnClose;
  RequiredRef<Engine::Label> LblRequestTitle, LblRequestCount;
  RequiredRef<Engine::Label> LblCommonCoins, LblRareCoins, LblEpicCoins, LblCommon, LblRare, LblEpic, LblTimer;
  FIELDS(Animator, BtnClose, LblRequestTitle, LblRequestCount, LblCommonCoins, LblRareCoins, LblEpicCoins, LblCommon,
         LblRare, LblEpic, LblTimer)
  CALLABLE(OnEvent)

  void Init(const DonationInfoData& data);
  void Close();
  void OnEvent(const std::string& name);
  void Created() override;

private:
  void OnCountdown(int64_t secondsLeft);
  void ResetDailyDonations();
  void SetDailyDonationTxt(bool isNewDay);

  bool isClosing = false;
};

}  // namespace App::Ui
