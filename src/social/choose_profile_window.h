#pragma once

#include <functional>
#include <string>

#include "cards/card_controller.h"
#include "net/account_actions.h"
#include "player/player_icon.h"
#include "social/social_platform_controller.h"
#include "ui/window.h"

namespace App::Ui {

// "ExternalAccountChooseProfileWindow": the player has two profiles and chooses which one to keep.
class ChooseProfileController final : public Lib::Ui::WindowController {
public:
  using ResponseHandler = std::function<void(const Net::Api::ExternalAccountLoginResponse&)>;
  struct Params {
    std::string PreviousName, PreviousId;  // The profile that the external account is already linked to.
    int PreviousLevel = 0;
    Usr::Data::CustomizationConfig PreviousCustomization;
    std::vector<Usr::Data::PublicUnit> PreviousUnits;
    std::string CurrentName, CurrentId;  // The profile that is currently in use.
    int CurrentLevel = 0;
    std::function<void(bool keepCurrent)> OnProfileChosen;
    std::function<void(bool keepCurrent, ResponseHandler)> ChooseProfileNetworkAction;
    SocialPlatformController::PlatformType PlatformType = SocialPlatformController::PlatformType::facebook;
  };

  RequiredRef<Engine::Label> LblTitle, LblPreviousInfo, LblCurrentInfo;
  RequiredRef<Engine::Image> ImgNetwork;  // The service that the other profile is linked to.
  RequiredRef<const Engine::Sprite> SprGoogle, SprFacebook, SprGameCenter;
  RequiredRef<UiEnemyIconController> PreviousIcon;
  std::vector<Ref<Engine::Object>> PreviousCardSlots, CurrentCardSlots;
  RequiredRef<Lib::Ui::Comp::CButton> BtnChooseCurrent, BtnChoosePrevious;
  FIELDS_WITH_BASE(WindowController, LblTitle, LblPreviousInfo, LblCurrentInfo, ImgNetwork, SprGoogle, SprFacebook,
                   SprGameCenter, PreviousIcon, Required(PreviousCardSlots), Required(CurrentCardSlots),
                   BtnChooseCurrent, BtnChoosePrevious)

  void Created() override;
  void Destroyed() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void ShowCards(const std::vector<Usr::Data::CardInfo>& cards, const std::vector<Ref<Engine::Object>>& slots);
  void Choose(bool keepCurrent);

  Params params;
  std::vector<Ref<CardController>> instantiatedCards;
};

}  // namespace App::Ui
