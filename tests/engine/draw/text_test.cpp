/*
 * Checks how tagged text becomes plain text, is measured, broken into lines, searched for links
 * and drawn. Most tests lay out a string at size 20 with the fixture's font and query the
 * resulting Text; the drawing tests add a Text to a mesh, let the painter draw it and compare
 * pixels. The sprite lookup and the language are static members of Text, so a test that changes
 * them must also reset them.
 */
#include "engine/draw/text.h"

#include "pixel_test.h"

using namespace Engine;

namespace {

struct TextTest : PixelTest {
  TextTest() {
    Color::AddToPalette("white", {});
    // The lookup captures this fixture, so the destructor has to clear it before the sprite is
    // gone.
    Text::FindSprite = [this](std::string_view name) { return name == "coin" ? coin.get() : nullptr; };
  }
  ~TextTest() override { Text::FindSprite = nullptr; }

  Text LayOutText(std::string_view source, float wrapWidth = 0) {
    Text text;
    text.Set(source, {.Font = &font, .Size = 20, .WrapWidth = wrapWidth});
    return text;
  }

  Font font{{"/usr/share/fonts/truetype/noto/NotoSans-Bold.ttf",
             "/usr/share/fonts/truetype/noto/NotoSansHebrew-Bold.ttf",
             "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc"}};
  std::unique_ptr<Sprite> coin = Square(0xffff00ff);
};

}  // namespace

TEST_F(TextTest, RemovesOnlyKnownTags) {
  struct Case {
    const char* written;
    const char* seen;
  };
  // An unknown tag or a bad value stays visible, while a surplus closing tag vanishes. A sprite
  // that is found counts as one U+FFFC, one that isn't found as nothing. In the last case, the
  // stray byte and the cut-off sequence each become one U+FFFD.
  for (Case c : std::initializer_list<Case>{
           {"<SIZE=35><color=\"white\">Coins: <size=45><color=#FFCA11FF>7", "Coins: 7"},
           {"<b>a</b><I>b</I><s>c</s></s></color>", "abc"},
           {"<#ff0000>red</color> 1 < 2 > 0 <unknown> <size=x>", "red 1 < 2 > 0 <unknown> <size=x>"},
           {"<size=150%><sprite name=\"coin\"></size>5", "\uFFFC5"},
           {"<sprite name=coin><sprite name=\"none\">", "\uFFFC"},
           {"<link=\"a b\">战士</link> ok <", "战士 ok <"},
           {"\xff\xe6\x88 \xf0\x9f\x98\x80", "\uFFFD\uFFFD \U0001F600"}}) {
    EXPECT_EQ(LayOutText(c.written).PlainText(), c.seen) << c.written;
  }
  Text chat;
  chat.Set("<size=900>ha", {.Font = &font, .Size = 20, .HasTags = false});
  EXPECT_EQ(chat.PlainText(), "<size=900>ha");
}

TEST_F(TextTest, MeasuresAndBreaksLines) {
  EXPECT_NEAR(LayOutText("<size=200%>abc").Size().x, 2 * LayOutText("abc").Size().x, 0.01);
  EXPECT_EQ(LayOutText("one\ntwo").LineCount(), 2);
  float width = LayOutText("two words").Size().x;
  EXPECT_EQ(LayOutText("two words two words", width).LineCount(), 2);
  EXPECT_LE(LayOutText("two words two words", width).Size().x, width + 0.01f);
  // Three characters of 20 fit into 61, a fourth would need 80. So six characters take two lines.
  EXPECT_EQ(LayOutText("召唤师召唤师", 61).LineCount(), 2);      // Chinese has no spaces, but can be broken anywhere.
  // The comma would be the fourth character. It takes the one before it to the next line, which
  // gives lines of 2, 3 and 2 characters.
  EXPECT_EQ(LayOutText("召唤师，召唤师", 61).LineCount(), 3);    // A line can't begin with a comma.
  EXPECT_GT(LayOutText("Donaudampfschiff", 50).LineCount(), 2);  // A word that is too long for a line.
  EXPECT_EQ(LayOutText("", 50).LineCount(), 0);
}

TEST_F(TextTest, SupportsRightToLeftText) {
  // Two Hebrew letters of different widths. The first one is on the right.
  Text text = LayOutText("<link=first>ש</link>י");
  Rect area{0, 0, text.Size().x, 20};
  EXPECT_EQ(text.LinkAt({text.Size().x - 1, 8}, area), "first");
  EXPECT_EQ(text.LinkAt({1, 8}, area), "");
}

TEST_F(TextTest, DrawsOutlinedTextInOneCall) {
  font.Style = {.Outline = 0.16f, .Shadow = 0.07f, .OutlineColor = {0, 0, 1, 1}};
  Text text;
  text.Set("I", {.Font = &font, .Size = 60, .Color = {1, 0, 0, 1}});
  Mesh mesh;
  text.AddTo(mesh, {0, 0, 64, 64}, 1);
  painter.Draw(mesh);
  EXPECT_EQ(Show(), 1);
  EXPECT_EQ(At(32, 32), "#ff0000");
  // Walks from the red stem to the right until the blue outline begins, which must happen before x
  // = 45.
  int x = 32;
  while (x < 64 && At(x, 32) != "#0000ff") ++x;
  EXPECT_LT(x, 45);
  EXPECT_EQ(At(62, 32), "#000000");
}

TEST_F(TextTest, ChoosesGlyphsByLanguage) {
  auto draw = [&](const char* language) {
    Text::Language = language;
    Text text;
    text.Set("骨", {.Font = &font, .Size = 60});
    // The language is reset before the mesh is built, so Set must already have chosen the glyphs.
    Text::Language = "";
    Mesh mesh;
    text.AddTo(mesh, {0, 0, 64, 64}, 1);
    ResetPainter();
    painter.Draw(mesh);
    Show();
    return shown.Data;
  };
  EXPECT_NE(draw("zh_CN"), draw("ja"));
  // Two equal drawings show that the difference above comes from the language alone.
  EXPECT_EQ(draw("ja"), draw("ja"));
}

TEST(Font, SkipsMissingFallbackFonts) {
  std::string noto = "/usr/share/fonts/truetype/noto/NotoSans-Bold.ttf";
  // The first font is required. Only the later ones may be missing.
  EXPECT_THROW(Font({"/nowhere.ttf"}), Error);
  Font font({noto, "/nowhere.ttf", "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc"});
  Text text;
  text.Set("战", {.Font = &font});
  EXPECT_GT(text.Size().x, 0);
}
