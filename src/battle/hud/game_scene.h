#pragma once

#include <memory>
#include <vector>

#include "battle/hud/battle_timer.h"
#include "battle/hud/card_switcher.h"
#include "battle/hud/crowns.h"
#include "battle/hud/energy_bar.h"
#include "battle/hud/summoner_profile.h"
#include "battle/hud/sync_pvp.h"
#include "battle/hud/taunts.h"
#include "battle/hud/unit_skills.h"
#include "battle/view/boss_taunts.h"
#include "engine/canvas/slider.h"
#include "ui/ui_scene.h"

namespace App::Ui {

// The visible parts of a battle's HUD, such as the card slots and the pause button.
class GameSceneView : public Lib::Ui::UiSceneView {
public:
  std::vector<Ref<Engine::Object>> UnitSlots;  // One for each card in a full deck.
  Ref<Engine::Object> PnlUnits;
  Ref<Engine::Object> NextSlot;
  Ref<Lib::Ui::Comp::CButton> BtnPause;
  Ref<Engine::Image> ImgPause;
  Ref<const Engine::Sprite> SprPauseOff, SprPauseOn;
  Ref<Engine::Slider> TimeSlider;            // For testing: changes the speed of the game.
  Ref<Lib::Ui::Comp::CButton> BtnTimeReset;  // For testing: restores the normal speed.
  Ref<Engine::Object> BeatEmUpParent;        // The parent of the score counter in some live events.
  FIELDS(Required(UnitSlots), PnlUnits, NextSlot, BtnPause, ImgPause, SprPauseOff, SprPauseOn, TimeSlider, BtnTimeReset,
         BeatEmUpParent)

  void AddUnit(BattleButtonView& card);  // Puts the card into the next free slot.
  void Pause(bool isPaused) { ImgPause->SetSprite(isPaused ? SprPauseOn : SprPauseOff); }

private:
  size_t unitCnt = 0;
};

// Shows the score in live events that count damage or kills.
class BeatEmUpController final : public Engine::Component {
public:
  RequiredRef<Engine::Label> LblScore, LblScoreTitle;
  FIELDS(LblScore, LblScoreTitle)
  void Init(Battle::EventReporter& events);

private:
  void Show(int score);
};

// The HUD of a battle: the cards and all other controls. Hidden until the battle has been loaded and Init is called.
class GameSceneController : public Lib::Ui::UiSceneController, public Vis::IBattleHud {
public:
  RequiredRef<NewEnergyBar> NoCostEnergyBar;
  RequiredRef<SummonerProfile> PlayerProfile, EnemyProfile;
  RequiredRef<Engine::Animator> UIComposeAnimator;
  RequiredRef<Ui::BattleTimer> BattleTimer;
  Ref<Ui::CardSwitcher> CardSwitcher;  // If null, all cards are shown at once.
  RequiredRef<UnitSkillsController> UnitSkills;
  RequiredRef<TauntController> Taunts;
  RequiredRef<CrownController> Crowns;
  FIELDS(NoCostEnergyBar, PlayerProfile, EnemyProfile, UIComposeAnimator, BattleTimer, CardSwitcher, UnitSkills, Taunts,
         Crowns)

  using UiSceneController::Init;
  void Init(Vis::IBattleSession& session, Battle::BattleUiModel& player, Battle::BattleUiModel& enemy) override;
  void Show(bool show) override;

  Ref<BattleButtonController> GetButtonCntr(const Battle::BattleUiButtonModel& model) const;
  Ref<BattleButtonController> GetButtonCntr(int cardIndex) const;
  bool ExistsSpellCancel() const override;
  void ShowSpellCancel(int entity, std::function<void()> onCancel) override;
  void SetSpellCancelInactive() override;
  void HideSpellCancel() override;

  void Created() override;
  void Frame() override;
  void Paused(bool isPaused) override;
  void LeaveScene() override;

protected:
  using Card = Ref<BattleButtonController>;
  Card AddCard(Battle::BattleUiModel& owner, size_t index, const Ref<Engine::Object>& cardObject);
  void ConnectEnergyBar(NewEnergyBar& bar, const Battle::BattleUiModel& owner, Ref<Vis::Visual> summoner);
  virtual void HideGameUI();
  GameSceneView& GameView() const { return *gameView; }

  Vis::IBattleSession* battle = nullptr;
  std::vector<Card> buttons;  // In the order of the team. In kiosk mode, the second player's cards follow.
  Ref<Vis::Visual> playerSummoner, enemySummoner;

private:
  void ShowSummoners();
  void ShowOpponent();
  void AddCards();
  void SetUpPause();
  void SetUpTimeScale();
  void AddScoreCounter();
  void OnUnitUse(BattleButtonController& card);
  void OnPauseClick();
  void OnEvent(const Lib::Ui::Evt::Event& event);

  Battle::BattleUiModel* playerModel = nullptr;
  bool isShown = true;
  Ref<GameSceneView> gameView;
  SyncPvpController syncPvp;
  Vis::BossTauntsController bossTaunts;
};

}  // namespace App::Ui
