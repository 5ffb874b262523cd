/*
 * Supplies a locally built battle to the loading steps and frame loop of BattleSession. Loading
 * calls LoadBattleSetup first and Prepare later, just before the simulation is created; after
 * that, each frame's battle time reaches the scenario's commands through UpdateLogic. Scenario
 * must be set before the scene loads, because HasBattleSetup returns true at once and nothing
 * waits for it.
 */
#include "battle/view/scenario_session.h"

#include <fmt/format.h>

#include "battle/view/battle_visual.h"
#include "battle/view/sound_handler.h"
#include "common/experimentation.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_message_box.h"

namespace App::Vis {

using Lib::Ui::UiManager;

struct ScenarioSession::FakeUser {
  explicit FakeUser(std::unique_ptr<const Db::Data> world) : World(std::move(world)) {}
  // Must stay declared before User, which is constructed from *World: members are initialized in
  // declaration order and destroyed in reverse.
  const std::unique_ptr<const Db::Data> World;
  Usr::Data::UserProfile Profile;
  Usr::User User{Profile, *World};
};

ScenarioSession::ScenarioSession() = default;
// Members of this class are destroyed before those of the base class, so without this call
// fakeUser would free the database while the battle still exists.
ScenarioSession::~ScenarioSession() { ReleaseBattle(); }

// Creates the battle that the scenario describes. Also creates a player with the left side's level and cards, for
// screens that need a Usr::User.
BattleSession::BattleSetup ScenarioSession::LoadBattleSetup() {
  fakeUser = std::make_unique<FakeUser>(Scenario->MakeWorld());
  const Db::Data& world = *fakeUser->World;
  fakeUser->Profile.Level = Scenario->Left.Level;
  Usr::Data::Team& team = fakeUser->Profile.Cards.Teams.emplace_back();
  for (const Battle::Scenario::Card& card : Scenario->Left.Cards) {
    if (!world.Units.Contains(card.Id)) continue;  // Skips unknown cards. Scenario::Configure reports them.
    Usr::Data::CardInfo owned;
    owned.Id = card.Id;
    owned.Level = card.Level;
    fakeUser->Profile.Cards.OwnedCards.Add(owned);
    // The index is the team's size before adding, so skipped cards leave no gap: if the second of
    // three cards is unknown, the others get 0 and 1.
    team.Add({int(team.size()), card.Id});
  }
  fakeUser->Profile.Cards.SetUnitDefinitions(world);
  fakeUser->User.HasFeature = [](std::string_view feature) { return feature == Experimentation::VisualHitEffects; };
  Game().User = &fakeUser->User;

  BattleSetup battle{.Params = std::make_shared<PreBattleModel>()};
  battle.Params->Mode = Scenario->Mode;
  battle.Params->MissionId = Scenario->Mission;
  battle.Params->SetSeed(Scenario->Seed);
  battle.Mission = Scenario->FindMission(world);
  battle.Settings = Scenario->SelectSettings(world);
  battle.Config = std::make_unique<Battle::BattleConfig>(Scenario->Configure(world));
  return battle;
}

// Replaces the base version, so no MatchConnection is created, whatever the mode.
void ScenarioSession::Prepare(Battle::BattleHost& host) { host.AutoPlay = Scenario->Autoplay; }

void ScenarioSession::UpdateLogic(int elapsedTimeMs) {
  // Created on the first update, because BattleLogic() is still null during LoadBattleSetup and
  // Prepare.
  if (!commands) {
    commands = std::make_unique<Battle::ScenarioCommands>(*Scenario, *BattleLogic());
    commands->OnCommandRejected.Add([](const std::string& message) { Engine::Log(Engine::Severity::Log, message); });
    commands->Execute();  // Executes the commands that are due at the start.
  }
  commands->Update(elapsedTimeMs);
}

// This session handles the end itself. IBattleEnd isn't Tracked, so the Ref needs the session as its owner.
Ref<IBattleEnd> ScenarioSession::BattleEndHandler() const {
  auto* self = const_cast<ScenarioSession*>(this);
  return {self, self};
}

void ScenarioSession::BattleFinished(ResultStatus status, std::shared_ptr<PostBattleModel>) {
  if (status == ResultStatus::Won) BattleVisual()->SoundHandler->OnBattleWon();
  else BattleVisual()->SoundHandler->OnBattleLost();
  auto restart = [] { UiManager::Current()->LoadScene(Engine::World::Current().SceneName); };
  // PlayTime is in milliseconds: 83460 is shown as 83.5 s.
  Ui::UiMessageBox::OpenMessage(std::string(NameOf(status)),
                                fmt::format("After {:.1f} s. Once more?", BattleLogic()->PlayTime / 1000.0), restart,
                                /*closeImmediately*/ true);
}

}  // namespace App::Vis
