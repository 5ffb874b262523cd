#pragma once

#include "engine/canvas/image.h"
#include "engine/core/routine.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Introduces a chapter with its own great picture: "EpisodeWindow". Its parameter is the chapter's id.
class EpisodeWindowController final : public Lib::Ui::WindowController {
public:
  float WaitDurationSec = 2;  // From the picture to the button.
  float FadeDurationSec = 0.5f;
  Must<Lib::Ui::Comp::CButton> BtnContinue;
  Must<Engine::Image> ImgEpisode;
  Must<Engine::Image> ImgBg;  // Lies over the picture until it has come.
  Must<Engine::Image> Mask;   // Around all of it. It is drawn back at the end.
  FIELDS_AFTER(WindowController, WaitDurationSec, FadeDurationSec, BtnContinue, ImgEpisode, ImgBg, Mask)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  Engine::Routine Show();
  Engine::Routine FillOut();
};

}  // namespace App::Ui
