/*
 * Shows a chapter's illustration from under a dark cover, and wipes it away when the player
 * continues. Init resets the window and requests the picture; its arrival starts Show, which fades
 * the cover and then reveals the button. The button starts FillOut, which empties the mask and
 * closes the window.
 */
#include "map/episode_window.h"

#include "base/if_alive.h"
#include "engine/core/frame_time.h"
#include "res/async_resource_factory.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void EpisodeWindowController::Created() {
  WindowController::Created();
  BtnContinue->Clicked.Add(this, [this] { Engine::Run(this, FillOut()); });
}

void EpisodeWindowController::Init(const std::any& param) {
  const auto& episodeId = std::any_cast<const std::string&>(param);
  // Hidden until Show has finished, so FillOut can't start while the fade is still running.
  BtnContinue->Owner()->SetActive(false);
  Mask->SetFill(1);
  ImgBg->Color.a = 1;
  auto onLoaded = [this](Ref<const Engine::Sprite> illustration) {
    ImgEpisode->SetSprite(illustration);
    ImgEpisode->SetEnabled(bool(illustration));  // Without an illustration, the dark background stays visible.
    // Starts even if no picture came, since only Show brings up the button.
    Engine::Run(this, Show());
  };
  // The picture may arrive after the window is gone; IfAlive then drops the call.
  Context->AsyncFactory->GetEpisodeIntro(episodeId, episodeId + "_intro", IfAlive(this, onLoaded), ImgEpisode);
}

Engine::Coroutine EpisodeWindowController::Show() {
  for (float elapsed = 0; elapsed < FadeDurationSec; elapsed += Engine::Time.Step) {
    ImgBg->Color.a = 1 - elapsed / FadeDurationSec;
    co_await Engine::NextFrame();
  }
  // The loop ends before it reaches 0. With steps of 0.25 s and a fade of 0.5 s it sets 1 and 0.5,
  // and this line does the rest. A fade of 0 skips the loop and its division.
  ImgBg->Color.a = 0;
  // The wait counts from the start of the fade: with the defaults, 1.5 of the 2 seconds are left.
  co_await Engine::Seconds(WaitDurationSec - FadeDurationSec);
  BtnContinue->Owner()->SetActive(true);
}

Engine::Coroutine EpisodeWindowController::FillOut() {
  // Prevents a second click from starting a second wipe.
  BtnContinue->Owner()->SetActive(false);
  for (float elapsed = 0; elapsed < FadeDurationSec; elapsed += Engine::Time.Step) {
    Mask->SetFill(1 - elapsed / FadeDurationSec);
    co_await Engine::NextFrame();
  }
  Mask->SetFill(0);
  Context->WindowManager->CloseWindow(Name());
}

}  // namespace App::Ui
