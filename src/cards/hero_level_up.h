#pragma once

#include <string>
#include <vector>

#include "cards/card_counter_bar.h"
#include "data/cards.h"
#include "engine/draw/particles.h"
#include "engine/sound/audio_source.h"
#include "framework/wait_routine.h"
#include "ui/ui_sprite.h"
#include "ui/window.h"
#include "ui_common/small_widgets.h"

namespace App::Ui {

// "NewHeroLevelUpWindow": shows a level-up in its own window. The copies are counted down, the hero changes into its
// new form, and the improvements appear one by one. A tap speeds up the animation, and the next tap closes the window.
class HeroLevelUpController final : public Lib::Ui::WindowController {
public:
  struct Param {
    Usr::Data::CardInfo UnitInfo;  // The card before the level-up.
    // The hero's figure on the current screen. The window takes ownership of it and destroys it.
    Ref<Engine::Object> CurrentVisual;
  };
  // A stat that can improve.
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
  Color LockedPerkColor;  // The colour of a perk that isn't unlocked yet.
  // The particles and the sound of the level-up animation.
  Ref<Engine::ParticleSystem> UpgradeSparks;
  Ref<Engine::AudioSource> UpgradeSound;
  RequiredRef<App::Ui::CardCounterBar> CardCounterBar;
  StatRow Heal, Duration, Aoe, Cooldown, Hp, Attack;
  float StatsAnimTimer = 0.5f;  // In seconds.
  float PerkAnimTimer = 1;
  FIELDS_WITH_BASE(WindowController, HeroUiSprite, FadeEffect, HeroLevelTxt, HeroNameTxt, PerksTitleTxt, PerksDescTxt,
                   PerksPanel, Shine, NewPerkImg, LockedPerkColor, UpgradeSparks, UpgradeSound, CardCounterBar, Heal,
                   Duration, Aoe, Cooldown, Hp, Attack, StatsAnimTimer, PerkAnimTimer)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Frame() override;
  void Tap();
  void Destroyed() override;

private:
  void ShowStats();
  void ShowNextPerk();
  // Shows how the level-up changes a stat. `unitKey` is the text key of the unit of measurement, such as
  // "STR_SECOND_S".
  void ShowStat(const StatRow& row, float before, float after, const char* unitKey = "");
  Engine::Coroutine PlayLevelUp();

  Param params;
  std::vector<const StatRow*> improvedStats;  // In the order in which they appear.
  Ref<Engine::Object> visualAfter;
  WaitRoutine stepDelay;
  bool isAnimRunning = false;
  bool isPerkUnlocked = false;
  bool wasTouched = false;
};

}  // namespace App::Ui
