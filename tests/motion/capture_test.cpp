/*
 * Renders one object with its children into an image and checks size, colours and transparency.
 * The first part frames the image with a collider, the second with a camera or with none. Other
 * objects in the world must stay out of the image, and the rendering must leave no trace in the
 * world.
 */
#include "motion/capture.h"

#include "../engine/draw/pixel_test.h"
#include "engine/core/register.h"
#include "engine/core/world.h"
#include "engine/draw/register.h"
#include "engine/draw/scene_renderer.h"

using namespace Engine;

namespace {

struct CaptureTest : PixelTest {
  CaptureTest() {
    RegisterCore(world.Classes);
    RegisterDraw(world);
  }
  World world;
  SceneRenderer sceneRenderer{world, graphics.get()};
};

}  // namespace

// The object's layers are changed only while it is being rendered.
TEST_F(CaptureTest, RendersOnlyTheRequestedObject) {
  auto red = Square(0xff0000ff), blue = Square(0x0000ffff);
  auto show = [](const char* name, const Sprite& sprite, Vector2 size, Ref<Object> parent = nullptr) {
    Ref<Object> object = Object::New(name, parent);
    Ref<SpriteRenderer> renderer = object->Add<SpriteRenderer>();
    renderer->Sprite = &sprite;
    renderer->Size = size;
    return object;
  };
  Ref<Object> wanted = show("Wanted", *red, {2, 1});
  Ref<Object> part = show("Part", *red, {1, 1}, wanted);
  // Differs from the parent's layer, so the check below notices if both get the same layer back.
  part->Layer = 3;
  // Large enough to cover the whole view, corner included, if it were rendered by mistake.
  show("Other", *blue, {9, 9});
  Ref<BoxCollider> view = Object::New("View")->Add<BoxCollider>();
  view->Size = {4, 3};

  // The view is 4 by 3, so a width of 64 gives a height of 48, or 16 pixels per unit. The wanted
  // object covers 32 by 16 pixels around the centre and leaves the corner transparent.
  Pixels image = Lib::Vis::RenderToPixels(*wanted, {.ViewPort = view, .TexWidth = 64, .KeepAspect = true});
  EXPECT_EQ(image.Height, 48);
  const uint8_t *center = image.At(32, 24), *corner = image.At(2, 2);
  EXPECT_TRUE(center[0] == 255 && center[2] == 0 && center[3] == 255);
  EXPECT_EQ(corner[3], 0);
  EXPECT_EQ(wanted->Layer, 0);
  EXPECT_EQ(part->Layer, 3);
  EXPECT_FALSE(world.Find("Ren2TextCamera"));

  // Without a viewport, the image shows what the camera sees, and is as large as the screen.
  Ref<Camera> camera = Object::New("Eye")->Add<Camera>();
  camera->Owner()->SetPosition({5, 0, -10});
  // The camera stands 5 units to the right, so the object appears half a screen height left of the
  // centre. With a null camera it is in the centre.
  for (const Ref<Camera>& from : {camera, Ref<Camera>()}) {
    image = Lib::Vis::RenderToPixels(*wanted, {}, from);
    EXPECT_EQ(image.Width, Screen.Width);
    EXPECT_EQ(image.At(Screen.Width / 2, Screen.Height / 2)[3], from ? 0 : 255);
    EXPECT_EQ(image.At(Screen.Width / 2 - Screen.Height / 2, Screen.Height / 2)[3], from ? 255 : 0);
  }
}
