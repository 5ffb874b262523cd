#pragma once

#include "engine/canvas/label.h"
#include "inbox/message_windows.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// "PromoRewardWindow": shows a reward as cards.
class PromoRewardController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Label> LblMessage;
  RequiredRef<Engine::Object> PnlItems;  // Contains the cards.
  // The JSON templates of a UnitChestCardController and an ItemChestCardController.
  RequiredRef<Engine::Object> UnitItemRes, ResourceItemRes;
  RequiredRef<Lib::Ui::Comp::CButton> BtnOK;
  FIELDS_WITH_BASE(WindowController, LblMessage, PnlItems, UnitItemRes, ResourceItemRes, BtnOK)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void ShowUnits(const std::vector<std::string>& ownedUnits);
  void ShowResources();
  void ArrangeItems();
  void PlayHudParticles();
  void OnOkClick();

  PromoRewardData data;
};

}  // namespace App::Ui
