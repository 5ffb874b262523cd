#include "player/choose_avatar_window.h"

#include <algorithm>

#include "data/globals.h"
#include "data/user.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "net/account_actions.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/resource_lists.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

void ChooseAvatarController::Created() {
  WindowController::Created();
  for (const Side* side : {&Male, &Female}) {
    side->Summoner->Arrived.Add<&ChooseAvatarController::OnSummonerLoaded>(this);
    side->BtnChoose->Clicked.Add(this, [this, side] { OnChooseClick(*side); });
  }
  // Keep the window invisible until both summoners have loaded. OnSummonerLoaded opens it.
  View->OpenStart.Add(this, [this](Lib::Ui::Window&) { Get<Engine::Canvas>()->SetEnabled(summonerLoadedCnt >= 2); });
}

void ChooseAvatarController::Init(const std::any& param) {
  if (const auto* newParams = std::any_cast<ChooseAvatarParam>(&param)) params = *newParams;
  for (const Side* side : {&Male, &Female}) {
    side->Shine->SetActive(false);
    side->BtnChoose->Owner()->SetActive(false);
  }
  Male.Summoner->Show(std::string(Db::Globals::SummonerMale));
  Female.Summoner->Show(std::string(Db::Globals::SummonerFemale));
}

void ChooseAvatarController::OnSummonerLoaded() {
  if (++summonerLoadedCnt != 2) return;
  // ShowAvatars reveals the summoners one after the other.
  for (const Side* side : {&Male, &Female}) side->Summoner->FigureSlot->Owner()->SetActive(false);
  View->Animator->Trigger("Open");
  Engine::Run(this, ShowAvatars());
}

Engine::Coroutine ChooseAvatarController::ShowAvatars() {
  // Wait until the opening animation has started. Otherwise the window would be visible at full size for one frame.
  co_await Engine::NextFrame();
  Get<Engine::Canvas>()->SetEnabled(true);
  co_await Engine::Seconds(0.1f);
  for (const Side* side : {&Male, &Female}) {
    if (side == &Female) co_await Engine::Seconds(0.6f);
    side->Summoner->FigureSlot->Owner()->SetActive(true);
    side->Summoner->FadeIn();
    side->Shine->SetActive(true);
    side->BtnChoose->Owner()->SetActive(true);
    // Ignore rapid taps, because they were meant for what was visible before.
    Engine::Input.DebounceTaps();
  }
}

void ChooseAvatarController::OnChooseClick(const Side& chosenSide) {
  for (const Side* side : {&Male, &Female}) {
    constexpr bool isAvailable = false;
    side->BtnChoose->GreyUnless(isAvailable);
    side->BtnChoose->SetInteractable(false);
  }
  chosenSide.Summoner->PlayCast();
  chosenSide.Shine->SetActive(false);
  chosenSide.Shine->SetActive(true);  // Restarts its animation.
  Context->SoundManager->PlaySfx("Player_levelup");

  const Usr::Data::UserProfile& player = Player().Profile;
  Player().Actions->Accounts->UpdateUserAvatar(
      player.Name, player.Customization.SpriteOptions, chosenSide.Summoner->BodyId(),
      WithQuietInputLock(this,
                         [this, clickTime = Engine::Time.Now] { Engine::Run(this, CloseAfterChoice(clickTime)); }));
}

// Closes the window once the loading screen covers it.
Engine::Coroutine ChooseAvatarController::CloseAfterChoice(double clickTime) {
  constexpr double minVisibleTime = 2;  // In seconds. The choice stays visible for at least this long.
  constexpr float maxWait = 0.5F;       // In seconds. The maximum time to wait for the loading screen.
  InputLock inputLock(Name());
  co_await Engine::Seconds(float(minVisibleTime - (Engine::Time.Now - clickTime)));
  if (params.OnSummonerChosen) params.OnSummonerChosen();
  inputLock.End();
  Lib::Ui::WindowManager& windows = *Context->WindowManager;
  for (float elapsed = 0; elapsed < maxWait && !windows.IsOpen(KvUiConfig::Window::LoadingWindow);
       elapsed += Engine::Time.Step)
    co_await Engine::NextFrame();
  constexpr bool immediately = true;
  windows.CloseWindow(Name(), immediately);
}

}  // namespace App::Ui
