/*
 * Plays animation clips on a small unit and checks its poses, events and state changes. JSON texts
 * describe clips, states and triggers. The Animator picks a state, advances its clip and writes
 * the values to the child Body and the Paint component, which notes the calls that events make. A
 * frame lasts 0.1 seconds unless a test says otherwise, and the first one after activation stays
 * at time 0, so six frames end at 0.5. Triggers are handled in the next frame, whereas Play acts
 * at once.
 */
#include "engine/core/animation.h"

#include "engine/core/animator.h"
#include "engine/core/curve.h"
#include "world_test.h"

namespace {

using namespace Engine;

// Serves as a target for clips. FIELDS lets tracks reach a member as ".Paint.Alpha", and CALLABLE
// lists the methods that events name. The initial values are those that have to return when no
// clip drives them any more.
struct Paint : Component {
  float Alpha = 1;
  std::string Picture = "rest";
  FIELDS(Alpha, Picture)
  CALLABLE(OnEvent, OnHit, OnStep)
  void OnEvent(const std::string& text) { WorldTest::Note(text); }
  void OnHit() { WorldTest::Note("hit"); }
  void OnStep(int number) { WorldTest::Note("step" + std::to_string(number)); }
};

struct AnimationTest : WorldTest {
  AnimationTest() {
    world.Classes.Add<Paint>();
    // "Body.y" drives the child Body, while a leading dot means the animator's own object.
    // Positions are added to the object's own, so the height runs from 5 to 6. "Idle" is listed
    // first and is the state entered on activation, and "Attack" goes on to it after its end.
    world.Assets.AddText("Animations/Unit.json", R"({
      "clips": {
        "Idle": {"loop": true, "length": 1, "Body.y": [[0, 0], [1, 1, "linear"]], "events": [[0.25, "OnStep", 1], [0.75, "OnStep", 2]]},
        "Attack": {"length": 1, "Body.turn": [[0, 0], [1, 90, "linear"]], ".Paint.Alpha": [[0, 1], [1, 0, "linear"]],
                   ".Paint.Picture": [[0.5, "sword"]], "events": [[0.5, "OnHit"], ["end", "OnEvent", "done"]]},
        "Death": {"length": 0.5, "Body.scale": [[0, 1], [0.5, 0.5, "linear"]]}
      },
      "states": {"Idle": {"speedBy": "pace"}, "Attack": {"next": "Idle", "relay": "attack"}, "Death": {"on": {"Idle": ""}}},
      "triggers": {"Die": "Death"}})");
    world.Assets.AddText(
        "Prefabs/Unit.json",
        R"({"Animator": {"Animation": "Animations/Unit"}, "Paint": {}, "children": {"Body": {"at": [0, 5]}}})");
    unit = Instantiate(world.Templates.Load("Prefabs/Unit"));
    animator = unit->Get<Animator>();
    body = unit->Find("Body");
  }
  Ref<Object> unit, body;
  Ref<Animator> animator;
};

}  // namespace

TEST(Curve, InterpolatesBetweenKeys) {
  Curve curve;
  // The word in a key governs the stretch that leads to it. 2.5 is halfway on the linear stretch
  // from 20 to 0, and 3.9 still gives 0 because the key at 4 is a step. Outside the keys, the
  // first or last value holds.
  TypeOf<Curve>().Read(&curve, Json::Parse(R"([[1, 10], [2, 20], [3, 0, "linear"], [4, 5, "step"]])"), {});
  for (auto [time, value] :
       {std::pair{0.f, 10.f}, {1, 10}, {1.5f, 15}, {2, 20}, {2.5f, 10}, {3.9f, 0}, {4, 5}, {9, 5}}) {
    EXPECT_FLOAT_EQ(curve.At(time), value) << time;
  }
  EXPECT_EQ(Curve().At(1), 0);
  // Values that are only on or off aren't interpolated.
  for (auto [time, value] : {std::pair{0.f, 10.f}, {1.9f, 10}, {2, 20}, {2.9f, 20}, {9, 5}})
    EXPECT_EQ(curve.StepValueAt(time), value) << time;
  // Times have to increase, so two keys at the same time are refused.
  EXPECT_THROW(TypeOf<Curve>().Read(&curve, Json::Parse("[[1, 0], [1, 2]]"), {}), JsonError);
}

TEST_F(AnimationTest, TriggersSwitchStates) {
  EXPECT_TRUE(animator->IsInState("Idle"));  // The start state is entered on activation.
  Frames(6);                                 // Time only advances from the second frame on.
  // Nothing has set "pace", and Idle still advances at normal speed, so a missing parameter
  // doesn't stop a state.
  EXPECT_NEAR(body->LocalPosition().y, 5.5, 1e-4);
  animator->Trigger("Attack");
  Frames(1);
  EXPECT_EQ(body->LocalPosition().y, 5);  // Back at its own position.
  Frames(6);
  EXPECT_TRUE(animator->IsInState("Attack"));
  // At 0.6 seconds the turn is 54 degrees and alpha 0.4, and both the picture's key and the event
  // at 0.5 have been passed.
  EXPECT_GT(body->LocalRotation(), 40);
  EXPECT_LT(unit->Get<Paint>()->Alpha, 0.6f);
  EXPECT_EQ(unit->Get<Paint>()->Picture, "sword");
  EXPECT_EQ(Notes(), "step1 hit");
  Frames(6);
  EXPECT_TRUE(animator->IsInState("Idle"));
  // Attack ended after 1 second, and Idle is too young for its event at 0.25. Idle has no tracks
  // for Paint, so both fields are back at their initial values.
  EXPECT_EQ(unit->Get<Paint>()->Alpha, 1);
  EXPECT_EQ(unit->Get<Paint>()->Picture, "rest");
  EXPECT_EQ(Notes(), "done");
}

TEST_F(AnimationTest, SendsEachEventOncePerLoopInLongFrames) {
  Frames(1);
  // This single frame passes 0.25, 0.75, 1.25, 1.75 and 2.25, which makes five events in the order
  // of time.
  Frames(1, 2.5);
  EXPECT_EQ(Notes(), "step1 step2 step1 step2 step1");
  animator->Trigger("Attack");
  Frames(1);
  Frames(1, 1.3);  // Passes the clip's end and continues in the next state.
  EXPECT_EQ(Notes(), "hit done step1");
  // The time left over is kept: 1.3 - 1 = 0.3 seconds in Idle, which is past its event at 0.25.
  EXPECT_NEAR(animator->State().NormalizedTime, 0.3, 1e-4);
}

TEST_F(AnimationTest, RestartsWhenReactivated) {
  // "Die" leads to Death through the table of triggers. A state's own name, such as "Attack",
  // works without an entry there.
  animator->Trigger("Die");
  Frames(10);
  EXPECT_TRUE(animator->IsInState("Death"));
  EXPECT_GT(animator->State().NormalizedTime, 1);  // The last pose is held.
  EXPECT_EQ(body->LocalScale().x, 0.5f);
  animator->Trigger("Idle");  // The state "Death" doesn't accept this trigger.
  Frames(1);
  EXPECT_TRUE(animator->IsInState("Death"));
  unit->SetActive(false);
  // Deactivating takes back the pose at once, without waiting for a frame.
  EXPECT_EQ(body->LocalScale().x, 1);
  unit->SetActive(true);
  EXPECT_TRUE(animator->IsInState("Idle"));
  Frames(1);
  EXPECT_TRUE(animator->IsInState("Idle"));

  // Hiding the object also drops triggers that a disabled animator hasn't handled yet.
  animator->SetEnabled(false);
  animator->Trigger("Die");
  unit->SetActive(false);
  unit->SetActive(true);
  animator->Trigger("Attack");
  animator->SetEnabled(true);
  Frames(1);
  EXPECT_TRUE(animator->IsInState("Attack"));
}

TEST_F(AnimationTest, ClipCanHideItsObject) {
  world.Assets.AddText("Animations/Flag.json",
                       R"({"clips": {"Wave": {"loop": true, "length": 1, ".y": [[0, 1]]},
                                     "Leave": {".scale": [[0, 1], [0.2, 0]], ".active": [[0, 1], [0.2, 0]]}}})");
  world.Assets.AddText("Prefabs/Flag.json", R"({"Animator": {"Animation": "Animations/Flag"}})");
  Ref<Object> flag = Instantiate(world.Templates.Load("Prefabs/Flag"));
  flag->Get<Animator>()->Trigger("Leave");
  Frames(10);
  EXPECT_FALSE(flag->IsActive());
  // Activation starts over with "Wave". If "Leave" went on instead, its track would hide the
  // object again during the next ten frames.
  flag->SetActive(true);
  Frames(10);
  EXPECT_TRUE(flag->IsActive());
  EXPECT_EQ(flag->LocalScale().x, 1);
}

TEST_F(AnimationTest, RespectsSpeedAndKeepsTriggersWhileDisabled) {
  animator->SetFloat("pace", 2);
  Frames(1);
  Frames(2);
  // Two frames of 0.1 seconds at a pace of 2 give 0.4, and a Speed of 0 then holds the height at
  // 5.4.
  EXPECT_NEAR(animator->State().NormalizedTime, 0.4, 1e-4);
  animator->Speed = 0;
  Frames(5);
  EXPECT_NEAR(body->LocalPosition().y, 5.4, 1e-4);
  animator->Speed = 1;
  animator->SetEnabled(false);
  animator->Trigger("Attack");
  animator->Trigger("Dance");  // Unknown triggers are only logged.
  Frames(1);
  EXPECT_TRUE(animator->IsInState("Idle"));
  animator->SetEnabled(true);
  Frames(1);
  EXPECT_TRUE(animator->IsInState("Attack"));
  animator->Play("Attack", 0.5f);
  // Play has set the pose without a frame: half of 90 degrees.
  EXPECT_NEAR(body->LocalRotation(), 45, 1e-3);
}

TEST_F(AnimationTest, BindsReplacedChildren) {
  Frames(3);
  // Tracks find their target by name while playing. It may be missing for a while, and a new Body
  // is picked up without calling Rebind.
  body->DestroyNow();
  Frames(1);
  Ref<Object> other = Object::New("Body", unit);
  Frames(1);
  EXPECT_GT(other->LocalPosition().y, 0.2f);
  // A renamed object gives up its place, so the next Body is driven instead.
  other->Name = "Wings";
  Frames(1);
  Object::New("Body", unit);
  Frames(1);
  EXPECT_GT(unit->Find("Body")->LocalPosition().y, 0.2f);
}

TEST_F(AnimationTest, BlendsFromCurrentPose) {
  // Takes over everything from Unit and adds transitions of 0.4 seconds and a speed parameter for
  // Attack.
  world.Assets.AddText("Animations/Soft.json",
                       R"({"is": "Animations/Unit", "blend": 0.4, "states": {"Attack": {"speedBy": "pace"}}})");
  animator->Animation = world.Assets.Load<Animation>("Animations/Soft");
  animator->Rebind();
  Frames(6);
  float height = body->LocalPosition().y;
  animator->Trigger("Attack");
  Frames(1);
  EXPECT_FLOAT_EQ(body->LocalPosition().y, height);
  Frames(2);  // Half of the transition, while the clip advances.
  EXPECT_NEAR(body->LocalPosition().y, (height + 5) / 2, 0.01f);
  // The clip is at 0.2 seconds, which means 18 degrees, and counts for half. After 0.4 seconds it
  // counts in full, with 36 degrees.
  EXPECT_NEAR(body->LocalRotation(), 0.5f * 18, 0.1f);
  Frames(2);
  EXPECT_FLOAT_EQ(body->LocalPosition().y, 5);
  EXPECT_NEAR(body->LocalRotation(), 36, 0.1f);

  animator->SetFloat("pace", 0);  // The transition to the next state doesn't advance, either.
  animator->Trigger("Idle");
  Frames(5);
  EXPECT_NEAR(body->LocalRotation(), 36, 0.1f);
  animator->SetFloat("pace", 1);
  Frames(5);
  EXPECT_NEAR(body->LocalRotation(), 0, 0.1f);
}

TEST_F(AnimationTest, ReportsStateChangesToRelays) {
  StateRelay& relay = *animator->Relays()[0];
  relay.Entered.Add([](StateRelay& stateRelay, const StateInfo& state) {
    Note("into " + stateRelay.Name + "/" + std::string(state.Name));
  });
  relay.Left.Add([](StateRelay&, const StateInfo&) { Note("out"); });
  animator->Trigger("Attack");
  Frames(2);
  animator->Trigger("Die");
  Frames(1);
  // Attack alone names a relay, so entering Idle or Death adds no note.
  EXPECT_EQ(Notes(), "into attack/Attack out");
}

TEST_F(AnimationTest, ClipPlayerHoldsLastFrame) {
  Ref<ClipPlayer> player = unit->Add<ClipPlayer>();
  // Leaves the player as the only one that sets the unit's pose.
  animator->Destroy();
  player->Animation = world.Assets.Load<Animation>("Animations/Unit");
  player->Play("Death");
  Frames(3);
  EXPECT_TRUE(player->IsPlaying("Death"));
  // Eight frames in total are more than the clip's 0.5 seconds. It then counts as stopped, but its
  // last pose stays.
  Frames(5);
  EXPECT_FALSE(player->IsPlaying());
  EXPECT_EQ(body->LocalScale().x, 0.5f);
}

TEST_F(AnimationTest, RejectsInvalidFiles) {
  // In order: an unknown property, an event after the clip's end, a loop without a length, a start
  // state that doesn't exist, no clips, and a track that isn't a list of keys.
  for (const char* bad :
       {R"({"clips": {"A": {"Body.why": [[0, 1]]}}})", R"({"clips": {"A": {"length": 1, "events": [[2, "OnHit"]]}}})",
        R"({"clips": {"A": {"loop": true}}})", R"({"clips": {"A": {}}, "start": "B"})", R"({})",
        R"({"clips": {"A": {".x": 3}}})"}) {
    EXPECT_THROW(Animation::Parse(Json::Parse(bad)), JsonError) << bad;
  }
}
