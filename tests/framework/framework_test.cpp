/*
 * Checks the helpers that game code uses to find objects, delay calls, reach services and send
 * events. The tests build small object trees by hand and run frames of 0.1 seconds. Callbacks
 * append short words to one string, so a single comparison shows which calls were made and in
 * which order. Services and calls at the end of the frame depend on an AGame component in the
 * world, and some tests check what happens without one.
 */
#include <gtest/gtest.h>

#include "engine/canvas/label.h"
#include "engine/core/register.h"
#include "engine/core/world.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/system/clock.h"
#include "framework/animation_help.h"
#include "framework/behaviour_god.h"
#include "framework/event_aggregator.h"
#include "framework/frame_updater.h"
#include "framework/id_utils.h"
#include "framework/invoke.h"
#include "framework/register.h"
#include "framework/scene_objects.h"
#include "framework/service_locator.h"

namespace {

using namespace Kelvar;

struct FrameworkTest : testing::Test {
  void Frames(int count) {
    for (int i = 0; i < count; i++) world.RunFrame(0.1);
  }
  // The callback keeps the pointer to the text and not a copy, so it should be given a literal.
  std::function<void()> Note(const char* what) {
    return [this, what] { notes += what; };
  }
  Engine::World world;
  std::string notes;
};

struct Screen : Core::BehaviourGod {
  int Shown = 0;
  // The parameter has to hold exactly an int. With any other type, any_cast throws.
  void Init(const std::any& param) override { Shown = std::any_cast<int>(param); }
};

class IAds {
public:
  virtual ~IAds() = default;
  virtual int Count() = 0;
};
struct Ads : AServiceManager<IAds> {
  int Count() override { return 3; }
};

// Notifies and saves once per frame, however often its coins change.
struct Wallet : Engine::Component {
  Event<> OnChanged;
  int Coins = 0;
  int SavedCoins = 0;
  int Saves = 0;
  void Gain(int coins, const Tracked* source = nullptr) {
    Coins += coins;
    AGame::AddEOFSignal(OnChanged, *this);
    // The source is part of the callback's identity: the same method with another source is a
    // separate entry and runs separately.
    AGame::AddEOFCallback<&Wallet::Save>(this, source);
  }
  void Save() {
    SavedCoins = Coins;
    Saves++;
  }
};

}  // namespace

TEST_F(FrameworkTest, FindsParentsChildrenAndPaths) {
  Ref<Object> canvas = Object::New("Canvas"), panel = Object::New("Panel", canvas), icon = Object::New("Icon", panel);
  Object::New("Icon", canvas)->SetActive(false);
  Ref<Screen> outer = canvas->Add<Screen>(), inner = panel->Add<Screen>();
  // The search begins above the object itself, so a component never finds itself as its parent.
  EXPECT_EQ(inner->FindParent<Screen>(), outer);
  EXPECT_FALSE(outer->FindParent<Screen>());
  EXPECT_EQ(inner->FindParent("Canvas"), canvas);
  EXPECT_FALSE(inner->FindParent("Panel"));
  outer->Init(5);
  EXPECT_EQ(outer->Shown, 5);

  std::vector<Ref<Object>> icons;
  FindAllDeep(*canvas, "Icon", icons);
  // Includes the inactive icon directly below the canvas.
  EXPECT_EQ(icons.size(), 2u);
  // Gives one result for each name that exists. The missing name is skipped and leaves no empty
  // entry.
  EXPECT_EQ(FindDeep(*canvas, {"Panel", "None", "Icon"}).size(), 2u);
  EXPECT_EQ(GetTransformPathExceptRoot(*icon), "/Panel/Icon");
  // A root has nothing below it to name, so its own name is used instead of an empty path.
  EXPECT_EQ(GetTransformPathExceptRoot(*canvas), "/Canvas");
  std::vector<Ref<Screen>> top;
  GetTopComponentsInChildren(*canvas, top);
  // The inner screen isn't listed, because the search stops at the first match on each branch.
  EXPECT_EQ(top.size(), 1u);
  SetLayer(*canvas, 2, true);
  EXPECT_EQ(icons[1]->Layer, 2);
  SortChildren(*canvas, [](const Object& a, const Object& b) { return a.Name < b.Name; });
  EXPECT_EQ(canvas->Child(0)->Name, "Icon");
  DestroyChildrenImmediate(*canvas, {panel});
  EXPECT_EQ(canvas->RawChildCount(), 1);
}

TEST_F(FrameworkTest, SchedulesCalls) {
  Ref<FrameUpdater> updater = Object::New("EndFrameScheduler")->Add<FrameUpdater>();
  InvokeInFrames(updater, Note("now "), 0);
  EXPECT_EQ(notes, "now ");
  notes.clear();
  InvokeInFrames(updater, Note("two "), 2);
  InvokeWhen(
      updater, [this] { return !notes.empty(); }, Note("when "));
  updater->Schedule(Note("end "), false, true);
  Subscription each = updater->Schedule(Note("each "), true, false);
  updater->Schedule(Note("after "), 0.2f);
  Frames(1);
  // The condition is met in the first frame, because the repeated call writes its note before the
  // condition is checked.
  EXPECT_EQ(notes, "each when end ");
  updater->Stop(each);
  Frames(2);
  EXPECT_EQ(notes, "each when end two after ");
  // A call can't both be repeated and wait for the end of the frame. Such a call, or a missing
  // callback, is refused when it is scheduled and not when it is due.
  EXPECT_THROW(updater->Schedule(Note(""), true, true), Error);
  EXPECT_THROW(InvokeAfterTime(updater, nullptr, 1), Error);
}

TEST_F(FrameworkTest, ServicesAreFoundOnceRegistered) {
  EXPECT_FALSE(AGame::Service<IAds>());
  Ref<Object> game = Object::New("Game");
  game->Add<AGame>();
  // The service doesn't exist yet, so both callbacks wait. They run in the order of their
  // registration as soon as the service is added.
  AGame::WhenService<IAds>([this](IAds& ads) { notes += "first" + std::to_string(ads.Count()); });
  AGame::WhenService<IAds>([this](IAds&) { notes += " second"; });
  Ref<Object> service = Object::New("Ads");
  service->Add<Ads>();
  EXPECT_EQ(notes, "first3 second");
  // Registering also moves the object of the service below the game object.
  EXPECT_EQ(service->Parent(), game);
  EXPECT_EQ(AGame::Service<IAds>()->Count(), 3);
  // The service is present now, so the callback runs during this call.
  AGame::WhenService<IAds>([this](IAds&) { notes += " third"; });
  EXPECT_EQ(notes, "first3 second third");
  service->DestroyNow();
  EXPECT_FALSE(AGame::Service<IAds>());
  game->DestroyNow();
  // Without an AGame, nothing can store the callback, so it is dropped and never runs.
  AGame::WhenService<IAds>([](IAds&) { FAIL(); });
}

TEST_F(FrameworkTest, EndOfFrameCallsRunOnceHoweverOftenAdded) {
  Object::New("Early")->Add<Wallet>()->Gain(1);  // Has no effect, because there is no AGame yet.
  Object::New("Game")->Add<AGame>();
  Ref<Wallet> wallet = Object::New("Wallet")->Add<Wallet>();
  wallet->OnChanged.Add([&] { notes += std::to_string(wallet->Coins) + " "; });
  for (int frame = 0; frame < 2; frame++) {
    for (int i = 0; i < 3; i++) wallet->Gain(10);
    EXPECT_TRUE(AGame::ContainsEOFSignal(wallet->OnChanged));
    Frames(1);
    EXPECT_FALSE(AGame::ContainsEOFSignal(wallet->OnChanged));
  }
  // Frames without a change must not repeat the calls, because the queue is emptied when it has
  // run.
  Frames(2);
  EXPECT_EQ(notes, "30 60 ");
  EXPECT_EQ(wallet->SavedCoins, 60);
  EXPECT_EQ(wallet->Saves, 2);

  // A callback that is linked to an object is only found if that object is specified.
  Ref<Object> chest = Object::New("Chest");
  wallet->Gain(1, &*chest);
  EXPECT_FALSE(AGame::ContainsEOFCallback<&Wallet::Save>(&*wallet));
  EXPECT_FALSE(AGame::RemoveEOFCallback<&Wallet::Save>(&*wallet));
  EXPECT_TRUE(AGame::ContainsEOFCallback<&Wallet::Save>(&*wallet, &*chest));
  EXPECT_TRUE(AGame::RemoveEOFCallback<&Wallet::Save>(&*wallet, &*chest));
  EXPECT_FALSE(AGame::RemoveEOFCallback<&Wallet::Save>(&*wallet, &*chest));
  // Gain has queued the signal as well. With both entries removed, the next frame neither saves
  // nor notifies.
  EXPECT_TRUE(AGame::RemoveEOFSignal(wallet->OnChanged));
  Frames(1);
  EXPECT_EQ(wallet->Saves, 2);
  wallet->Gain(1);
  wallet->Gain(1, &*chest);
  Frames(1);
  // The two calls of Gain differ in their source, so Save runs twice, from 2 to 4. The signal is
  // the same in both cases and is raised once, with 60 + 3 = 63 coins.
  EXPECT_EQ(wallet->Saves, 4);
  EXPECT_EQ(notes, "30 60 63 ");
}

TEST_F(FrameworkTest, EndOfFrameCallsCanAddOthersOrFail) {
  Object::New("Game")->Add<AGame>();
  Ref<Wallet> first = Object::New("First")->Add<Wallet>(), second = Object::New("Second")->Add<Wallet>();
  first->OnChanged.Add([&] {
    notes += "first ";
    first->Gain(0);  // Isn't raised again in the same frame.
    second->Gain(5);
    throw Error("Stops only this signal");
  });
  second->OnChanged.Add([&] { notes += "second "; });
  first->Gain(5);
  // Runs more frames than needed, to show that the signal added during its own call doesn't come
  // back later either.
  Frames(3);
  EXPECT_EQ(notes, "first second ");
  EXPECT_EQ(second->SavedCoins, 5);

  second->Gain(1);
  // The owner disappears while its calls are still queued. They have to be dropped, or they would
  // reach a destroyed component.
  second->Owner()->DestroyNow();
  Frames(1);
  EXPECT_EQ(notes, "first second ");
}

TEST_F(FrameworkTest, SetAlphaSkipsHiddenObjectsByDefault) {
  Ref<Object> unit = Object::New("Unit"), hidden = Object::New("Hidden", unit);
  Ref<Engine::SpriteRenderer> body = unit->Add<Engine::SpriteRenderer>(),
                              shield = hidden->Add<Engine::SpriteRenderer>();
  hidden->SetActive(false);
  SetAlpha(unit, 0.5f);
  EXPECT_EQ(body->Color, Color(1, 1, 1, 0.5f));
  EXPECT_EQ(shield->Color.a, 1);
  // The last argument includes inactive objects. A missing object is accepted as well and does
  // nothing.
  SetAlpha(unit, 0, true);
  EXPECT_EQ(shield->Color.a, 0);
  SetAlpha(nullptr, 1);
  SetSpriteRenderers(*unit, true);
  EXPECT_TRUE(hidden->IsActive());
}

TEST_F(FrameworkTest, HighPriorityHandlersRunFirst) {
  using Priority = EventAggregator::HandlerPriority;
  struct Won {
    int Coins;
  };
  EventAggregator events;
  auto note = [this](const char* what) { return [this, what](Won&) { notes += what; }; };
  events.Register<Won>(note("A"));
  events.Register<Won>(note("B"), Priority::Normal, true);
  Subscription c = events.Register<Won>(note("C"));
  events.Register<Won>([&](Won& won) { notes += std::to_string(won.Coins); }, Priority::High);
  events.Trigger(Won{5});
  // The high priority comes first. Within the same priority, the newest handler is called first,
  // so C comes before B and A.
  EXPECT_EQ(notes, "5CBA");
  // B was registered for a single call and is gone after the first event, which leaves three of
  // four handlers.
  EXPECT_EQ(events.GetNumberOfHandlers(), 3);

  notes.clear();
  Ref<Screen> screen = Object::New("Screen")->Add<Screen>();
  Engine::CoroutineHandle waiting = Engine::Run(screen, WaitForEvent<Won>(&events));
  events.Unregister(c);
  Subscription stops = events.Register<Won>([&](Won&) { events.StopPropagation(); }, Priority::High);
  events.Trigger(Won{6});
  EXPECT_EQ(notes, "6");  // Handlers of the same priority are still called.
  events.Unregister(stops);
  events.Trigger(Won{7});
  // A is the only normal handler left that writes a note, because C was removed and B has had its
  // single call.
  EXPECT_EQ(notes, "67A");
  Frames(1);
  EXPECT_FALSE(waiting.IsRunning());

  notes.clear();
  events.Register<Won>([](Won&) { throw Error("no"); }, Priority::High);
  EXPECT_THROW(events.Trigger(Won{8}), Error);
  events.DelayExceptionsOnTrigger = true;
  EXPECT_THROW(events.Trigger(Won{9}), Error);
  // A handler that fails ends the calls of its own priority, so neither 8 nor 9 is noted. With
  // delayed exceptions, the lower priority still runs before the error is thrown, which adds the
  // A.
  EXPECT_EQ(notes, "A");
}

TEST_F(FrameworkTest, AnimationsStartAtRandomTimes) {
  Engine::RegisterCore(world.Classes);
  RegisterFramework(world);
  world.Assets.AddText(
      "Animations/Wave.json",
      R"({"clips": {"Wave": {"loop": true, ".x": [[0, 0], [1, 1, "linear"]], "events": [[0.5, "OnAnimationEvent", 3]]}}})");
  world.Assets.AddText(
      "Prefabs/Wave.json",
      R"({"Animator": {"Animation": "Animations/Wave"}, "AnimationHelpController": {}, "AnimationRandomizer": {"Randomized": ".", "SpeedUp": 2}})");
  Ref<Engine::Object> wave = Engine::Instantiate(world.Templates.Load("Prefabs/Wave"));
  int sum = 0;
  // The event in the middle of the clip carries the number 3, so two passes add up to 6.
  wave->Get<AnimationHelpController>()->OnEventWithIndex = [&](int index) { sum += index; };
  Frames(1);
  EXPECT_EQ(wave->Get<Engine::Animator>()->Speed, 2);
  float start = wave->LocalPosition().x;
  EXPECT_GT(start, 0);
  Frames(10);  // The clip is played twice.
  EXPECT_EQ(sum, 6);
}

TEST(IDUtils, CombinesRandomNumberAndTime) {
  Engine::Clock::UseManualTime(0x0102030405);
  std::string one = IDUtils::GeneratePseudoUUID(), other = IDUtils::GeneratePseudoUUID();
  // The second half is the time as eight bytes with the lowest byte first, so 0x0102030405 begins
  // with 05. The first 16 characters are random and keep ids from the same moment apart.
  EXPECT_EQ(one.substr(16), "0504030201000000");
  EXPECT_EQ(one.size(), 32u);
  EXPECT_NE(one, other);
  // The clock is shared by the whole process, so tests that run later would otherwise see the
  // frozen time.
  Engine::Clock::UseSystemTime();
}
