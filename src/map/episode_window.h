#pragma once

#include "engine/canvas/image.h"
#include "engine/core/coroutine.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Introduces a chapter with its own great picture: "EpisodeWindow". Its parameter is the chapter's id.
class EpisodeWindowController final : public Lib::Ui::WindowController {
public:
  float WaitDurationSec = 2;  // From the picture to the button.
  float FadeDurationSec = 0.5f;
  RequiredRef<Lib::Ui::Comp::CButton> BtnContinue;
  RequiredRef<Engine::Image> ImgEpisode;
  RequiredRef<Engine::Image> ImgBg;  // Lies over the picture until it has come.
  RequiredRef<Engine::Image> Mask;   // Around all of it. It is drawn back at the end.
  FIELDS_WITH_BASE(WindowController, WaitDurationSec, FadeDurationSec, BtnContinue, ImgEpisode, ImgBg, Mask)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  Engine::Coroutine Show();
  Engine::Coroutine FillOut();
};

}  // namespace App::Ui
