/*
 * Runs a battle between two players who play cards by pressing buttons on their controllers. The
 * session gives each player a processor, which queues button presses as they arrive, handles them
 * in the next simulation step and then reports the usable cards and the energy back to the
 * controller. The HUD adds the second player's cards and energy bar to those of the first. When
 * the animation of the result window ends, the window closes and the team selection opens again,
 * ready for the next two players.
 */
#include "kiosk/kiosk_battle.h"

#include <algorithm>

#include "battle/sim/battle_logic.h"
#include "battle/sim/manual_targeting.h"
#include "engine/core/templates.h"
#include "res/sound_manager.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Kiosk {

using Lib::Ui::Translate;

VyxOMatProcessor::VyxOMatProcessor(Ref<VyxOMatController> controller, Battle::BattleLogic& logic,
                                   Battle::BattleUiModel& model)
    : GameProcessor(logic.Lookup, {logic.Lookup.Character}), controller(controller), model(model) {
  // Only queues the press, so that the card is played in Run as part of a simulation step and not
  // in the middle of input handling.
  controller->OnButtonPressed.Add(this, [this](int button) { buttonsPressed.push_back(button); });
  for (auto* battleEnd : {&logic.Events.OnVictory, &logic.Events.OnLoss, &logic.Events.OnDraw})
    battleEnd->Add(this, [this](auto&) { SendStateToController({}, 0); });  // Switches off all lights.
}

void VyxOMatProcessor::Run(const Lib::ECS::RunContext&, const Lib::ECS::EntitySet&) {
  // Empties the queue before the check below, so that presses made after the battle is decided are
  // dropped instead of piling up.
  std::vector<int> newPresses = std::exchange(buttonsPressed, {});
  // Returning here also keeps the lights off: the handlers added in the constructor have switched
  // them off, and sending the state again could turn them back on.
  if (Lookup.Logic->IsDecided()) return;
  const std::vector<Battle::BattleUiButtonModel*>& cards = model.UnitButtons();
  for (int button : newPresses) {
    // The player can have fewer cards than the controller has buttons. With five cards, button 5
    // does nothing.
    if (button < int(cards.size())) PlayCard(*cards[size_t(button)]);
  }
  // Filled in after the presses are handled, so that the lights reflect the cards just played.
  // Buttons without a card stay false.
  VyxOMatController::ButtonStates usableButtons = {};
  for (size_t i = 0; i < std::min(cards.size(), usableButtons.size()); i++) usableButtons[i] = cards[i]->Available();
  SendStateToController(usableButtons, int(model.Energy().CurrentCharge));
}

void VyxOMatProcessor::SendStateToController(const VyxOMatController::ButtonStates& usableButtons, int energy) {
  // Sends only what has changed since the last call. Because sentEnergy starts at -1, the first
  // energy value is sent even if it is 0.
  if (usableButtons != sentButtons) controller->SetButtonsStates(usableButtons);
  if (energy != sentEnergy) controller->SetEnergy(energy);
  sentButtons = usableButtons;
  sentEnergy = energy;
}

// Plays a card whose button was pressed. Ignores a card that is already being aimed, because releasing a key counts as
// another press.
void VyxOMatProcessor::PlayCard(Battle::BattleUiButtonModel& card) {
  if (Lookup.TargetingTracker->IsWaiting(card)) return;
  // A card that will be available soon is remembered as the early choice instead of being used. A
  // later press of another such card replaces it.
  if (card.Available()) card.InternalUse();
  else if (card.IsAvailableSoon()) model.EarlyChoice = &card;
}

void VyxOMatSession::Prepare(Battle::BattleHost& host) {
  host.CreateKioskPlayer = [](int playerIndex, Battle::BattleLogic& logic, Battle::BattleUiModel& model) {
    // The index has to be 0 or 1, and the root has to exist, because its controllers are used
    // here.
    return std::make_unique<VyxOMatProcessor>(VyxOMatRoot::Instance()->Players[size_t(playerIndex)], logic, model);
  };
}

static void ReopenTeamSelection() {
  Lib::Ui::WindowManager& windows = Lib::Ui::UiManager::Current()->WindowManager;
  // The window is still open if the battle couldn't be set up.
  windows.CloseWindow("VyxOMatVersusWindow", /*immediately*/ true);
  windows.OpenWindow("VyxOMatVersusWindow");
}

void VyxOMatSession::LeaveToLobby() { ReopenTeamSelection(); }

void VyxOMatGameSceneController::Init(Vis::IBattleSession& session, Battle::BattleUiModel& own,
                                      Battle::BattleUiModel& enemy) {
  GameSceneController::Init(session, own, enemy);
  // The card in the first slot serves as the template for the others. With four cards, the loop
  // below adds copies to slots 1, 2 and 3. Having more cards than slots makes at() throw.
  Ref<Engine::Object> firstCard = EnemyUnitSlots.front()->Child(0);
  std::vector<Ref<Engine::Object>> cardObjects = {firstCard};
  while (cardObjects.size() < enemy.UnitButtons().size())
    cardObjects.push_back(Engine::Instantiate(firstCard, EnemyUnitSlots.at(cardObjects.size())));
  for (size_t i = 0; i < enemy.UnitButtons().size(); i++) {
    Card card = AddCard(enemy, i, cardObjects[i]);
    int level = session.BattleLogic()->Lookup.Stats[enemy.UnitButtons()[i]->Entity]->Level;
    card->View->SetLevel(Translate("STR_LEVEL") + " " + std::to_string(level));
    // ShowSpellCancel goes through this list, so a card left out of it wouldn't be enabled again
    // there.
    buttons.push_back(card);
  }
  ConnectEnergyBar(*EnemyNoCostEnergyBar, enemy, enemySummoner);
  PlayerProfile->PlayerName->SetText(Translate("STR_PLAYER_1"));
  EnemyProfile->PlayerName->SetText(Translate("STR_PLAYER_2"));
}

// Keeps all cards enabled while a spell is being aimed, because both players can still play cards. In this mode,
// choosing another card doesn't cancel the spell.
void VyxOMatGameSceneController::ShowSpellCancel(int entity, std::function<void()> onCancel) {
  GameSceneController::ShowSpellCancel(entity, std::move(onCancel));
  for (const Card& card : buttons) card->SetToInActiveMode(false);
}

void VyxOMatGameSceneController::HideGameUI() {
  GameSceneController::HideGameUI();
  for (const Ref<Ui::NewEnergyBar>& bar : {NoCostEnergyBar, EnemyNoCostEnergyBar}) bar->Owner()->SetActive(false);
}

void VyxOMatWinLoseController::Init(const std::any& param) {
  // Throws std::bad_any_cast if the window is opened with a parameter of another type.
  const auto& params = std::any_cast<const Ui::WinLoseController::WinLoseParams&>(param);
  for (const Ref<AnimationHelpController>& animation : {WinCntr, LoseCntr}) {
    animation->OnAnimEnd = [this] { OnAnimationEnd(); };
    animation->OnEventWithString = [](const std::string& sound) { Lib::Snd::SoundManager::Current()->PlaySfx(sound); };
  }
  // The result is described from the first player's point of view.
  Vis::ResultStatus status = params.BattleResult->Status;
  FirstWins->SetActive(status == Vis::ResultStatus::Won);
  SecondWins->SetActive(status != Vis::ResultStatus::Won);
  // Never show a defeat: unless it is a draw, one of the players has won.
  bool isDraw = status == Vis::ResultStatus::Draw;
  dynamic_cast<Ui::WinLoseView&>(*View).Initialize(isDraw ? status : Vis::ResultStatus::Won);
}

void VyxOMatWinLoseController::OnAnimationEnd() {
  Context->WindowManager->CloseWindow(Name());
  ReopenTeamSelection();
}

}  // namespace App::Kiosk
