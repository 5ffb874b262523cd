#pragma once

#include "base/event.h"
#include "framework/toggles.h"
#include "ui/button.h"

namespace App::Ui {

// Opens the advertisers' offer wall, and shows whether there is one.
class OpenOfferWallButton final : public Engine::Component {
public:
  enum class ActionOnOfferWallAvailabilityChanged {
    SetButtonInteractable,
    SetToggle,
    SetButtonActive,
    SetGraphicAlpha,
    DispatchEvent
  };

  Ref<Lib::Ui::Comp::CButton> Button;  // Its own, unless the template says otherwise.
  ActionOnOfferWallAvailabilityChanged WhenOfferWallAvailabilityChanged =
      ActionOnOfferWallAvailabilityChanged::SetButtonInteractable;
  Ref<Kelvar::AToggleableBehaviour> Toggle;
  std::string PlacementID;  // Empty for the usual one.
  FIELDS(Button, WhenOfferWallAvailabilityChanged, Toggle, PlacementID)

  ::Event<> SignalOfferWallAvailable;  // It couldn't be opened.
  ::Event<bool> SignalOfferWallVisible;

  void Created() override;
  void Enabled() override;
  void Disabled() override;

private:
  void OnClick();
  void UpdateState();
  void UpdateState(bool ready);
  void OnLoaded(bool) { UpdateState(); }
  void OnVisible(bool visible);
};
ENUM_NAMES(OpenOfferWallButton::ActionOnOfferWallAvailabilityChanged, SetButtonInteractable, SetToggle, SetButtonActive,
           SetGraphicAlpha, DispatchEvent)

// Asks the game's server what the player has earned, each time that they leave the offer wall, and shows it in the
// shop. They get it when they have seen it.
class OfferWallRewards final : public Engine::Component {
public:
  void Started() override;

private:
  void OnWallVisible(bool visible);
  void ShowReward(int gems);
};

}  // namespace App::Ui
