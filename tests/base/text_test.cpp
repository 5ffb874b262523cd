/*
 * Covers the small helpers for numbers, digests, dates, rich text, strings, versions, files and
 * vectors. Most checks compare a result with a literal, so they also fix the exact formats that
 * other data depends on. The file test is the exception with state: its steps build on the files
 * left by the steps before.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "../folder.h"
#include "base/date.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/numbers.h"
#include "base/rich_text.h"
#include "base/text.h"
#include "base/vector_extensions.h"
#include "base/version.h"

TEST(Numbers, ParsesStrictlyAndRoundsHalvesToEven) {
  EXPECT_EQ(ParseFloat(" +7e0\n"), 7);
  EXPECT_EQ(ParseFloat("-.5"), -0.5f);
  // Parsing takes the whole text or nothing: a decimal comma, a second sign, trailing characters
  // and values beyond the float range are rejected.
  for (const char* text : {"", " ", "12,5", "0x10", "nan", "inf", "1e99", "+-1", "1 2"})
    EXPECT_FALSE(ParseFloat(text)) << text;
  EXPECT_EQ(ParseInt(" -12 "), -12);
  EXPECT_FALSE(ParseInt("1.5"));
  EXPECT_EQ(Truncate(-2.9), -2);
  // Values outside the int range are clamped to its end.
  EXPECT_EQ(Truncate(1e30), 2147483647);
  EXPECT_EQ(RoundHalfToEven(2.5), 2);
  EXPECT_EQ(RoundHalfToEven(-3.5), -4);
}

TEST(Digests, MatchKnownValues) {
  EXPECT_EQ(HmacSHA1::CreateToken("The quick brown fox jumps over the lazy dog", "key"),
            "3nybhbi3iqa8ino29wqQcBydtNk=");
  // Each character outside ASCII counts as one "?", although it takes two bytes in UTF-8.
  EXPECT_EQ(HmacSHA1::CreateToken("na\xC3\xAFve", "k\xC3\xA9y"), HmacSHA1::CreateToken("na?ve", "k?y"));
  EXPECT_EQ(MD5::Md5Sum(""), "d41d8cd98f00b204e9800998ecf8427e");
}

TEST(Dates, ParsesAllFormatsAndRejectsInvalidDates) {
  EXPECT_EQ(ParseDate("1970-01-02"), 86400000);
  // Digits after the milliseconds are cut off, not rounded: 1 s and .2509999 give 1250.
  EXPECT_EQ(ParseDate("1970-01-01T00:00:01.2509999Z"), 1250);
  // The offset is subtracted, so 02:30 at +02:30 is midnight UTC.
  EXPECT_EQ(ParseDate("1970-01-01 02:30:00 +02:30"), 0);
  for (const char* text :
       {"", "1970", "1970-13-01", "1970-02-30", "1970-01-01T25:00:00", "1970-01-01x", "1970-01-01T00:00:00Zx"}) {
    EXPECT_FALSE(ParseDate(text)) << text;
  }
  EXPECT_EQ(FormatDate(1767323045250), "2026-01-02T03:04:05.250Z");
  // One millisecond before 1970 must survive the round trip, which needs rounding towards the
  // past.
  EXPECT_EQ(ParseDate(FormatDate(-1)), -1);
}

TEST(Texts, FormatsRichText) {
  // The / operator binds tighter than +, so the styles apply to "slow" alone. Each style wraps the
  // result so far, which puts bold inside the colour.
  RichText line = RichText::Caller("Root", "Boot") + RichText("slow") / RichText::BOLD / RichText::RED;
  EXPECT_EQ(line.ToString(), "[Root] Boot <color=#ff0000ff><b>slow</b></color>");

  RichText result = RichText(Emoji::CrossMarkNo) / LogCP::Red / RichText::SPACE +
                    RichText("3 of 7") / RichText::ROUND_BRACKET / RichText::GREY / RichText::NEW_LINE;
  EXPECT_EQ(result.ToString(), "<color=#FF5947>✘</color> <color=#808080ff>(3 of 7)</color>\n");
}

TEST(Texts, SortsAccentedLettersWithTheirBaseLetters) {
  std::vector<std::string> words = {"Zug", "Barbar", "Ärztin", "zahm", "Arzt", "Öl", "Łódź", "Maus", "Straße"};
  // Case is ignored too, so "zahm" comes before "Zug".
  std::ranges::sort(words, [](const auto& a, const auto& b) { return Extensions::CompareAlphabetically(a, b) < 0; });
  EXPECT_EQ(Extensions::JoinToString(words), "Arzt Ärztin Barbar Łódź Maus Öl Straße zahm Zug");
}

TEST(Texts, JoinsAndSplitsPathsAndLists) {
  using namespace Extensions;
  // Doubled slashes are merged and an empty part in the middle is skipped, but an empty last part
  // leaves a trailing slash.
  EXPECT_EQ(Combine({"Assets/", "/Sprites/", "icon"}), "Assets/Sprites/icon");
  EXPECT_EQ(Combine({"a", "", "b"}), "a/b");
  EXPECT_EQ(Combine({"a", ""}), "a/");
  EXPECT_EQ(Combine({"a/"}), "a/");
  EXPECT_EQ(GetFilename("Ui/Windows/Card"), "Card");
  EXPECT_EQ(RemoveExtension("a.b.png"), "a.b");
  // The last pair of brackets counts, hence 12 and not 1.
  EXPECT_EQ(GetIndexInBracket("a[1]b[12]"), 12);
  EXPECT_THROW(GetIndexInBracket("a]1["), Error);
  EXPECT_TRUE(Contains("SoloGrind", "grind", true));
  EXPECT_FALSE(Contains("SoloGrind", "grind"));
  EXPECT_EQ(Nicify("maxHealth_value"), "Max Health Value");
  using Fields = std::vector<std::string>;
  // Quotes protect the separator, and a separator at the end adds an empty field.
  EXPECT_EQ(SplitCsvLine("a,\"b,c\",d,"), (Fields{"a", "b,c", "d", ""}));
  EXPECT_EQ(SplitCsvLine("\"a;b\";;c", ';'), (Fields{"a;b", "", "c"}));
  EXPECT_EQ(JoinToString(std::vector<int>{1, 2}, ", "), "1, 2");
  // A value is shared when at least two lists hold it: 2 is in the first two, 3 in the last two.
  EXPECT_EQ(SharedValues<int>({{1, 2, 2}, {2, 3}, {3, 4}}), (std::vector<int>{2, 3}));
  Fields repeated = {"a", "b", "a", "", "b"};
  // The size stays at five: first occurrences move to the front and empty strings fill the rest.
  RemoveDuplicity(repeated);
  EXPECT_EQ(repeated, (Fields{"a", "b", "", "", ""}));
}

TEST(Versions, ParsesComparesAndFormatsVersions) {
  EXPECT_LT((Version{1, 2, 3, 4}), (Version{1, 2, 4, 0}));
  // The code gives three digits each to the second and third part and four to the last: 2, 015,
  // 007, 0033. It doesn't fit into 32 bits.
  EXPECT_EQ((Version{2, 15, 7, 33}.ToCode()), 20150070033);
  EXPECT_EQ(Version::FromCode(20150070033), (Version{2, 15, 7, 33}));
  EXPECT_EQ(Version::FromBaseString("7.1"), (Version{7, 1}));
  // Parts after the fourth are ignored, but an empty part is an error.
  EXPECT_EQ(Version::FromBaseString("7.1.2.3.9"), (Version{7, 1, 2, 3}));
  EXPECT_THROW(Version::FromBaseString("7."), Error);
  // Each digit of the format is the minimum width of one part, so the 2 pads 7 to "07".
  EXPECT_EQ((Version{1, 4, 5, 7}.GetString(4, "v_", "0002")), "v_1.4.5.07");
  // A 9 hides the number of its part but leaves the dot.
  EXPECT_EQ((Version{3, 1}.GetString(2, "", "9")), ".1");
  // Parts below the given category are ignored: up to Minor both versions are 1.2.
  EXPECT_TRUE((Version{1, 2, 3, 4}.CompareTo({1, 2, 4, 0}, Version::Category::Minor)) == 0);
  EXPECT_TRUE((Version{1, 2, 3, 4}.CompareTo({1, 2, 4, 0}, Version::Category::Patch)) < 0);
  EXPECT_TRUE((Version{1, 2, 3, 4}.CompareTo({1, 2, 3, 5}, Version::Category(9))) < 0);  // Compares all parts.
}

TEST(Files, JoinsFilesAndSplitsThemAgain) {
  Folder own;
  std::string folder = own.Path / "inner";
  IOUtils::CreateFolder(folder);
  std::vector<std::string> names = {folder + "/a", folder + "/b", folder + "/c"};
  IOUtils::Save("hello", names[0]);
  IOUtils::Save("", names[1]);
  // The explicit length keeps the zero byte in the content.
  IOUtils::Save(std::string_view("\0x", 2), names[2]);
  std::string container = folder + "/all";
  EXPECT_TRUE(IOUtils::JoinFiles(names, container));
  std::string packed = IOUtils::LoadText(container);
  // A header of four 4-byte numbers is followed by the contents: 16 + 5 + 0 + 2 = 23 bytes.
  EXPECT_EQ(packed.size(), 23u);
  EXPECT_EQ(IOUtils::SplitFile(packed), (std::vector<std::string>{"hello", "", std::string("\0x", 2)}));
  // After the 16 header bytes just two bytes of "hello" remain, and a truncated file yields what
  // is there.
  EXPECT_EQ(IOUtils::SplitFile(packed.substr(0, 18))[0], "he");
  EXPECT_THROW(IOUtils::SplitFile("\xff\xff\xff\x7f"), Error);
  EXPECT_FALSE(IOUtils::JoinFiles({folder + "/none"}, container));
  EXPECT_THROW(IOUtils::LoadText(folder), Error);
  // The listing includes subfolders: the parent's four files, a, b, c and all, lie in "inner".
  EXPECT_EQ(IOUtils::GetFilesInFolder(folder + "/..").size(), 4u);

  std::string copy = folder + "/../copy";
  EXPECT_FALSE(IOUtils::CopyAllFiles(folder, copy + "/none"));
  IOUtils::CopyFolderRecursively(folder, copy);
  // The copies exist by now, and this function refuses to replace them. CopyAllFiles returns false
  // instead, unless its last flag is set.
  EXPECT_THROW(IOUtils::CopyFolderRecursively(folder, copy), Error);
  IOUtils::CopyFolderRecursively(folder, copy + "/new/deep");
  EXPECT_TRUE(IOUtils::ExistsFile(copy + "/new/deep/a"));
  EXPECT_FALSE(IOUtils::CopyAllFiles(folder, copy));
  EXPECT_TRUE(IOUtils::CopyAllFiles(folder, copy, false, true));
  EXPECT_EQ(IOUtils::LoadText(copy + "/a"), "hello");
  IOUtils::Save("one\r\n\ntwo", copy + "/a");
  EXPECT_EQ(IOUtils::LoadTextFileByLines(copy + "/a"), (std::vector<std::string>{"one", "", "two"}));
  std::filesystem::remove_all(copy);
  IOUtils::DeleteFolder(folder);
  // After DeleteFolder the listing is empty, yet the folder itself exists.
  EXPECT_TRUE(IOUtils::GetFilesInFolder(folder).empty() && IOUtils::ExistsFolder(folder));
}

TEST(Vectors, ChangesSingleComponents) {
  constexpr Vector3 v = {1, 2, 3};
  // Vector2 results become Vector3 with z = 0. ClampX also gets a reversed range, {3, 1}: 5 gives
  // 1 and 0 gives 3.
  const std::pair<Vector3, Vector3> cases[] = {
      {WithXZ(v, 7, 9), {7, 2, 9}},
      {WithZ(Vector2(1, 2), 3), v},
      {WithAddYZ(v, 10, 20), {1, 12, 23}},
      {WithAddAll(v, 1), {2, 3, 4}},
      {WithMultAll(v, 1, 2, 3), {1, 4, 9}},
      {WithMultY(Vector2(1, 2), 3), {1, 6, 0}},
      {ClampX({5, 0, 0}, {3, 1}), {1, 0, 0}},
      {ClampX({0, 0, 0}, {3, 1}), {3, 0, 0}},
      {ClampAll({-2, 0.5f, 7}, {0, 1}), {0, 0.5f, 1}},
      {DivideElementWise(Vector2(8, 15), Vector2(4, 5)), {2, 3, 0}},
  };
  // The printed number counts vectors, two for each case, so 6 means cases[3].
  for (const auto& [actual, expected] : cases) EXPECT_EQ(actual, expected) << &actual - &cases[0].first;
  EXPECT_EQ(Clamp(Color{1.5f, -0.2f, 0.3f, 2}), Color(1, 0, 0.3f, 1));
  EXPECT_EQ(MultiplyRGB({1, 0.5f, 0, 1}, 0.5f), Color(0.5f, 0.25f, 0, 1));
}

TEST(Vectors, FindsNearestPoint) {
  // The arguments are the line's direction, the point and a start on the line. The direction
  // needn't have length 1.
  EXPECT_EQ(NearestPointOnLine({2, 0, 0}, {3, 4, 0}, {0, 1, 0}), Vector3(3, 1, 0));
  EXPECT_EQ(Clamp(Rect{0, 0, 10, 5}, {12, -3}), Vector2(10, 0));
  EXPECT_EQ((MinMaxPair{3, 1}.Clamp(0)), 3);
}
