#pragma once

#include <string>
#include <vector>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/animator.h"
#include "player/hud_counters.h"
#include "ui/event.h"
#include "ui/main_frame.h"

namespace App::Ui {

// The HUD at the top of the lobby: the player's name, level, trophies, coins and gems. Rewards fly there, and each
// counter goes up as they arrive. Other screens use HudHelper to access it.
class MainHudController final : public Lib::Ui::MainFrameHudController {
public:
  enum Panels { HudCoinsPanel, HudGemsPanel, XPPanel, TrophiesPanel, All };

  Ref<Lib::Ui::Comp::CButton> BtnProfile;
  Ref<Lib::Ui::Comp::CButton> BtnBuySC;
  Ref<Lib::Ui::Comp::CButton> BtnBuyHC;
  Ref<Engine::Label> LblName;
  Ref<Engine::Label> LblLevelInHud;
  Ref<Engine::Image> ImgXpBarFill;
  Ref<Engine::Label> LblXpProgress;
  Ref<Engine::Label> LblTrophies;
  Ref<Engine::Label> LblSoftCurrency;
  Ref<Engine::Label> LblHardCurrency;
  std::vector<Ref<Engine::Animator>> PanelAnimators;  // Their objects are named after the Panels.
  FIELDS(BtnProfile, BtnBuySC, BtnBuyHC, LblName, LblLevelInHud, ImgXpBarFill, LblXpProgress, LblTrophies,
         LblSoftCurrency, LblHardCurrency, PanelAnimators)

  using MainFrameHudController::Init;
  void Init() override;
  void LanguageChanged(const std::string&) override { Load(); }

  void Load();  // Shows the player's real values, even if rewards are still flying.
  void RefreshHUD();

  // Documented in hud_helper.h.
  void EnableManualSC(int amount, int stepIndex, int cost, int start);
  void EnableManualHC(int amount, int stepIndex, int cost, int start);
  void EnableManualXP(int amount, int stepCount);
  void SetManualSC(bool manual);
  void SetManualHC(bool manual);
  bool IsCounting() const { return coins.IsManual || gems.IsManual || xp.IsManual; }
  bool IsCountingGems() const { return gems.IsManual; }
  void SetSoftValue(int amount);
  void SetHardValue(int amount);

  // Called when a particle has arrived.
  void CoinsPanelBump();
  void GemsPanelBump();
  void XpPanelBump();

  // For windows that only show part of the HUD. Currently unused.
  std::vector<Panels> GetActiveHudPanels() const;
  void SetHudPanels(const std::vector<Panels>& visiblePanels);

private:
  void OnTimeTick();
  void OnXpChanged(int);
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
  void ShowXp(int level, int xpInLevel);
  void BumpPanel(Panels panel);

  CurrencyCounter coins;
  CurrencyCounter gems;
  XpCounter xp;
  double lastUpdateTime = 0;  // When a counter was last updated manually.
};
ENUM_NAMES(MainHudController::Panels, HudCoinsPanel, HudGemsPanel, XPPanel, TrophiesPanel, All)

}  // namespace App::Ui
