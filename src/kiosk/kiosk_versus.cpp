/*
 * Lets two players choose their teams side by side and then starts the battle. Button presses move
 * each player's selection or confirm it, and once both have confirmed, the first player's team is
 * written to the profile and the second player's becomes that of a dummy enemy. The battle
 * parameters are stored before the game scene is loaded. The window survives that load, shows the
 * battle's progress, and closes when the battle has finished loading.
 */
#include "kiosk/kiosk_versus.h"

#include "base/if_alive.h"
#include "battle/screens/versus_model.h"
#include "battle/view/battle_session.h"
#include "cards/base_card_content_loader.h"
#include "data/globals.h"
#include "engine/core/frame_time.h"
#include "engine/core/tween.h"
#include "engine/core/world.h"
#include "kiosk/kiosk_root.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"

namespace App::Kiosk {

namespace Loader = Ui::BaseCardContentLoader;
using Usr::Data::PublicUnit;

namespace {

// The first index is the same as in Side::Teams and Side::SelectedTeam, so each side of the window
// needs exactly three teams, in this order.
constexpr std::array<std::array<const char*, 6>, 3> teams = {{
    {"Peasant1", "Zazari1", "Grandpa1", "Druid1", "Rocket1", "Lightning1"},
    {"Alchemist1", "Paladin1", "Mine1", "Shaman1", "Sniper1", "Lightning1"},
    {"Goblin1", "Druid1", "Wall1", "Mortar1", "Barrel1", "FirePillar1"},
}};
constexpr auto battlefield = "l01_t01_pve01";

// Returns one of the teams above, without cards that are no longer in the game database.
std::vector<PublicUnit> GetTeam(int index) {
  const Db::Data& data = VyxOMatRoot::Instance()->User().Data;
  std::vector<PublicUnit> team;
  for (const char* card : teams[size_t(index)]) {
    // A missing card makes the team shorter, and the cards after it move up. If the third of six
    // is missing, the fourth takes its place and the team has five.
    if (data.Units.Contains(card)) team.push_back({.Id = card, .Level = 1});
  }
  return team;
}

// Lights up the buttons that can be used, on both players' controllers.
void SetButtonLights(const VyxOMatController::ButtonStates& usableButtons) {
  for (const Ref<VyxOMatController>& player : VyxOMatRoot::Instance()->Players) {
    // The base class ignores both calls, so a controller without lights needs no special
    // treatment.
    player->SetButtonsStates(usableButtons);
    player->SetEnergy(0);
  }
}

}  // namespace

void VyxOMatLandingSceneController::Started() {
  Lib::Ui::UiManager::Current()->WindowManager.OpenWindow("VyxOMatVersusWindow");
}

void VyxOMatVersusController::Created() {
  WindowController::Created();
  DestroyOnSceneLoad = false;  // Keep the window open, to cover the battlefield until it is ready.
  const auto& players = VyxOMatRoot::Instance()->Players;
  // Uses OnButtonDown, because OnButtonPressed can also be raised by releases and repeats, which
  // would skip past teams.
  players[0]->OnButtonDown.Add(this, [this](int button) { OnButtonDown(Player1, button); });
  players[1]->OnButtonDown.Add(this, [this](int button) { OnButtonDown(Player2, button); });
  // A click starts the battle with the teams selected at that moment, even if the players haven't
  // confirmed them.
  BattleButton->Clicked.Add<&VyxOMatVersusController::OnStartBattle>(this);
}

void VyxOMatVersusController::Init(const std::any&) {
  View->MakeFullscreen();
  BattleLoadingImage->SetFill(1);
  for (Side* side : {&Player1, &Player2}) {
    LoadCards(*side);
    side->ReadyText->SetActive(false);
    // The first team is enlarged because SelectedTeam starts at 0.
    for (size_t i = 0; i < side->Teams.size(); i++)
      side->Teams[i]->Owner()->SetLocalScale(i == 0 ? LARGER_SCALE : SMALLER_SCALE);
  }
  if (EnemyIconCntr) EnemyIconCntr->Init(std::string(Db::Globals::SummonerFemale));
  SetButtonLights({true, true, false, false, false, true});  // The buttons that OnButtonDown reacts to.
}

void VyxOMatVersusController::LoadCards(Side& side) {
  for (size_t teamIndex = 0; teamIndex < side.Teams.size(); teamIndex++) {
    std::vector<Db::EnemyDefinition::EnemyUnit> units;
    for (const PublicUnit& unit : GetTeam(int(teamIndex))) units.push_back({.UnitId = unit.Id, .Level = unit.Level});
    Loader::Cards cards = Loader::GetInitializedEnemyCards(Loader::LoadCardPrefab(), units);
    for (size_t slotIndex = 0; slotIndex < cards.size(); slotIndex++) {
      // The index of a card is also the index of its slot, so a null card leaves its slot empty
      // instead of shifting the others.
      if (!cards[slotIndex]) continue;
      cards[slotIndex]->SetCardType(Ui::CardController::CardType::Team);
      cards[slotIndex]->SetDraggable(false);
      cards[slotIndex]->ShowCardCounter(false);
      side.Teams[teamIndex]->Slots.at(slotIndex)->AddCard(*cards[slotIndex]);
    }
  }
}

// Selects or confirms a team. Ignores events in quick succession, because a controller can report the same press more
// than once.
void VyxOMatVersusController::OnButtonDown(Side& side, int button) {
  int64_t now = Ui::TimeUtils::UnixTimeNowMilliseconds();
  // PressedAt starts at 0, so the first press is accepted. After a press accepted at 1000, one at
  // 1150 is ignored and one at 1200 counts. An ignored press doesn't prolong the wait.
  if (side.IsReady || hasStarted || now < side.PressedAt + BUTTON_PRESS_TIMEOUT) return;
  // Set before the button is examined, so a button without a function also starts the timeout.
  side.PressedAt = now;
  constexpr int teamCount = teams.size();
  constexpr int previousButton = 0, nextButton = 1, lockInButton = 5;
  // Adding teamCount - 1 steps back without a negative operand: from team 0, (0 + 3 - 1) % 3 gives
  // team 2.
  if (button == previousButton) ChooseTeam(side, (side.SelectedTeam + teamCount - 1) % teamCount);
  else if (button == nextButton) ChooseTeam(side, (side.SelectedTeam + 1) % teamCount);
  else if (button == lockInButton) LockInTeam(side);
}

void VyxOMatVersusController::ChooseTeam(Side& side, int teamIndex) {
  auto scaleTo = [&](int index, float scale) {
    Engine::ScaleTo(side.Teams[size_t(index)]->Owner(), Vector3(scale, scale, 1), TWEEN_SPEED);
  };
  scaleTo(side.SelectedTeam, SMALLER_SCALE);
  scaleTo(teamIndex, LARGER_SCALE);
  // Has to come after the tweens are started, because the first of them shrinks the team that was
  // selected until now.
  side.SelectedTeam = teamIndex;
}

// Hides the other teams and moves the selected one to the position of the middle team.
void VyxOMatVersusController::LockInTeam(Side& side) {
  // Set before the animation, so that OnButtonDown ignores this player's presses from now on and
  // the selection can't change.
  side.IsReady = true;
  for (const Ref<VyxOMatVersusTeamController>& team : side.Teams) {
    if (team != side.Teams[size_t(side.SelectedTeam)]) Engine::ScaleTo(team->Owner(), {}, TWEEN_SPEED);
  }
  Vector3 center = side.Teams[1]->Owner()->LocalPosition();
  // The check runs when the movement ends, so the player who confirms first usually finds the
  // other one not ready, and the other's movement starts the battle. If both confirm almost
  // together, both callbacks can get through, and OnStartBattle ignores the second.
  Engine::MoveTo(side.Teams[size_t(side.SelectedTeam)]->Owner(), center, TWEEN_SPEED)->Then([this] {
    if (Player1.IsReady && Player2.IsReady) OnStartBattle();
  });
  side.ChoosePartyText->SetActive(false);
  side.KeyHints->SetActive(false);
  side.ReadyText->SetActive(true);
}

void VyxOMatVersusController::OnStartBattle() {
  // This can be reached by a click and from either player's animation, but only the first call may
  // load the scene.
  if (std::exchange(hasStarted, true)) return;
  Engine::Time.Scale = 1;  // Reset the speed, in case it was changed before the battle.
  SetButtonLights({});
  BattleButton->SetEnabled(false);
  BattleLoadingImage->SetFill(0);
  BattleText->SetText("Ready!");
  Usr::User& player = VyxOMatRoot::Instance()->User();
  Usr::Data::Team& team = player.Profile.Cards.Teams[0];
  // The profile outlives the battle, so the team from the previous one has to be removed.
  team.clear();
  // The size before adding is the position of the new card, so the cards are numbered 0, 1, 2 and
  // so on, without gaps.
  for (const PublicUnit& unit : GetTeam(Player1.SelectedTeam)) team.Add({int(team.size()), unit.Id});
  auto battle = Vis::PreBattleModels::CreateForVYXoMat(player.Data.Missions[battlefield],
                                                       VyxOMatDummyEnemy(GetTeam(Player2.SelectedTeam)));
  // Pushed before the scene is requested, so that the parameters are there when it loads.
  Context->PersistentData->PushData(Ui::KvUiConfig::DataKey::SelectedBattleParams, battle);
  // The callback needs this window to outlive the scene change, which is why Created clears
  // DestroyOnSceneLoad.
  Context->UiManager->LoadScene(Ui::KvUiConfig::Scene::Game,
                                {.OnFinished = IfAlive(this, [this] { OnBattleSceneLoaded(); })});
}

void VyxOMatVersusController::OnBattleSceneLoaded() {
  // Also finds the session if its object is inactive.
  Ref<Vis::IBattleSession> session = Engine::World::Current().Get<Vis::IBattleSession>(Engine::Include::Inactive);
  session->LoadStepAction.Add(this, [this](int percent) {
    BattleLoadingImage->SetFill(float(percent) / 100);
    const char* text = "Ready!";
    // Later checks override earlier ones: 10 percent shows "Ready!", 50 shows "Set!" and 80 passes
    // both checks and ends with "Go!".
    if (percent >= 25) text = "Set!";
    if (percent >= 75) text = "Go!";
    BattleText->SetText(text);
  });
  session->LoadFinishAction.Add(this, [this] {
    Engine::Time.Scale = 1;  // Reset the speed again, in case it was changed while the battle was loading.
    Context->WindowManager->CloseWindow(Name());
  });
}

}  // namespace App::Kiosk
