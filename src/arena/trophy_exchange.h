#pragma once

#include "engine/canvas/label.h"
#include "inbox/message_windows.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// "TrophyExchangeWindow": tells the player that an arena season has ended and how many gems they get for their
// trophies. If the banner can't be loaded, the window closes and is shown again later.
class TrophyExchangeController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnClaim;
  RequiredRef<Engine::Label> LblTrophies, LblGems;
  RequiredRef<Engine::Object> PnlContent, NetLoadingGo;
  FIELDS_WITH_BASE(WindowController, BtnClaim, LblTrophies, LblGems, PnlContent, NetLoadingGo)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnArtworkLoaded(const Ref<Engine::Object>& artwork);
  void Close();

  TrophyExchangeParams params;
};

}  // namespace App::Ui
