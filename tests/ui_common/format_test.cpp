/*
 * Checks the helpers for times, numbers, names and perk descriptions against exact strings. Each
 * test starts from a new fixture with the English texts loaded. Tests that need another language
 * load it into the same text manager that the context points to, so the checks after such a load
 * see the new language.
 */
#include "data/data.h"
#include "data/globals.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"
#include "ui_common_test.h"

using namespace App;
using namespace App::Ui;

TEST_F(UiCommonTest, FormatsTimes) {
  using enum TimeUtils::TimeMode;
  struct {
    float seconds;
    // Expected texts for one time, one per mode, in the order of the checks in the loop below.
    // 90061 seconds are 1 day, 1 hour, 1 minute and 1 second: HH_MM_SS and both digital modes drop
    // the day, while CLASSIC keeps at most the two largest units. 59.9995 has to round up to a
    // full minute.
    const char *classic, *hours, *days, *digital, *battle;
  } cases[] = {{42, "42s", "42s", "42s", "00:42", "0:42"},
               {3725, "1h 2m", "1h 2m 5s", "1h 2m 5s", "01:02:05", "1:2:05"},
               {86400 + 3600 + 61, "1d 1h", "1h 1m 1s", "1d 1h 1m 1s", "01:01:01", "1:1:01"},
               {86400 + 300, "1d 0h", "5m 0s", "1d 0h 5m 0s", "05:00", "5:00"},
               {59.9995f, "1m 0s", "1m 0s", "1m 0s", "01:00", "1:00"},
               {0, "0s", "0s", "0s", "00:00", "0:00"}};
  for (const auto& [seconds, classic, hours, days, digital, battle] : cases) {
    SCOPED_TRACE(seconds);
    EXPECT_EQ(TimeUtils::FormatTime(seconds, CLASSIC), classic);
    EXPECT_EQ(TimeUtils::FormatTime(seconds, HH_MM_SS), hours);
    EXPECT_EQ(TimeUtils::FormatTime(seconds, DD_HH_MM_SS), days);
    EXPECT_EQ(TimeUtils::FormatTime(seconds, DIGITAL), digital);
    EXPECT_EQ(TimeUtils::FormatTime(seconds, DIGITAL_BATTLE), battle);
  }
  // The parts are numbered: 1 is hours, 2 is minutes and 3 is seconds.
  EXPECT_EQ(TimeUtils::GetTimeFormat(3725, CLASSIC), "{1}h {2}m");
  EXPECT_EQ(TimeUtils::GetTimeFormat(42, DIGITAL), "{2:00}:{3:00}");
  ui->Context.TextManager->Load("German");
  // Without a mode the result has the shape of CLASSIC, here with the German letter for days.
  EXPECT_EQ(TimeUtils::FormatTime(86400 + 3600 + 61), "1T 1h");
  EXPECT_EQ(TextUtils::WithDecimalMark("2.5"), "2,5");
  EXPECT_EQ(TimeUtils::MilisecToHours(1'800'000), "0,5h");
  EXPECT_EQ(TimeUtils::DAbbr(), "T");
}

TEST_F(UiCommonTest, TranslatesTypesAndFormatsNumbers) {
  // An empty or unknown type falls back to the bronze chest.
  for (auto [type, name] : {std::pair("supermagical", "STR_CHEST_NAME_ALMIGHTY"),
                            {"magical", "STR_CHEST_NAME_MIGHTY"},
                            {"", "STR_CHEST_BRONZE_CHEST"},
                            {"other", "STR_CHEST_BRONZE_CHEST"}}) {
    EXPECT_EQ(TextUtils::GetChestType(type), texts.GetText(name)) << type;
  }
  EXPECT_EQ(TextUtils::GetRarityByIndex(7), texts.GetText("STR_ULTIMATE"));
  EXPECT_EQ(TextUtils::GetRarityByIndex(-1), texts.GetText("STR_COMMON"));
  // The second argument is the part of an id that marks a skirt. "f_skirt_red" contains it, and
  // "f_jeans" does not, so that counts as trousers.
  EXPECT_EQ(TextUtils::GetSummonerGearType("f_skirt_red", "f_skirt"), texts.GetText("STR_SKIRT"));
  EXPECT_EQ(TextUtils::GetSummonerGearType("f_jeans", "f_skirt"), texts.GetText("STR_TROUSERS"));
  for (auto [number, text] :
       {std::pair(0, "0"), {999, "999"}, {1000, "1 000"}, {123456, "123 456"}, {1234567, "1 234 567"}}) {
    EXPECT_EQ(TextUtils::GetNumberWithSpacing(number), text);
  }
  for (const auto& [icon, tag] : TextUtils::GetPrecompiledTextTokens()) {
    EXPECT_TRUE(world.Assets.Load<Engine::Sprite>(icon)) << icon;
    EXPECT_NE(tag.find("<sprite name=\"" + icon + "\">"), tag.npos);
  }
  EXPECT_EQ(TextUtils::InsertBeforeSuffix("_en", "photo.png"), "photo_en.png");
  // Without a dot there is no place for the suffix, so the call throws instead of appending it.
  EXPECT_THROW(TextUtils::InsertBeforeSuffix("_en", "photo"), Error);
}

TEST_F(UiCommonTest, FillsValuesIntoPerkDescriptions) {
  // Lines alternate between a key and its text. STR_X has five placeholders, so a result shows
  // which were filled and which were left as they are.
  world.Assets.AddText(
      "Texts/Texts_Czech.txt",
      "STR_X\n{*value*}|{*chance*}|{*bonus*}|{*count*}|{*rarity*}\nSTR_EPIC\nEpic\nSTR_SKILL_FALLBACK_DESC\nSomething");
  texts.Load("Czech");
  Db::Data data;
  Db::Globals globals;
  globals.EnragedBonusDamageCoef = 3;
  data.SetGlobals(globals);
  auto describe = [&](const char* id, const char* perk, const char* key = "STR_X") {
    data.PerkConstructs.Set(id, Json::Parse(perk));
    Db::PerkDefinition definition;
    definition.Id = id;
    definition.Description = key;
    return TextUtils::GetPerkDescription(definition, "Rare", data);
  };
  // The chance 0.25 becomes 25 percent, but the bonus is a factor: (1.5 - 1) * 100 = 50.
  EXPECT_EQ(describe("Crit", R"({"Type": "CriticalHit", "Chance": 0.25, "Bonus": 1.5})"),
            "{*value*}|25|50|{*count*}|{*rarity*}");
  // In floating point, 1.18 - 1 is slightly less than 0.18, and the percentage is cut, not
  // rounded, to 17.
  EXPECT_EQ(describe("Killer", R"({"Type": "SizeKiller", "Bonus": 1.18})"),
            "17|{*chance*}|{*bonus*}|{*count*}|{*rarity*}");
  // The perk itself is empty, so the value comes from the globals: (3 - 1) * 100 = 200.
  EXPECT_EQ(describe("Enraged_Aura", "{}"), "200|{*chance*}|{*bonus*}|{*count*}|{*rarity*}");
  // The count is found inside the composition, and a rarity bonus of 1 raises Rare by one step to
  // Epic.
  EXPECT_EQ(describe("ZombieCurse1", R"({"Composition": [{}, {}, {"Count": 2, "RarityBonus": 1}]})"),
            "{*value*}|{*chance*}|{*bonus*}|2|Epic");
  EXPECT_EQ(describe("Execute", "{}"), "|{*chance*}|{*bonus*}|{*count*}|{*rarity*}");  // The perk has no value.
  // STR_NONE has no text, so the fallback description is shown.
  EXPECT_EQ(describe("Odd", R"({"Type": "New"})", "STR_NONE"), "Something");
}
