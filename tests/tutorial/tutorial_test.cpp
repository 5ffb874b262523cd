/*
 * Checks the tutorial from its triggers up to complete lessons. Events start, end or reset
 * lessons; the tutorial lets one run at a time and tells the server which are finished. Most tests
 * build small lessons that leave notes when they start and end, send events by hand, and compare
 * the notes and the sent messages. The others try the parts that lessons are made of, such as the
 * spotlight, the narrator and the actions on scene objects.
 */
#include <thread>

#include "../cards/cards_test.h"
#include "engine/canvas/image.h"
#include "tutorial/actions.h"
#include "tutorial/lessons.h"
#include "tutorial/register.h"
#include "tutorial/script.h"
#include "tutorial/tutorial.h"

using namespace App::Tut;
using Lib::Ui::Evt::Types;
using News = Lib::Ui::Evt::Event;

// A trigger with nothing but a type accepts all parameters. As soon as it has one, all of them
// have to be equal, including their number: an empty string is an ordinary value, not a
// placeholder.
TEST(TriggerTest, TriggerWithoutParametersMatchesAny) {
  struct {
    Trigger own, fired;
    bool isEqual;
  } cases[] = {
      {{"Click", "X"}, {"Click", "X"}, true},           {{"Click", "X"}, {"Click", "X", "Y"}, false},
      {{"Click"}, {"Click", "Y", "Z"}, true},           {{"Click", "X", ""}, {"Click", "X"}, false},
      {{"Click", "", "Y"}, {"Click", "X", "Y"}, false}, {{"Click"}, {"WindowOpen"}, false},
  };
  for (const auto& [own, fired, isEqual] : cases)
    EXPECT_EQ(own.IsEqual(fired), isEqual) << own.Param << " / " << fired.Param;
}

struct TutorialTest : CardsTest {
  TutorialTest() {
    ui->Context.Session = session.Session.get();
    database.Missions.Set("l00_t00_tut1001", {.Id = "l00_t00_tut1001"});
    profile.Progress.CompletedMissions.insert("l00_t00_tut1001");
    settings.Save("unit_intros", std::string("[]"));
  }
  // Adds a lesson that notes "+" and its id at the start, and "-" and its id at the end. The
  // returned reference stays valid when the definition is moved into the tutorial, because the
  // lesson itself is on the heap.
  Part& Add(const std::string& id, Trigger start, Trigger end) {
    auto part = std::make_unique<Part>(id);
    part->StartTriggers = {std::move(start)};
    part->EndTriggers = {std::move(end)};
    part->StartActions = {[id] { Note("+" + id); }};
    part->EndActions = {[id] { Note("-" + id); }};
    // The lesson is already known as unfinished, so the tutorial has no new state to send when it
    // begins.
    profile.Tutorial.Set(id, false);
    return *def.Parts.Set(id, std::move(part));
  }
  // Moves the definition away, so all lessons have to be added before this call.
  void StartTutorial() {
    tutorial = std::make_unique<Tutorial>(ui->Context);
    tutorial->Init(std::move(def));
    ui->Tutorial = tutorial.get();
  }
  // Sends the event of a click directly, so no such button has to exist.
  void Click(const std::string& button) { News{Types::Click, button}.Send(); }

  TutorialDef def;
  std::unique_ptr<Tutorial> tutorial;
};

TEST_F(TutorialTest, OnlyOneLessonRunsAtATime) {
  Add("A", {"Click", "go"}, {"Click", "done"});
  Add("B", {"Click", "done"}, {"Click", "end"});
  Add("C", {"Click", "go"}, {"Click", "end"});
  StartTutorial();
  EXPECT_EQ(Sent(), "");  // The server has already stored the state of all lessons.
  Click("go");
  // The lesson C also waits for this click, but can't start while A is running.
  Click("go");
  EXPECT_EQ(Notes(), "+A");
  EXPECT_EQ(tutorial->GetActualTutorialStep(), "A");
  Click("done");  // Ends one lesson and starts the next.
  EXPECT_EQ(Notes(), "-A +B");
  EXPECT_EQ(Sent(), R"([{"id":1,"type":"update_tutorial","tutorial":{"a":true}}])");
  News{Types::SceneLoaded, "Anywhere"}.Send();  // Interrupts the lesson, which can start again later.
  EXPECT_EQ(tutorial->GetActualTutorialStep(), "");
  Click("done");
  EXPECT_EQ(Notes(), "+B");
}

TEST_F(TutorialTest, GroupedLessonsFinishTogether) {
  Add("Swipe", {"Click", "battle"}, {"Click", "swiped"}).ResetTriggers = {{"BattleFinished"}};
  Add("Zoom", {"Click", "later"}, {"Click", "zoomed"}).ResetTriggers = {{"BattleFinished"}};
  // The name in the middle belongs to no lesson. It must not block the group, and it is still
  // reported to the server along with the others.
  def.JoinedParts = {{"Swipe", "nobody knows", "Zoom"}};
  StartTutorial();
  Click("battle");
  Click("swiped");
  // Nothing is stored until the whole group is finished.
  EXPECT_EQ(Sent(), "");
  // The next lesson of the group is already the current one, although its own start trigger hasn't
  // come yet.
  EXPECT_EQ(tutorial->GetActualTutorialStep(), "Zoom");
  News{Types::BattleFinished, "Won"}.Send();  // The battle has ended too early, so both lessons have to be repeated.
  EXPECT_EQ(tutorial->GetActualTutorialStep(), "");
  EXPECT_EQ(Notes(), "+Swipe -Swipe");
  for (const char* step : {"battle", "swiped", "later", "zoomed"}) Click(step);
  EXPECT_EQ(Notes(), "+Swipe -Swipe +Zoom -Zoom");
  // The ids are sent in lower case, and all in a single message.
  EXPECT_EQ(Sent(), R"([{"id":1,"type":"update_tutorial","tutorial":{"swipe":true,"nobody knows":true,"zoom":true}}])");
}

TEST_F(TutorialTest, DisabledLessonsCountAsFinished) {
  Add("A", {"Click", "go"}, {"Click", "done"});
  Add("B", {"Click", "go"}, {"Click", "done"}).FeatureConditions = {[] { return false; }};
  StartTutorial();
  EXPECT_FALSE(tutorial->TutorialFinished());
  // The last click would start B if its condition allowed that.
  for (const char* button : {"go", "done", "go"}) Click(button);
  EXPECT_EQ(Notes(), "+A -A");
  EXPECT_TRUE(tutorial->TutorialFinished());
}

TEST_F(TutorialTest, LessonCleansUpWhenBattleEnds) {
  Part& lesson = Add("A", {"BattleLoaded"}, {"MissionWon"});
  lesson.ResetTriggers = {{"BattleFinished", "Lost"}};
  lesson.StartActions.push_back([&] { lesson.AddCleanup([] { Note("button back"); }); });
  StartTutorial();
  // A trigger without parameters accepts this event, whatever the battle is called.
  News{Types::BattleLoaded, "first"}.Send();
  // This result doesn't match the reset trigger, which waits for "Lost". So the cleanup runs, but
  // the lesson goes on, and the later victory message can still end it.
  News{Types::BattleFinished, "Won"}.Send();
  EXPECT_EQ(Notes(), "+A button back");  // The server hasn't responded yet.
  News{Types::MissionWon}.Send();
  EXPECT_EQ(Notes(), "-A");
}

TEST_F(TutorialTest, FailingLessonIsSkipped) {
  // The new action comes after the one that leaves the note, so the lesson has partly started when
  // it fails.
  Add("A", {"Click", "go"}, {"Click", "done"}).StartActions.push_back([] { throw Error("no battle"); });
  StartTutorial();
  Click("go");
  EXPECT_EQ(tutorial->GetActualTutorialStep(), "");
  EXPECT_EQ(std::exchange(log, ""), "no battle the lesson A\n");
  // Takes out the note "+A", which was left before the exception.
  Notes();
}

TEST_F(TutorialTest, SpotlightAllowsOnlyItsTarget) {
  Ref<Engine::Object> screen = Make(
      R"({"anchor": "fill", "children": [{"button": "a", "name": "Go"}, {"button": "b", "name": "Other"}, {"button": "c", "name": "BtnMessageOk"},
    {"button": "d", "name": "Dead", "interactable": false}]})");
  auto canPress = [&](const char* name) { return screen->Find(name)->Get<Engine::Button>()->IsInteractable(); };
  Part lesson("A");
  // The spotlight is tied to the lesson, so resetting the lesson also removes it.
  std::shared_ptr<Spotlight> light = Spotlight::CreateFor(lesson, {.Name = "Go"});
  light->Show();
  Ref<Engine::Object> dark = world.Find("TutorialBackground");
  ASSERT_TRUE(dark);
  auto alpha = [&] { return dark->Get<Engine::Image>()->Color.a; };
  EXPECT_FLOAT_EQ(alpha(), 0);
  Wait(0.15);
  EXPECT_NEAR(alpha(), 0.5, 0.12);
  Wait(0.3);
  // The background darkens gradually and stops at 150 of 255, about 0.59, so the screen stays
  // visible.
  EXPECT_NEAR(alpha(), 150.0 / 255, 0.001);
  // The button of message boxes remains usable beside the target, so that a message can still be
  // closed.
  EXPECT_TRUE(canPress("Go") && canPress("BtnMessageOk"));
  EXPECT_FALSE(canPress("Other") || canPress("Dead"));
  lesson.Reset();
  EXPECT_TRUE(canPress("Other"));
  // This button was disabled before the spotlight came, and has to be left that way.
  EXPECT_FALSE(canPress("Dead"));
  Frames(1);
  EXPECT_FALSE(world.Find("TutorialBackground"));

  light->Show();  // The spotlight ends when its target disappears.
  screen->Find("Go")->SetActive(false);
  // The spotlight uses real time, because game time stands still while a battle is paused.
  std::this_thread::sleep_for(std::chrono::milliseconds(550));
  Frames(2);
  EXPECT_TRUE(canPress("Other"));
}

// The player was faster than the lesson, and has already left for another section of the lobby.
TEST_F(TutorialTest, SpotlightIsSkippedForHiddenTarget) {
  Ref<Engine::Object> section =
      Make(R"({"anchor": "fill", "LandingController": {}, "Canvas": {}, "children": [{"button": "a", "name": "Go"}]})");
  Part lesson("A");
  std::shared_ptr<Spotlight> light = Spotlight::CreateFor(lesson, {.Name = "Go"});
  // The object itself stays active; just the canvas around it is switched off, as for a section
  // that isn't shown.
  section->Get<Engine::Canvas>()->SetEnabled(false);
  light->Show();
  EXPECT_FALSE(light->Target());
  EXPECT_FALSE(world.Find("TutorialBackground"));
  section->Get<Engine::Canvas>()->SetEnabled(true);
  // Skipping the target once doesn't use up the spotlight.
  light->Show();
  EXPECT_TRUE(light->Target() && world.Find("TutorialBackground"));
}

TEST_F(TutorialTest, ClosedCaptionsDontReappear) {
  App::RegisterTutorial(world);
  auto isSpeaking = [&] { return bool(ui->WindowManager.GetWindow("TutorialNarrator")); };
  // Say returns a function that ends this caption.
  std::function<void()> hush = Say({.Text = "Tap it", .IsCaption = true});
  EXPECT_TRUE(isSpeaking());
  hush();
  // The previous window is still closing, so this caption ends before it could be shown.
  hush = Say({.Text = "Aim", .IsCaption = true});
  hush();
  Wait(1);
  EXPECT_FALSE(isSpeaking());
  hush = Say({.Text = "Once more", .IsCaption = true});
  hush();
  // The earlier caption was ended before this one was requested, so its end must not affect the
  // new one.
  hush = Say({.Text = "And now", .IsCaption = true});
  Wait(1);
  EXPECT_TRUE(isSpeaking());
  hush();
  Wait(1);
}

TEST_F(TutorialTest, NarratorWaitsUntilInputIsPossible) {
  // A script with a single line of narration, started by the test through Begin.
  struct Greeting final : LessonScript {
    using LessonScript::LessonScript;
    void Begin() { Narrate({.Text = "Hello"}); }
  };
  App::RegisterTutorial(world);
  AddPlainWindow("GDPRWindow");
  auto isSpeaking = [&] { return bool(ui->WindowManager.GetWindow("TutorialNarrator")); };
  Part lesson("A");
  Greeting greeting(lesson);
  ui->WindowManager.OpenWindow("GDPRWindow");  // The lesson has to wait, because it could disable the "I agree" button.
  greeting.Begin();
  Wait(1);
  EXPECT_FALSE(isSpeaking());
  ui->WindowManager.CloseWindow("GDPRWindow");
  Wait(1);
  EXPECT_TRUE(isSpeaking());
  // Resetting the lesson also closes its narrator, so the second half begins without one.
  lesson.Reset();
  Wait(1);

  greeting.Begin();
  News{Types::MapRegionReady, "1", "1"}.Send();
  // While an action is loading, input is blocked, and the narrator has to wait as it did for the
  // window. The same text is needed below to end the loading.
  ui->ShowNetActionLoading(true, "the flag walks");
  Wait(1);
  EXPECT_FALSE(isSpeaking());
  ui->HideNetActionLoading("the flag walks");
  Frames(1, 0.02);  // The narrator has to appear immediately, because the next tap may start a fight.
  EXPECT_TRUE(isSpeaking());
  lesson.Reset();
  Wait(1);
}

TEST_F(TutorialTest, LessonsCanDisableComponents) {
  Ref<Engine::Object> screen = Make(
      R"({"anchor": "fill", "children": [{"name": "Card", "DragComponent": {}, "DropComponent": {}}, {"name": "Hint"}]})");
  Ref<Engine::Object> card = screen->Find("Card");
  // The card has no sprite button, and there is no object called "nobody". Both entries have to be
  // skipped without an error, and the drop component, which isn't listed, keeps its state.
  OnOffComponentsAction({{"Card", {{ComponentType::DRAG_COMP, false}, {ComponentType::SPRITE_BUTTON, false}}},
                         {"nobody", {{ComponentType::BATTLE_BUTTON, false}}}},
                        true)();
  EXPECT_FALSE(card->Get<Lib::Ui::DragComponent>()->IsEnabled());
  EXPECT_TRUE(card->Get<Lib::Ui::DropComponent>()->IsEnabled());
  ShowHideObjectsAction({"Card", "Hint", "nobody"}, false)();
  EXPECT_FALSE(card->IsActive() || screen->Find("Hint")->IsActive());
  // The hint is inactive at this point, so the action also has to find hidden objects.
  ShowHideObjectsAction({"Hint"}, true)();
  EXPECT_TRUE(screen->Find("Hint")->IsActive());
}

TEST_F(TutorialTest, TeamLessonNeverWeakensTeam) {
  for (int i = 1; i <= 10; i++) AddCard("A" + std::to_string(i), 3);
  // The first eight cards form the team, which leaves A9 and A10 as spares.
  for (int slot = 0; slot < 8; slot++) profile.Cards.Teams[0][slot] = "A" + std::to_string(slot + 1);
  std::unique_ptr<Part> lesson =
      Lessons::ChangeUnit({.Id = "ChangeUnit", .Condition1 = "l00_t00_tut1001", .Condition2 = "8"});
  struct {
    int weakestInTeam, spare, otherSpare;  // Levels.
    bool canStart;
  } cases[] = {{3, 1, 2, false}, {3, 3, 1, true}, {1, 1, 1, true}};
  // The lesson can start if the better spare card is at least as strong as the weakest card in the
  // team. In the first case, the best spare has level 2 against 3, so a change would weaken the
  // team; in the second, 3 against 3 is enough, and so is 1 against 1 in the third.
  for (const auto& [weakestInTeam, spare, otherSpare, canStart] : cases) {
    // A4 is in the team and the others have level 3, so this sets the level of the weakest member.
    AddCard("A4", weakestInTeam);
    AddCard("A9", spare);
    AddCard("A10", otherSpare);
    EXPECT_EQ(lesson->ConditionsFulfilled(), canStart) << weakestInTeam << spare << otherSpare;
  }
}
