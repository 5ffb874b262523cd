/*
 * Declares a window that shows two games of one player and lets them pick which to keep. Params
 * brings both games, the one already tied to an account elsewhere and the one played now, together
 * with the callbacks that take the decision. Both callbacks express the choice as a bool, where
 * true stands for the current game.
 */
#pragma once

#include <functional>
#include <string>

#include "cards/card_controller.h"
#include "friends/social_platform_controller.h"
#include "net/account_actions.h"
#include "player/player_icon.h"
#include "ui/window.h"

namespace App::Ui {

// Two games of one player: which one do they keep?
class ChooseProfileController final : public Lib::Ui::WindowController {
public:
  using Reply = std::function<void(const Net::Api::ExternalAccountLoginResponse&)>;
  // Customization and units are given for the previous game only; the current one brings just its
  // name, ID and level.
  struct Params {
    std::string PreviousName, PreviousId;  // Of the game that the account elsewhere has already...
    int PreviousLevel = 0;
    Usr::Data::CustomizationConfig PreviousCustomization;
    std::vector<Usr::Data::PublicUnit> PreviousUnits;
    std::string CurrentName, CurrentId;  // ... and of the one that is played now.
    int CurrentLevel = 0;
    std::function<void(bool keepCurrent)> OnProfileChosen;
    // Takes a Reply besides the choice, so that a server's response can be handed back after the
    // call has returned.
    std::function<void(bool current, Reply)> ChooseProfileNetworkAction;
    SocialPlatformController::PlatformType PlatformType = SocialPlatformController::PlatformType::facebook;
  };

  Must<Engine::Label> LblTitle, LblPreviousInfo, LblCurrentInfo;
  Must<Engine::Image> ImgNetwork;  // Who knows the other game.
  Must<const Engine::Sprite> SprGoogle, SprFacebook, SprGameCenter;
  Must<UiEnemyIconController> PreviousIcon;
  std::vector<Ref<Engine::Object>> PreviousCardSlots, CurrentCardSlots;
  Must<Lib::Ui::Comp::CButton> BtnChooseCurrent, BtnChoosePrevious;
  FIELDS_AFTER(WindowController, LblTitle, LblPreviousInfo, LblCurrentInfo, ImgNetwork, SprGoogle, SprFacebook,
               SprGameCenter, PreviousIcon, Required(PreviousCardSlots), Required(CurrentCardSlots), BtnChooseCurrent,
               BtnChoosePrevious)

  void Created() override;
  void Destroyed() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void ShowCards(const std::vector<Usr::Data::CardInfo>& cards, const std::vector<Ref<Engine::Object>>& slots);
  void Choose(bool current);

  Params params;
  std::vector<Ref<CardController>> instantiatedCards;
};

}  // namespace App::Ui
