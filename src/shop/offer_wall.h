#pragma once

#include "base/event.h"
#include "framework/toggles.h"
#include "ui/button.h"

namespace App::Ui {

// A button that opens the offer wall, a page where advertisers offer gems for completing tasks. Shows whether the offer
// wall is available.
class OpenOfferWallButton final : public Engine::Component {
public:
  enum class ActionOnOfferWallAvailabilityChanged {
    SetButtonInteractable,
    SetToggle,
    SetButtonActive,
    SetGraphicAlpha,
    DispatchEvent
  };

  Ref<Lib::Ui::Comp::CButton> Button;  // By default, the button on the same object as this component.
  ActionOnOfferWallAvailabilityChanged WhenOfferWallAvailabilityChanged =
      ActionOnOfferWallAvailabilityChanged::SetButtonInteractable;
  Ref<Kelvar::AToggleableBehaviour> Toggle;
  std::string PlacementID;  // Empty for the default placement.
  FIELDS(Button, WhenOfferWallAvailabilityChanged, Toggle, PlacementID)

  ::Event<> SignalOfferWallAvailable;  // Despite its name, raised if the offer wall couldn't be opened.
  ::Event<bool> SignalOfferWallVisible;

  void Created() override;
  void Enabled() override;
  void Disabled() override;

private:
  void OnClick();
  void UpdateState();
  void UpdateState(bool isReady);
  void OnLoaded(bool) { UpdateState(); }
  void OnVisible(bool isVisible);
};
ENUM_NAMES(OpenOfferWallButton::ActionOnOfferWallAvailabilityChanged, SetButtonInteractable, SetToggle, SetButtonActive,
           SetGraphicAlpha, DispatchEvent)

// Whenever the player leaves the offer wall, asks the server how many gems they earned there, and presents the gems as
// soon as the player isn't busy. The server credits the gems only after the player has seen them.
class OfferWallRewards final : public Engine::Component {
public:
  void Started() override;

private:
  void OnWallVisible(bool isVisible);
  void ShowReward(int gems);
};

}  // namespace App::Ui
