#pragma once

#include "engine/canvas/label.h"
#include "inbox/message_windows.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Shows a present, card by card: "PromoRewardWindow".
class PromoRewardController final : public Lib::Ui::WindowController {
public:
  Must<Engine::Label> LblMessage;
  Must<Engine::Object> PnlItems;  // Where the cards lie.
  // The templates of a UnitChestCardController and an ItemChestCardController.
  Must<Engine::Object> UnitItemRes, ResourceItemRes;
  Must<Lib::Ui::Comp::CButton> BtnOK;
  FIELDS_AFTER(WindowController, LblMessage, PnlItems, UnitItemRes, ResourceItemRes, BtnOK)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void ShowUnits(const std::vector<std::string>& owned);
  void ShowResources();
  void FlyToStrip();
  void OnOkClick();

  PromoRewardData data;
};

}  // namespace App::Ui
