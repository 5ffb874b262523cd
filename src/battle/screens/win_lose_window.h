#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "battle/sim/battle_models.h"
#include "framework/animation_help.h"
#include "ui/text_ext.h"
#include "ui/window.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

// Shows the result, such as "Victory!", in large letters over the battlefield.
class WinLoseView final : public Lib::Ui::Window {
public:
  RequiredRef<Engine::Object> WinSprite, LoseSprite;  // Each needs an Animator.
  RequiredRef<Lib::Ui::UiText> LblVictory, LblDefeat;
  FIELDS_WITH_BASE(Window, WinSprite, LoseSprite, LblVictory, LblDefeat)

  void Initialize(Vis::ResultStatus status);
  void SkipAnim();

  using Window::Init;
  void Init(const std::any& param) override;
};

// The first window after a battle that doesn't count crowns. When its animation has finished and the server has
// responded, it closes and continues with the next window.
class WinLoseController final : public Lib::Ui::WindowController {
public:
  struct WinLoseParams {
    std::shared_ptr<const Vis::BattleResult> BattleResult;
    std::function<void()> OnContinue;
  };

  RequiredRef<AnimationHelpController> WinCntr, LoseCntr;
  FIELDS_WITH_BASE(WindowController, WinCntr, LoseCntr)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Frame() override;

private:
  bool TakeReply();

  WinLoseParams winLoseParams;
  bool netResp = false;
  bool animEnd = false;
  std::optional<InputLock> inputLock;  // Set while the window waits for the server's response.
  bool skippingAnim = false;
};

}  // namespace App::Ui
