#pragma once

#include "engine/canvas/image.h"
#include "engine/core/coroutine.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// "EpisodeWindow": introduces a chapter with a large illustration. Init expects the chapter's ID. No screen currently
// opens this window.
class EpisodeWindowController final : public Lib::Ui::WindowController {
public:
  float WaitDurationSec = 2;  // The time from the start of the fade-in until the button appears.
  float FadeDurationSec = 0.5f;
  RequiredRef<Lib::Ui::Comp::CButton> BtnContinue;
  RequiredRef<Engine::Image> ImgEpisode;
  RequiredRef<Engine::Image> ImgBg;  // Covers the illustration until it has been loaded.
  RequiredRef<Engine::Image> Mask;   // Clips the illustration. Its fill shrinks to 0 before the window closes.
  FIELDS_WITH_BASE(WindowController, WaitDurationSec, FadeDurationSec, BtnContinue, ImgEpisode, ImgBg, Mask)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  Engine::Coroutine Show();
  Engine::Coroutine FillOut();
};

}  // namespace App::Ui
