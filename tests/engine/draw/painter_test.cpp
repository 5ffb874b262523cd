/*
 * Renders small scenes and compares single pixels with expected colours, then checks the atlas,
 * the streamer and the image files that supply the pixels. In most tests an image goes from Square
 * into the painter through Paint, Show draws everything and reads the result back, and At looks up
 * a pixel. Show doesn't clear the painter, so each further scene starts with ResetPainter. The
 * atlas outlives the single test, so tests of its pages compare with an earlier count or look at
 * the page of their own image.
 */
#include "engine/draw/painter.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "base/error.h"
#include "engine/core/frame_time.h"
#include "engine/draw/image_file.h"
#include "engine/draw/texture_atlas.h"
#include "engine/draw/texture_streamer.h"
#include "engine/system/log.h"
#include "pixel_test.h"

using namespace Engine;

TEST_F(PixelTest, DrawsDifferentImagesInOneCall) {
  auto red = Square(0xff0000ff), blue = Square(0x0000ffff);
  Material added, grey;
  added.Blend = Blend::Add;
  grey.SetFloat("_EffectAmount", 1);
  // The last image, i = 199, is red and covers the others. Adding red to it later changes nothing,
  // as the channel is already full.
  for (int i = 0; i < 200; ++i) Paint(i % 2 ? *red : *blue, {0, 0, 20, 20});
  Paint(*red, {0, 0, 20, 20}, &added);
  Paint(*red, {30, 0, 20, 20}, &grey);
  // Neither another image nor another blend mode or effect may split the drawing into several
  // calls.
  EXPECT_EQ(Show(), 1);
  EXPECT_EQ(At(10, 10), "#ff0000");
  // 0x4c is 76, about 0.3 of 255: the grey weighs red by its share of the brightness.
  EXPECT_EQ(At(40, 10), "#4c4c4c");
  EXPECT_EQ(At(60, 60), "#000000");

  ResetPainter();
  Paint(*blue, {0, 0, 20, 20});
  Paint(*red, {10, 0, 20, 20}, &added);
  Show();
  EXPECT_EQ(At(5, 10), "#0000ff");
  EXPECT_EQ(At(15, 10), "#ff00ff");
  EXPECT_EQ(At(25, 10), "#ff0000");
}

TEST_F(PixelTest, SupportsAllBlendModes) {
  // The channels differ so that each mode leaves its own trace. Multiply gives 0x80 * 0x40 / 0xff
  // = 0x20 in red, Add stops at ff in green, and Subtract takes the upper colour from the lower
  // one, so that green, 0x40 - 0xff, stops at 0.
  auto below = Square(0x8040ffff), above = Square(0x40ff80ff);
  std::pair<Blend, const char*> cases[] = {{Blend::Alpha, "#40ff80"},    {Blend::Add, "#c0ffff"},
                                           {Blend::Multiply, "#204080"}, {Blend::Opaque, "#40ff80"},
                                           {Blend::Screen, "#a0ffff"},   {Blend::Darken, "#404080"},
                                           {Blend::Lighten, "#80ffff"},  {Blend::Subtract, "#40007f"}};
  for (auto [blend, colour] : cases) {
    Material material;
    material.Blend = blend;
    ResetPainter();
    Paint(*below, {0, 0, 20, 20});
    Paint(*above, {0, 0, 20, 20}, &material);
    Show();
    EXPECT_EQ(At(10, 10), colour) << NameOf(blend);
  }
}

TEST_F(PixelTest, MaterialsAdjustColors) {
  struct Case {
    const char* value;
    float amount;
    const char* seen;
  };
  auto orange = Square(0xff8000ff);
  // Worked out from ff 80 00: adding 0.5 raises each channel by half of the range and stops at ff,
  // a contrast of 0 turns everything into middle grey, and a third of a full turn of the hue moves
  // each channel's value on to the next one. _BMod has no effect here because 5 times 0 is still
  // 0.
  for (Case c : std::initializer_list<Case>{{"_EffectAmount", 0, "#ff8000"},
                                            {"_EffectAmount", 1, "#979797"},
                                            {"_RMod", 0.5f, "#808000"},
                                            {"_BMod", 5, "#ff8000"},
                                            {"_BrightnessAdditive", 0.5f, "#ffff80"},
                                            {"_BrightnessMultiply", 0.5f, "#804000"},
                                            {"_Contrast", 0, "#808080"},
                                            {"_Hue", 3.14159f * 2 / 3, "#00ff80"}}) {
    Material material;
    material.SetFloat(c.value, c.amount);
    ResetPainter();
    Paint(*orange, {0, 0, 64, 64}, &material);
    Show();
    EXPECT_EQ(At(32, 32), c.seen) << c.value << " " << c.amount;
  }
  // An unknown name must be an error at once, so that a misspelt property can't go unnoticed.
  EXPECT_THROW(Material().SetFloat("_Nonsense", 1), Error);
}

TEST_F(PixelTest, LayerModesUseColorsBelow) {
  struct Case {
    const char* mode;
    const char* seen;
  };
  auto below = Square(0x804000ff), layer = Square(0x8080c0ff);
  // LUMINOSITY keeps the colour below but takes the brightness of the layer: about 135 instead of
  // 76, so each channel of 80 40 00 rises by 59 to bb 7b 3b. HARDMIX turns a channel fully on if
  // both values add up to at least ff, which only red does with 80 + 80.
  for (Case c : std::initializer_list<Case>{{"MULTIPLY", "#402000"},
                                            {"DARKEN", "#804000"},
                                            {"SCREEN", "#c0a0c0"},
                                            {"DIFFERENCE", "#0040c0"},
                                            {"OVERLAY", "#804000"},
                                            {"HARDMIX", "#ff0000"},
                                            {"LUMINOSITY", "#bb7b3b"},
                                            {"LINEARDODGE", "#ffc0c0"}}) {
    Material material;
    material.SetKeyword(std::string("BLENDMODES_MODE_") + c.mode, true);
    ResetPainter();
    Paint(*below, {0, 0, 64, 64});
    Paint(*layer, {0, 0, 32, 64}, &material);
    Paint(*layer, {0, 0, 4, 4});
    // The layer needs the colours already drawn, so it splits the drawing into three calls: what
    // is below, the layer itself, and the plain image after it.
    EXPECT_EQ(Show(), 3);
    EXPECT_EQ(At(16, 32), c.seen) << c.mode;
    EXPECT_EQ(At(48, 32), "#804000");
    EXPECT_EQ(At(2, 2), "#8080c0");
  }
}

TEST_F(PixelTest, ShineCrossesImage) {
  auto dark = Square(0x202020ff);
  Material shine;
  shine.SetFloat("_ShineWidth", 0.2f);
  // The band is narrow, so it reaches the middle of the image at 0.5 but not at either end.
  for (auto [location, isLit] : {std::pair(0.f, false), {0.5f, true}, {1.f, false}}) {
    shine.SetFloat("_ShineLocation", location);
    ResetPainter();
    Paint(*dark, {0, 0, 64, 64}, &shine);
    Show();
    EXPECT_EQ(At(32, 32) != "#202020", isLit) << location;
  }
}

TEST_F(PixelTest, ClippingNeedsNoExtraDrawCalls) {
  auto red = Square(0xff0000ff), blue = Square(0x0000ffff);
  Paint(*blue, {0, 0, 64, 64});
  painter.BeginClip({10, 10, 30, 30});
  Paint(*red, {0, 0, 64, 64});
  // Turned by 45 degrees around (40, 40), the square of 20 becomes a diamond with corners 14.1
  // units from its centre. A pixel is inside if its distances in x and y add up to less than that:
  // about 7 + 7 for (33, 33), but 9 + 9 for (31, 31).
  Matrix diamond{{0.7071f, 0.7071f}, {-0.7071f, 0.7071f}, {40, 40, 0}};
  painter.BeginClip({-10, -10, 20, 20}, diamond);
  Paint(*blue, {0, 0, 64, 64});
  painter.EndClip();
  painter.EndClip();
  // Lies outside both clips, so it is seen only if both have ended.
  Paint(*red, {60, 60, 4, 4});
  EXPECT_EQ(Show(), 1);
  EXPECT_EQ(At(5, 20), "#0000ff");
  EXPECT_EQ(At(20, 20), "#ff0000");
  EXPECT_EQ(At(38, 38), "#0000ff");  // In both clips.
  EXPECT_EQ(At(33, 33), "#0000ff");
  EXPECT_EQ(At(30, 38), "#0000ff");
  EXPECT_EQ(At(31, 31), "#ff0000");  // Outside the diamond.
  EXPECT_EQ(At(62, 62), "#ff0000");
}

TEST_F(PixelTest, MasksCanBeNested) {
  auto red = Square(0xff0000ff), blue = Square(0x0000ffff), faint = Square(0xffffff40);
  // What is painted after BeginMask only forms the mask and isn't shown itself. What follows
  // BeginMasked is shown only inside it, until the matching EndMask brings back the mask around
  // it.
  painter.BeginMask();
  Paint(*red, {0, 0, 32, 64});
  Paint(*faint, {32, 0, 32, 64});  // Too transparent to count as a part of the mask.
  painter.BeginMasked();
  Paint(*red, {0, 0, 64, 64});
  // The inner mask is limited by the outer one: (40, 10) is inside this lower half but outside the
  // left half, so it stays black.
  painter.BeginMask();
  Paint(*red, {0, 0, 64, 32});
  painter.BeginMasked();
  Paint(*blue, {0, 0, 64, 64});
  painter.EndMask();
  Paint(*blue, {0, 40, 10, 10});  // The inner mask no longer applies.
  Paint(*red, {0, 0, 4, 4});
  painter.EndMask();
  Paint(*red, {60, 0, 4, 4});
  Show();
  EXPECT_EQ(At(10, 10), "#0000ff");
  EXPECT_EQ(At(2, 2), "#ff0000");
  EXPECT_EQ(At(20, 45), "#ff0000");
  EXPECT_EQ(At(5, 45), "#0000ff");
  EXPECT_EQ(At(40, 10), "#000000");
  EXPECT_EQ(At(62, 2), "#ff0000");
}

TEST_F(PixelTest, HolesLastUntilNewOnesAreDrawn) {
  auto red = Square(0xff0000ff), blue = Square(0x0000ffff);
  // Images painted here cut holes and stay invisible, so (20, 20) remains black. Only what is
  // painted between BeginOutside and EndOutside is kept out of the holes; the small blue square
  // after it covers one.
  painter.BeginHoles();
  Paint(*red, {0, 0, 32, 32});
  painter.BeginOutside();
  Paint(*red, {0, 0, 64, 64});
  painter.EndOutside();
  Paint(*blue, {0, 0, 10, 10});
  // This hole keeps the blue bar out of the upper right quarter, so the red from the first round
  // is still seen at (50, 50).
  painter.BeginHoles();
  Paint(*red, {32, 32, 32, 32});
  painter.BeginOutside();
  Paint(*blue, {40, 0, 24, 64});
  painter.EndOutside();
  Show();
  EXPECT_EQ(At(5, 5), "#0000ff");
  EXPECT_EQ(At(20, 20), "#000000");
  EXPECT_EQ(At(20, 50), "#ff0000");
  EXPECT_EQ(At(50, 10), "#0000ff");
  EXPECT_EQ(At(50, 50), "#ff0000");
}

TEST_F(PixelTest, DrawsRenderTargetAsImage) {
  auto red = Square(0xff0000ff), blue = Square(0x0000ffff);
  auto target = Texture::MakeTarget("Portrait", 64, 64);
  Paint(*red, {0, 0, 64, 64});
  Paint(*blue, {0, 32, 64, 32});
  // Draws into the texture instead of the screen, and At then reads from the texture.
  Show(target.get());
  EXPECT_EQ(At(32, 48), "#0000ff");

  ResetPainter();
  Mesh mesh;
  // The blue half must still be the upper one: if the texture were drawn upside down, the colours
  // at (16, 48) and (16, 16) would be swapped.
  mesh.AddImage({0, 0, 32, 64}, *target, {0, 0, 64, 64});
  painter.Draw(mesh);
  Paint(*red, {32, 0, 32, 64});
  EXPECT_EQ(Show(), 1);
  EXPECT_EQ(At(16, 48), "#0000ff");
  EXPECT_EQ(At(16, 16), "#ff0000");
  EXPECT_EQ(At(48, 48), "#ff0000");
}

// Returns an opaque grey.
static unsigned Grey(unsigned shade) { return shade * 0x01010100 | 0xff; }

// Draws an image at its own size, clipped to `part`.
static void PaintPart(Painter& painter, const Sprite& sprite, Rect part) {
  painter.BeginClip(part);
  // Drawing at full size makes the atlas hold the full resolution, even though the clip shows only
  // a small part.
  painter.Draw(sprite, {part.x, part.y, sprite.Area.width, sprite.Area.height}, {});
  painter.EndClip();
}

TEST_F(PixelTest, ReusesPagesOfDestroyedImages) {
  size_t before = TextureAtlas::Instance().Pages.size();
  for (unsigned i = 0; i < 60; ++i) {
    // Destroyed at the end of each round. The painter still holds the drawing of it then, so
    // ResetPainter has to come before the next Show.
    auto image = Square(Grey(i), 1000);
    ResetPainter();
    PaintPart(painter, *image, {0, 0, 64, 64});
    Show();
    EXPECT_EQ(At(1, 1), fmt::format("#{0:02x}{0:02x}{0:02x}", i));
  }
  // Sixty images in fewer than 20 new pages are possible only if pages are used again.
  EXPECT_LT(TextureAtlas::Instance().Pages.size(), before + 20);
}

TEST_F(PixelTest, UploadsEvictedImagesAgain) {
  auto always = Square(0xff0000ff, 900);
  std::vector<std::unique_ptr<Sprite>> pictures;
  for (unsigned i = 0; i < 9; ++i) pictures.push_back(Square(Grey(16 * i), 1500));
  // Picture 3 returns at the end, after the five others that followed it.
  for (unsigned i : {0u, 1u, 2u, 3u, 4u, 5u, 6u, 7u, 8u, 3u}) {
    ++Time.Frame;
    ResetPainter();
    PaintPart(painter, *pictures[i], {0, 0, 32, 64});
    PaintPart(painter, *always, {32, 0, 32, 64});
    Paint(*pictures[(i + 1) % 9], {64, 0, 32, 64});  // Outside the screen.
    Show();
    EXPECT_EQ(At(16, 16), fmt::format("#{0:02x}{0:02x}{0:02x}", 16 * i));
    EXPECT_EQ(At(48, 16), "#ff0000");
  }
  // In the last round, i is 3, so picture 4 is the one painted outside the screen. Its page has no
  // layer, because images that can't be seen aren't uploaded again.
  EXPECT_LT(TextureAtlas::Instance().Pages[size_t(pictures[4]->Texture->Page)].Layer, 0);
}

TEST_F(PixelTest, UploadsSmallVersionForSmallImages) {
  auto image = Square(0xff8000ff, 256);
  // BaseMip tells how often the uploaded copy was halved: 256 halved twice is 64, enough for the
  // sizes 60 and 64, while 100 needs the copy with 128 pixels.
  const TextureAtlas::Page& page = TextureAtlas::Instance().Pages[size_t(image->Texture->Page)];
  // If the image is drawn larger, a larger version is uploaded. It is kept when the image is drawn smaller again.
  for (auto [size, halved] : {std::pair(60, 2), {64, 2}, {100, 1}, {60, 1}, {200, 0}, {20, 0}}) {
    ResetPainter();
    Paint(*image, {2, 2, float(size), float(size)});
    Show();
    EXPECT_EQ(page.BaseMip, halved) << size;
    EXPECT_EQ(At(4, 4), "#ff8000");
    // Looks near the right edge where it is on the screen: at size 20 the image ends at 22, so
    // pixel 20 still belongs to it.
    EXPECT_EQ(At(std::min(size, 60), 12), "#ff8000");
    EXPECT_EQ(At(0, 0), "#000000");
  }
}

TEST_F(PixelTest, DownloadedImagesLookAlikeAtAllSizes) {
  Pixels pixels(250, 131);  // Translucent red on the left, opaque blue on the right.
  for (int y = 0; y < 131; ++y) {
    for (int x = 0; x < 250; ++x) {
      const uint8_t left[] = {255, 0, 0, 128}, right[] = {0, 0, 255, 255};
      std::copy_n(x < 125 ? left : right, 4, pixels.At(x, y));
    }
  }
  for (const std::string& bytes : {EncodePng(pixels), EncodeJpeg(pixels)}) {
    auto sprite = ImageFile::MakeSprite("web", std::make_shared<ImageFile>(bytes, "web"));
    const TextureAtlas::Page& page = TextureAtlas::Instance().Pages[size_t(sprite->Texture->Page)];
    // Goes from small to large, because a larger version stays once it is uploaded and BaseMip
    // wouldn't rise again.
    for (int halved : {2, 1, 0}) {
      ResetPainter();
      float scale = 1 / float(1 << halved);
      Paint(*sprite, {2, 2, 250 * scale, 131 * scale});
      // Moved left by half its width, so that the blue half starts at x = 2, just as the red half
      // does further down.
      Paint(*sprite, {2 - 125 * scale, 40, 250 * scale, 131 * scale});
      Show();
      EXPECT_EQ(page.BaseMip, halved);
      // JPEG data starts with the byte ff. The format has no transparency, so red appears in full
      // there, off by one from compression, while the PNG shows half of it, 0x80, on black.
      bool isJpeg = bytes[0] == '\xff';
      EXPECT_EQ(At(8, 10), isJpeg ? "#fe0000" : "#800000") << halved;
      EXPECT_EQ(At(8, 50), isJpeg ? "#0000fe" : "#0000ff") << halved;
      EXPECT_EQ(At(1, 10), "#000000");
    }
  }
}

TEST(TextureStreamer, SmallerCopiesBlendEdgesWithTransparency) {
  auto image = Texture::Make("Odd", 3, 3, [] {
    Pixels pixels(3, 3);
    std::ranges::fill(pixels.Data, uint8_t(200));
    return pixels;
  });
  TextureStreamer().Read({image->Page}, [](const TextureStreamer::Strip& strip) {
    // Half of 3 is rounded up to 2, and places beyond the image count as 0. At (1, 0) two of the
    // four averaged pixels are 200, which gives 100; at (1, 1) only one is, which gives 50.
    const Pixels& half = strip.Level(1);
    ASSERT_EQ(half.Data.size(), size_t(2 * 2 * 4));
    EXPECT_EQ(std::vector({half.At(0, 0)[0], half.At(1, 0)[0], half.At(0, 1)[3], half.At(1, 1)[3]}),
              std::vector<uint8_t>({200, 100, 100, 50}));
  });
}

TEST(TextureStreamer, StripsFormTheWholeImage) {
  Pixels pixels(37, 1501);
  for (size_t i = 0; i < pixels.Data.size(); ++i) pixels.Data[i] = i % 4 == 3 ? 255 : uint8_t(i * i / 7);
  auto strips = Texture::Make("Strips", pixels);
  // The function refers to the local pixels, so they must exist for as long as the texture may be
  // read.
  auto whole = Texture::Make("Whole", pixels.Width, pixels.Height, [&] { return pixels; });
  auto levels = [](const Texture& texture) {
    std::array<std::vector<uint8_t>, TextureAtlas::Levels> all;
    TextureStreamer readers;
    for (int time = 0; time < 2; ++time) {  // The second time reuses the memory.
      // Emptied before each pass, so the returned levels come from the second one alone.
      all = {};
      readers.Read({texture.Page}, [&](const TextureStreamer::Strip& strip) {
        for (int i = 0; i < TextureAtlas::Levels; ++i) {
          const Pixels& level = strip.Level(i);
          // Appending works only because strips arrive in the order of the rows, from the first to
          // the last.
          all[size_t(i)].insert(all[size_t(i)].end(), level.Data.begin(), level.Data.end());
        }
      });
    }
    return all;
  };
  EXPECT_EQ(levels(*strips)[0], pixels.Data);
  EXPECT_TRUE(levels(*strips) == levels(*whole));
}

TEST_F(PixelTest, ReportsWhenImagesDontFit) {
  std::vector<std::string> errors;
  Subscription listening =
      Logged.Add([&](const std::string& text, const std::string&, Severity) { errors.push_back(text); });
  std::vector<std::unique_ptr<Sprite>> pictures;
  for (int i = 0; i < 5; ++i) pictures.push_back(Square(0x0000ffff, 1500));
  auto red = Square(0xff0000ff);
  for (int frame = 0; frame < 3; ++frame) {
    ResetPainter();
    for (int i = 0; i < 5; ++i) PaintPart(painter, *pictures[size_t(i)], {float(10 * i), 0, 10, 64});
    Paint(*red, {50, 0, 14, 64});
    Show();
    int shown = 0;
    for (int i = 0; i < 5; ++i) shown += At(10 * i + 5, 16) == "#0000ff";
    // Which picture is left out doesn't matter, but the number must be the same in each frame, and
    // the small red image must still find room.
    EXPECT_EQ(shown, 4);
    EXPECT_EQ(At(60, 16), "#ff0000");
  }
  // Comes before the ASSERT, which leaves the test on failure: the listener writes into the local
  // vector and mustn't outlive it.
  Logged.Remove(listening);
  ASSERT_EQ(errors.size(), 1u);
  EXPECT_NE(errors[0].find("texture memory"), std::string::npos) << errors[0];
}

TEST_F(PixelTest, SkipsUnreadableImages) {
  // The size is given separately, so the texture can be made although its pixels can't be read.
  // The error must not escape from Show either.
  auto broken = Texture::Make("Ann", 64, 64, []() -> Pixels { throw Error("Ann can't be read."); });
  auto red = Square(0xff0000ff);
  Mesh mesh;
  mesh.AddImage({0, 0, 64, 64}, *broken, {0, 0, 64, 64});
  painter.Draw(mesh);
  Paint(*red, {0, 0, 32, 64});
  Show();
  EXPECT_EQ(At(16, 16), "#ff0000");
  EXPECT_EQ(At(48, 16), "#000000");
}

TEST(Pixels, SurviveEncodingAndDecoding) {
  Pixels pixels(3, 2);
  // The 24 bytes run from 0 to 253, so none wraps around, and the alpha values differ too.
  for (size_t i = 0; i < pixels.Data.size(); ++i) pixels.Data[i] = uint8_t(i * 11);
  Pixels png = DecodeImage(EncodePng(pixels), "a.png");
  EXPECT_EQ(png.Width, 3);
  EXPECT_EQ(png.Data, pixels.Data);
  // JPEG loses detail, so only the size is compared.
  EXPECT_EQ(DecodeImage(EncodeJpeg(pixels), "a.jpg").Height, 2);
}

TEST(Pixels, ErrorsNameTheBrokenFile) {
  std::string png = EncodePng(Pixels(30, 30)), jpeg = EncodeJpeg(Pixels(30, 30)), huge = png;
  // These are the highest bytes, so 30 becomes 0x4000001e, more than a billion in each direction.
  huge[16] = huge[20] = 0x40;  // Width and height in the header.
  for (const std::string& file : {std::string(), std::string("GIF89a"), png.substr(0, 60), jpeg.substr(0, 20), huge}) {
    try {
      DecodeImage(file, "ann.png");
      ADD_FAILURE() << "No error for " << file.size() << " bytes";
    } catch (const Error& error) {
      // Only Error is caught here; an exception of another type would fail the test.
      EXPECT_NE(std::string(error.what()).find("ann.png"), std::string::npos) << error.what();
    }
  }
}
