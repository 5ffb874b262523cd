#pragma once

#include <optional>
#include <string>
#include <vector>

#include "rewards/card_releaser.h"
#include "rewards/card_z_coord_modifier.h"
#include "rewards/chest.h"
#include "services/ad_controller.h"
#include "ui/small_components.h"
#include "ui/window.h"
#include "ui_common/watch_ad_button.h"

namespace App::Ui {

// "ChestRewardWindow": shows the contents of a chest, card by card. Each tap releases the next card, or speeds up the
// one that is flying. At the end, all cards are shown side by side. After a battle, this window also opens the next
// screen. Usually opened by UiMessageBox::OpenNewChestWindow.
class ChestRewardController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Object> ChestContainer;
  RequiredRef<App::Ui::CardReleaser> CardReleaser;
  RequiredRef<App::Ui::CardGrid> CardGrid;
  RequiredRef<Lib::Ui::Comp::CButton> ChestButton, NextButton, TakeAllButton;
  // Offers more coins for watching an ad. To hide the button, deactivate its parent.
  RequiredRef<App::Ui::WatchAdButton> WatchAdButton;
  RequiredRef<Engine::Object> TapToContinue;
  RequiredRef<Engine::Object> TapHint;  // A hand that points at the closed chest if the player doesn't tap it.
  RequiredRef<Engine::Animator> Stage;  // The room with the chest. The "Grid" trigger makes space for the cards.
  // The room's lights, one for each kind of card, with names such as "Epic", "coin" and "gear".
  std::vector<Ref<Engine::Object>> Lights;
  std::vector<Ref<Engine::Graphic>> Rays;  // Tinted like the chest's seam.
  RequiredRef<App::Ui::CardZCoordModifier> CardZModifier;
  Ref<Lib::Ui::Ortho2Persp> OrthoCameraPerspective;  // Makes the room look three-dimensional.
  FIELDS_WITH_BASE(WindowController, ChestContainer, CardReleaser, CardGrid, ChestButton, NextButton, TakeAllButton,
                   WatchAdButton, TapToContinue, TapHint, Stage, Required(Lights), Rays, CardZModifier,
                   OrthoCameraPerspective)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;
  void Destroyed() override { ResetCardDepth(); }

private:
  const ChestRewardData* NextReward() const;  // Null if the chest is empty.
  void SubtractLevelRewards();
  void CreateChest(const std::string& visual);
  void SetUpCardReleaser();
  void SetUpButtons();
  void ShowLight(const std::string& kind, float strength = 1);

  void TryOpenChest();
  void ReleaseCard();
  void PlaceCard();
  void ResetCardDepth();  // Undoes CardZModifier before the card is used elsewhere.
  void TakeAll();
  void ShowGrid();
  void LeaveGrid();
  Engine::Coroutine PlayPressAnim();
  void PlayReleaseAnim();

  // What comes after the chest
  const Vis::BattleResult* Battle() const { return params->BattleResult.get(); }
  bool IsMapBattle() const;
  bool IsEventBattle() const;
  // True if a battle on the map raised the player's level. The level-up window usually comes next in this case.
  bool HasNewLevel() const;
  void OnLastClick();
  void ContinueAfterBattle();
  bool ShouldDownloadAssets() const;

  // Getting more coins by watching an ad
  bool CanWatchAd(const std::string& chestVisual) const;
  void OnWatchAdClick();
  void DoubleReward();
  void ShowBonusCoins(int coins);

  // Unset until Init, because creating a ChestParams deletes the saved snapshot of the player.
  std::optional<ChestParams> params;
  std::vector<ChestRewardData> rewards;
  size_t releasedCount = 0;  // How many cards have come out of the chest.
  Ref<Chest> chest;
  double gridStartTime = 0;
  bool canWatchAd = false;
  bool adShown = false;
  Engine::CoroutineHandle pressCoroutine;
};

}  // namespace App::Ui
