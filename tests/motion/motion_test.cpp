/*
 * Builds small object trees and checks what sorting, spline, animation, layout, skin, movie, globe
 * and button code does to them. A test sets the public fields of a component, then calls it
 * directly or runs frames, and reads back orders, positions, sprites or click counts. The length
 * of each frame is passed to the world, so the expected values follow from the numbers in the test
 * and not from the speed of the machine. Several tests reuse one object for successive cases, and
 * there the order of the cases matters.
 */
#include <gtest/gtest.h>

#include <climits>

#include "engine/core/collider.h"
#include "engine/core/input.h"
#include "engine/core/register.h"
#include "engine/core/world.h"
#include "engine/draw/particles.h"
#include "engine/draw/sprite_renderer.h"
#include "motion/arrangement.h"
#include "motion/curves.h"
#include "motion/framed_movie.h"
#include "motion/magnets.h"
#include "motion/sorting.h"
#include "motion/spline.h"
#include "motion/sprite_helpers.h"
#include "motion/sprite_swapper.h"
#include "motion/visual_utils.h"

using namespace Engine;
using Lib::Vis::Utils;

namespace {

struct MotionTest : testing::Test {
  // Each part becomes a direct child of the new object, in the order of the list. Tests can
  // therefore reach a part with Child(index), and PositionsOf works on the same objects.
  static Ref<Object> WithOrders(std::vector<int> orders, Ref<Object> parent = nullptr) {
    Ref<Object> object = Object::New("Tree", parent);
    for (int order : orders) Object::New("Part", object)->Add<SpriteRenderer>()->Order = order;
    return object;
  }
  // Also searches nested objects and inactive ones, so a part that was switched off or sits deeper
  // in the tree still appears in the result.
  static std::vector<int> OrdersOf(const Object& object) {
    std::vector<int> orders;
    for (const auto& part : object.FindAllInChildren<SpriteRenderer>(Include::Inactive)) orders.push_back(part->Order);
    return orders;
  }
  // Looks only at direct children and only at x, which is enough for the row layouts.
  static std::vector<float> PositionsOf(const Object& object) {
    std::vector<float> positions;
    for (const auto& child : object.Children()) positions.push_back(child->LocalPosition().x);
    return positions;
  }
  // GoogleTest constructs a new fixture for each test, so registered classes and assets don't
  // carry over from one test to the next.
  World world;
};

// Receives calls by name from a template. Shine appends instead of assigning, so a click that
// fired twice would leave "redred" and fail the test.
struct Lamp final : Component {
  std::string Texts;
  void Shine(const std::string& text) { Texts += text; }
  CALLABLE(Shine)
};

using Orders = std::vector<int>;
using Positions = std::vector<float>;

}  // namespace

TEST_F(MotionTest, MovesObjectsAboveAndBehindOthers) {
  struct Case {
    void (*move)(const Object&, Object&, Utils::OrderFilter);
    Orders reference, target, result;
    Utils::OrderFilter filter;
  };
  // The first case moves the target's lowest order, -3, to one above the reference's highest: the
  // shift is 5 + 1 + 3 = 9, which gives 6 and 11. Ignoring negative orders gives a shift of 6, as
  // if the lowest order were 0. With WithoutShadows, the part at -20001 neither counts nor moves,
  // so 0 becomes 6. An empty reference leaves the target as it was.
  for (const Case& c :
       {Case{&Utils::SetSortingOrderOffsetAbove, {0, 5}, {-3, 2}, {6, 11}, {}},
        Case{&Utils::SetSortingOrderOffsetAboveIgnoreNegative, {0, 5}, {-3, 2}, {3, 8}, {}},
        Case{&Utils::SetSortingOrderOffsetBehind, {10, 15}, {0, 4}, {5, 9}, {}},
        Case{&Utils::SetSortingOrderOffsetBehind, {10, 15}, {2, 4}, {9, 11}, {}},
        Case{&Utils::SetSortingOrderOffsetAbove, {-20000, 5}, {-20001, 0}, {-20001, 6}, Utils::WithoutShadows},
        Case{&Utils::SetSortingOrderOffsetAbove, {}, {1, 2}, {1, 2}, {}}}) {
    Ref<Object> target = WithOrders(c.target);
    // The temporary Ref to the reference object lives until the end of this statement, so the
    // object outlasts the call.
    c.move(*WithOrders(c.reference), *target, c.filter);
    EXPECT_EQ(OrdersOf(*target), c.result);
  }
  // Without parts, the minimum and maximum keep inverted extremes. Callers must detect this before
  // they calculate with them, since INT_MIN and INT_MAX overflow easily.
  EXPECT_EQ(Utils::SortingOrderOffsetLimits(*Object::New("Empty")), std::pair(INT_MAX, INT_MIN));
}

TEST_F(MotionTest, PartsWithOwnDepthKeepIt) {
  Ref<Object> unit = WithOrders({0, 1});
  Ref<Object> horse = WithOrders({7}, unit);
  Ref<Lib::Vis::PathPositionOverrider> overrider = horse->Add<Lib::Vis::PathPositionOverrider>();
  // Equal ends give the horse one fixed offset of 0.5, whatever its place on the path.
  overrider->From = overrider->To = 0.5f;
  // Adds 10 to the unit's own parts but passes over the subtree with the overrider, so 7 stays.
  Utils::SetSortingOrderOffset(10, *unit);
  EXPECT_EQ(OrdersOf(*unit), (Orders{10, 11, 7}));
  // The callback turns the offset into an order: 0.5 * 1000 = 500, added to the horse's 7. Parts
  // without an overrider keep 10 and 11.
  Utils::ApplyAllSortingOverriders(*unit, [](float offset) { return int(offset * 1000); });
  EXPECT_EQ(OrdersOf(*unit), (Orders{10, 11, 507}));
}

TEST_F(MotionTest, SortingLayerSkipsPartsAboveUnits) {
  Ref<Object> unit = WithOrders({0, 1});
  // The layer is set beforehand because the call must recognize this part by its present layer and
  // leave it alone.
  unit->Child(1)->Get<SpriteRenderer>()->Layer = SortingLayer::AboveUnits;
  Utils::AddSortingLayer(*unit, SortingLayer::Units);
  EXPECT_EQ(unit->Child(0)->Get<SpriteRenderer>()->Layer, SortingLayer::Units);
  EXPECT_EQ(unit->Child(1)->Get<SpriteRenderer>()->Layer, SortingLayer::AboveUnits);
}

TEST_F(MotionTest, SplinePassesThroughItsPoints) {
  Ref<Lib::Vis::Spline> spline = Object::New("Way")->Add<Lib::Vis::Spline>();
  // The first and last points are listed twice, and the checks below expect the curve to begin and
  // end exactly there.
  spline->Points = {{0, 0}, {0, 0}, {10, 5}, {20, 0}, {20, 0}};
  spline->UpdateSpline();
  EXPECT_EQ(spline->Point(0), Vector3(0, 0));
  EXPECT_NEAR(spline->Point(0.5f).x, 10, 0.01f);
  // A parameter beyond 1 gives the end of the curve instead of continuing past it.
  EXPECT_EQ(spline->Point(2), Vector3(20, 0));
  // SampleAt looks up a height by x, not by curve parameter, which is why 10 yields the 5 of the
  // middle point. The tolerances allow for the sampling.
  spline->MakeSamples(0.25f);
  EXPECT_NEAR(spline->SampleAt(10), 5, 0.05f);
  EXPECT_NEAR(spline->SampleAt(-3), 0, 0.1f);  // Before the start, the height is that of the start.
  EXPECT_NEAR(spline->SampleAt(99), 0, 0.1f);

  spline->Points.resize(3);
  spline->UpdateSpline();
  EXPECT_EQ(spline->Point(0.5f), Vector3());  // Three points aren't enough for a spline.
}

TEST_F(MotionTest, ValueAnimationsEndOnce) {
  int ends = 0;
  Lib::SimpleFloatAnimation bump({{0, 1}, {0.2f, 1.3f}}, false, [&] { ends++; });
  bump.Start();
  world.RunFrame(0.1);
  bump.Update();
  // Half of the 0.2 seconds has passed, so the value is 1 + 0.3 / 2 = 1.15.
  EXPECT_NEAR(bump.Value(), 1.15f, 1e-5f);
  // These frames run well past the end. The value must stay at the last key, and the callback must
  // not fire again on later updates.
  for (int i = 0; i < 3; i++) {
    world.RunFrame(0.1);
    bump.Update();
  }
  EXPECT_EQ(bump.Value(), 1.3f);
  EXPECT_EQ(ends, 1);
}

TEST_F(MotionTest, RowsAndGridsAreCentered) {
  Ref<Object> row = WithOrders({0, 0, 0});
  row->Add<App::Vis::LayoutList>()->ItemSize = {2, 0, 0};
  row->Get<App::Vis::LayoutList>()->Layout();
  // The first item sits at -(count - 1) * size / 2: -2 for three items of size 2, and -3 for the
  // four below.
  EXPECT_EQ(PositionsOf(*row), (Positions{-2, 0, 2}));
  Object::New("Fourth", row);
  // No call to Layout here: running a frame must be enough to notice the new child.
  world.RunFrame(0.1);
  EXPECT_EQ(PositionsOf(*row), (Positions{-3, -1, 1, 3}));

  Ref<Lib::Vis::Grid> grid = Object::New("Grid")->Add<Lib::Vis::Grid>();
  grid->Width = 6, grid->Height = 4, grid->Rows = 2, grid->Col = 3;
  grid->Create();
  grid->Create();  // The second call replaces the cells.
  EXPECT_EQ(grid->GetCellCount(), 6);
  // A cell is 6 / 3 = 2 wide and 4 / 2 = 2 high, so the center of the first one is 1 from the left
  // and top edges. Rows run downwards; GetCell(2, 1) takes the column first.
  EXPECT_EQ(grid->GetCell(0)->LocalPosition(), Vector3(-2, 1));
  EXPECT_EQ(grid->GetCell(2, 1)->LocalPosition(), Vector3(2, -1));

  Ref<Lib::Vis::HorizontalAligner> aligner = Object::New("Row")->Add<Lib::Vis::HorizontalAligner>();
  Ref<Object> items = WithOrders({0, 0});
  items->Child(0)->Add<BoxCollider>()->Size = {2, 1};
  items->Child(1)->Add<BoxCollider>()->Size = {4, 1};
  aligner->HorizontalGap = 1;
  using Align = Lib::Vis::HorizontalAligner::Alignment;
  // The items take 2 + 1 + 4 = 7 units. From the left edge, their centers are at 1 and 2 + 1 + 2 =
  // 5. Centering subtracts 3.5 from both, and right alignment subtracts 7.
  for (auto [align, positions] :
       {std::pair(Align::Left, Positions{1, 5}), {Align::Center, {-2.5f, 1.5f}}, {Align::Right, {-6, -2}}}) {
    aligner->Align = align;
    aligner->InitFromTransform(*items);
    world.RunFrame(0.1);
    EXPECT_EQ(PositionsOf(*items), positions);
  }
}

TEST_F(MotionTest, SpriteSwapperTruncatesIndex) {
  std::vector<Sprite> pictures(2);
  Ref<Object> face = Object::New("Face");
  Ref<SpriteRenderer> shown = face->Add<SpriteRenderer>();
  Ref<App::Vis::SpriteSwapper> swapper = face->Add<App::Vis::SpriteSwapper>();
  swapper->Sprites = {&pictures[0], &pictures[1], nullptr};
  struct Case {
    float index;
    const Sprite* sprite;
  };
  // The order matters, because an index out of range keeps the sprite of the case before. -0.9
  // truncates to 0, where rounding down would give -1. 7 and -1 keep the second picture, a null
  // entry hides the renderer, and the final 0 must show it again.
  for (Case c : {Case{-0.9f, &pictures[0]},
                 {1.9f, &pictures[1]},
                 {7, &pictures[1]},
                 {-1, &pictures[1]},
                 {2, nullptr},
                 {0, &pictures[0]}}) {
    swapper->SpriteIndex = c.index;
    world.RunFrame(0.1);
    EXPECT_EQ(shown->Sprite.Get(), c.sprite) << c.index;
    EXPECT_EQ(shown->IsEnabled(), c.sprite != nullptr);
  }
}

TEST_F(MotionTest, ActiveSkinPartsHavePlainNames) {
  Ref<Object> body = Object::New("Body");
  Ref<Object> head = Object::New("Head", body), golden = Object::New("Head_gold", body);
  App::Vis::Skinable& skin = *body->Add<App::Vis::Skinable>();
  // The suffix pairs Head_gold with Head, so it is set before Created and Apply run.
  skin.SkinSuffix = "_gold";
  skin.Created();
  skin.Apply(true);
  // Looking up the plain name now finds the golden part, so code that searches for "Head" needs no
  // knowledge of skins.
  EXPECT_EQ(body->Find("Head"), golden);
  EXPECT_FALSE(head->IsActiveSelf());
  skin.Apply(false);
  EXPECT_EQ(body->Find("Head"), head);
  EXPECT_FALSE(golden->IsActiveSelf());
}

TEST_F(MotionTest, MovieRestoresFrameRate) {
  int rate = Time.TargetRate;
  std::unique_ptr<Sprite> pictures[] = {Sprite::Make("2", Pixels(1, 1)), Sprite::Make("1", Pixels(1, 1))};
  Ref<Object> screen = Object::New("Screen");
  Ref<SpriteRenderer> image = screen->Add<SpriteRenderer>();
  Lib::FramedMovie& movie = *screen->Add<Lib::FramedMovie>();
  // The movie gets plain pointers; the array above keeps ownership. The pictures are given in
  // reverse to show that sorting takes effect.
  movie.Sprites = {pictures[0].get(), pictures[1].get()};
  movie.SortBeforePlaying = movie.AutoPlay = true;
  movie.FrameRate = 12;
  int ends = 0;
  movie.OnFinished.Add([&] { ends++; });
  std::string seen;
  for (int i = 0; i < 4; i++) {
    world.RunFrame(0.05);
    // Adds one character for each frame with a visible picture. The result "12" after four frames
    // means that each picture lasted a single frame, so the pace comes from Time.TargetRate and
    // not from elapsed time.
    if (image->IsEnabled()) seen += image->Sprite->Path;
  }
  EXPECT_EQ(seen, "12");
  EXPECT_EQ(ends, 1);
  movie.Play();
  // Starting again during playback must not store the movie's own rate of 12 as the one to
  // restore.
  movie.Play();
  EXPECT_EQ(Time.TargetRate, 12);
  // Destroying the screen in the middle of playback has to restore the rate too, since the movie
  // never reaches its end.
  screen->DestroyNow();
  EXPECT_EQ(Time.TargetRate, rate);
}

TEST_F(MotionTest, MapObjectsAreMirroredOnGlobe) {
  Ref<Object> map = Object::New("Map"), globe = Object::New("Globe"), tower = Object::New("Tower", map);
  App::Vis::MagnetPlane& plane = *map->Add<App::Vis::MagnetPlane>();
  plane.MaxX = 0.5f;
  plane.MaxZ = 0.2f;
  tower->Add<App::Vis::SpriteMagnetMinus>();
  tower->SetLocalPosition({0.9f, 0.1f});
  App::Vis::CircleMagnetPlus& sphere = *globe->Add<App::Vis::CircleMagnetPlus>();
  sphere.Plane = &plane;
  sphere.Sphere = globe->Add<CircleCollider>();
  sphere.Sphere->Radius = 3;
  for (int i = 0; i < 2; i++) world.RunFrame(0.05);
  // x is limited from 0.9 to MaxX, while 0.1 is within MaxZ and stays.
  EXPECT_EQ(tower->LocalPosition(), Vector3(0.5f, 0.1f));
  Ref<Object> copy = globe->Find("Tower");
  ASSERT_TRUE(copy);
  // The copy lies on the surface of the sphere, so its distance from the center equals the radius.
  EXPECT_NEAR(copy->LocalPosition().Length(), 3, 1e-4f);
  EXPECT_EQ(copy->LocalScale().x, 2);
  tower->DestroyNow();
  world.RunFrame(0.05);
  EXPECT_FALSE(globe->Find("Tower"));
}

TEST_F(MotionTest, CopiesComponentToAnotherObject) {
  Ref<Object> from = WithOrders({3}), to = Object::New("To");
  for (int order : {3, 5}) {
    SpriteRenderer& original = *from->FindInChildren<SpriteRenderer>();
    original.Order = order;
    EXPECT_EQ(Utils::CopyComponent(original, *to)->Order, order);
    // The second copy must update the component that the first one added, not add another.
    EXPECT_EQ(to->GetAll<SpriteRenderer>().size(), 1u);
  }
}

// A template can define what a click does.
TEST_F(MotionTest, ClickCallsActionsFromTemplate) {
  // The classes must be registered before the template is loaded, because it refers to them by
  // name.
  world.Classes.Add<Lamp>("Lamp");
  world.Classes.Add<App::Vis::SpriteButton, BoxCollider>();
  world.Assets.AddText(
      "Switch.json",
      R"({"BoxCollider": {}, "SpriteButton": {"ClickAction": [{"On": "Lamp", "Call": "Shine", "Text": "red"}]},
    "children": {"Lamp": {"Lamp": {}}}})");
  Ref<Object> object = Instantiate(world.Templates.Load("Switch"));
  object->Get<App::Vis::SpriteButton>()->PointerDown();
  // "On" finds the child object, "Call" the method that CALLABLE exposes, and "Text" becomes its
  // argument.
  object->Get<App::Vis::SpriteButton>()->PointerUp(true);
  EXPECT_EQ(object->Find("Lamp")->Get<Lamp>()->Texts, "red");
}

TEST_F(MotionTest, ScrollingDoesntClickSpriteButton) {
  Ref<Object> object = Object::New("Pin");
  object->Add<BoxCollider>();
  Ref<SpriteRenderer> outline = Object::New("Outline", object)->Add<SpriteRenderer>();
  Ref<App::Vis::SpriteButton> button = object->Add<App::Vis::SpriteButton>();
  int clicks = 0;
  button->ClickAction.Add([&] { clicks++; });
  // Presses, moves the pointer sideways by `distance` pixels and releases. The six frames at the
  // end, 0.3 seconds, let the button settle before its scale and outline are checked. The returned
  // count is cumulative, so an ignored click repeats the previous number.
  auto press = [&](float distance) {
    Input.Hover({100, 100});
    world.RunFrame(0.05);
    button->PointerDown();
    world.RunFrame(0.05);
    Input.Hover({100 + distance, 100});
    world.RunFrame(0.05);
    button->PointerUp(true);
    for (int i = 0; i < 6; i++) world.RunFrame(0.05);
    return clicks;
  };
  EXPECT_EQ(press(18), 1);  // The screen has 400 dpi.
  EXPECT_EQ(press(19), 1);
  button->IgnoreClickIfScrolling = false;
  EXPECT_EQ(press(300), 2);
  EXPECT_EQ(object->LocalScale().x, 1);
  EXPECT_NEAR(outline->Color.a, 0.6f, 0.01f);
}
