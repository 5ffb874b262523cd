#pragma once

#include <string>
#include <vector>

#include "cards/card_counter_bar.h"
#include "data/cards.h"
#include "framework/wait_routine.h"
#include "ui/ui_sprite.h"
#include "ui/window.h"
#include "ui_common/small_widgets.h"

namespace App::Ui {

// "NewHeroLevelUpWindow": a level-up with a window of its own. The copies go, the hero turns into what they become, and
// every gain appears by itself. A tap shows all at once, the next one closes.
class HeroLevelUpController final : public Lib::Ui::WindowController {
public:
  struct Param {
    Usr::Data::CardInfo UnitInfo;       // Before the level-up.
    Ref<Engine::Object> CurrentVisual;  // The hero as they stand on the screen now. The window ends them.
  };
  // One value that grows.
  struct StatRow {
    Ref<Engine::Object> Row;
    Ref<Engine::Label> Value;
    Ref<Engine::Label> Addon;
    FIELDS(Row, Value, Addon)
  };

  RequiredRef<Lib::Ui::UiSprite> HeroUiSprite;
  RequiredRef<VisualFadeEffect> FadeEffect;
  RequiredRef<Engine::Label> HeroLevelTxt, HeroNameTxt;
  Ref<Engine::Label> PerksTitleTxt, PerksDescTxt;
  Ref<Engine::Object> PerksPanel, Shine;
  Ref<Engine::Image> NewPerkImg;
  RequiredRef<App::Ui::CardCounterBar> CardCounterBar;
  StatRow Heal, Duration, Aoe, Cooldown, Hp, Attack;
  float StatsAnimTimer = 0.5f;  // Seconds.
  float PerkAnimTimer = 1;
  FIELDS_WITH_BASE(WindowController, HeroUiSprite, FadeEffect, HeroLevelTxt, HeroNameTxt, PerksTitleTxt, PerksDescTxt,
                   PerksPanel, Shine, NewPerkImg, CardCounterBar, Heal, Duration, Aoe, Cooldown, Hp, Attack,
                   StatsAnimTimer, PerkAnimTimer)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Frame() override;
  void Tap();
  void Destroyed() override;

private:
  void ShowStats();
  void ShowNextPerk();
  void Show(const StatRow& gain, float before, float after, const char* unit = "");
  Engine::Coroutine Play();

  Param params;
  std::vector<const StatRow*> improvedStats;  // In the order in which they appear.
  Ref<Engine::Object> visualAfter;
  WaitRoutine stepDelay;
  bool isAnimRunning = false;
  bool isPerkUnlocked = false;
  bool wasTouched = false;
};

}  // namespace App::Ui
