#include "player/main_hud_controller.h"

#include <algorithm>

#include "data/globals.h"
#include "data/user.h"
#include "engine/core/frame_time.h"
#include "player/hud_helper.h"
#include "progress/arena_utils.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

void MainHudController::Init() {
  if (!Context->User) return;  // There is no player in the gallery (scenes for developers).
  Player().Events.OnCurrencyChanged.Add<&MainHudController::RefreshHUD>(this);
  Player().Events.OnTrophiesChanged.Add<&MainHudController::RefreshHUD>(this);
  Player().Events.OnXpChanged.Add<&MainHudController::OnXpChanged>(this);
  // Experience points start from 0 again at each level, so their number can happen to be the same after a level-up. In
  // that case, only OnLeveledUp is sent.
  Player().Events.OnLeveledUp.Add<&MainHudController::OnXpChanged>(this);
  Lib::Ui::Evt::Event::Register<&MainHudController::OnEventReceived>(this);
  Context->UiManager->OnTimerTick.Add<&MainHudController::OnTimeTick>(this);
  BtnProfile->Clicked.Add(this,
                          [this] { Context->WindowManager->OpenWindow(KvUiConfig::Window::PlayerProfileWindow); });
  BtnBuySC->Clicked.Add(this, [] { HudHelper::OpenShop("CoinsShopCategory"); });
  BtnBuyHC->Clicked.Add(this, [] { HudHelper::OpenShop("GemsShopCategory"); });
  Load();
}

void MainHudController::Load() {
  if (!Context->User) return;
  // Stop counting rewards that are still flying to the HUD, and return to the values in the player's profile.
  coins = {};
  gems = {};
  xp = {};
  RefreshHUD();
  OnXpChanged(0);  // Ignores the argument, and shows the value in the profile.
}

void MainHudController::RefreshHUD() {
  const Usr::Data::UserProfile& player = Player().Profile;
  LblTrophies->SetText(TextUtils::GetNumberWithSpacing(ArenaUtils::GetTrophies(Db::Globals::FIRST_ARENA)));
  if (!coins.IsManual) coins.DisplayedValue = player.SoftCurrency;
  if (!gems.IsManual) gems.DisplayedValue = player.HardCurrency;
  SetSoftValue(coins.DisplayedValue);
  SetHardValue(gems.DisplayedValue);
}

void MainHudController::SetSoftValue(int amount) {
  coins.DisplayedValue = amount;
  LblSoftCurrency->SetText(TextUtils::GetNumberWithSpacing(amount));
}
void MainHudController::SetHardValue(int amount) {
  gems.DisplayedValue = amount;
  LblHardCurrency->SetText(TextUtils::GetNumberWithSpacing(amount));
}

void MainHudController::SetManualSC(bool manual) {
  coins.IsManual = manual;
  lastUpdateTime = Engine::Time.Now;
  RefreshHUD();
}
void MainHudController::SetManualHC(bool manual) {
  gems.IsManual = manual;
  lastUpdateTime = Engine::Time.Now;
  RefreshHUD();
}

// Resumes automatic updates if no more particles arrive, for example because the player has left the page.
void MainHudController::OnTimeTick() {
  constexpr double timeout = 10;
  if (IsCounting() && Engine::Time.Now - lastUpdateTime > timeout) Load();
}

void MainHudController::OnXpChanged(int) {
  const Usr::Data::UserProfile& player = Player().Profile;
  LblName->SetText(TextUtils::GetOwnName(player.Name));
  if (!xp.IsManual) ShowXp(player.Level, player.CurrentXp);
}

void MainHudController::OnEventReceived(const Lib::Ui::Evt::Event& event) {
  // Some windows bring the HUD to the front. Undo that.
  if (event.Type == Lib::Ui::Evt::Types::AllWindowsClosed) UiUtils::ReleaseHud(true);
  if (event.Type == Lib::Ui::Evt::Types::PlayerNameChanged) OnXpChanged(0);  // Also updates the name.
}

void MainHudController::ShowXp(int level, int xpInLevel) {
  const auto& levels = Player().Data.UserLevels;
  bool isMaxLevel = level >= Player().Data.Globals.MaxSummonerLevel() || size_t(level) > levels.size();
  int requiredXp = isMaxLevel ? 0 : levels[size_t(std::max(level, 1)) - 1].XPNeeded;
  LblLevelInHud->SetText(std::to_string(level));
  LblXpProgress->SetText(isMaxLevel ? Lib::Ui::Translate("STR_UNIT_PROGRESS_MAX")
                                    : TextUtils::GetNumberWithSpacing(xpInLevel) + " / " +
                                          TextUtils::GetNumberWithSpacing(requiredXp));
  ImgXpBarFill->SetFill(requiredXp > 0 ? float(std::max(xpInLevel, 0)) / float(requiredXp) : 1);
}

// Prepares the coin counter for a reward of `amount` coins that will fly to it. Despite its name, `cost` isn't a price,
// but the part of the reward that the player's balance already includes.
void MainHudController::EnableManualSC(int amount, int stepIndex, int cost, int start) {
  lastUpdateTime = Engine::Time.Now;
  int coinCount = 7 * stepIndex + 5;  // As many as HudHelper::CreateCoinsParticles creates.
  coins.ExpectReward(amount, coinCount, Player().Profile.SoftCurrency, cost, start);
  SetSoftValue(coins.DisplayedValue);
}

// Prepares the gem counter for a reward of `amount` gems. `cost` is the part of it that the player's balance already
// includes.
void MainHudController::EnableManualHC(int amount, int stepIndex, int cost, int start) {
  lastUpdateTime = Engine::Time.Now;
  int gemCount = 5 * stepIndex + 5;  // As many as HudHelper::CreateGemsParticles creates.
  gems.ExpectReward(amount, gemCount, Player().Profile.HardCurrency, cost, start);
  SetHardValue(gems.DisplayedValue);
}
void MainHudController::EnableManualXP(int amount, int stepCount) {
  lastUpdateTime = Engine::Time.Now;
  xp.ExpectReward(Player(), amount, stepCount);
}

void MainHudController::CoinsPanelBump() {
  BumpPanel(HudCoinsPanel);
  Context->SoundManager->PlayNote("CoinLand", coins.OnParticleLanded(Player().Profile.SoftCurrency));
  SetSoftValue(coins.DisplayedValue);
}
void MainHudController::GemsPanelBump() {
  BumpPanel(HudGemsPanel);
  Context->SoundManager->PlayNote("GemLand", gems.OnParticleLanded(Player().Profile.HardCurrency));
  SetHardValue(gems.DisplayedValue);
}
void MainHudController::XpPanelBump() {
  BumpPanel(XPPanel);
  Context->SoundManager->PlaySfx("XpLand");
  if (!xp.IsManual) return;
  xp.OnParticleLanded(Player());
  ShowXp(xp.Level, xp.Xp);
}

void MainHudController::BumpPanel(Panels panel) {
  lastUpdateTime = Engine::Time.Now;
  for (const Ref<Engine::Animator>& animator : PanelAnimators) {
    if (animator && animator->Owner()->Name == NameOf(panel)) animator->Trigger("Bump");
  }
}

std::vector<MainHudController::Panels> MainHudController::GetActiveHudPanels() const {
  std::vector<Panels> visiblePanels;
  for (const Ref<Engine::Animator>& panel : PanelAnimators) {
    if (panel->Owner()->IsActiveSelf()) visiblePanels.push_back(ParseEnum(panel->Owner()->Name, All));
  }
  return visiblePanels;
}

void MainHudController::SetHudPanels(const std::vector<Panels>& visiblePanels) {
  for (const Ref<Engine::Animator>& panel : PanelAnimators) {
    panel->Owner()->SetActive(std::ranges::any_of(visiblePanels, [&](Panels shownPanel) {
      return shownPanel == All || NameOf(shownPanel) == panel->Owner()->Name;
    }));
  }
}

}  // namespace App::Ui
