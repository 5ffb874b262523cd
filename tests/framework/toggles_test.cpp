/*
 * Builds small object trees from JSON templates and checks how toggles, groups, sorting layers,
 * anchors and skippable waits change them. The fixture registers the component kinds and adds two
 * colour presets, then `Make` turns a text into live objects. The tests call the framework
 * directly and read the resulting component values. Only the test of waits has to run frames.
 */
#include "framework/toggles.h"

#include <gtest/gtest.h>

#include "engine/canvas/register.h"
#include "engine/core/register.h"
#include "engine/core/world.h"
#include "engine/draw/camera.h"
#include "engine/draw/register.h"
#include "framework/layers.h"
#include "framework/rect_extensions.h"
#include "framework/register.h"
#include "framework/wait_routine.h"

namespace {

using namespace Kelvar;
using namespace Engine;

// Registration has to come before `Make`, because the templates refer to components by the names
// that are registered here.
struct TogglesTest : testing::Test {
  TogglesTest() {
    RegisterCore(world.Classes);
    RegisterDraw(world);
    RegisterCanvas(world);
    RegisterFramework(world);
    world.Assets.AddText("Data/Styles/Red.json", R"({"kind": "ColorStylePreset", "Color": "#ff0000"})");
    world.Assets.AddText("Data/Styles/Blue.json", R"({"kind": "ColorStylePreset", "Color": "#0000ff"})");
  }
  // Stores the text under one fixed path and instantiates it. A template that loads with problems
  // fails the test here, before misleading results show up further down.
  Ref<Object> Make(const char* text) {
    world.Assets.AddText("Prefabs/T.json", text);
    Ref<Object> made = Instantiate(world.Templates.Load("Prefabs/T"));
    EXPECT_TRUE(world.Templates.Problems.empty());
    return made;
  }
  World world;
};

}  // namespace

TEST_F(TogglesTest, ApplyStateToTargets) {
  Ref<Object> root = Make(R"({
    "ToggleList": {"Toggles": [{"Target": "Badge", "ChangeVisibility": true, "OffStateSet": "Deactivate",
                                "ChangeColor": true, "OnColor": "Data/Styles/Red", "OffColor": "Data/Styles/Blue"}],
                   "ToggleableBehaviours": ["Icon", "Both"]},
    "children": {
      "Badge": {"Image": {}}, "Icon": {"Image": {}, "ToggleImage": {"ChangeColor": true, "VisibleOffState": false}},
      "Both": {"ToggleSceneObject": {"OnSceneObject": "/Lamp", "OffSceneObject": "/Lamp"}}, "Lamp": {}}})");
  Ref<Image> badge = root->Find("Badge")->Get<Image>(), icon = root->Find("Icon")->Get<Image>();
  Ref<ToggleList> list = root->Get<ToggleList>();
  // Lamp is both the on and the off object of the same toggle. State true first switches it on and
  // then, as the off object, switches it off again.
  list->SetState(true);
  EXPECT_EQ(badge->Color, (Color{1, 0, 0, 1}));
  EXPECT_FALSE(root->Find("Lamp")->IsActive());  // OffSceneObject is updated last.
  // Green is neither of the preset colours, so if switching off recoloured the hidden icon, the
  // last colour check would notice.
  icon->Color = {0, 1, 0, 1};
  list->SetState(false);
  // The two ways of hiding differ: "Deactivate" makes the whole object of the badge inactive,
  // while the icon only has its Image component disabled.
  EXPECT_FALSE(badge->Owner()->IsActive());
  EXPECT_EQ(badge->Color, (Color{1, 0, 0, 1}));  // Hidden objects keep their look.
  EXPECT_FALSE(icon->IsEnabled());
  EXPECT_EQ(icon->Color, (Color{0, 1, 0, 1}));
  EXPECT_FALSE(world.Assets.Load<SpriteStylePreset>("Data/Styles/Red"));  // The file contains another kind of preset.
}

TEST_F(TogglesTest, GroupsSwitchRangeOfItems) {
  Ref<Object> root = Make(R"({"ToggleItemsGroup": {"Items": "Stars/*"}, "children": {"Stars": {"children": [
    {"name": "0", "ToggleSceneObject": {}}, {"name": "1", "ToggleSceneObject": {}}, {"name": "2", "ToggleSceneObject": {}}]}}})");
  Ref<ToggleItemsGroup> group = root->Get<ToggleItemsGroup>();
  // Writes one digit per item in the group's order, so "110" means that the first two of three
  // items are on.
  auto states = [&] {
    std::string all;
    for (const auto& item : group->Items) all += item->State() ? '1' : '0';
    return all;
  };
  group->Setup(true, 0, 2);
  EXPECT_EQ(states(), "110");
  // The range starts at item 1 and reaches past the last of the three items, which is allowed.
  // Item 0 lies before the range and goes off, although the previous call had switched it on.
  group->Setup(true, 1, 5);
  EXPECT_EQ(states(), "011");
  group->Setup(false, 2, -1);
  EXPECT_EQ(states(), "001");
}

TEST_F(TogglesTest, SortingLayerAppliesToWholeTree) {
  Ref<Object> root =
      Make(R"({"SpriteRenderer": {"Order": 2}, "children": {"Dust": {"active": false, "ParticleSystem": {}}}})");
  // The given order is added to the one each renderer has: 2 + 5 = 7 for the root and 0 + 5 = 5
  // for Dust. Inactive children are changed too, and an unknown layer name throws.
  Layers::SetSortingLayer(*root, "UI2", 5);
  EXPECT_EQ(root->Get<Renderer>()->Order, 7);
  EXPECT_EQ(root->Find("Dust")->Get<Renderer>()->Order, 5);
  EXPECT_EQ(root->Find("Dust")->Get<Renderer>()->Layer, SortingLayer::UI2);
  EXPECT_THROW(Layers::SetSortingLayer(*root, "Sky", 0), Error);
}

TEST_F(TogglesTest, AnchorPresetsPositionRectangles) {
  Ref<Rectangle> rect = Make(R"({"Rectangle": {}})")->Get<Rectangle>();
  SetAnchor(*rect, AnchorPresets::StretchAll, 10, 20);
  EXPECT_EQ(rect->AnchoredPosition(), Vector2(10, 20));
  EXPECT_EQ(rect->AnchorMax(), Vector2(1, 1));
  SetAnchor(*rect, AnchorPresets::BottomStretch, 1, 2);
  EXPECT_EQ(rect->AnchoredPosition(), Vector2(1, 2));
  EXPECT_EQ(rect->AnchorMax(), Vector2(1, 1));
  SetPivot(*rect, PivotPresets::BottomRight);
  EXPECT_EQ(rect->Pivot(), Vector2(1, 0));
}

TEST_F(TogglesTest, WaitsAreSkippedSeparately) {
  struct Steps {
    // The coroutine keeps only references, so `wait` and `steps` must outlive its last resumption.
    static Coroutine Play(WaitRoutine& wait, int& steps) {
      for (;;) {
        co_await wait.Start(10);
        steps++;
      }
    }
  };
  Ref<ToggleList> owner = Object::New("owner")->Add<ToggleList>();
  WaitRoutine first, second;
  int firstSteps = 0, secondSteps = 0;
  Engine::Run(owner, Steps::Play(first, firstSteps));
  Engine::Run(owner, Steps::Play(second, secondSteps));
  // The skipped wait ends and the loop begins another one of 10 seconds. The five frames of 1
  // second finish neither that one nor the second routine's wait, so the counts stay at 1 and 0.
  first.Skip();
  for (int i = 0; i < 5; i++) world.RunFrame(1);
  EXPECT_EQ(firstSteps, 1);
  EXPECT_EQ(secondSteps, 0);
}
