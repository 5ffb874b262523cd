/*
 * Renders small scenes through a complete host and checks single pixels of its screenshots. The
 * same moving square is tested without a window and with an offscreen one, and two hosts in a row
 * must draw the same sprite. The checks rely on a screen of 200 x 100 pixels and, for the
 * movement, on a fixed step of 0.1 seconds.
 */
#include "engine/host/host.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/draw/camera.h"
#include "engine/draw/sprite_renderer.h"

using namespace Engine;

namespace {

HostOptions SmallScreen(bool isHeadless) {
  HostOptions options;
  options.Width = 200;
  options.Height = 100;
  options.IsHeadless = isHeadless;
  return options;
}

// The limits leave some room for inexact colors. Alpha is ignored.
bool IsRed(const Pixels& image, int x, int y) {
  const uint8_t* pixel = image.At(x, y);
  return pixel[0] > 200 && pixel[1] < 50 && pixel[2] < 50;
}

class MovingComponent final : public Component {
public:
  // With a step of 0.1 seconds, this adds 10 * 0.1 = 1 unit per frame.
  void Frame() override { Owner()->SetX(Owner()->Position().x + 10 * Time.Step); }
};

// The screen has 200 x 100 pixels and shows 20 x 10 units. A red square with a size of 2 units starts at the left and
// moves 1 unit per frame.
void ExpectMovingSquare(Host& host) {
  Ref<Object> camera = Object::New("Camera");
  camera->SetPosition({0, 0, -10});
  camera->Add<Camera>();
  Ref<Object> square = Object::New("Square");
  square->SetPosition({-9, 0, 0});
  Pixels red(20, 20);
  for (size_t i = 0; i < red.Data.size(); i += 4) red.Data[i] = red.Data[i + 3] = 255;
  auto sprite = Sprite::Make("Square", red);
  // 20 pixels at 10 pixels per unit give the size of 2 units.
  sprite->PixelsPerUnit = 10;
  square->Add<SpriteRenderer>()->Sprite = sprite.get();
  square->Add<MovingComponent>();

  host.RunFrames(1);
  Pixels first = host.Screenshot();
  // One unit covers 10 pixels. After the first frame the square is at -9 + 1 = -8, so its center
  // is at pixel (-8 + 10) * 10 = 20.
  EXPECT_TRUE(IsRed(first, 20, 50));
  EXPECT_FALSE(IsRed(first, 100, 50));
  host.RunFrames(8);
  Pixels later = host.Screenshot();
  EXPECT_FALSE(IsRed(later, 20, 50));
  // After nine frames the square is at 0, which is pixel 100. It reaches only 10 pixels up from
  // row 50, so row 20 stays empty.
  EXPECT_TRUE(IsRed(later, 100, 50));
  EXPECT_FALSE(IsRed(later, 100, 20));
}

}  // namespace

TEST(Host, RendersAnimationHeadless) {
  HostOptions options = SmallScreen(true);
  options.Step = 0.1;
  Host host(options);
  ExpectMovingSquare(host);
}

TEST(Host, NextHostCanDrawSameImages) {
  Pixels red(20, 20);
  for (size_t i = 0; i < red.Data.size(); i += 4) red.Data[i] = red.Data[i + 3] = 255;
  auto sprite = Sprite::Make("Square", red);
  // The sprite outlives the first host, so the second one must be able to draw a sprite that was
  // already used by a host that is gone.
  for (int i = 0; i < 2; ++i) {
    Host host(SmallScreen(true));
    Ref<Object> camera = Object::New("Camera");
    camera->SetPosition({0, 0, -10});
    camera->Add<Camera>();
    auto image = Object::New("Square")->Add<SpriteRenderer>();
    image->Sprite = sprite.get();
    image->Size = {30, 30};
    host.RunFrames(1);
    EXPECT_TRUE(IsRed(host.Screenshot(), 100, 50)) << i;
  }
}

TEST(Host, RendersSameInWindow) {
  // SDL reads these variables when it starts, so they must be set before the host is created.
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  setenv("SDL_AUDIODRIVER", "dummy", 1);  // Real audio drivers create files in the home folder.
  HostOptions options = SmallScreen(false);
  options.Step = 0.1;
  Host host(options);
  ExpectMovingSquare(host);
}
