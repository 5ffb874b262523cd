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

// The last window before a fight. The player looks at both teams and takes another one of theirs, or another opponent;
// then it asks the server for the battle and stays until the battlefield is ready. VersusWindowLauncher opens it.
class VersusWindowController final : public Lib::Ui::WindowController {
public:
  RequiredRef<AnimationHelpController> VersusAnimHlp;
  std::vector<Ref<SlotController>> PlayerSlots, EnemySlots;
  FIELDS_WITH_BASE(WindowController, VersusAnimHlp, Required(PlayerSlots), Required(EnemySlots))

  int CurrentTeam = 0;  // The one that is shown. The server learns of it when they fight, or see to its cards.
  VersusWindowView& VersusView() const { return *view; }
  const VersusScreenModel& PvpParams() const { return versusScreenModel; }

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Refresh(VersusScreenModel model);
  std::function<void()> ReturnAction() override;
  // From there an arrow leads back to the fight, or to the event alone, when that is all it names.
  static void OpenCards(VersusScreenModel fight);
  void AddCardsSlots(const BaseCardContentLoader::Cards& cards, const std::vector<Ref<SlotController>>& slots);

  void Created() override;
  void Reset() override;

private:
  void OnOpenStarted(Lib::Ui::Window&);
  void OnCloseFinished(Lib::Ui::Window&);
  void OnPrebattleAnimEvent(int index);

  void OnSwitchTeamClick(bool next);
  void ShowTeam();
  void SaveTeam(std::function<void()> then);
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

  // Real-time matches.
  void OnSyncBattleUpdated(const Net::PvpServer::Api::PvpServerEvent& event);
  void EndMatch(const char* why);
  void LeaveMatch();

  VersusScreenModel versusScreenModel;
  Ref<VersusWindowView> view;
  std::unique_ptr<VersusWindowDataLoader> loader;
  Ref<Vis::IBattleSession> battleSession;
  bool startingAnimFinished = false;   // From then on cards can be looked at.
  std::optional<InputLock> inputLock;  // While the server is asked for a fight, or its scene is on its way.
  bool isBattleLoading = false;        // Its scene is being loaded, and can't be left before it is there.
  bool hasMatchEnded = false;
  Subscription matchUpdated = {}, connectionLost = {};
};

}  // namespace App::Ui
