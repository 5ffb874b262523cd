/*
 * Sets up a battlefield from the Cheat settings and lets callers put units and summoners on it.
 * Started schedules Load, a coroutine that builds the config, then the visual and last the
 * handler, and sets isReady at the end. Frame updates the visual as soon as it has loaded, which
 * can be before isReady is set. AddUnit and AddCharacter use the factory, the environment and the
 * handler, so they depend on a finished Load.
 */
#include "battle/view/preview_session.h"

#include <charconv>

#include "battle/sim/battle_config.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_factory.h"
#include "battle/view/battle_handler.h"
#include "battle/view/battle_visual.h"
#include "engine/core/random.h"
#include "engine/core/world.h"
#include "figure/effects.h"

namespace App::Vis {

const std::string& Cheat::GetValue(const std::string& key) const {
  auto found = Values.find(key);
  if (found == Values.end()) throw Error("Prefabs/Cheat has no value for \"" + key + "\"");
  return found->second;
}

// Defined here rather than in the header because destroying the unique_ptr members needs the
// complete types BattleConfig and BattleVisual.
BattlePreviewSession::BattlePreviewSession() = default;
BattlePreviewSession::~BattlePreviewSession() = default;

void BattlePreviewSession::Started() {
  Engine::CallLater(
      this, 0.5f, [this] { Engine::Run(this, Load()); }, "Init");
}

// Returns 0 if the string isn't a number.
static int ParseInt(const std::string& text) {
  int number = 0;
  const char* textEnd = text.data() + text.size();
  auto [parsedEnd, error] = std::from_chars(text.data(), textEnd, number);
  // The whole text has to be a number: "12" gives 12, but "12m" gives 0, since parsing stops
  // before the "m". Leading spaces or a plus sign also give 0.
  bool isNumber = error == std::errc() && parsedEnd == textEnd;
  return isNumber ? number : 0;
}

Engine::Coroutine BattlePreviewSession::Load() {
  Ref<Engine::Object> settingsTemplate = Engine::World::Current().Templates.Load("Prefabs/Cheat");
  Ref<Cheat> cheat = settingsTemplate ? settingsTemplate->Get<Cheat>() : nullptr;
  if (!cheat) throw Error("Can't load the template Prefabs/Cheat, which a battle preview needs");
  config = std::make_unique<Battle::BattleConfig>(data, settings, /*seed*/ 0);
  // "Env" is required, so GetValue throws if it is absent, while "Length" is optional and is
  // checked with HasKey first.
  config->Level.EnvironmentId = cheat->GetValue("Env");
  config->Level.Distance = 15;  // The default length.
  if (cheat->HasKey("Length")) config->Level.Distance = ParseInt(cheat->GetValue("Length"));

  battleVisual = std::make_unique<Vis::BattleVisual>(Ref<IBattleSession>(this, this), Get<IEffectManager>());
  // Frame keeps running while this waits, so battleVisual can already exist without being loaded.
  co_await battleVisual->Load(/*reinit*/ false);
  battleVisual->Context.Env->SetInitialView();
  battleVisual->BattleHandler = std::make_unique<Vis::BattleHandler>(*battleVisual);
  co_await Engine::NextFrame();
  isReady = true;
}

void BattlePreviewSession::Frame() {
  // Both checks are needed: before Load runs there is no visual, and while Load waits the visual
  // is incomplete.
  if (battleVisual && battleVisual->IsLoaded()) battleVisual->Update();
}

Battle::IVisualUnit& BattlePreviewSession::AddUnit(const Prototype& prototype, int stars, Battle::CombatSide side) {
  Battle::UnitStats stats;
  stats.Id = prototype.Id();
  stats.Stars = stars;
  Battle::IVisualUnit& unit = battleVisual->Factory->CreateUnit(stats, /*id*/ 1, side);
  float length = battleVisual->Context.Env->LevelLength;
  bool isPlayer = side == Battle::CombatSide::Player;  // The player's half of the field is on the left.
  // Leaves the middle fifth of the field empty. With a LevelLength of 15, the player's units land
  // between -7.5 and -1.5, and the enemy's between 1.5 and 7.5.
  unit.Position = isPlayer ? Engine::Random.Float(-0.5f * length, -0.1f * length)
                           : Engine::Random.Float(0.1f * length, 0.5f * length);
  unit.SetTeam(side);
  unit.SetAnimationState(Battle::AnimationStates::ToIdle);
  battleVisual->BattleHandler->OnUnitCreated(&unit, /*summoner*/ nullptr);
  return unit;
}

Battle::IVisualUnit& BattlePreviewSession::AddCharacter(const Prototype& prototype) {
  Battle::CharacterStats stats;
  stats.Id = prototype.Id();
  Battle::IVisualUnit& summoner = battleVisual->Factory->CreateCharacter(stats, /*id*/ 1);
  // Unlike in AddUnit, the range is fixed and doesn't depend on the length of the field.
  summoner.Position = Engine::Random.Float(-5, 5);
  battleVisual->BattleHandler->OnViewCreated(&summoner);
  return summoner;
}

}  // namespace App::Vis
