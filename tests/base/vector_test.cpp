#include "base/vector.h"

#include <gtest/gtest.h>

#include "base/color.h"
#include "base/fields.h"

namespace {

struct Badge {
  Vector2 Size;
  Vector3 Place;
  Color Ink;
  FIELDS(Size, Place, Ink)
};

Badge Read(const char* text) { return ReadRecord<Badge>(Json::Parse(text)); }

}  // namespace

TEST(Vector, ReadsVectorsAndColors) {
  Badge badge = Read(R"({"Size": [1, 2.5], "Place": [3, 4], "Ink": "#ff000080"})");
  EXPECT_EQ(badge.Size, Vector2(1, 2.5f));
  EXPECT_EQ(badge.Place, Vector3(3, 4, 0));
  EXPECT_EQ(badge.Ink, Color::FromHex(0xff000080));
  Color::AddToPalette("gold", {1, 0.5f, 0, 1});
  EXPECT_EQ(Read(R"({"Ink": "gold"})").Ink, (Color{1, 0.5f, 0, 1}));
  EXPECT_EQ(Read(R"({"Ink": [0, 0, 1]})").Ink, (Color{0, 0, 1, 1}));
  EXPECT_EQ(WriteRecord(badge)["Size"].Write(), "[1,2.5]");
  for (const char* bad : {R"({"Size": [1]})", R"({"Size": 3})", R"({"Ink": "#12345"})", R"({"Ink": "#12x456"})",
                          R"({"Ink": "golden"})"}) {
    EXPECT_THROW(Read(bad), JsonError) << bad;
  }
}
