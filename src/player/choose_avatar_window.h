#pragma once

#include <functional>
#include <string>

#include "engine/core/coroutine.h"
#include "player/summoner_stage.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// What "ChooseAvatarWindow" gets.
struct ChooseAvatarParam {
  std::function<void()> OnSummonerChosen;  // The choice is saved.
};

// "Who are you?" A new player picks one of two summoners. It is there when both of them are, and has no other way out.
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
  void OnChooseClick(const Side& chosen);
  Engine::Coroutine Leave(double clicked);

  ChooseAvatarParam params;
  int summonerLoadedCnt = 0;
};

}  // namespace App::Ui
