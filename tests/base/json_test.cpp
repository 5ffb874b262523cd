/*
 * Parses, edits, converts and writes JSON values, comparing exact output text. Failures have to
 * arrive as JsonError, whether they come from bad syntax or from a conversion that would lose
 * information.
 */
#include "base/json.h"

#include <gtest/gtest.h>

TEST(Json, KeepsMemberOrder) {
  // The parser accepts comments and trailing commas. Setting "b" again keeps its first place,
  // while the new "e" goes to the end.
  Json json = Json::Parse(R"({"b":1, "a":[true,null,"x\n"], /* why */ "c":{"d":0.1},})");
  json.Set("b", 2.5f);
  json.Set("e", Json::List({1, "two"}));
  json.Remove("a");
  EXPECT_EQ(json.Write(), R"({"b":2.5,"c":{"d":0.1},"e":[1,"two"]})");
}

TEST(Json, WritesShortestNumbersThatRoundTrip) {
  EXPECT_EQ(Json(0.1f).Write(), "0.1");
  EXPECT_EQ(Json(400.0).Write(), "400");
  EXPECT_EQ(Json(16777216.0f).Write(), "16777216");
  // This is the smallest normal float, where a digit too few would change the value.
  EXPECT_EQ(Json::Parse(Json(1.1754944e-38f).Write()).Float(), 1.1754944e-38f);
}

TEST(Json, ConvertsBetweenNumbersAndTexts) {
  Json json = Json::Parse(R"({"number":"12.5","whole":7.0,"text":7,"yes":1})");
  EXPECT_EQ(json["number"].Float(), 12.5f);
  EXPECT_EQ(json["whole"].Int(), 7);
  EXPECT_EQ(json["text"].Text(), "7");
  EXPECT_TRUE(json["yes"].Bool());
  // Conversions must be exact: 12.5 is no integer, 2 is no bool and 3e9 exceeds the int range.
  EXPECT_THROW(json["number"].Int(), JsonError);
  EXPECT_THROW(json["missing"].Int(), JsonError);
  EXPECT_THROW(Json(2).Bool(), JsonError);
  EXPECT_THROW(Json(3e9).Int(), JsonError);
}

TEST(Json, ReportsLineOfSyntaxErrors) {
  try {
    Json::Parse("{\n\"a\": 1,\n\"b\" 2}", "world.json");
    FAIL();
  } catch (JsonError& error) {
    EXPECT_NE(std::string(error.what()).find("world.json, line 3"), std::string::npos) << error.what();
  }
  EXPECT_THROW(Json::Parse(""), JsonError);
  EXPECT_THROW(Json::Parse("{} {}"), JsonError);
  EXPECT_THROW(Json::Parse("{\"a\":/1}"), JsonError);
  // Deep nesting has to end in an error instead of exhausting the stack.
  EXPECT_THROW(Json::Parse(std::string(100000, '[')), JsonError);
}

// Error messages become part of other JSON documents, which only accept valid UTF-8.
TEST(Json, ErrorsDontSplitUtf8Characters) {
  // The emoji takes four bytes, so prefixes of 0 to 3 letters try each alignment at which a
  // shortened message could cut it.
  for (size_t start = 0; start < 4; start++) {
    std::string text(start, 'a');
    for (int i = 0; i < 30; i++) text += "😀";
    try {
      Json(text).Int();
      ADD_FAILURE();
    } catch (const JsonError& error) {
      EXPECT_NO_THROW(Json::Parse(Json(error.what()).Write())) << error.what();
    }
  }
}

TEST(Json, MergesObjectsRecursively) {
  Json json = Json::Parse(R"({"a":{"x":1,"y":2},"b":[1,2]})");
  // Objects are merged member by member, but the list [1,2] is replaced by [5] as a whole.
  json.Merge(Json::Parse(R"({"a":{"y":3,"z":4},"b":[5]})"));
  EXPECT_EQ(json.Write(), R"({"a":{"x":1,"y":3,"z":4},"b":[5]})");
}
