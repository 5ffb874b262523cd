/*
 * Builds scenes from cameras and pictures in a World and checks what reaches the screen. Put and
 * NewCamera create the objects, and Frame runs the world for 0.1 seconds, which also renders, then
 * reads the screen for At. Tests change components between two calls of Frame, so they cover how
 * the renderer notices changes as well as how it sorts, masks and skips images. The camera is
 * placed so that a world unit is a pixel, counted from the lower left corner.
 */
#include "engine/draw/scene_renderer.h"

#include "engine/core/world.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/draw/register.h"
#include "engine/draw/sprite_renderer.h"
#include "pixel_test.h"

using namespace Engine;

namespace {

struct SceneRendererTest : PixelTest {
  SceneRendererTest() {
    RegisterDraw(world);
    Screen = {64, 64};
    camera = NewCamera();
  }
  Ref<Camera> NewCamera() {
    Ref<Object> object = Object::New("Camera");
    object->SetPosition({32, 32, -10});
    auto camera = object->Add<Camera>();
    // Half of the visible height: around y = 32, the camera shows 0 to 64.
    camera->Size = 32;
    camera->Background = {0, 0, 0, 1};
    return camera;
  }
  Ref<SpriteRenderer> Put(const Sprite& sprite, Vector3 at, int order = 0) {
    Ref<Object> object = Object::New("Picture");
    object->SetPosition(at);
    auto renderer = object->Add<SpriteRenderer>();
    renderer->Sprite = &sprite;
    // The picture is centred on its position, so at x = 32 it covers 22 to 42.
    renderer->Size = {20, 20};
    renderer->Order = order;
    return renderer;
  }
  void Frame() {
    world.RunFrame(0.1);
    // Selects the screen, so that Read doesn't take a texture that a camera has drawn into.
    graphics->BindTarget();
    shown = graphics->Read();
  }

  World world;
  // Uses the world, so it has to be declared after it: members are destroyed in reverse order.
  SceneRenderer sceneRenderer{world, graphics.get()};
  Ref<Camera> camera;
  std::unique_ptr<Sprite> red = Square(0xff0000ff), blue = Square(0x0000ffff);
};

// Records each call in order, so a repeated or missing report changes the text.
struct Watcher final : Component {
  void VisibilityChanged(bool isSeen) override { seen += isSeen ? "+" : "-"; }
  std::string seen;
};

}  // namespace

TEST_F(SceneRendererTest, DrawsByLayerOrderDepthAndTreePosition) {
  auto below = Put(*red, {32, 32, 0}), above = Put(*blue, {32, 32, 0});
  Frame();
  EXPECT_EQ(At(32, 32), "#0000ff");  // The blue square comes later in the tree.
  above->Owner()->SetZ(5);
  Frame();
  EXPECT_EQ(At(32, 32), "#ff0000");  // The red square is nearer.
  // The order outranks the depth: the blue square is still farther away but now has the higher
  // order.
  above->Order = -30000;
  below->Order = -30001;
  Frame();
  EXPECT_EQ(At(32, 32), "#0000ff");
  // The sorting layer outranks the order, so red wins with -30001 against 200000.
  below->Layer = SortingLayer::Units;
  above->Order = 200000;
  Frame();
  EXPECT_EQ(At(32, 32), "#ff0000");
}

TEST_F(SceneRendererTest, CamerasShowOnlyTheirLayers) {
  auto image = Put(*red, {32, 32, 0});
  image->Owner()->Layer = 1;
  // A mask has one bit per layer: 1 selects layer 0, and 2 selects layer 1.
  camera->SetMask(1);
  Frame();
  EXPECT_EQ(At(32, 32), "#000000");
  auto second = NewCamera();
  second->SetMask(2);
  second->Order = 1;
  second->Clear = Camera::Fill::Depth;
  Put(*blue, {10, 10, 0});
  Frame();
  EXPECT_EQ(At(32, 32), "#ff0000");
  EXPECT_EQ(At(10, 10), "#0000ff");  // The second camera keeps what the first one has drawn.
}

TEST_F(SceneRendererTest, SkipsImagesClearedByAnotherCamera) {
  auto image = Put(*red, {32, 32, 0});
  camera->SetMask(1);
  // Fills the screen after the first camera has drawn, so nothing of the red picture would remain.
  // The picture still counts as visible, but its pixels aren't uploaded until the second camera
  // clears only the depth.
  auto second = NewCamera();
  second->Order = 1;
  second->SetMask(2);
  int before = graphics->ImagesUploaded;
  Frame();
  EXPECT_TRUE(image->IsVisible());
  EXPECT_EQ(graphics->ImagesUploaded, before);
  second->Clear = Camera::Fill::Depth;
  Frame();
  EXPECT_EQ(At(32, 32), "#ff0000");
}

TEST_F(SceneRendererTest, RedrawsOnlyAfterChanges) {
  auto image = Put(*red, {32, 32, 0});
  Frame();
  EXPECT_TRUE(sceneRenderer.HasPainted);
  // Nothing has changed since the last frame, so the renderer leaves the screen as it is.
  world.RunFrame(0.1);
  EXPECT_FALSE(sceneRenderer.HasPainted);
  image->Sprite = blue.get();
  Frame();
  EXPECT_TRUE(sceneRenderer.HasPainted);
  EXPECT_EQ(At(32, 32), "#0000ff");
  camera->Background = {0, 1, 0, 1};
  Frame();
  EXPECT_EQ(At(1, 1), "#00ff00");
  image->Destroy();
  Frame();
  Frame();
  EXPECT_EQ(At(32, 32), "#00ff00");
}

TEST_F(SceneRendererTest, ReportsVisibilityChanges) {
  auto image = Put(*red, {32, 32, 0});
  auto watcher = image->Owner()->Add<Watcher>();
  Frame();
  Frame();
  EXPECT_EQ(watcher->seen, "+");
  image->Owner()->SetX(500);
  Frame();
  EXPECT_EQ(watcher->seen, "+-");
  EXPECT_FALSE(image->IsVisible());
  // The picture now covers -15 to 5, and a part on the screen is enough to count as seen.
  image->Owner()->SetX(-5);
  Frame();
  image->Owner()->SetActive(false);
  // Switching the object off reports at once, without another frame.
  EXPECT_EQ(watcher->seen, "+-+-");
}

TEST_F(SceneRendererTest, MasksAffectOnlyTheirSortingRange) {
  auto low = Put(*red, {16, 32, 0}, 10), high = Put(*blue, {48, 32, 0}, 20);
  low->OutsideMasks = high->OutsideMasks = true;
  Ref<Object> object = Object::New("Mask");
  object->SetPosition({32, 32, 0});
  object->SetLocalScale(400);  // The square is 0.16 units wide. Now it covers the screen.
  auto mask = object->Add<SpriteMask>();
  mask->Sprite = red.get();
  mask->HasRange = true;
  // Both ends belong to the range: order 10 is hidden, while 20 is just above 19 and stays.
  mask->BackOrder = 10;
  mask->FrontOrder = 19;
  Frame();
  EXPECT_EQ(At(16, 32), "#000000");
  EXPECT_EQ(At(48, 32), "#0000ff");
  mask->Destroy();
  Frame();
  Frame();
  EXPECT_EQ(At(16, 32), "#ff0000");
}

TEST_F(SceneRendererTest, MasksApplyInEveryCamera) {
  auto hidden = Put(*red, {16, 32, 0}), seen = Put(*blue, {48, 32, 0});
  hidden->OutsideMasks = seen->OutsideMasks = true;
  seen->Owner()->Layer = 1;
  Ref<Object> object = Object::New("Mask");
  object->SetPosition({32, 32, 0});
  object->SetLocalScale(400);
  // Without a range, the mask applies to all orders. Its object is on layer 0, which the second
  // camera doesn't show, yet it hides the blue picture there.
  object->Add<SpriteMask>()->Sprite = red.get();
  camera->SetMask(1);
  auto second = NewCamera();
  second->Order = 1;
  second->SetMask(2);
  second->Clear = Camera::Fill::Depth;
  Frame();
  EXPECT_EQ(At(16, 32), "#000000");
  EXPECT_EQ(At(48, 32), "#000000");
}

TEST_F(SceneRendererTest, TranslucentPartsDontShowThroughEachOther) {
  // The upper part of a translucent unit is also a mask for the lower one.
  auto low = Put(*red, {32, 32, 0}, 10), high = Put(*blue, {42, 32, 0}, 11);
  low->OutsideMasks = high->OutsideMasks = true;
  low->Color.a = high->Color.a = 0.5f;
  auto mask = high->Owner()->Add<SpriteMask>();
  mask->Sprite = high->Sprite;
  mask->HasRange = true;
  // Limits the mask to order 10, so the upper picture with order 11 isn't cut by its own mask.
  mask->BackOrder = mask->FrontOrder = 10;
  Frame();
  EXPECT_EQ(At(26, 32), "#800000");
  // Both pictures cover this pixel. Without the mask, half of the red would shine through the blue
  // and give #400080.
  EXPECT_EQ(At(38, 32), "#000080");
}

TEST_F(SceneRendererTest, ConvertsBetweenWorldAndScreen) {
  camera->Owner()->SetPosition({100, 50, -10});
  // The upper right corner of the screen is 32 units from the centre: 100 + 32 and 50 + 32.
  EXPECT_EQ(camera->ToWorld({64, 64}, 0), Vector3(132, 82, 0));
  EXPECT_EQ(camera->ToScreen({100, 50, 0}), Vector2(32, 32));
  // With a field of view, the visible width grows with the distance: 2 * 10 * tan(45°) = 20 at z =
  // 0, and twice that at z = 10, which is 20 away from the camera.
  camera->FieldOfView = 90;
  EXPECT_NEAR(camera->View(0).width, 20, 0.001);  // At a distance of 10.
  EXPECT_NEAR(camera->View(10).width, 40, 0.001);
}

TEST_F(SceneRendererTest, MissingImagesAreNullAndBrokenOnesThrow) {
  world.Assets.AddText("Sprites/Broken.png", "GIF89a");
  EXPECT_FALSE(world.Assets.Load<Sprite>("Sprites/Nowhere"));
  EXPECT_THROW(world.Assets.Load<Sprite>("Sprites/Broken"), Error);
  // The test adds no file for this material, yet it has to be found.
  EXPECT_TRUE(world.Assets.Load<Material>("Materials/Tint/Mask/AlphaMask"));
}

TEST_F(SceneRendererTest, ParticlesFinishAfterStopAndRestartWhenShown) {
  auto sparks = Object::New("Sparks")->Add<ParticleSystem>();
  sparks->Burst = 5;
  sparks->Rate = 0;
  sparks->Life = {0.25f, 0.25f};
  sparks->Play();
  EXPECT_EQ(sparks->Count(), 5);
  sparks->Stop();
  // The particles are 0.1 seconds old after this frame and live for 0.25, so the system still
  // plays. Two more frames bring them to 0.3.
  Frame();
  EXPECT_TRUE(sparks->IsPlaying());
  Frame();
  Frame();
  EXPECT_EQ(sparks->Count(), 0);
  EXPECT_FALSE(sparks->IsPlaying());
  sparks->Owner()->SetActive(false);
  sparks->Owner()->SetActive(true);
  EXPECT_EQ(sparks->Count(), 5);
  sparks->IsEmitting = false;
  sparks->Rate = 100;
  // A rate of 100 would add 10 particles in 0.1 seconds, but IsEmitting prevents it, and the five
  // are still too young to vanish.
  Frame();
  EXPECT_EQ(sparks->Count(), 5);
}

TEST_F(SceneRendererTest, ShowsPlaceholderForMissingImage) {
  world.Assets.AddText("Prefabs/Tree.json", R"({"SpriteRenderer": {"Sprite": "Sprites/NoSuchTree"}})");
  auto renderer = Instantiate(world.Templates.Load("Prefabs/Tree"))->Get<SpriteRenderer>();
  // The missing image doesn't stop the template from loading; it is listed as a problem instead.
  ASSERT_EQ(world.Templates.Problems.size(), 1u);
  EXPECT_NE(world.Templates.Problems[0].find("Sprites/NoSuchTree"), std::string::npos);
  ASSERT_TRUE(renderer->Sprite);
  EXPECT_GT(renderer->WorldBounds().width, 1);
  EXPECT_FALSE(world.Assets.Load<Sprite>("Sprites/NoSuchTree"));  // Only templates get a placeholder.
}

TEST_F(SceneRendererTest, RendersIntoTarget) {
  // The size is a share of the screen: 0.5 * 64 = 32.
  world.Assets.AddText("screen.json", R"({"Screen": 0.5})");
  Ref<Texture> target = world.Assets.Load<Texture>("screen");
  ASSERT_EQ(target->Width, 32);
  Put(*red, {32, 32, 0});
  camera->Target = target;
  // Draws at once, without running a frame. The picture from 22 to 42 shrinks to 11 to 21 in the
  // texture, so (16, 16) is red and (1, 1) is background.
  camera->Render();
  Pixels taken = sceneRenderer.Read(target.Get());
  EXPECT_EQ(taken.Width, 32);
  EXPECT_EQ(taken.At(16, 16)[0], 255);
  EXPECT_EQ(taken.At(1, 1)[0], 0);
}
