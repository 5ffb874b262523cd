/*
 * Reads and writes structs through their FIELDS lists and checks the resulting JSON text and error
 * messages. Card and Hero combine the supported kinds of member, including a required one, a
 * renamed one and an inherited list, while ReadError turns a failed read into a string that can be
 * compared.
 */
#include "base/fields.h"

#include <gtest/gtest.h>

namespace {

enum class Rarity { Common, Rare };
ENUM_NAMES(Rarity, Common, Rare)

struct Price {
  std::string Currency = "coins";
  float Amount = 0;
  FIELDS(Currency, Amount)
};

struct Card {
  std::string Id;
  int Level = 1;
  Rarity Kind = Rarity::Common;
  std::string PrefabName;
  std::vector<Price> Prices;
  Lib::DbDictionary<int, bool> Unlocks;
  std::shared_ptr<const Price> Sale;
  std::optional<std::string> Note;
  FIELDS(Required(Id), Level, Kind, Named("asset", PrefabName), Prices, Unlocks, Sale, Note)
};

struct Hero : Card {
  int Stars = 0;
  FIELDS_WITH_BASE(Card, Stars)
};

// Returns the message of the JsonError, or "read" when the text was accepted.
std::string ReadError(const char* text, ReadOptions options = {}) {
  try {
    ReadRecord<Hero>(Json::Parse(text), options);
  } catch (JsonError& error) {
    return error.what();
  }
  return "read";
}

}  // namespace

TEST(Fields, RoundTripAllTypes) {
  const char* text = R"({"Id":"u1","Level":3,"Kind":1,"asset":"p","Prices":[{"Currency":"gems","Amount":0.7}],)"
                     R"("Unlocks":{"10":true,"2":false},"Sale":{"Currency":"coins","Amount":5},"Note":null,"Stars":2})";
  Hero hero = ReadRecord<Hero>(Json::Parse(text));
  EXPECT_EQ(hero.Prices[0].Amount, 0.7f);
  EXPECT_FALSE(hero.Unlocks[2]);
  // The written text equals the input, so base members come before Stars, the enum is written as a
  // number and the empty Note as null.
  EXPECT_EQ(WriteRecord(hero).Write(), text);
  EXPECT_EQ(WriteRecord(Price(), {.IsCamelCase = true}).Write(), R"({"currency":"coins","amount":0})");
}

TEST(Fields, ErrorsNameMemberAndPath) {
  // The empty price at index 0 is valid because its members have defaults, so the path names index
  // 1.
  EXPECT_EQ(ReadError(R"({"Id":"u","Prices":[{},{"Amount":"much"}]})"),
            "Prices.1.Amount: expected a number, found the text \"much\"");
  EXPECT_EQ(ReadError(R"({"Level":2})"), "the member \"Id\" is missing");
  EXPECT_EQ(ReadError(R"({"Id":"u","Kind":"Odd"})"), "Kind: expected one of Common, Rare, found \"Odd\"");
  EXPECT_EQ(ReadError(R"({"Id":"u","Levle":2})", {.ShouldRejectUnknown = true}), "unknown member \"Levle\"");
  // Without ShouldRejectUnknown the misspelt member is skipped, and "id" satisfies the required
  // "Id".
  EXPECT_EQ(ReadError(R"({"id":"u","Levle":2})"), "read");
}

TEST(Fields, RoundHalvesToEvenOnRequest) {
  auto level = [](const char* number) {
    return ReadRecord<Card>(Json::Parse(std::string(R"({"Id":"u","Level":)") + number + "}"),
                            {.ShouldRoundIntegers = true})
        .Level;
  };
  // Ties go to the even neighbour: 7.5 becomes 8, but 6.5 becomes 6.
  EXPECT_EQ(level("7.5"), 8);
  EXPECT_EQ(level("6.5"), 6);
  EXPECT_EQ(level("-1.5"), -2);
}
