#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "battle/screens/versus_loader.h"
#include "battle/screens/versus_model.h"
#include "battle/screens/versus_view.h"
#include "battle/view/battle_session.h"
#include "cards/slot_controller.h"
#include "framework/animation_help.h"
#include "ui/event.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

// The last window before a battle. The player can compare the teams, and choose another team or opponent. The window
// then requests the battle from the server, and stays open until the battle has been loaded. Use VersusWindowLauncher
// to open it.
class VersusWindowController final : public Lib::Ui::WindowController {
public:
  RequiredRef<AnimationHelpController> VersusAnimHlp;
  std::vector<Ref<SlotController>> PlayerSlots, EnemySlots;
  FIELDS_WITH_BASE(WindowController, VersusAnimHlp, Required(PlayerSlots), Required(EnemySlots))

  // The visible team. Only sent to the server when the player starts the battle, edits the team or goes to the shop.
  int CurrentTeam = 0;
  VersusWindowView& VersusView() const { return *view; }
  const VersusScreenModel& PvpParams() const { return versusScreenModel; }

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Refresh(VersusScreenModel model);
  std::function<void()> ReturnAction() override;
  // Opens the screen with the player's cards. If the lobby is already loaded, also shows a button that returns to the
  // versus window or, if `model` only names a live event, to the event's window.
  static void OpenCards(VersusScreenModel model);
  void AddCardsSlots(const BaseCardContentLoader::Cards& cards, const std::vector<Ref<SlotController>>& slots);

  void Created() override;
  void Reset() override;

private:
  void OnOpenStarted(Lib::Ui::Window&);
  void OnCloseFinished(Lib::Ui::Window&);
  void OnPrebattleAnimEvent(int index);

  void OnSwitchTeamClick(bool next);
  void ShowTeam();
  void SaveTeam(std::function<void()> onSaved);
  void OnOpenTeamManagement() { OpenCards(versusScreenModel); }
  void OnCardSelect(CardController& card);
  void OnUiEvent(const Lib::Ui::Evt::Event& event);
  void OnCardLevelUp(const std::string& unitId);
  void OnPlayerLeveledUp(int level);

  void OnStartBattleClick();
  void OnStartBattle();
  void SendStartMission();
  template <class Reply>
  void OnStartResponse(const Reply& reply, Vis::PreBattleModel& battle);
  void LoadBattle();
  void OnBattleSceneLoaded();

  // For real-time matches.
  void OnSyncBattleUpdated(const Net::PvpServer::Api::PvpServerEvent& event);
  void EndMatch(const char* messageKey);
  void LeaveMatch();

  VersusScreenModel versusScreenModel;
  Ref<VersusWindowView> view;
  std::unique_ptr<VersusWindowDataLoader> loader;
  Ref<Vis::IBattleSession> battleSession;
  bool startingAnimFinished = false;  // Until the opening animation has finished, taps on cards are ignored.
  // Set while the window waits for the server's response or for the battle's scene. If the battle starts automatically,
  // also set during the opening animation.
  std::optional<InputLock> inputLock;
  bool isBattleLoading = false;  // The battle's scene is being loaded, so QuitBattle has to wait.
  bool hasMatchEnded = false;
  Subscription battleUpdatedSubscription = {}, disconnectedSubscription = {};
};

}  // namespace App::Ui
