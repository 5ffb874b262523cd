// Tests the HUD in battles that use the real game database.
#include "battle/effects/blast_effect.h"
#include "battle/effects/effect_manager.h"
#include "battle/hud/battle_button_drag.h"
#include "battle/hud/game_scene.h"
#include "battle/sim/entity_factory.h"
#include "battle/sim/hits.h"
#include "battle/view/activity.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_visual.h"
#include "battle/view/boss_intro.h"
#include "battle_scene_test.h"
#include "player/player_icon.h"
#include "ui/options.h"
#include "ui_common/button_lock.h"

#include <random>

using namespace App;
using namespace App::Ui;
using Engine::Input;
using namespace std::literals;

namespace {

struct HudTest : BattleSceneTest {
  HudTest() {
    for (const char* scene : {"Game", "GameRandomDeck"}) {
      world.Assets.AddText("Scenes/" + std::string(scene) + ".json",
                           R"({"children": [{"BattleSession": {}, "EffectManager": {}}]})");
    }
  }

  // Starts a battle with full energy and a passive opponent.
  void StartBattle(const std::vector<std::string>& cards, const char* changes = "{}",
                   const char* scene = "GameRandomDeck",
                   const char* where = R"({"length": 24, "mission": "", "seed": 3})") {
    auto scenario = std::make_shared<Battle::Scenario>(ReadRecord<Battle::Scenario>(Json::Parse(where)));
    scenario->World = Battle::Scenario::Load(SOURCE_DIR "/tests/battle/view/forest.json").World;
    scenario->Overrides = Json::Parse(changes);
    for (const std::string& card : cards) {
      scenario->Left.Cards.push_back({card});
      Vis::IntrodactibleUnits::Add(card);  // Prevents introductions, which would pause the battle.
    }
    Vis::ScenarioSession::Scenario = scenario;
    session = nullptr;  // The previous battle, if any.
    world.LoadScene(scene);
    for (int i = 0; i < 300 && !(session && session->BattleLogic() && session->BattleLogic()->PlayTime > 0); i++) {
      Frames(1, step);
      session = world.Get<Vis::ScenarioSession>();
    }
    hud = Ref<GameSceneController>(static_cast<GameSceneController*>(ui->GetController<Vis::IBattleHud>().Get()));
    own = Logic().GetBattleModel(Logic().LocalPlayerId());
    Fill(10);
    Frames(60, step);
  }
  Battle::BattleLogic& Logic() { return *session->BattleLogic(); }
  void Fill(float energy) { Logic().TutorialAccess.SetEnergy(Logic().LocalPlayerId(), energy); }
  float Energy() { return own->Energy().CurrentCharge; }
  Ref<BattleButtonController> InHand(int place) { return hud->GetButtonCntr(place); }
  Ref<BattleButtonController> CardOf(const char* id) {
    for (Battle::BattleUiButtonModel* card : own->UnitButtons()) {
      if (card->ImageName == id) return hud->GetButtonCntr(*card);
    }
    return nullptr;
  }
  // Returns the cards in the hand by their position in the deck, such as "0 4 2 3 next 5".
  std::string Hand() {
    std::string hand;
    auto number = [](const Ref<BattleButtonController>& card) {
      return card ? card->View->Button->Owner()->Name.substr(8) : "none";
    };
    for (int place = 0; place < 4; place++) hand += number(InHand(place)) + " ";
    return hand + "next " + number(InHand(BattleButtonController::Next));
  }
  Vector2 GetPosition(const Ref<BattleButtonController>& card) {
    return ui->SceneCanvas->Camera->ToScreen(card->View->Button->Owner()->Position());
  }
  // Positions are fractions of the screen size. The area of the hand ends at a height of 0.22.
  using UiTest::Press;
  void Press(const Ref<BattleButtonController>& card) { Input.Press(0, GetPosition(card)), Frames(1, step); }
  void Move(float x, float height) { Input.Move(0, {x * 1920, height * 1080}), Frames(1, step); }
  void Release(float x, float height) { Input.Release(0, {x * 1920, height * 1080}), Frames(1, step); }
  void TapCard(const Ref<BattleButtonController>& card) {
    Vector2 place = GetPosition(card);
    Input.Press(0, place), Frames(1, step);
    Input.Release(0, place), Frames(1, step);
  }

  double step = 1.0 / 30;
  Ref<Vis::ScenarioSession> session;
  Ref<GameSceneController> hud;
  Battle::BattleUiModel* own = nullptr;
};

const std::vector<std::string> EightCards = {"Knight1", "Wolf1",    "Peasant1", "Archer1",
                                             "Goblin1", "Grandpa1", "Healer1",  "Shaman1"};

}  // namespace

// A played card moves to the end of the deck, and the next card takes its slot.
TEST_F(HudTest, PlayedCardIsReplacedByNextCard) {
  StartBattle(EightCards);
  ASSERT_EQ(Hand(), "0 1 2 3 next 4");
  const char* expected[] = {"0 4 2 3 next 5", "5 4 2 3 next 6", "5 6 2 3 next 7", "5 6 2 7 next 1"};
  int played[] = {1, 0, 1, 3};
  for (int i = 0; i < 4; i++) {
    Fill(10);
    TapCard(InHand(played[i]));
    Frames(30, step);
    EXPECT_EQ(Hand(), expected[i]);
  }

  // If cards are played faster than they are animated, none of them may disappear or appear twice.
  Fill(10);
  for (int slot : {0, 2, 3}) TapCard(InHand(slot));
  Frames(40, step);
  std::set<int> slots;
  for (Battle::BattleUiButtonModel* card : own->UnitButtons()) {
    Ref<BattleButtonController> button = hud->GetButtonCntr(*card);
    slots.insert(button->Params.CardIndex);
    // No card may keep the size that another one had during its animation.
    EXPECT_EQ(button->Owner()->LocalScale().x, 1);
    EXPECT_EQ(own->Hand().IsVisible(card->Entity), button->Params.CardIndex >= 0 && button->Params.CardIndex < 4);
    EXPECT_EQ(button->Params.CardIndex < 0, card == own->Hand().Queued());
  }
  EXPECT_EQ(slots.size(), 8U);

  // Cards played by the AI aren't animated.
  Fill(10);
  Ref<BattleButtonController> card = InHand(0);
  card->Params.BattleButton->InternalUse();
  Frames(3, step);
  EXPECT_GE(card->Params.CardIndex, 4);
  EXPECT_TRUE(InHand(0)->View->Button->IsInteractable());
}

// There is no sound for the card in the preview, which can't be played yet.
TEST_F(HudTest, SoundPlaysWhenCardBecomesPlayable) {
  ui->Context.SoundManager->LoadSoundDef();
  int sounds = 0;
  Engine::AudioSource::Started.Add([&](const Engine::AudioClip& clip, float) { sounds += clip.Name() == "CardReady"; });
  StartBattle(EightCards);
  for (int i = 0; i < 8; i++) {
    sounds = 0;
    TapCard(InHand(0));
    Fill(0);
    Frames(20, step);
    EXPECT_EQ(sounds, 0) << i;
    Fill(10);
    Frames(20, step);
    EXPECT_EQ(sounds, 1) << i;
  }
  Engine::AudioSource::Started.Clear();
}

// The tutorial can lock a card for longer than its cooldown. The overlay has to shrink at a constant speed during the
// whole time, and show the remaining seconds. It must look different if only energy is missing.
TEST_F(HudTest, LockedCardRechargesEvenly) {
  StartBattle(EightCards);
  Ref<BattleButtonController> card = InHand(1);
  auto empty = [&] { return card->View->CooldownOverlay->Get<Engine::Rectangle>()->SizeDelta().y; };
  for (int times = 0; times < 2; times++) {
    Logic().TutorialAccess.SetChargeByRemainingTime(*card->Params.BattleButton, 8000);
    Frames(2, step);
    float before = empty();
    for (float part : {0.75F, 0.5F, 0.25F}) {
      Frames(60, step);
      EXPECT_NEAR(empty() / before, part, 0.05F);
      EXPECT_EQ(card->View->LblRechargeTime->Text(), std::to_string(int(part * 8)));
    }
    Frames(65, step);
    EXPECT_TRUE(card->Params.BattleButton->Available());
    EXPECT_EQ(empty(), 0);
  }
  Fill(0);
  Frames(2, step);
  EXPECT_GT(empty(), 0);
  EXPECT_FALSE(card->View->Recharge->IsActive());
}

TEST_F(HudTest, DraggedUnitCardIsPlayedOnField) {
  StartBattle(EightCards);
  int played = 0;
  hud->UnitUseAction.Add([&played](Battle::BattleUiButtonModel&) { played++; });
  Ref<BattleButtonController> card = InHand(1);
  float size = card->Owner()->Scale().x;
  auto grown = [&] { return card->Owner()->Scale().x / size; };

  Press(card);
  Move(0.7f, 0.18f);
  EXPECT_NEAR(grown(), 1.2f, 0.001f);
  Move(0.5f, 0.22f);
  EXPECT_NEAR(grown(), 1.2f, 0.001f);
  Move(0.5f, 0.264f);
  EXPECT_NEAR(grown(), 1, 0.001f);
  Move(0.5f, 0.35f);
  EXPECT_NEAR(grown(), 0.8f, 0.001f);
  EXPECT_EQ(played, 0);
  Release(0.5f, 0.5f);
  EXPECT_EQ(played, 1);
  EXPECT_NEAR(grown(), 1, 0.001f);
  Frames(30, step);
  EXPECT_GE(card->Params.CardIndex, 4);

  // If a card is held for a while and returned to the hand, it isn't played, even if the finger rested on the field. A
  // short touch that slips counts as a tap.
  card = InHand(2);
  Press(card);
  for (int i = 0; i < 12; i++) Move(0.5f, 0.15f + 0.005f * float(i % 2));
  Release(0.5f, 0.15f);
  EXPECT_EQ(played, 1);
  Frames(30, step);
  Press(card);
  Move(0.5f, 0.5f);
  Frames(30, step);
  Move(0.5f, 0.15f);
  Release(0.5f, 0.15f);
  EXPECT_EQ(played, 1);
  Frames(30, step);
  EXPECT_EQ(card->Params.CardIndex, 2);
  Press(card);
  Vector2 start = GetPosition(card);
  Move((start.x + 20) / 1920, start.y / 1080);
  Release((start.x + 20) / 1920, start.y / 1080);
  EXPECT_EQ(played, 2);

  // Cards that are too expensive can't be moved.
  Frames(30, step);
  Fill(0);
  Frames(2, step);
  card = InHand(0);
  Vector3 position = card->Owner()->Position();
  Press(card);
  Move(0.5f, 0.5f);
  EXPECT_EQ(card->Owner()->Position(), position);
  Release(0.5f, 0.5f);
  EXPECT_EQ(played, 2);
}

TEST_F(HudTest, SpellIsCastWhereFingerIsReleased) {
  StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"});
  float castPosition = 1000;
  Logic().Events.OnPlayerSkillUsed.Add(
      [&castPosition](const std::string&, float position) { castPosition = position; });
  Ref<BattleButtonController> meteor = CardOf("Meteor1");
  float energy = Energy();

  // Aiming starts together with the drag. If the card is dropped in the hand, the spell is cancelled.
  Press(meteor);
  for (int i = 0; i < 12; i++) Move(0.5f, 0.2f + 0.005f * float(i % 2));
  EXPECT_TRUE(hud->ExistsSpellCancel());
  Release(0.5f, 0.2f);
  Frames(5, step);
  EXPECT_FALSE(hud->ExistsSpellCancel());
  EXPECT_GE(Energy(), energy);
  EXPECT_EQ(castPosition, 1000);

  Press(meteor);
  Move(0.6f, 0.5f);
  Move(0.7f, 0.5f);
  Ref<Engine::Camera> camera = session->BattleVisual()->Context.Env->BattleCamera->Main();
  float targetX = camera->ToWorld({0.7f * 1920, 540}, 0).x;
  // A unit that walks through the range doesn't change where the spell is cast.
  Logic().Lookup.Factory->SpawnUnitAt(Logic().Other(),
                                      Logic().Lookup.Stats[CardOf("Knight1")->Params.BattleButton->Entity], targetX);
  Frames(20, step);
  Ref<Engine::Object> rangeIndicator = world.Find("RangeEffect");
  ASSERT_TRUE(rangeIndicator);
  float range = Logic().Lookup.EffectStats[meteor->Params.BattleButton->Entity]->Range;
  EXPECT_NEAR(rangeIndicator->Scale().x, 3.28f * range, 0.001f);
  EXPECT_NEAR(rangeIndicator->Scale().y, 0.8f * range, 0.001f);
  EXPECT_NEAR(rangeIndicator->Position().x, targetX, 0.001f);
  Release(0.7f, 0.5f);
  Frames(5, step);
  EXPECT_FALSE(world.Find("RangeEffect"));
  EXPECT_NEAR(castPosition, targetX, 0.001f);
  EXPECT_LT(Energy(), energy);

  // A drag can also end while the finger is still down.
  Fill(10);
  Frames(30, step);
  Ref<BattleButtonController> freeze = CardOf("Freeze1");
  Press(freeze);
  Move(0.6f, 0.5f);
  EXPECT_TRUE(world.Find("RangeEffect"));
  freeze->Get<BattleButtonDrag>()->EnableDrag(false);
  EXPECT_FALSE(world.Find("RangeEffect"));
}

// In the simulation all units fight at nearly the same position, but the player sees two rows.
TEST_F(HudTest, SpellHitsUnitsVisibleInItsRange) {
  StartBattle({"FirePillar1", "Hurricane1", "Knight1", "Wolf1"});
  Battle::ComponentLookup& lookup = Logic().Lookup;
  std::vector<int> allies, enemies;
  for (int i = 0; i < 6; i++) {
    auto put = [&](int owner, float position) {
      int unit =
          lookup.Factory->SpawnUnitAt(owner, lookup.Stats[CardOf("Knight1")->Params.BattleButton->Entity], position);
      lookup.Health[unit] = 100000;
      return unit;
    };
    allies.push_back(put(Logic().LocalPlayerId(), 0));
    enemies.push_back(put(Logic().Other(), 0.3f));
  }
  Frames(120, step);
  auto getVisiblePosition = [&](int unit) {
    auto* body = static_cast<Vis::Visual*>(lookup.Visual[unit]);
    return body->Position + body->LaneOffset();
  };
  float effectX = 0;
  session->BattleVisual()->Effects->OnEffectStarted.Add([&effectX](Vis::IEffect& effect) {
    if (effect.Name() == "FirePillar") effectX = effect.Go()->Position().x;
  });

  // Aims only at the units at the back.
  Ref<Engine::Camera> camera = session->BattleVisual()->Context.Env->BattleCamera->Main();
  auto cast = [&](const char* card) {
    float range = lookup.EffectStats[CardOf(card)->Params.BattleButton->Entity]->Range;
    float spellX = getVisiblePosition(std::ranges::max(enemies, {}, getVisiblePosition)) + range - 0.5f;
    Fill(10);
    Press(CardOf(card));
    Move(0.5f, 0.5f);
    Move(camera->ToScreen({spellX, 0, 0}).x / 1920, 0.5f);
    std::vector<int> inside;
    std::ranges::copy_if(enemies, std::back_inserter(inside),
                         [&](int enemy) { return spellX - getVisiblePosition(enemy) < range - 0.1f; });
    EXPECT_FALSE(inside.empty());
    Release(camera->ToScreen({spellX, 0, 0}).x / 1920, 0.5f);
    Frames(12, step);
    return std::pair(spellX, inside);
  };
  auto [spellX, unitsInFire] = cast("FirePillar1");
  EXPECT_NEAR(effectX, spellX, 0.01f);
  for (int enemy : unitsInFire) EXPECT_LT(lookup.Health[enemy], 99900);
  lookup.GlobalParams->HurricaneSpeed = 0.005f;  // Fast enough to push units away within a few frames.
  for (int enemy : cast("Hurricane1").second) EXPECT_GT(lookup.Position[enemy], 1);

  // The effect of the opponent's spell appears where the player sees the units that it hits.
  auto spell = lookup.EffectStats[CardOf("FirePillar1")->Params.BattleButton->Entity];
  lookup.Factory->CreateEffect(Battle::CombatSide::Enemy, 1.5f, spell);
  for (int own : allies) EXPECT_LT(std::abs(getVisiblePosition(own) - effectX), spell->Range);
}

// The lane begins directly above the hand, so the finger could slip onto it during a tap.
TEST_F(HudTest, LowDropPlaysCardOnlyAfterLongDrag) {
  StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"});
  int spellsCast = 0, cardsUsed = 0;
  Logic().Events.OnPlayerSkillUsed.Add([&spellsCast](const std::string&, float) { spellsCast++; });
  hud->UnitUseAction.Add([&cardsUsed](Battle::BattleUiButtonModel&) { cardsUsed++; });
  for (const char* id : {"Meteor1", "Knight1"}) {
    float card = GetPosition(CardOf(id)).x / 1920;
    for (float dragLength : {0.03F, 0.13F}) {
      spellsCast = cardsUsed = 0;
      Input.Press(0, {card * 1920, (0.23F - dragLength) * 1080}), Frames(1, step);
      Move(card, 0.23F);
      if (id == "Knight1"sv) Frames(25, step);  // Otherwise the drag would count as a tap.
      Release(card, 0.23F);
      Frames(5, step);
      EXPECT_EQ(id == "Knight1"sv ? cardsUsed : spellsCast, dragLength > 0.1F) << id;
      EXPECT_EQ(hud->ExistsSpellCancel(), id == "Meteor1"sv && dragLength < 0.1F);
      Logic().Cancel();
      Frames(20, step);
    }
  }
}

// A spell that was chosen by mistake must not block the other cards, whether they are tapped or dragged.
TEST_F(HudTest, TappingAnotherCardCancelsSpell) {
  StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"});
  std::string used;
  own->OnButtonUsed.Add([&](int button) { used += own->Find(button)->ImageName + " "; });
  Logic().Lookup.Health[Logic().Other()] = 100000;
  Ref<BattleButtonController> meteor = CardOf("Meteor1"), freeze = CardOf("Freeze1"), knight = CardOf("Knight1");
  auto isOnlyOneAiming = [&](const Ref<BattleButtonController>& card) {
    for (const Ref<BattleButtonController>& button : {meteor, freeze, knight}) {
      if (button->InCancelMode != (button == card) ||
          button->View->InactiveOverlay->IsActiveSelf() != (card && button != card))
        return false;
    }
    auto dark = session->BattleVisual()->Effects->GetEffect("FadeScreenEffect");
    return hud->ExistsSpellCancel() == bool(card) && bool(dark) == bool(card);
  };
  auto drag = [&](const Ref<BattleButtonController>& card) {
    Press(card);
    Move(0.5f, 0.4f);
    Move(0.5f, 0.5f);
    Release(0.5f, 0.5f);
  };
  auto refillEnergy = [&] { Frames(30, step), Fill(10), Frames(150, step); };

  // The second card has to cancel the spell immediately, even if the simulation is almost paused.
  for (bool isDragged : {false, true}) {
    used = "";
    TapCard(meteor);
    EXPECT_TRUE(isOnlyOneAiming(meteor));
    session->SetBattleSpeed(0.001F);
    isDragged ? drag(knight) : TapCard(knight);
    EXPECT_TRUE(isOnlyOneAiming(nullptr)) << isDragged;
    session->SetBattleSpeed(1);
    Frames(5, step);
    EXPECT_EQ(used, "Knight1 ") << isDragged;
    refillEnergy();
  }

  // The second spell replaces the first one, and is cast instead.
  for (bool isDragged : {false, true}) {
    used = "";
    TapCard(meteor);
    if (isDragged) {
      drag(freeze);
    } else {
      TapCard(freeze);
      EXPECT_TRUE(isOnlyOneAiming(freeze));
      Tap(0, 0);
    }
    Frames(5, step);
    EXPECT_TRUE(isOnlyOneAiming(nullptr)) << isDragged;
    EXPECT_EQ(used, "Freeze1 ") << isDragged;
    refillEnergy();
  }

  // Neither a card that is too expensive nor a touch on the edge of the spell's card cancels the spell. It can still be
  // dragged to its target.
  used = "";
  TapCard(meteor);
  Fill(float(knight->Params.BattleButton->Cost) - 0.9F);
  Frames(1, step);
  TapCard(knight);
  drag(knight);
  EXPECT_TRUE(isOnlyOneAiming(meteor));
  Fill(10);
  Frames(30, step);
  Vector2 edge = GetPosition(meteor) + Vector2(0, -110);
  Input.Press(0, edge), Frames(2, step), Input.Release(0, edge), Frames(2, step);
  EXPECT_TRUE(isOnlyOneAiming(meteor));
  drag(meteor);
  Frames(5, step);
  EXPECT_TRUE(isOnlyOneAiming(nullptr));
  EXPECT_EQ(used, "Meteor1 ");
  refillEnergy();

  // If a spell has just been aimed, it is cast and paid for before the next card.
  for (bool isEnough : {false, true}) {
    used = "";
    TapCard(meteor);
    Fill(float(meteor->Params.BattleButton->Cost + knight->Params.BattleButton->Cost) - (isEnough ? 0 : 0.9F));
    Frames(1, step);
    session->SetBattleSpeed(0.001F);
    Logic().ManualTargetting(0);
    TapCard(knight);
    session->SetBattleSpeed(1);
    Frames(5, step);
    EXPECT_EQ(used, isEnough ? "Meteor1 Knight1 " : "Meteor1 ");
    refillEnergy();
  }
}

// During the tutorial, only the action that it asks for is possible. The spell can also be dragged to its target.
TEST_F(HudTest, TutorialLockBlocksOtherCards) {
  StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"});
  std::string used;
  own->OnButtonUsed.Add([&](int button) { used += own->Find(button)->ImageName + " "; });
  TapCard(CardOf("Meteor1"));
  EnableAllButtons lock(false);
  lock.Perform();
  CardOf("Wolf1")->LockButton(true);
  Frames(2, step);
  for (const char* id : {"Knight1", "Freeze1", "Wolf1", "Meteor1"}) {
    TapCard(CardOf(id));
    Press(CardOf(id));
    Move(0.5f, 0.4f);
    Move(0.5f, 0.5f);
    Release(0.5f, 0.5f);
    Frames(5, step);
    EXPECT_EQ(used, id == "Meteor1"sv ? "Meteor1 " : "") << id;
  }
}

// The tutorial can lock the cards while a new one is still sliding into the hand.
TEST_F(HudTest, CardDealtDuringLockIsUnlockedAfterwards) {
  StartBattle(EightCards);
  TapCard(InHand(1));
  Frames(8, step);
  Ref<BattleButtonController> dealtCard = InHand(1);
  ASSERT_FALSE(dealtCard->View->Button->IsInteractable());
  EnableAllButtons lock(false);
  lock.Perform();
  Frames(30, step);
  lock.SetEnabled(true);
  lock.Perform();
  for (int slot = 0; slot < 4; slot++) EXPECT_TRUE(InHand(slot)->View->Button->IsInteractable()) << slot;
}

// At the kiosk, the spell may belong to the other player. So it isn't cancelled, and a card that is dropped in the
// meantime isn't cast in its place.
TEST_F(HudTest, KioskKeepsSpellWhenAnotherCardIsTapped) {
  StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"}, "{}", "GameRandomDeck",
              R"({"length": 24, "mission": "", "mode": "Hotseat", "seed": 3})");
  std::string used;
  own->OnButtonUsed.Add([&](int button) { used += own->Find(button)->ImageName + " "; });
  Ref<BattleButtonController> meteor = CardOf("Meteor1"), freeze = CardOf("Freeze1");
  meteor->Params.BattleButton->InternalUse();
  Frames(2, step);
  TapCard(CardOf("Knight1"));
  Frames(5, step);
  EXPECT_EQ(used, "Knight1 ");
  Fill(10);
  Frames(5, step);
  Press(freeze);
  Move(0.5f, 0.4f);
  Move(0.5f, 0.5f);
  Release(0.5f, 0.5f);
  Frames(5, step);
  EXPECT_TRUE(meteor->InCancelMode);
  EXPECT_EQ(used, "Knight1 ");
  for (int i = 0; i < 2; i++) Tap(0, 0), Frames(5, step);
  EXPECT_FALSE(hud->ExistsSpellCancel());
  EXPECT_EQ(used, "Knight1 Meteor1 Freeze1 ");
}

// The cancel button appears and disappears under the finger, so the second tap of a double tap must have no effect.
TEST_F(HudTest, DoubleTapTogglesSpellOnce) {
  StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"});
  for (bool isTaken : {true, false, true}) {
    for (int taps = 0; taps < 2; taps++) TapCard(CardOf("Meteor1")), Frames(3, step);
    Frames(20, step);
    EXPECT_EQ(hud->ExistsSpellCancel(), isTaken);
  }
}

// A tap counts if the card will be ready within a second.
TEST_F(HudTest, EarlyTapPlaysCardWhenReady) {
  StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"});
  std::string used;
  own->OnButtonUsed.Add([&](int button) { used += own->Find(button)->ImageName + " "; });
  Ref<BattleButtonController> meteor = CardOf("Meteor1"), knight = CardOf("Knight1"), wolf = CardOf("Wolf1");
  // Waits until all cards have recharged, and then sets the energy so that `card` will be ready after `seconds`.
  auto makeReadyIn = [&](float seconds, const Ref<BattleButtonController>& card) {
    used = "";
    Frames(45, step);
    Fill(float(card->Params.BattleButton->Cost) - seconds * own->Energy().ChargeSpeedMs * 1000);
    Frames(2, step);
  };
  auto isRaised = [](const Ref<BattleButtonController>& card) {
    return card->View->Light->IsActiveSelf() && card->View->Button->Owner()->LocalPosition().y > card->View->Lift;
  };

  makeReadyIn(0.9F, knight);
  for (int taps = 0; taps < 2; taps++) TapCard(knight), Frames(9, step);
  EXPECT_TRUE(isRaised(knight));
  EXPECT_EQ(used, "");
  Frames(10, step);
  EXPECT_EQ(used, "Knight1 ");
  Frames(20, step);
  EXPECT_FALSE(isRaised(knight));

  makeReadyIn(1.2F, knight);
  TapCard(knight);
  EXPECT_FALSE(knight->View->IsChosen);
  Frames(60, step);
  EXPECT_EQ(used, "");

  // Energy can jump, so the card may be ready sooner than expected.
  makeReadyIn(1.2F, knight);
  TapCard(knight);
  Frames(15, step);
  Fill(10);
  Frames(5, step);
  EXPECT_EQ(used, "Knight1 ");

  makeReadyIn(0.5F, meteor);
  TapCard(meteor);
  Frames(30, step);
  EXPECT_TRUE(meteor->InCancelMode);
  Tap(0, 0);
  Frames(5, step);
  EXPECT_EQ(used, "Meteor1 ");

  // Each of these cancels the early tap.
  std::function<void()> cancellations[] = {
      [&] { Fill(0), Frames(1, step), TapCard(wolf), Fill(10); },
      [&] { Logic().ManualTargetting(0); },
      [&] { knight->LockButton(true), knight->LockButton(false); },
      [&] { Logic().Events.RaiseOnWin(); },
  };
  for (const std::function<void()>& cancel : cancellations) {
    Fill(10);
    Frames(45, step);
    TapCard(meteor);
    makeReadyIn(0.5F, knight);
    TapCard(knight);
    EXPECT_TRUE(knight->View->IsChosen);
    cancel();
    Frames(30, step);
    EXPECT_FALSE(knight->View->IsChosen);
    EXPECT_EQ(used.find("Knight1"), std::string::npos) << (&cancel - cancellations);
    Logic().Cancel();
  }
}

// If the player has already tapped the battlefield as well, the spell doesn't have to be aimed again.
TEST_F(HudTest, EarlyTappedSpellIsCastWhereFieldWasTapped) {
  StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"});
  std::vector<float> castPositions;
  Logic().Events.OnPlayerSkillUsed.Add([&](const std::string&, float position) { castPositions.push_back(position); });
  Ref<BattleButtonController> freeze = CardOf("Freeze1");
  Ref<Engine::Camera> camera = session->BattleVisual()->Context.Env->BattleCamera->Main();
  const Vector2 target = {0.7f * 1920, 540};
  auto tapField = [&] { Input.Press(0, target), Frames(1, step), Input.Release(0, target), Frames(1, step); };
  auto tapEarly = [&] {
    Fill(float(freeze->Params.BattleButton->Cost) - 0.7f * own->Energy().ChargeSpeedMs * 1000);
    Frames(2, step);
    TapCard(freeze);
  };

  tapField();  // Too early: the card hasn't been chosen yet.
  tapEarly();
  Frames(30, step);
  EXPECT_TRUE(freeze->InCancelMode);
  Logic().Cancel();
  Frames(20, step);  // Right after the cancel button has disappeared, taps on the card are ignored.

  tapEarly();
  tapField();
  EXPECT_TRUE(castPositions.empty());
  Frames(30, step);
  EXPECT_FALSE(hud->ExistsSpellCancel());
  ASSERT_EQ(castPositions.size(), 1u);
  EXPECT_NEAR(castPositions[0], camera->ToWorld(target, 0).x, 0.001f);
}

// Cards can also be dragged up to a second too early. If they are dropped on the battlefield before they are ready, they
// are played as soon as they are.
TEST_F(HudTest, EarlyDraggedCardIsPlayedWhereDropped) {
  StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"});
  std::string used;
  own->OnButtonUsed.Add([&](int button) { used += own->Find(button)->ImageName; });
  float castPosition = 1000;
  Logic().Events.OnPlayerSkillUsed.Add([&](const std::string&, float position) { castPosition = position; });
  Ref<Engine::Camera> camera = session->BattleVisual()->Context.Env->BattleCamera->Main();
  for (const char* id : {"Freeze1", "Knight1"}) {
    for (bool isReadyBeforeDrop : {false, true}) {
      for (float dropHeight : {0.5F, 0.1F}) {
        SCOPED_TRACE(id + " "s + std::to_string(isReadyBeforeDrop) + " " + std::to_string(dropHeight));
        used = "";
        Ref<BattleButtonController> card = CardOf(id);
        Fill(float(card->Params.BattleButton->Cost) - 0.7F * own->Energy().ChargeSpeedMs * 1000);
        Frames(2, step);
        Press(card);
        Move(0.6F, 0.5F);
        if (isReadyBeforeDrop) Frames(25, step);
        EXPECT_EQ(card->Params.BattleButton->Available(), isReadyBeforeDrop);
        Release(0.7F, dropHeight);
        Frames(30, step);
        bool isOnField = dropHeight > 0.22F;
        EXPECT_EQ(used, isOnField ? id : "");
        EXPECT_FALSE(hud->ExistsSpellCancel());
        if (used == "Freeze1") {
          EXPECT_NEAR(castPosition, camera->ToWorld({0.7F * 1920, 540}, 0).x, 0.001F);
        }
        Logic().Cancel();
        Frames(30, step);
      }
    }
  }
}

// In the last minute, energy recharges twice as fast.
TEST_F(HudTest, EarlyTapConsidersEnergyBoost) {
  StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"},
              R"({"CustomSettings": {"default": {"TimePhases": {"Enabled": true, "MatchDuration": 90, "BoostStart": 1,
                     "BoostDuration": 80, "BoostCoef": 2}}}})");
  Ref<BattleButtonController> knight = CardOf("Knight1");
  Fill(0);
  Frames(30, step);
  const float energyPerSecond = Energy();
  for (float seconds : {0.8F, 1.2F}) {
    Fill(float(knight->Params.BattleButton->Cost) - seconds * energyPerSecond);
    Frames(2, step);
    TapCard(knight);
    EXPECT_EQ(knight->View->IsChosen, seconds < 1);
    Frames(45, step);
  }
}

// One finger holds the card while another one aims the spell.
TEST_F(HudTest, LongPressDoesntCancelLaterSpell) {
  StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"});
  Ref<BattleButtonController> meteor = CardOf("Meteor1");
  Press(meteor);
  for (int i = 0; i < 12; i++) Move(0.5f, 0.2f + 0.005f * float(i % 2));
  Logic().ManualTargetting(0);
  Frames(5, step);
  Release(0.5f, 0.2f);
  EXPECT_FALSE(hud->ExistsSpellCancel());
  meteor->Params.BattleButton->InternalUse();
  Frames(5, step);
  EXPECT_TRUE(hud->ExistsSpellCancel());
}

// Two players at one keyboard can aim at the same time.
TEST_F(HudTest, CancelButtonMovesToNextSpell) {
  StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"});
  Ref<BattleButtonController> meteor = CardOf("Meteor1"), freeze = CardOf("Freeze1");
  for (const Ref<BattleButtonController>& card : {meteor, freeze}) card->Params.BattleButton->InternalUse();
  Frames(5, step);
  EXPECT_TRUE(meteor->InCancelMode && !freeze->InCancelMode);
  Logic().ManualTargetting(0);
  Frames(5, step);
  EXPECT_TRUE(!meteor->InCancelMode && freeze->InCancelMode);
  Logic().ManualTargetting(0);
  Frames(5, step);
  EXPECT_FALSE(hud->ExistsSpellCancel());
}

TEST_F(HudTest, EnergyBarShowsPartialSegments) {
  StartBattle(EightCards);
  session->Pause(false);
  auto describeBar = [this](float energy) {
    Fill(energy);
    Frames(1, step);
    std::string text;
    for (const Ref<NewEnergyBarSegment>& segment : hud->NoCostEnergyBar->Segments) {
      bool isFull = segment->FullImage->Owner()->IsActive(), isComing = segment->PartialImage->Owner()->IsActive();
      text += isFull     ? "#"
              : isComing ? std::to_string(int(segment->PartialImage->Owner()->LocalScale().x * 100 + 0.5f))
                         : ".";
    }
    return text + " " + hud->NoCostEnergyBar->EnergyValue->Text();
  };
  EXPECT_EQ(describeBar(3.5f), "###50...... 3");
  EXPECT_EQ(describeBar(0), ".......... 0");
  EXPECT_EQ(describeBar(10), "########## 10");
  Ref<Vis::FullEnergyGlow> glow =
      hud->NoCostEnergyBar->Owner()->FindInChildren<Vis::FullEnergyGlow>(Engine::Include::Inactive);
  float before = glow->Owner()->Child(0)->Position().x;
  Frames(2, step);
  EXPECT_GT(glow->Owner()->Child(0)->Position().x, before);
  describeBar(9);
  Ref<Engine::Object> light = glow->Owner()->Child(0);
  EXPECT_LE(light->LocalPosition().x + light->Get<Engine::Rectangle>()->Area().Max().x,
            glow->Get<Engine::Rectangle>()->Area().Min().x);  // The glow stays outside the bar until the bar is full.
}

TEST_F(HudTest, TrailingHealthBarFollowsAfterDelay) {
  Ref<SummonerProfile> panel = Make<SummonerProfile>(R"({"size": [400, 100], "SummonerProfile": {}, "children": [
    {"label": "", "name": "PlayerName"}, {"name": "FillYellowImgTr", "size": [300, 20]}, {"name": "FillImgTr", "size": [300, 20]}]})");
  auto widths = [&] { return std::pair(panel->FillImgTr->Size().x, std::round(panel->FillYellowImgTr->Size().x)); };
  panel->SetHP(0.6f);
  EXPECT_EQ(widths(), std::pair(180.f, 300.f));
  Wait(0.18);
  EXPECT_EQ(widths(), std::pair(180.f, 300.f));
  Wait(0.32);
  EXPECT_NEAR(widths().second, 240, 5);
  Wait(0.34);
  EXPECT_EQ(widths(), std::pair(180.f, 180.f));

  panel->SetHP(0.3f);  // Changes aren't animated while the panel is hidden.
  panel->Owner()->SetActive(false);
  panel->Owner()->SetActive(true);
  EXPECT_EQ(widths(), std::pair(90.f, 90.f));
  panel->SetHP(0.1f);
  Wait(1);
  EXPECT_EQ(widths(), std::pair(30.f, 30.f));

  // Only the health bar of the summoner who was hit changes.
  StartBattle(EightCards);
  float own = hud->PlayerProfile->FillImgTr->Size().x, others = hud->EnemyProfile->FillImgTr->Size().x;
  Logic().Lookup.DamageApplicator->ReduceHealth({}, -1, Logic().Other(), 100, false, false);
  Frames(30, step);
  EXPECT_EQ(hud->PlayerProfile->FillImgTr->Size().x, own);
  EXPECT_LT(hud->EnemyProfile->FillImgTr->Size().x, others);
}

// Without hints, players wouldn't know why enemy units run past theirs, how to stop them, or why their energy rises.
TEST_F(HudTest, ShowsRunnersWhoStopsThemAndEnergyForDamage) {
  for (std::string defender : {"Peasant1", "Knight1", ""}) {
    SCOPED_TRACE(defender);
    bool isStopped = defender == "Knight1";
    std::string defend = defender.empty() ? "" : R"({"side": "left", "card": ")" + defender + R"("}, )";
    std::string battle =
        R"({"length": 15, "mission": "", "seed": 3, "right": {"cards": [{"id": "Goblin1"}]}, "commands": [)" + defend +
        R"({"side": "right", "card": "Goblin1"}]})";
    StartBattle({"Peasant1", "Knight1"}, "{}", "GameRandomDeck", battle.c_str());
    EXPECT_FALSE(CardOf("Peasant1")->View->ShieldWall->IsActive());
    EXPECT_TRUE(CardOf("Knight1")->View->ShieldWall->IsActive());
    auto isShouting = [this] {
      return std::ranges::any_of(world.GetAll<Vis::WordEffect>(), [](const Ref<Vis::WordEffect>& word) {
        return word->ShouldWaitForPass && word->Owner()->FindInChildren<Engine::WorldText>();
      });
    };
    bool hasShouted = false, hasEnergyFlown = false, wasStopShown = false;
    for (int i = 0; i < 600 && !hasEnergyFlown && !wasStopShown; i++) {
      Frames(1, step);
      wasStopShown = bool(world.Find("RunnerStopped"));
      hasShouted |= isShouting();
      hasEnergyFlown = bool(world.Get<Vis::CustomParticle>());
    }
    EXPECT_EQ(hasShouted, !defender.empty() && !isStopped);
    EXPECT_EQ(wasStopShown, isStopped);
    EXPECT_EQ(hasEnergyFlown, !isStopped);
    Wait(2);
    EXPECT_FALSE(isShouting());
  }
}

TEST_F(HudTest, CrownsFlyToTheirWinner) {
  StartBattle(EightCards);
  auto lit = [](const Ref<CrownStatusSlots>& row) {
    int count = 0;
    for (const auto& crown : row->Crowns) count += crown->IsActive();
    return count;
  };
  CrownController& crowns = *hud->Crowns;
  crowns.OnCrownChanged(Battle::CombatSide::Player, 0, false);
  EXPECT_FALSE(world.Get<CrownReceiveAnimation>());
  crowns.OnCrownChanged(Battle::CombatSide::Player, 2, false);  // One hit can win two crowns.
  crowns.OnCrownChanged(Battle::CombatSide::Player, 2, false);
  EXPECT_EQ(world.GetAll<CrownReceiveAnimation>().size(), 2U);
  crowns.OnCrownChanged(Battle::CombatSide::Player, 1, true);  // The sides are flipped, so this is the enemy.
  EXPECT_EQ(lit(crowns.PlayerSlots), 0);
  Wait(2);
  EXPECT_EQ(lit(crowns.PlayerSlots), 2);
  EXPECT_EQ(lit(crowns.EnemySlots), 1);
  EXPECT_FALSE(world.Get<CrownReceiveAnimation>());
}

TEST_F(HudTest, AllCardsAreVisibleWithoutRandomDecks) {
  StartBattle(EightCards, R"({"RandomDecks": {"Enabled": false}})", "Game");
  EXPECT_EQ(InHand(7)->Owner()->Parent()->Name, "UnitSlot8");
  EXPECT_TRUE(InHand(7)->Owner()->IsActive());
  TapCard(InHand(7));
  Frames(20, step);
  EXPECT_LT(Energy(), 9);
  EXPECT_EQ(InHand(7)->Owner()->Parent()->Name, "UnitSlot8");
}

TEST_F(HudTest, CardsCantBePlayedAfterBattleEnd) {
  StartBattle(EightCards);
  hud->Paused(true);  // The player switches to another app.
  Frames(10, step);
  ASSERT_TRUE(world.Find("PvpPauseMenuWindow"));
  Logic().Events.RaiseOnWin();
  int played = 0;
  hud->UnitUseAction.Add([&played](Battle::BattleUiButtonModel&) { played++; });
  TapCard(InHand(0));
  Press(Engine::Key::Back);
  EXPECT_EQ(played, 0);
  Frames(30, step);
  EXPECT_FALSE(world.Find("PvpPauseMenuWindow"));
}

TEST_F(HudTest, PausesDontInterruptMusic) {
  ui->Context.SoundManager->LoadSoundDef();
  int startedPieces = 0;
  Engine::AudioSource::Started.Add(
      [&](const Engine::AudioClip& clip, float) { startedPieces += clip.Path.starts_with("Audio/Music/Battle/"); });
  StartBattle(EightCards, R"({"CustomSettings": {"default": {"TimePhases": {"Enabled": true, "MatchDuration": 90}}}})");
  session->Pause(false);
  Frames(10 * 30, step);
  session->Resume();
  Frames(30, step);
  EXPECT_EQ(startedPieces, 1);
  Engine::AudioSource::Started.Clear();
}

// The last ten seconds are counted down, and a gong marks the end, but not if the player has already won.
TEST_F(HudTest, CountdownSoundsStopAfterVictory) {
  ui->Context.SoundManager->LoadSoundDef();
  std::map<std::string, int> heard;
  Engine::AudioSource::Started.Add([&](const Engine::AudioClip& clip, float) { heard[std::string(clip.Name())]++; });
  for (bool isWonEarly : {false, true}) {
    StartBattle(
        EightCards,
        R"({"CustomSettings": {"default": {"TimePhases": {"Enabled": true, "MatchDuration": 14, "BoostStart": 12,
                     "BoostDuration": 2, "BoostCoef": 2}}}})");
    heard.clear();
    if (isWonEarly) Logic().Events.RaiseOnWin();
    Frames(15 * 30, step);
    EXPECT_EQ(heard["TimeTick"], isWonEarly ? 0 : 10);
    EXPECT_EQ(heard["TimeUp"], isWonEarly ? 0 : 1);
    EXPECT_EQ(heard["DoubleEnergy"], isWonEarly ? 0 : 1);
    session = nullptr;
  }
  Engine::AudioSource::Started.Clear();
}

// Tries to pause again while the menu is still closing.
TEST_F(HudTest, PauseAlwaysShowsItsMenu) {
  StartBattle(EightCards);
  for (int i = 0; i < 20; i++) {
    Press(Engine::Key::Back);
    Frames(i % 5, step);
    EXPECT_TRUE(!session->IsPaused() || ui->WindowManager.IsOpen("PvpPauseMenuWindow"));
  }
}

// If the battle ends while the player aims a spell, the spell is cancelled and the field is no longer darkened.
TEST_F(HudTest, BattleEndCancelsAiming) {
  for (bool isDragged : {false, true}) {
    StartBattle({"Meteor1", "Freeze1", "Knight1", "Wolf1"});
    Ref<BattleButtonController> meteor = CardOf("Meteor1");
    isDragged ? Press(meteor) : TapCard(meteor);
    if (isDragged) Move(0.5f, 0.5f);
    Frames(5, step);
    Vis::IEffectManager& effects = *session->BattleVisual()->Effects;
    ASSERT_TRUE(hud->ExistsSpellCancel() && effects.GetEffect("FadeScreenEffect"));
    Logic().Events.RaiseOnWin();
    Frames(10, step);
    EXPECT_FALSE(hud->ExistsSpellCancel() || effects.GetEffect("FadeScreenEffect") || world.Find("RangeEffect"));
    Release(0.5f, 0.5f);
    session = nullptr;
  }
}

// Simulates three fingers that touch random positions at random times, during introductions, pauses and the end of the
// battle. Afterwards everything has to be back in its usual state.
TEST_F(HudTest, RandomTouchesLeaveConsistentState) {
  Options options(settings, *ui->Context.SoundManager);  // The fingers may change the options in the pause menu.
  ui->Context.GameOptions = &options;
  std::minstd_rand random;
  auto randomBelow = [&random](int count) { return int(random() % unsigned(count)); };
  for (int round = 0; round < 30; round++) {
    session = nullptr;
    settings.DeleteAll();
    const char* missions[] = {R"({"mode": "Pve", "mission": "l01_t01_pve02", "seed": 3})",
                              R"({"mode": "Pve", "mission": "l01_t01_pve10", "seed": 3})"};
    StartBattle({"Meteor1", "Freeze1", "Knight1", "Zazari1", "Archer1", "Lightning1", "Peasant1", "Druid1"}, "{}",
                "GameRandomDeck", missions[round % 2]);
    Vis::BattleEnv& env = *session->BattleVisual()->Context.Env;
    std::map<int, Vector2> fingers;
    auto touch = [&] {
      int finger = randomBelow(3);
      bool isDown = fingers.contains(finger);
      Vector2 at = !isDown && randomBelow(2) && InHand(0) ? GetPosition(InHand(randomBelow(4)))
                                                          : Vector2{float(randomBelow(1920)), float(randomBelow(1080))};
      if (!isDown) Input.Press(finger, fingers[finger] = at);
      else if (randomBelow(3)) Input.Move(finger, fingers[finger] = at);
      else Input.Release(finger, at), fingers.erase(finger);
    };
    auto advance = [&](int frames) {
      for (int summoner : {Logic().PlayerId, Logic().EnemyId})
        Logic().Lookup.Health[summoner] = Logic().Lookup.Character[summoner]->Health;
      Frames(frames, step);
    };
    auto closePauseMenu = [&] {
      if (IsVisible("PvpPauseMenuWindow")) Click("BtnContinue");
    };
    for (int i = 0; i < 300 && session; i++) {
      touch();
      if (randomBelow(12) == 0) Fill(float(randomBelow(11)));
      if (randomBelow(60) == 0) hud->Paused(true);
      if (randomBelow(20) == 0) closePauseMenu();
      advance(1 + randomBelow(3));
    }
    auto isBusy = [&] { return session && (session->IsPaused() || !env.CutSceneActivityManager->Activities.empty()); };
    auto finishCutScenes = [&] {
      for (int i = 0; i < 600 && isBusy(); i++) closePauseMenu(), advance(1);
    };
    finishCutScenes();
    if (!session) continue;  // The player has left the battle.
    bool isWon = randomBelow(2) == 0;
    if (isWon) Logic().Events.RaiseOnWin();
    for (int i = 0; i < 60 && isWon; i++) touch(), Frames(1, step);
    for (const auto& [finger, at] : fingers) Input.Release(finger, {5, 5});
    Frames(40, step);  // A tap on a card that isn't ready stays valid for a second.
    if (!isWon && hud->ExistsSpellCancel()) Logic().Cancel();
    Frames(10, step);
    finishCutScenes();

    ASSERT_FALSE(session->IsPaused() || hud->ExistsSpellCancel() ||
                 session->BattleVisual()->Effects->GetEffect("FadeScreenEffect"))
        << round;
    ASSERT_EQ(env.TouchManager->Enabled, !isWon) << round;
    ASSERT_EQ(env.BattleCamera->Rotation(), 0) << round;
    for (const Ref<Engine::Camera>& layer : env.BattleCamera->Main()->Owner()->FindAllInChildren<Engine::Camera>())
      ASSERT_TRUE(layer->IsEnabled()) << round;
  }
}
