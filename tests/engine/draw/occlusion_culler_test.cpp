/*
 * Checks that leaving out hidden parts of images saves drawing without changing the picture.
 * DrawCulled draws the painter's content in full, lets the culler write what remains into a second
 * painter, draws that and compares the two pictures. The tests then judge its result, where 1
 * means that each pixel was drawn once on average. A test that needs a second scene has to call
 * ResetPainter first.
 */
#include "engine/draw/occlusion_culler.h"

#include <algorithm>
#include <cmath>

#include "pixel_test.h"

using namespace Engine;

// Draws images with and without their hidden parts. Counts how often pixels are drawn, and checks that both versions
// look the same.
struct OcclusionCullerTest : PixelTest {
  // PixelTest's view still spans 64 units, so one unit covers 4 pixels in each direction.
  static constexpr int size = 256;
  OcclusionCullerTest() { graphics->SetScreen(size, size, false); }
  struct Drawn {
    double DrawsPerPixel;
    Pixels Picture;
  };
  Drawn Draw(const Painter& shown) {
    graphics->ShouldCountPixels = true;
    graphics->PixelsDrawn = 0;
    graphics->BindTarget();
    graphics->Clear({0, 0, 0, 1});
    graphics->Draw(painter, shown);
    return {graphics->PixelsDrawn / size / size, graphics->Read()};
  }
  double DrawCulled() {
    Drawn complete = Draw(painter);  // Also loads the images.
    // The culler remembers what hides others until BeginFrame, so without this call images of an
    // earlier drawing would hide new ones.
    culler.BeginFrame(size, size);
    culler.CullHidden(painter, culled);
    Drawn withoutHidden = Draw(culled);
    for (size_t i = 0; i < complete.Picture.Data.size(); ++i) {
      int difference = std::abs(int(complete.Picture.Data[i]) - int(withoutHidden.Picture.Data[i]));
      // Each pixel has 4 bytes: i = 1030 is pixel 257, at column 1 of row 1. The comma operator
      // makes the failing branch return 0.
      if (difference > 2)
        return ADD_FAILURE() << "pixel " << i / 4 % size << " " << i / 4 / size << " is off by " << difference, 0;
    }
    return withoutHidden.DrawsPerPixel;
  }
  // A panel with rounded corners.
  static std::unique_ptr<Sprite> Panel() {
    Pixels pixels(64, 64);
    for (int y = 0; y < 64; ++y) {
      for (int x = 0; x < 64; ++x) {
        float right = std::max(std::abs(float(x) - 31.5f) - 20, 0.f),
              up = std::max(std::abs(float(y) - 31.5f) - 20, 0.f);
        // For x = 62 in a middle row, right is 10.5 and inside is 0.5, so the edge pixel gets 127;
        // x = 63 gives -0.5, which is clamped to 0.
        float inside = 11 - std::hypot(right, up);
        std::fill_n(pixels.At(x, y), 4, uint8_t(255 * std::clamp(inside, 0.f, 1.f)));
      }
    }
    auto sprite = Sprite::Make("Panel", pixels);
    sprite->Border = {31, 31, 31, 31};
    return sprite;
  }

  OcclusionCuller culler;
  Painter culled;
};

TEST_F(OcclusionCullerTest, SkipsImagesBehindOpaqueOnes) {
  auto red = Square(0xff0000ff, 64), blue = Square(0x0000ffff, 64);
  Paint(*red, {0, 0, 64, 64});
  // The bar covers 30 of 64 units in height, so drawing everything would give 1.47.
  Paint(*blue, {-20, 20.3f, 110, 30});
  EXPECT_LT(DrawCulled(), 1.2);

  culler.BeginFrame(size, size);  // What the camera in front shows also hides images of the camera behind it.
  culler.CullHidden(painter, culled);
  ResetPainter();
  Paint(*red, {0, 26, 64, 18});
  // Replaces the content of culled. The red strip from 26 to 44 lies within the bar from 20.3 to
  // 50.3, so nothing remains.
  culler.CullHidden(painter, culled);
  EXPECT_EQ(Draw(culled).DrawsPerPixel, 0);
}

TEST_F(OcclusionCullerTest, NineSliceOccludesAsOneImage) {
  auto red = Square(0xff0000ff, 64), panel = Panel();
  Paint(*red, {0, 0, 64, 64});
  painter.DrawNineSlice(*panel, {-40, -40, 144, 144}, {});
  EXPECT_NEAR(DrawCulled(), 1, 0.01);
}

TEST_F(OcclusionCullerTest, SkipsTransparentPartsOfImages) {
  Pixels half(64, 64);
  std::fill_n(half.At(0, 32), 64 * 32 * 4, uint8_t(255));
  auto image = Sprite::Make("Half", half);
  Paint(*image, {0, 0, 64, 64});
  EXPECT_LT(DrawCulled(), 0.6);
  Material opaque;
  opaque.Blend = Blend::Opaque;  // Transparent parts erase what is below.
  ResetPainter();
  Paint(*image, {0, 0, 64, 64}, &opaque);
  EXPECT_EQ(DrawCulled(), 1);
}

TEST_F(OcclusionCullerTest, HandlesSlopedOutlines) {
  Pixels slope(512, 512);
  for (int y = 0; y < 512; ++y) std::fill_n(slope.At(0, y), size_t(y) * 4, uint8_t(255));
  auto sky = Square(0x0000ffff, 64), hill = Sprite::Make("Hill", slope);
  Paint(*sky, {0, 0, 64, 64});
  Paint(*hill, {0, 0, 64, 64});
  // The hill is opaque in about half of its image, so at least 1.5 would be drawn if the sky
  // weren't cut along the slope.
  EXPECT_LT(DrawCulled(), 1.3);
}

TEST_F(OcclusionCullerTest, TranslucentRotatedOrMaskedImagesDontOcclude) {
  auto red = Square(0xff0000ff, 64), blue = Square(0x0000ffff, 64);
  Material added;
  added.Blend = Blend::Add;
  auto check = [&](const auto& draw) {
    ResetPainter();
    Paint(*red, {0, 0, 64, 64});
    draw();
    // Equal counts mean that the culler has removed nothing.
    EXPECT_EQ(DrawCulled(), Draw(painter).DrawsPerPixel);
  };
  check([&] { Paint(*blue, {0, 0, 64, 64}, nullptr, {1, 1, 1, 0.5f}); });
  check([&] { Paint(*blue, {0, 0, 64, 64}, &added); });
  check([&] { painter.Draw(*blue, {0, 0, 40, 40}, {{0.8f, 0.6f}, {-0.6f, 0.8f}, {30, 0, 0}}); });
  check([&] {
    painter.BeginMask();
    Paint(*red, {0, 0, 20, 20});
    painter.BeginMasked();
    Paint(*blue, {0, 0, 64, 64});
    painter.EndMask();
  });
  // A bar with a width of 0.
  check([&] {
    Mesh mesh;
    mesh.AddImage({10, 10, 0, 20}, *blue->Texture, {0, 0, 0, 64});
    painter.Draw(mesh);
  });
}
