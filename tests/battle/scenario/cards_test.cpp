// Tests which cards summoners can play, and what they cost.
#include <gtest/gtest.h>

#include "play.h"

namespace {

struct Battle : ScenarioBattle {
  // Starts the battle at once, so tests can use cards before the first step.
  explicit Battle(const std::string& changes) : ScenarioBattle(MakeScenario(changes)) { Start(); }
  // Stops at the first step at or after the given time. Steps take 33 ms, so the tests pass
  // multiples of 33 to land exactly.
  void StepTo(int time) {
    while (Logic->PlayTime < time) Logic->Update(BattleLogic::FRAME_LIMIT_MS);
  }
  BattleUiModel& Left() { return *Logic->GetBattleModel(Logic->PlayerId); }
  BattleUiButtonModel& Card(size_t slot = 0) { return *Left().UnitButtons()[slot]; }
  float Energy() { return Left().Energy().CurrentCharge; }
};

// Joins the names without a separator, so the result is only unambiguous for names of one
// character, as in EightCards.
std::string Names(const std::vector<BattleUiButtonModel*>& cards) {
  std::string names;
  for (const BattleUiButtonModel* card : cards) names += card->ImageName;
  return names;
}

// Returns a scenario with eight cards, named 1 to 8.
std::string EightCards() {
  Json minions = Json::Object();
  Json cards = Json::List();
  // All eight cards reuse the definition of T and differ only in their ID, so each of them costs 3
  // energy.
  Json unit(MakeScenario("{}").World["Minions"]["T"]);
  for (const char* id : {"1", "2", "3", "4", "5", "6", "7", "8"}) {
    unit.Set("Id", id);
    minions.Set(id, unit);
    cards.Add(Json::Object({{"id", id}}));
  }
  return Json::Object(
             {{"left", Json::Object({{"cards", cards}})},
              {"changes", Json::Object({{"Minions", minions}, {"RandomDecks", Json::Object({{"Enabled", true}})}})}})
      .Write();
}

}  // namespace

TEST(Cards, CostEnergyAndRecharge) {
  // A check further down tells the presets apart by their second character, so the first one has
  // to stay {}.
  for (const char* preset :
       {"{}", R"({"changes": {"CustomSettings": {"default": {"EnergyPreset": {"CooldownOverdriveCoef": 2}}}}})"}) {
    Battle battle(preset);
    int fullTime = 0;
    battle.Logic->Events.OnPlayerEnergyFull.Add([&] { fullTime = battle.Logic->PlayTime; });
    ASSERT_TRUE(battle.Card().Available());
    battle.Card().Use();
    EXPECT_EQ(battle.Energy(), 10);
    EXPECT_FALSE(battle.Card().Available());
    // Using a card blocks it immediately, but its cost is only taken in the next step, which also
    // recharges a little: 10 - 3 + 0.033 = 7.033.
    battle.StepTo(33);
    EXPECT_FLOAT_EQ(battle.Energy(), 7.033F);
    battle.StepTo(3003);
    EXPECT_EQ(battle.Energy(), 10);
    // At one energy per second, the missing 3 take 3000 ms, which step 91 reaches at 3003 ms. The
    // card itself needs 152 steps, or 5016 ms. If steps count double from the one that fills the
    // energy, 90 + 2 * 31 gives the same charge after 121 steps, or 3993 ms.
    EXPECT_EQ(fullTime, 3003);
    while (!battle.Card().Available()) battle.Logic->Update(33);
    // With CooldownOverdriveCoef, cards charge twice as fast while the energy is full.
    EXPECT_EQ(battle.Logic->PlayTime, preset[1] == '}' ? 5016 : 3993);
    // The limit is inclusive: exactly 3 energy is enough, 2.9 is not.
    for (float energy : {2.9F, 3.0F}) {  // The card costs 3.
      battle.Logic->TutorialAccess.SetEnergy(battle.Logic->PlayerId, energy);
      EXPECT_EQ(battle.Card().Available(), energy == 3) << energy;
    }
    EXPECT_EQ(battle.Card().Cost, 3);
  }
}

TEST(Cards, PendingCardsReserveEnergy) {  // This also works while the battle is paused.
  Battle battle(EightCards());
  int used = 0;
  // Loops over a copy, so that a change of the hand during Use can't disturb the loop.
  for (BattleUiButtonModel* card : std::vector(battle.Left().Hand().Visible())) {
    if (!card->Available()) continue;
    card->Use();
    used++;
  }
  EXPECT_EQ(used, 3);  // Each card costs 3 of 10 energy.
  battle.StepTo(33);
  // The costs of all three cards are taken in the same step: 10 - 9 + 0.033.
  EXPECT_FLOAT_EQ(battle.Energy(), 1.033F);
}

TEST(Cards, SpawnInNextStep) {
  Battle battle("{}");
  battle.StepTo(330);
  battle.Card().Use();
  battle.StepTo(363);
  EXPECT_EQ(Log(*battle.Logic)[2], "363/10 UnitSpawn 5 left -11.9 T");
}

TEST(Cards, RandomDecksAreDealtAsHand) {
  Battle battle(EightCards());
  CardButtonSwitcher& hand = battle.Left().Hand();
  EXPECT_EQ(Names(hand.Visible()), "2764");
  EXPECT_EQ(hand.Queued()->ImageName, "3");
  // The buttons list the four visible cards, then the queued one, then the rest. The names here
  // only hold as long as the deck is shuffled the same way in every run.
  EXPECT_EQ(Names(battle.Left().UnitButtons()), "27643581");
  // Slot 4 is the queued card, which can't be played yet, although there is enough energy.
  EXPECT_FALSE(battle.Card(4).Available());
  battle.Card(2).Use();
  battle.StepTo(33);
  // The queued 3 takes the place of the used 6, and the other cards keep their positions.
  EXPECT_EQ(Names(hand.Visible()), "2734");
  EXPECT_EQ(hand.Queued()->ImageName, "5");
  hand.UseUp(battle.Card(2));  // The card isn't in the hand any more.
  EXPECT_EQ(Names(hand.Visible()), "2734");
}

TEST(Cards, CanHaveLimitedUses) {
  Battle battle(R"({"changes": {"Minions": {"T": {"UsageLimit": 1}}, "CustomSettings": {"default": {
      "LimitedUsage": {"Enabled": true}, "EnergyPreset": {"LimitedAmountsEnabled": true}}}}})");
  EXPECT_EQ(battle.Card().RemainingUses(), 1);
  battle.Card().Use();
  // This is longer than the card needs to recharge (about 5 seconds), so only the missing use can
  // still block it.
  battle.StepTo(6006);
  EXPECT_EQ(battle.Card().RemainingUses(), 0);
  EXPECT_EQ(battle.Card().ChargeState(), 1);
  EXPECT_FALSE(battle.Card().Available());
  battle.Card().Use();
  EXPECT_EQ(battle.Card().RemainingUses(), 0);
}

// The player chooses the position of the unit.
TEST(Cards, WaitForTargetPosition) {
  Battle battle(
      R"({"changes": {"MinionPerks": {"T": [{"Perk": "_SummonUnit", "Star": 1}]}, "Perks": {"_SummonUnit": {}},
                    "CustomSettings": {"default": {"EnergyPreset": {"LimitedAmountsEnabled": true}, "LimitedUsage": {"Enabled": true}}},
                    "Minions": {"T": {"UsageLimit": 1}}}})");
  BattleLogic& logic = *battle.Logic;
  std::string received;
  logic.Events.OnManualTargettingEffectStarted.Add([&](int) { received += "started "; });
  logic.Events.OnManualTargettingEffectStopped.Add([&] { received += "stopped "; });
  logic.Events.OnSpellCasted.Add([&](const std::string& card) { received += card + " "; });

  // Use only starts the targeting. The card then waits for a position from ManualTargetting and is
  // cast in a later step, so Cancel can still stop it here.
  battle.Card().Use();
  logic.ManualTargetting(3);
  logic.Cancel();  // Also discards the position.
  logic.Update(33);
  EXPECT_EQ(received, "started stopped ");
  ASSERT_TRUE(battle.Card().Available());  // Cancelling costs nothing.

  battle.Card().Use();
  battle.Card().Use();
  logic.ManualTargetting(-3);
  logic.ManualTargetting(3);  // Has no effect, because the card has only one use.
  received.clear();
  battle.StepTo(330);
  EXPECT_EQ(received, "T stopped ");
  Lines log = Log(logic);
  EXPECT_EQ(log.size(), 5U);
  // The unit stands at -3, so the first position counts and the second one is dropped.
  EXPECT_EQ(log.back(), "165/4 UnitSpawn 6 left -3 T");
}
