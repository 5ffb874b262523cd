// Tests where a spell strikes if the player aims at walking units.
#include "battle/sim/battle_logic.h"
#include "battle/sim/entity_factory.h"
#include "battle/sim/manual_targeting.h"
#include "battle/sim/processors/effect_progress.h"
#include "battle/sim/sync_pvp.h"
#include "battle/view/battle_visual.h"
#include "battle/view/boss_intro.h"
#include "battle_scene_test.h"
#include "figure/visual.h"

using namespace App;
using namespace App::Ui;
using Battle::BattleUiButtonModel;

namespace {

// A test starts a battle, spawns units, casts a spell through the view and compares the strike in
// the simulation with where the units are then. Two subscriptions made in StartBattle fill strike
// and effectX, so Cast and WaitForStrike work only after it. The simulation and the view have
// separate coordinates, so effectX is compared with preview, not with strike.
struct AimTest : BattleSceneTest {
  AimTest() {
    world.Assets.AddText("Scenes/Game.json", R"({"children": [{"BattleSession": {}, "EffectManager": {}}]})");
  }

  void StartBattle(const std::vector<std::string>& cards, const char* changes = "{}") {
    auto scenario = std::make_shared<Battle::Scenario>();
    scenario->World = Battle::Scenario::Load(SOURCE_DIR "/tests/battle/view/forest.json").World;
    scenario->Overrides = Json::Parse(changes);
    scenario->Length = 40;
    for (const std::string& card : cards) {
      scenario->Left.Cards.push_back({card});
      Vis::IntrodactibleUnits::Add(card);  // Prevents introductions, which would pause the battle.
    }
    Vis::ScenarioSession::Scenario = scenario;
    // Without this, the loop below could see the previous battle, whose PlayTime is already above
    // 0, and stop at once.
    session = nullptr;
    world.LoadScene("Game");
    // Gives up after 300 frames, about 10 seconds, so a battle that never starts can't hang the
    // test.
    for (int i = 0; i < 300 && !(session && session->BattleLogic() && session->BattleLogic()->PlayTime > 0); i++) {
      Frames(1, step);
      session = world.Get<Vis::ScenarioSession>();
    }
    Lookup().EffectForwarder->OnEffectProgress.Add(
        [this](int effect, int, const Battle::EffectStats&, const Battle::Components::EffectProgress& progress) {
          // Progress is 0 when the effect begins to act, which can be later than its creation. Any
          // effect counts, not just the last spell.
          if (progress.Progress == 0) strike = Lookup().Position[effect];
        });
    session->BattleVisual()->Effects->OnEffectStarted.Add([this](Vis::IEffect& effect) {
      if (effect.Name() == spellType) effectX = effect.Go()->Position().x;
    });
  }
  Battle::BattleLogic& Logic() { return *session->BattleLogic(); }
  Battle::ComponentLookup& Lookup() { return Logic().Lookup; }
  BattleUiButtonModel& Card(const std::string& id) {
    // Searches the local player's deck only, so even a card that is spawned just for the enemy has
    // to be passed to StartBattle.
    for (BattleUiButtonModel* card : Logic().GetBattleModel(Logic().LocalPlayerId())->UnitButtons()) {
      if (card->ImageName == id) return *card;
    }
    throw Error("There is no card " + id);
  }
  int Spawn(const std::string& card, int owner, float position) {
    int unit = Lookup().Factory->SpawnUnitAt(owner, Lookup().Stats[Card(card).Entity], position);
    // Enough health to survive the spells, so that the position can still be read after the
    // strike.
    Lookup().Health[unit] = 100'000;
    return unit;
  }
  // Casts the spell as if a finger had been lifted at this position.
  void Cast(const std::string& spell, float fingerX) {
    BattleUiButtonModel& card = Card(spell);
    Lookup().TargetingTracker->Register(card);
    spellType = Lookup().EffectStats[card.Entity]->Type;
    // Has to be read before the cast, because it stands for what the player saw while aiming.
    preview = session->BattleVisual()->PreviewAim(card.Entity, fingerX);
    Logic().ManualTargetting(session->BattleVisual()->Aim(fingerX));
  }
  // Returns the position in the simulation.
  float WaitForStrike() {
    // Forgets earlier strikes, so only one that happens during the next 60 frames, about 2
    // seconds, is returned. Without one, the result is 1000, which is far from every expected
    // position.
    strike.reset();
    for (int i = 0; i < 60 && !strike; i++) Frames(1, step);
    return strike.value_or(1000);
  }

  double step = 0.033;
  Ref<Vis::ScenarioSession> session;
  std::optional<float> strike;
  std::string spellType;
  float preview = 0;  // Where the player saw the mark before the spell was cast.
  float effectX = 0;  // Where the player sees the spell.
};

}  // namespace

TEST_F(AimTest, DelayedSpellsStrikeWhereWalkingUnitsWillBe) {
  StartBattle({"Lightning1", "Meteor1", "Slow1", "Healing1", "Battlerage1", "Wolf1"});
  for (const char* spell : {"Lightning1", "Meteor1", "Slow1", "Healing1", "Battlerage1"}) {
    bool isFriendly = Lookup().EffectStats[Card(spell).Entity]->Friendly;
    // The player's units walk towards larger positions and the enemy's towards smaller ones. If an
    // enemy wolf starts at -1 and the spell strikes at -1.7, the product is 0.7, which counts as
    // ahead.
    float direction = isFriendly ? 1 : -1;
    int wolf = Spawn("Wolf1", isFriendly ? Logic().PlayerId : Logic().EnemyId, 0);
    Frames(40, step);  // Until it walks.
    float start = Lookup().Position[wolf];
    Cast(spell, start);
    float strike = WaitForStrike();
    EXPECT_GT((strike - start) * direction, 0.5f) << spell;
    EXPECT_NEAR(strike, Lookup().Position[wolf], 0.15f) << spell;
    EXPECT_NEAR(effectX, preview, 0.01f) << spell;
    // Removes the wolf and waits about 3 seconds, so that the next spell meets only its own
    // target.
    Lookup().Manager.DeleteEntity(wolf);
    Frames(90, step);
  }
}

TEST_F(AimTest, SpellHitsUnitsThatMoveDifferently) {
  // The wolf runs past all units to the summoner.
  StartBattle({"Lightning1", "Wolf1", "Knight1"}, R"({"MinionPerks": {"Wolf1": [{"Perk": "Siege1", "Star": 1}]}})");
  Cast("Lightning1", 3);
  EXPECT_NEAR(WaitForStrike(), 3, 0.01f);  // Nobody is there.

  // The guard holds up the knight while the wolf runs on, so two units that start together are far
  // apart when the spell strikes.
  int guard = Spawn("Knight1", Logic().PlayerId, -2);
  int knight = Spawn("Knight1", Logic().EnemyId, 1.6f), wolf = Spawn("Wolf1", Logic().EnemyId, 1.6f);
  Frames(40, step);
  Cast("Lightning1", Lookup().Position[wolf]);
  float strike = WaitForStrike();
  EXPECT_GT(Lookup().Position[knight], Lookup().Position[guard]);
  EXPECT_LT(Lookup().Position[wolf], Lookup().Position[guard] - 1);
  for (int unit : {knight, wolf}) EXPECT_NEAR(Lookup().Position[unit], strike, 2.1f);
}

// In a real-time match, units walk on until the server has sent the spell to both devices.
TEST_F(AimTest, MatchAllowsForNetworkDelay) {
  StartBattle({"Lightning1", "Knight1"});
  int knight = Spawn("Knight1", Logic().EnemyId, 0);
  Frames(40, step);
  struct Connection : Battle::IMatchConnection {
    void Perform(Actions, Json payload) override { position = payload["position"].Float(); }
    float position = 1000;
  } connection;
  Battle::Processors::SyncPvpProcessor match(Lookup(), connection);
  // Casts now go through the match, which hands the position to the connection above instead of a
  // server.
  Lookup().Match = &match;
  Cast("Lightning1", Lookup().Position[knight]);
  Frames(1, step);
  // The match is a local variable, so the simulation must not keep a pointer to it beyond this
  // test.
  Lookup().Match = nullptr;
  // Converts milliseconds to frames of 33 ms: a delay of 320 would give 1320 / 33 = 40 frames.
  Frames((match.UseDelay() + 1000) / 33, step);
  EXPECT_NEAR(connection.position, Lookup().Position[knight], 0.15f);
}
