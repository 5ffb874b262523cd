/*
 * Reads vectors and colours from JSON into a struct and checks which spellings are accepted.
 * Missing trailing components get defaults, z = 0 and alpha = 1, but a vector needs at least two.
 */
#include "base/vector.h"

#include <gtest/gtest.h>

#include "base/color.h"
#include "base/fields.h"

namespace {

struct Badge {
  Vector2 Size;
  Vector3 Position;
  Color Fill;
  FIELDS(Size, Position, Fill)
};

Badge Read(const char* text) { return ReadRecord<Badge>(Json::Parse(text)); }

}  // namespace

TEST(Vector, ReadsVectorsAndColors) {
  Badge badge = Read(R"({"Size": [1, 2.5], "Position": [3, 4], "Fill": "#ff000080"})");
  EXPECT_EQ(badge.Size, Vector2(1, 2.5f));
  EXPECT_EQ(badge.Position, Vector3(3, 4, 0));
  EXPECT_EQ(badge.Fill, Color::FromHex(0xff000080));
  Color::AddToPalette("gold", {1, 0.5f, 0, 1});
  EXPECT_EQ(Read(R"({"Fill": "gold"})").Fill, (Color{1, 0.5f, 0, 1}));
  EXPECT_EQ(Read(R"({"Fill": [0, 0, 1]})").Fill, (Color{0, 0, 1, 1}));
  EXPECT_EQ(WriteRecord(badge)["Size"].Write(), "[1,2.5]");
  // These are too few components, no list, five digits, a digit that isn't hexadecimal and an
  // unknown name.
  for (const char* bad : {R"({"Size": [1]})", R"({"Size": 3})", R"({"Fill": "#12345"})", R"({"Fill": "#12x456"})",
                          R"({"Fill": "golden"})"}) {
    EXPECT_THROW(Read(bad), JsonError) << bad;
  }
}
