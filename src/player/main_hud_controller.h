#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "ui/main_frame.h"

namespace App::Ui {

// The strip along the lobby's upper edge: who the player is and what they own, as it changes.
class MainHudController final : public Lib::Ui::MainFrameHudController {
public:
  Ref<Lib::Ui::Comp::CButton> BtnProfile;
  Ref<Lib::Ui::Comp::CButton> BtnBuySC;
  Ref<Lib::Ui::Comp::CButton> BtnBuyHC;
  Ref<Engine::Label> LblName;
  Ref<Engine::Label> LblLevelInHud;
  Ref<Engine::Image> ImgXpBarFill;
  Ref<Engine::Label> LblXpProgress;
  Ref<Engine::Label> LblTrophies;
  Ref<Engine::Label> LblSoftCurrency;
  Ref<Engine::Label> LblHardCurrency;
  FIELDS(BtnProfile, BtnBuySC, BtnBuyHC, LblName, LblLevelInHud, ImgXpBarFill, LblXpProgress, LblTrophies, LblSoftCurrency,
         LblHardCurrency)

  using MainFrameHudController::Init;
  void Init() override;
  void LanguageChanged(const std::string&) override { Refresh(); }

private:
  void Refresh();
  void RefreshHUD();
  void OnXpChanged(int);
};

}  // namespace App::Ui
