#pragma once

#include "engine/canvas/label.h"
#include "inbox/message_windows.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Shows a present: "PromoRewardWindow". How many there are of each kind, until there are cards to turn over.
class PromoRewardController final : public Lib::Ui::WindowController {
public:
  Ref<Engine::Label> LblMessage;
  Ref<Engine::Object> Cards;
  Ref<Engine::Object> Coins;
  Ref<Engine::Object> Gems;
  Ref<Engine::Object> Experience;
  Ref<Engine::Object> Gear;
  Ref<Lib::Ui::Comp::CButton> BtnOK;
  FIELDS_AFTER(WindowController, Required(LblMessage), Required(Cards), Required(Coins), Required(Gems), Required(Experience),
               Required(Gear), Required(BtnOK))

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnOkClick();

  PromoRewardData data;
};

}  // namespace App::Ui
