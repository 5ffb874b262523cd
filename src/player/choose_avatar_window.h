#pragma once

#include <functional>
#include <string>

#include "engine/core/coroutine.h"
#include "player/summoner_stage.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// The parameter of "ChooseAvatarWindow".
struct ChooseAvatarParam {
  std::function<void()> OnSummonerChosen;  // Called after the choice has been saved.
};

// Lets a new player choose one of two summoners. The window becomes visible when both have loaded, and can't be closed
// until the player has chosen one.
class ChooseAvatarController final : public Lib::Ui::WindowController {
public:
  struct Side {
    Ref<SummonerStage> Summoner;
    Ref<Lib::Ui::Comp::CButton> BtnChoose;
    Ref<Engine::Object> Shine;
    FIELDS(Summoner, BtnChoose, Shine)
  };
  Side Male, Female;
  FIELDS_WITH_BASE(WindowController, Male, Female)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnSummonerLoaded();
  Engine::Coroutine ShowAvatars();
  void OnChooseClick(const Side& chosenSide);
  Engine::Coroutine CloseAfterChoice(double clickTime);

  ChooseAvatarParam params;
  int summonerLoadedCnt = 0;
};

}  // namespace App::Ui
