// Checks the texts that players read about the game's own cards, quests, rewards and missions, as the screens compose
// them.
#include <set>
#include "../ui_common/ui_common_test.h"

#include "base/files.h"
#include "data/chest_records.h"
#include "data/data.h"
#include "data/globals.h"
#include "data/shop_records.h"
#include "data/user.h"
#include "quests/quests_model.h"
#include "ui/text_ext.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_utils.h"

using namespace App::Ui;
using App::Db::Data;
using Lib::Ui::Translate;

namespace {

// Holds the real game database with a user on top, and gathers each failure and each text from the
// four checks. CheckKey looks a key up in the current language and hands the result to CheckText,
// so the texts from both ways meet the same conditions and end up in the same list.
struct TextsTest : UiCommonTest {
  TextsTest() {
    ui->Context.User = &user;
    texts.Init("English", "English", TextUtils::GetPrecompiledTextTokens());
  }

  // Checks that the text isn't empty and contains no unresolved keys or placeholders.
  void CheckText(const std::string& where, const std::string& text) {
    bool isComplete = !text.empty();
    // A double space or empty brackets are what remains when an empty value is put into a text, so
    // they count as unfinished just like a raw key.
    for (const char* raw : {"{*", "STR_", "  ", "()"}) isComplete &= text.find(raw) == text.npos;
    // An expectation rather than an assertion, so one run reports the bad texts of both languages
    // instead of stopping at the first.
    EXPECT_TRUE(isComplete) << texts.CurrentLocale << ", " << where << ": \"" << text << "\"";
    // Failed texts are added too, and the list isn't cleared between languages.
    all += where + ": " + text + "\n";
  }
  void CheckKey(const std::string& where, const std::string& key) { CheckText(where, Translate(key)); }
  void CheckCards();
  void CheckQuests();
  void CheckRewards();
  void CheckMissions();

  // Must stay above the user, which is built from it: members are initialised in the order of
  // their declaration.
  std::unique_ptr<const Data> data =
      App::Db::JSONDataFactory().Create(IOUtils::LoadText(BINARY_DIR "/content/Data/gamedb.json"));
  App::Usr::Data::UserProfile profile;
  App::Usr::User user{profile, *data};
  std::string all;
};

void TextsTest::CheckCards() {
  for (const auto& [id, unit] : data->Units) {
    CheckText(id, TextUtils::GetUnitDescription(unit.Description));
    CheckText(id + " class", UiHelper::GetUnitClassName(unit.UnitType));
    // Levels with the same number of stars share a name, so the set leaves one check per number of
    // stars.
    std::set<int> stars;
    for (int level = 1; level <= data->Globals.GetMaxUnitLevel(unit.Rarity); level++)
      stars.insert(data->Utils.GetStarsFromLevel(level, unit.Rarity));
    for (int star : stars) {
      std::string name = TextUtils::GetUnitName(unit.Name, star);
      CheckText(id, name);
      // The fallback name is a complete text and would pass CheckText, so it has to be ruled out
      // separately.
      EXPECT_NE(name, Translate("STR_HERO_FALLBACK_NAME")) << id;
    }
    for (const auto& [perk, star] : unit.Perks) {
      const App::Db::PerkDefinition& shown = data->Perks[perk];
      if (!shown.ShowInGUI) continue;
      CheckText(id + " " + perk, TextUtils::GetPerkName(shown.Name));
      // The description depends on the unit's rarity, so a perk is checked again for each unit
      // that has it.
      CheckText(id + " " + perk, TextUtils::GetPerkDescription(shown, unit.Rarity, *data));
    }
  }
}

void TextsTest::CheckQuests() {
  for (const auto& [id, quest] : data->Quests) {
    CheckKey(id, quest.QuestNameID);
    CheckKey(id, quest.QuestDescID);
    for (const auto& task : quest.Tasks) CheckText(id + " task", QuestsUtils::GetTaskDescription(task).Text);
  }
}

void TextsTest::CheckRewards() {
  for (const auto& [id, chest] : data->SlotChests) {
    CheckKey(id, chest.Name);
    CheckKey(id, chest.Description);
    CheckText(id, TextUtils::GetChestType(chest.ChestType));
  }
  for (const auto& gear : data->SummonerGear) {
    // Only a body stands for a summoner with a name. Other gear is described by its type, and the
    // two bodies from Globals are left out.
    if (gear.Type != "bodyId") {
      CheckText(gear.ID, TextUtils::GetSummonerGearType(gear.ID, gear.Type));
    } else if (gear.ID != App::Db::Globals::SummonerMale && gear.ID != App::Db::Globals::SummonerFemale) {
      CheckText(gear.ID, TextUtils::GetSummonerName(*data, gear.ID));
      EXPECT_TRUE(data->EnemySummoners.Contains(gear.ID)) << gear.ID << " has no name";
    }
  }
  for (const auto& [id, event] : data->LiveOpsEvents) {
    CheckKey(id, event.Name);
    CheckKey(id, event.Description);
  }
}

void TextsTest::CheckMissions() {
  for (const auto& [id, mission] : data->Missions) {
    // Also guards the accesses to the team below.
    if (!mission.EnemyTeam) continue;
    CheckText(id, TextUtils::GetSummonerName(*data, mission.EnemyTeam->Name));
    EXPECT_TRUE(data->EnemySummoners.Contains(mission.EnemyTeam->Name)) << id;
  }
  // The last mission only labels the failure message here.
  for (const auto& rewards : data->MapLeagueRewards) CheckKey(rewards.LastMission, rewards.Name);
  for (const auto& [arena, leagues] : data->Leagues) {
    for (const auto& league : leagues) {
      CheckKey(arena, league.ArenaName);
      CheckKey(arena + " " + league.League, league.LeagueName);
    }
  }
}

}  // namespace

TEST_F(TextsTest, NoTextIsMissingOrUnformatted) {
  // Translate follows the loaded language, so all checks have to run again after each load.
  for (const char* language : {"English", "German"}) {
    texts.Load(language);
    CheckCards();
    CheckQuests();
    CheckRewards();
    CheckMissions();
  }
  if (const char* file = std::getenv("TEXTS")) IOUtils::Save(all, file);  // Saves all texts for proofreading.
}
