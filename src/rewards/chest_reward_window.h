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

// "ChestRewardWindow": any reward of the game comes out of a chest here, card by card. A tap lets the next one out, or
// hurries the one that flies. When all are out they lie side by side, and after a battle this window knows the way on.
// UiMessageBox::OpenNewChestWindow opens it.
class ChestRewardController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Object> ChestContainer;
  RequiredRef<App::Ui::CardReleaser> CardReleaser;
  RequiredRef<App::Ui::CardGrid> CardGrid;
  RequiredRef<Lib::Ui::Comp::CButton> ChestButton, NextButton, TakeAllButton;
  RequiredRef<App::Ui::WatchAdButton> WatchAdButton;  // Shown with all that is on its parent.
  RequiredRef<Engine::Object> TapToContinue;
  RequiredRef<Engine::Animator> Stage;      // The room. "Grid" makes place for the cards.
  std::vector<Ref<Engine::Object>> Lights;  // The room's light, by what comes out: "Epic", "coin".
  std::vector<Ref<Engine::Graphic>> Rays;   // Of the same colour.
  RequiredRef<App::Ui::CardZCoordModifier> CardZModifier;
  Ref<Lib::Ui::Ortho2Persp> OrthoCameraPerspective;  // The room has depth. None leaves it flat.
  FIELDS_WITH_BASE(WindowController, ChestContainer, CardReleaser, CardGrid, ChestButton, NextButton, TakeAllButton,
                   WatchAdButton, TapToContinue, Stage, Required(Lights), Rays, CardZModifier, OrthoCameraPerspective)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;
  void Destroyed() override { ResetCardDepth(); }

private:
  const ChestRewardData* NextReward() const;  // None when all are out.
  void SubtractLevelRewards();
  void CreateChest(const std::string& visual);
  void ShowLight(const std::string& kind, float strength = 1);

  void TryOpenChest();
  void ReleaseCard();
  void PlaceCard();
  void ResetCardDepth();  // Whoever takes it next finds it as it always is.
  void TakeAll();
  void ShowGrid();
  void LeaveGrid();
  Engine::Coroutine Press();
  void PlayReleaseAnim();

  // The way on.
  const Vis::BattleResult* Battle() const { return params->BattleResult.get(); }
  bool IsMapBattle() const;
  bool IsEventBattle() const;
  bool HasNewLevel() const;  // By a battle on the map: its window comes next.
  void OnLastClick();
  void GoOnAfterBattle();
  bool ShouldDownloadAssets() const;

  // A film for more coins.
  bool CanWatchAd(const std::string& chestVisual) const;
  void OnWatchAdClick();
  void DoubleReward();
  void ShowBonusCoins(int coins);

  std::optional<ChestParams> params;  // None before Init: a new one would take the player's snapshot.
  std::vector<ChestRewardData> rewards;
  size_t counter = 0;  // So many are out.
  Ref<Chest> chest;
  double gridStartTime = 0;
  bool canWatchAd = false;
  bool adShown = false;
  Engine::CoroutineHandle pressCoroutine;
};

}  // namespace App::Ui
