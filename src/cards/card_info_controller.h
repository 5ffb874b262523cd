/*
 * Declares the controller that connects one card's window to the player's data and to the request
 * for a level-up. Init stores the parameter, and Refresh passes it on to the view and the child
 * controllers. LevelUp runs over several frames, so the flags below carry its state between those
 * frames and the callbacks that arrive in the meantime.
 */
#pragma once

#include <optional>
#include <string>

#include "cards/card_info_param.h"
#include "cards/card_info_view.h"
#include "cards/card_sprite_loader.h"
#include "cards/perks_controller.h"
#include "cards/stars_controller.h"
#include "cards/stats_controller.h"
#include "cards/unit_description.h"
#include "ui/full_screen_window_closer.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

// "CardInfoWindow": shows the details of a card. Players upgrade their own cards here.
class CardInfoController final : public Lib::Ui::WindowController {
public:
  using Param = CardInfoParam;

  RequiredRef<CardSpriteLoader> SpriteLoader;
  RequiredRef<StatsController> Stats;
  RequiredRef<PerksController> Perks;
  RequiredRef<App::Ui::UnitDescription> UnitDescription;
  RequiredRef<StarsController> Stars;
  FIELDS_WITH_BASE(WindowController, SpriteLoader, Stats, Perks, UnitDescription, Stars)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void OnActive() override;
  void Reset() override;
  void LanguageChanged(const std::string&) override;
  void Created() override;
  void Destroyed() override { CleanUp(); }

private:
  using CardInfo = Usr::Data::CardInfo;

  // Points into param, so the pointer must not be kept across RefreshOwnedCard or Reset.
  const CardInfo* Card() const { return param.CardInfo ? &*param.CardInfo : nullptr; }
  void RefreshOwnedCard();
  void Refresh();
  void RefreshUpgrade();
  void InitARKit();
  void OnCloseClick();
  void OnClose();
  // Only takes note of the event. LevelUp opens the window later, after its own animations.
  void OnPlayerLeveledUp(int) { hasPlayerLeveledUp = true; }
  void SetButtonsEnabled(bool areEnabled);
  void CleanUp();  // Unsubscribes from the player's events and unblocks touch input.

  Engine::Coroutine LevelUp(int price, int fromLevel);
  Engine::Coroutine PlayLevelUpAnim(int fromLevel, int xpGained);
  void OpenNotEnoughCoins(int price);
  void ShowLevelUpWindow(int fromLevel);

  CardInfoView* view = nullptr;
  Param param;
  Ref<Lib::Ui::FullScreenWindowCloser> fullScreenCloser;
  bool hasPlayerLeveledUp = false;
  std::optional<InputLock> inputLock;  // Set during a level-up.
  // Starts at -1 so that a tap before any level-up doesn't count as impatient: even at time 0, 0 -
  // (-1) = 1 isn't below the limit of 1.
  double levelUpEnd = -1;              // The value of Engine::Time.Now at the end of the last level-up.
  bool hasResponse = false;
  // PlayLevelUpAnim waits until this is false, so that it doesn't switch a figure that is still
  // loading.
  bool isLoadingPortrait = false;
  // RefreshUpgrade stores both results, so that SetButtonsEnabled can restore the button without
  // computing them again.
  bool hasEnoughCardsToUpgrade = false;
  bool hasEnoughMoneyToUpgrade = false;
};

}  // namespace App::Ui
