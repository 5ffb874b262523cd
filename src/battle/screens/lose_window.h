#pragma once

#include <memory>
#include <string>

#include "battle/screens/lose_hint.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// A window that can appear after a defeat or a draw. Gives a hint on how to improve, and lets the player open other
// screens or try again.
class LoseController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnRetry, BtnArena, BtnCards, BtnShop, BtnContinue, BtnHint;
  RequiredRef<Engine::Label> LblTitle, LblHint, LblTrophies, LblCost, LblHintButton;
  RequiredRef<Engine::Image> ImgCost, ImgHintIcon;
  RequiredRef<Engine::Object> PnlCost, PnlTrophies, PnlContinueButtons, PnlHint;
  // Replaces the hint and BtnRetry until the player has won the first missions of the tutorial.
  RequiredRef<Engine::Object> PnlFirst;
  FIELDS_WITH_BASE(WindowController, BtnRetry, BtnArena, BtnCards, BtnShop, BtnContinue, BtnHint, LblTitle, LblHint,
                   LblTrophies, LblCost, LblHintButton, ImgCost, ImgHintIcon, PnlCost, PnlTrophies, PnlContinueButtons,
                   PnlHint, PnlFirst)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  void ShowHint(LoseHint hint);
  void ShowCost(const Db::Cost& cost);
  void Continue();
  void Leave(const std::string& section, bool skipFade);

  std::shared_ptr<const Vis::BattleResult> battleResult;
  std::string hintSection;
};

}  // namespace App::Ui
