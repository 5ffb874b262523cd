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

// The strip along the lobby's upper edge: who the player is and what they own, as it changes. Rewards fly there, and
// each counter follows what lands in it. Other screens reach it through HudHelper.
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
  std::vector<Ref<Engine::Animator>> PanelAnimators;  // Named as the Panels.
  FIELDS(BtnProfile, BtnBuySC, BtnBuyHC, LblName, LblLevelInHud, ImgXpBarFill, LblXpProgress, LblTrophies,
         LblSoftCurrency, LblHardCurrency, PanelAnimators)

  using MainFrameHudController::Init;
  void Init() override;
  void LanguageChanged(const std::string&) override { Load(); }

  void Load();  // The player's true values, whatever is still in the air.
  void RefreshHUD();

  // What HudHelper tells about.
  void EnableManualSC(int amount, int stepIndex, int cost, int start);
  void EnableManualHC(int amount, int stepIndex, int cost, int start);
  void EnableManualXP(int amount, int stepCount);
  void SetManualSC(bool manual);
  void SetManualHC(bool manual);
  bool IsCounting() const { return coins.IsManual || gems.IsManual || xp.IsManual; }
  void SetSoftValue(int amount);
  void SetHardValue(int amount);

  // One more has landed.
  void CoinsPanelBump();
  void GemsPanelBump();
  void XpPanelBump();

  // Some windows leave only a part of the strip.
  std::vector<Panels> GetActiveHudPanels() const;
  void SetHudPanels(const std::vector<Panels>& shown);

private:
  void OnTimeTick();
  void OnXpChanged(int);
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
  void ShowXp(int level, int xp);
  void Bump(Panels panel);

  CurrencyCounter coins;
  CurrencyCounter gems;
  XpCounter xp;
  double lastUpdateTime = 0;  // Since when the counters that are held have heard nothing.
};
ENUM_NAMES(MainHudController::Panels, HudCoinsPanel, HudGemsPanel, XPPanel, TrophiesPanel, All)

}  // namespace App::Ui
