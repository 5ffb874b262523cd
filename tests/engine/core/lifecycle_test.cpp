/*
 * Exercises the life of objects and components in a world: the order of hooks, destruction, scene
 * changes, transforms, sibling order and touches. The usual pattern is to build objects, run
 * frames with Frames and compare the gathered notes with one expected string, so a hook that runs
 * too early, too late or twice changes the text. HookRecorder writes such notes by itself, while
 * Script lets a test put its own code into a hook. Notes returns what was noted since its last
 * call, so a bare Notes() drops the notes of the setup.
 */
#include "engine/core/coroutine.h"
#include "engine/core/input.h"
#include "engine/system/log.h"
#include "engine/system/main_thread.h"
#include "world_test.h"

namespace {

using namespace Engine;

// Records each call to its hooks, together with the object's name.
struct HookRecorder : Component {
  void Record(const char* what) { WorldTest::Note(Owner()->Name + "." + what); }
  void Created() override { Record("created"); }
  void Enabled() override { Record("enabled"); }
  void Started() override { Record("started"); }
  void Frame() override { Record("frame"); }
  void LateFrame() override { Record("late"); }
  void Disabled() override { Record("disabled"); }
  void Destroyed() override { Record("destroyed"); }
};

// Runs callbacks of the test in its hooks.
struct Script : Component {
  std::function<void(Script&)> OnCreated, OnStarted, OnFrame, OnLate, OnDisabled, OnDestroyed;
  static inline std::function<void(Script&)> Next;  // For components that are created from templates.
  // Created runs inside Add, before the caller can set OnCreated on the new component. The static
  // Next is the way in, and it runs for each Script until it is replaced.
  void Created() override {
    Do(Next);
    Do(OnCreated);
  }
  void Started() override { Do(OnStarted); }
  void Frame() override { Do(OnFrame); }
  void LateFrame() override { Do(OnLate); }
  void Disabled() override { Do(OnDisabled); }
  void Destroyed() override { Do(OnDestroyed); }
  void Do(const std::function<void(Script&)>& what) {
    // Calling an empty std::function throws, so hooks that a test leaves unset are skipped here.
    if (what) what(*this);
  }
};

// Value is listed in FIELDS and Changed is not, which is the difference that the copying test
// relies on.
struct Plain : Component {
  int Value = 0;
  Event<> Changed;
  FIELDS(Value)
};

struct LifecycleTest : WorldTest {
  LifecycleTest() {
    world.Classes.Add<HookRecorder, Script, Plain>();
    // Next is static and outlives a test. Without the reset, a lambda that refers to the locals of
    // an earlier test could run in a later one.
    Script::Next = nullptr;
  }
  // Stores the text under the path plus ".json", then loads it by the path alone: "Prefabs/A" is
  // kept as "Prefabs/A.json". Problems found while loading fail the test.
  Ref<Object> AddTemplate(const char* path, const char* text) {
    world.Assets.AddText(std::string(path) + ".json", text);
    Ref<Object> root = world.Templates.Load(path);
    EXPECT_TRUE(world.Templates.Problems.empty());
    return root;
  }
  // B is switched off, and C is active itself but sits below B. This separates an object's own
  // switch from the state it gets from its parents.
  Ref<Object> Tree() {
    return AddTemplate(
        "Prefabs/A",
        R"({"HookRecorder": {}, "children": {"B": {"HookRecorder": {}, "active": false, "children": {"C": {"HookRecorder": {}}}}, "D": {"HookRecorder": {}}}})");
  }
};

}  // namespace

TEST_F(LifecycleTest, RunsHooksInOrder) {
  Ref<Object> a = Instantiate(Tree());
  EXPECT_EQ(a->Name, "A");
  // Created also runs for the inactive B and C, but Enabled has to wait until they are active in
  // the tree.
  EXPECT_EQ(Notes(), "A.created B.created C.created D.created A.enabled D.enabled");
  Frames(1);
  EXPECT_EQ(Notes(), "A.started D.started A.frame D.frame A.late D.late");
  a->Find("B")->SetActive(true);
  // Switching on B enables C as well, because nothing above C is inactive any more. Started
  // follows in the next frame.
  EXPECT_EQ(Notes(), "B.enabled C.enabled");
  Frames(1);
  // Hooks run in tree order and not in order of activation: B and C come between A and D although
  // they started later.
  EXPECT_EQ(Notes(), "B.started C.started A.frame B.frame C.frame D.frame A.late B.late C.late D.late");
  // This disables one component and leaves its object active, so D below it keeps running.
  a->Get<HookRecorder>()->SetEnabled(false);
  a->Find("B")->SetActive(false);
  EXPECT_EQ(Notes(), "A.disabled B.disabled C.disabled");
  a->Destroy();
  // The second call must change nothing. The notes below would otherwise contain hooks twice.
  a->Destroy();
  Frames(1);
  // Destroy waits for the end of the frame, so D still gets Frame and LateFrame. A, B and C were
  // disabled before and go straight to Destroyed, while D is disabled first.
  EXPECT_EQ(Notes(), "D.frame D.late A.destroyed B.destroyed C.destroyed D.disabled D.destroyed");
  EXPECT_FALSE(a);
}

TEST_F(LifecycleTest, StartsNewObjectsBeforeDrawing) {
  Ref<Script> script = Object::New("maker")->Add<Script>();
  world.Draw.Add([] { Note("draw"); });
  script->OnFrame = [](Script& self) {
    self.OnFrame = nullptr;
    Object::New("early")->Add<HookRecorder>();
  };
  script->OnLate = [](Script& self) {
    self.OnLate = nullptr;
    Object::New("late")->Add<HookRecorder>();
  };
  Frames(1);
  // An object made during Frame is started and gets LateFrame in the same frame, but no Frame. One
  // made during LateFrame is just started, still ahead of drawing, so nothing is drawn before its
  // Started has run.
  EXPECT_EQ(Notes(),
            "early.created early.enabled early.started late.created late.enabled early.late late.started draw");
}

TEST_F(LifecycleTest, SearchesSkipDestroyedObjects) {
  Ref<Object> parent = Object::New("parent");
  Ref<Object> child = Object::New("child", parent);
  Ref<Object> inner = Object::New("inner", child);
  Ref<Script> script = child->Add<Script>();
  script->OnLate = [](Script&) { Note("late"); };
  script->OnStarted = [](Script&) { Note("never started"); };
  // From here until the end of the frame the child is dying: still in memory and in the raw child
  // list, but hidden from searches that start above it.
  child->Destroy();
  EXPECT_TRUE(inner->IsDying());
  EXPECT_FALSE(parent->Find("inner"));
  EXPECT_FALSE(parent->FindInChildren<Script>());
  EXPECT_EQ(parent->ChildCount(), 0);
  EXPECT_EQ(parent->RawChildCount(), 1);
  EXPECT_FALSE(world.Find("child"));
  // Copying the parent leaves out its dying child, so the copy has no children at all.
  EXPECT_EQ(Instantiate(parent)->RawChildCount(), 0);
  EXPECT_EQ(child->Find("inner"), inner);  // Searches that start in the destroyed object work as usual.
  Ref<Object> saved = Object::New("saved", child);
  // An object that leaves a dying parent before the frame ends is no longer dying and survives.
  saved->SetParent(nullptr);
  EXPECT_FALSE(saved->IsDying());
  Frames(1);
  // Being destroyed before its first frame costs the script its Started, yet LateFrame still runs.
  EXPECT_EQ(Notes(), "late");
  EXPECT_FALSE(child || inner || script);
  EXPECT_TRUE(saved);
}

TEST_F(LifecycleTest, DestroyHooksCanSaveChildren) {
  Ref<Object> tray = Object::New("tray");
  Ref<Object> card = Object::New("card", tray);
  card->Add<HookRecorder>();
  Object::New("other", tray)->Add<HookRecorder>();
  // The Destroyed hook of a parent runs before its children are destroyed, so it is the last
  // chance to move a child out.
  tray->Add<Script>()->OnDestroyed = [](Script& self) { self.Find("card")->SetParent(nullptr); };
  Notes();
  tray->DestroyNow();
  // The card is neither disabled nor destroyed, as it had already left the tray when the
  // children's turn came.
  EXPECT_EQ(Notes(), "other.disabled other.destroyed");
  EXPECT_TRUE(card->IsActive());
}

TEST_F(LifecycleTest, ObjectsCanDestroyThemselvesImmediately) {
  Ref<Object> object = Object::New("bomb");
  Ref<Script> script = object->Add<Script>();
  script->OnFrame = [object](Script& self) {
    self.Owner()->DestroyNow();
    // The reference turns false at once, although the hook of the same object is still running.
    EXPECT_FALSE(object);
    // The memory of the destroyed object is valid until the end of the frame.
    Note(self.Owner()->Name);
    EXPECT_THROW(Object::New("child", object), Error);  // Nothing can be added to a destroyed object.
    EXPECT_THROW(self.Owner()->Add<HookRecorder>(), Error);
  };
  // Calls DestroyNow on an object that is already being destroyed. This must not run the hook
  // again, or the recursion would not end.
  script->OnDestroyed = [](Script& self) { self.Owner()->DestroyNow(); };
  Frames(2);
  EXPECT_EQ(Notes(), "bomb");

  Ref<Object> holder = Object::New("holder");
  Ref<HookRecorder> recorder = holder->Add<HookRecorder>();
  // Destroying a component works like destroying an object: Get stops finding it at once, while
  // the reference holds until the end of the frame.
  recorder->Destroy();
  EXPECT_FALSE(holder->Get<HookRecorder>());
  EXPECT_TRUE(recorder);
  Frames(1);
  EXPECT_FALSE(recorder);
  // There is no "holder.started", because the component was already dying when its first frame
  // began.
  EXPECT_EQ(Notes(), "holder.created holder.enabled holder.frame holder.late holder.disabled holder.destroyed");
}

TEST_F(LifecycleTest, ErrorsEndOnlyTheirOwnHook) {
  std::string logged;
  Subscription subscription = Logged.Add([&](const std::string& text, const std::string& trace, Severity severity) {
    // Gives entries such as "text@place!", where the mark tells exceptions from other severities.
    logged += text + "@" + trace + (severity == Severity::Exception ? "!" : "?");
  });
  Ref<Object> object = Object::New("bad");
  Ref<Script> script = object->Add<Script>();
  // Find returns null here, and the call through the null reference throws. This must end the
  // Frame of this script alone, so the recorder on the same object still gets its hooks.
  script->OnFrame = [](Script& self) { self.Find("nowhere")->SetActive(false); };
  object->Add<HookRecorder>();
  Notes();
  Frames(1);
  EXPECT_EQ(Notes(), "bad.started bad.frame bad.late");
  EXPECT_EQ(logged, "Engine::Object is null or has been destroyed@Script on /bad.Frame!");
  Script::Next = [](Script&) { throw Error("no"); };
  // An error in Created is logged and does not come out of Add, so the caller still gets its
  // component.
  EXPECT_NO_THROW(Object::New("worse")->Add<Script>());
  MainThread::Post([] { throw Error("posted"); });
  Frames(1);
  EXPECT_NE(logged.find("posted@a posted call!"), std::string::npos);
  // The handler refers to a local string, so it has to go before the test returns.
  Logged.Remove(subscription);
}

TEST_F(LifecycleTest, CopiesValuesButNotHandlers) {
  Ref<Object> original = Object::New("original");
  original->Tag = "unit";
  original->SetLocalPosition({1, 2, 3});
  Ref<Plain> plain = original->Add<Plain>();
  plain->Value = 7;
  plain->Changed.Add([] {});
  plain->SetEnabled(false);
  // Copying a component copies its whole object and returns the matching component of the copy.
  Ref<Plain> copy = Instantiate(plain);
  EXPECT_EQ(copy->Owner()->Name, "original");
  EXPECT_EQ(copy->Owner()->Tag, "unit");
  EXPECT_EQ(copy->Owner()->Position(), Vector3(1, 2, 3));
  EXPECT_NE(copy->Owner()->Id, original->Id);
  EXPECT_EQ(copy->Value, 7);
  EXPECT_FALSE(copy->Changed.HasListeners());
  EXPECT_FALSE(copy->IsEnabled());
}

TEST_F(LifecycleTest, SceneChangeKeepsMarkedObjects) {
  AddTemplate("Scenes/Game", R"({"children": [
    {"name": "First", "Script": {}}, {"name": "Second", "HookRecorder": {}, "children": {"Deep": {"HookRecorder": {}}}}, {"name": "Third", "active": false}]})");
  world.SceneLoaded.Add([](const std::string& name) { Note("loaded " + name); });
  Script::Next = [&](Script&) {
    EXPECT_TRUE(world.Find("Deep"));  // All objects exist before the first hook runs.
    EXPECT_TRUE(world.FindPath("/Third"));
    // First comes first in the tree, so its Created runs before Second is created or enabled.
    // Moving Second below the inactive Third means that Second and Deep get Created but no
    // Enabled.
    world.Find("Second")->SetParent(world.FindPath("/Third"));
  };
  Ref<Object> old = Object::New("old"), kept = Object::New("kept");
  old->Add<HookRecorder>();
  // Keep is called on the child, yet the root above it has to survive the scene change too.
  Object::New("below", kept)->Keep();
  Notes();
  world.LoadScene("Game");
  // LoadScene only requests the change. The old objects live through one more full frame and are
  // destroyed before the first Created of the new scene.
  EXPECT_TRUE(old);
  Frames(1);
  EXPECT_EQ(Notes(),
            "old.started old.frame old.late old.disabled old.destroyed Second.created Deep.created loaded Game");
  EXPECT_FALSE(old);
  EXPECT_TRUE(kept);

  // An object that leaves a kept parent is still kept.
  Ref<Object> unit = kept->Find("below");
  unit->SetParent(nullptr);
  world.LoadScene("Nowhere");
  Frames(1);
  EXPECT_TRUE(unit);
  EXPECT_FALSE(world.Find("First"));
}

TEST_F(LifecycleTest, AppRootRunsFirst) {
  Object::New("a")->Add<HookRecorder>();
  Ref<HookRecorder> root = Object::New("root")->Add<HookRecorder>();
  world.SetAppRoot(root);
  MainThread::Post([] { Note("posted"); });
  Notes();
  Frames(2);
  // The app root was made after "a", but its Started and Frame come before posted calls and all
  // other objects, and its LateFrame comes last.
  EXPECT_EQ(Notes(),
            "root.started root.frame posted a.started a.frame a.late root.late root.frame a.frame a.late root.late");
  root->Owner()->DestroyNow();
  Frames(1);
}

TEST_F(LifecycleTest, KeepsWorldTransformWhenReparented) {
  Ref<Object> mirror = Object::New("mirror"), child = Object::New("child");
  mirror->SetLocalPosition({10, 0, 0});
  mirror->SetLocalScale({-2, 2, 1});
  mirror->SetLocalRotation(90);
  child->SetLocalPosition({3, 4, 5});
  child->SetLocalRotation(30);
  // By default the world transform is kept and the local one is recomputed: world (3, 4) becomes
  // (-2, 3.5) inside the mirror. Both scale factors of the mirror have size 2, so the turned child
  // is not skewed.
  child->SetParent(mirror);
  EXPECT_NEAR(child->Position().x, 3, 1e-5);
  EXPECT_NEAR(child->Position().y, 4, 1e-5);
  EXPECT_NEAR(child->Rotation(), 30, 1e-4);
  EXPECT_NEAR(child->Scale().x, 1, 1e-5);
  Vector3 point = child->ToWorld({1, 1, 1});
  EXPECT_NEAR(child->ToLocal(point).x, 1, 1e-4);
  EXPECT_NEAR(child->ToLocal(point).y, 1, 1e-4);

  uint32_t moves = child->WorldVersion();
  mirror->SetLocalX(11);
  // Moving the parent must change the child's version too, as its world position depends on both.
  EXPECT_NE(child->WorldVersion(), moves);
  child->SetParent(nullptr, KeepTransform::Local);
  // Inside the mirror the scale was 1 / -2 = -0.5. KeepTransform::Local carries that number over
  // instead of restoring the world scale of 1.
  EXPECT_NEAR(child->LocalScale().x, -0.5f, 1e-5);
  EXPECT_THROW(mirror->SetParent(mirror), Error);
  mirror->SetLocalScale({0, 1, 0});
  EXPECT_EQ(mirror->ToLocal({50, 50, 50}).z, 0);  // With a scale of 0, the results are still finite.
  // Keeping the world transform would mean dividing by the scale of 0, so this checks that no
  // infinity or NaN gets into the child.
  child->SetParent(mirror);
  EXPECT_TRUE(std::isfinite(child->LocalPosition().x) && std::isfinite(child->LocalScale().x));
}

TEST_F(LifecycleTest, SortsSiblings) {
  Ref<Object> parent = Object::New("parent");
  for (const char* name : {"a", "b", "c", "d"}) Object::New(name, parent);
  auto order = [&] {
    std::string names;
    for (const Ref<Object>& child : parent->Children()) names += child->Name;
    return names;
  };
  parent->Find("a")->SetLastSibling();
  EXPECT_EQ(order(), "bcda");
  parent->Find("d")->SetSiblingIndex(0);
  EXPECT_EQ(order(), "dbca");
  parent->Find("b")->Destroy();
  // The index counts living children: without the dying b the order is d, c, a, and moving a to 1
  // gives d, a, c.
  parent->Find("a")->SetSiblingIndex(1);
  EXPECT_EQ(order(), "dac");
  EXPECT_EQ(parent->Find("c")->SiblingIndex(), 2);
  EXPECT_LT(world.TreeOrder(*parent->Find("a")), world.TreeOrder(*parent->Find("c")));
}

TEST_F(LifecycleTest, FrontmostColliderGetsTouch) {
  struct TestViewer : Viewer {
    bool IsLayerVisible(int layer) const override { return layer == 0; }
    float Depth() const override { return 0; }
    bool IsOnScreen() const override { return true; }
    Vector3 ToWorld(Vector2 pixel, float z) const override { return {pixel, z}; }
  } viewer;
  struct Pad : Component {
    void PointerDown() override { WorldTest::Note(Owner()->Name + ".down"); }
    void PointerUp(bool isStillOver) override { WorldTest::Note(Owner()->Name + (isStillOver ? ".click" : ".up")); }
  };
  world.Pointer.Viewers.push_back(&viewer);
  auto pad = [&](const char* name, float x, float z) {
    Ref<Object> object = Object::New(name);
    object->SetLocalPosition({x, 0, z});
    object->Add<BoxCollider>()->Size = {10, 10};
    return object;
  };
  // All three pads cover x = 3, and a smaller z is nearer. The deaf pad lies in front of both
  // others but has no handler, so presses pass through it to the front pad.
  Ref<Object> back = pad("back", 0, 5), front = pad("front", 4, 1), withoutHandler = pad("deaf", 0, 0);
  back->Add<Pad>();
  front->Add<Pad>();
  Input.Press(0, {3, 0});
  Input.Release(0, {3, 0});  // The press and the release are handled in separate frames.
  Frames(2);
  EXPECT_EQ(Notes(), "front.down front.click");
  front->Get<BoxCollider>()->SetEnabled(false);
  Input.Press(0, {3, 0});
  Frames(1);
  // The release is far from the pad that was pressed. That pad still gets its PointerUp, but with
  // isStillOver false.
  Input.Release(0, {30, 0});
  Frames(1);
  EXPECT_EQ(Notes(), "back.down back.up");
  // With false as the second argument, an object without a handler counts as well.
  EXPECT_EQ(world.Pointer.ObjectAt({0, 0}, false), withoutHandler);
}
