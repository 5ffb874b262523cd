// Checks that all texts and sounds named in the code exist.
#include <regex>

#include "base/files.h"
#include "game.h"
#include "res/sound_def.h"
#include "res/text_manager.h"

TEST_F(ResourceTest, AllTextKeysInCodeHaveTexts) {
  world.Assets.AddFolder(BINARY_DIR "/content");
  Lib::Res::TextManager texts(world.Assets, data);
  // Without the texts, every key below would fail and hide the real cause.
  ASSERT_TRUE(texts.Load("English"));
  // A key has to end with a letter or digit. "STR_ITEM_" in quotes is skipped, since such a
  // beginning is completed at run time.
  const std::regex key("\"(STR_[A-Z0-9_]*[A-Z0-9])\"");
  for (const char* root : {"/src", "/server", "/content"}) {
    for (const std::string& file : IOUtils::GetFilesInFolder(SOURCE_DIR + std::string(root))) {
      if (!file.ends_with(".cpp") && !file.ends_with(".h") && !file.ends_with(".json")) continue;
      std::istringstream lines(IOUtils::LoadText(file));
      for (std::string line; std::getline(lines, line);) {
        // Ignores comments. Without "//", find() returns the largest size_t, and min() then keeps
        // the whole line.
        line.resize(std::min(line.find("//"), line.size()));
        for (std::sregex_iterator at(line.begin(), line.end(), key), end; at != end; ++at) {
          EXPECT_TRUE(texts.HasText((*at)[1].str()))
              << (*at)[1] << " in " << file << " has no text in content/texts/English";
        }
      }
    }
  }
}

TEST_F(ResourceTest, RequiredSoundsExist) {
  world.Assets.AddFolder(BINARY_DIR "/content");
  // Looks up the effects and the music of one sound table. The table names a clip, so finding an
  // entry isn't enough: the clip has to be loadable as well.
  auto check = [&](const char* table, std::initializer_list<const char*> effects, const char* music) {
    auto defs = res->LoadPrefab(table)->Get<Lib::Snd::SoundDef>();
    for (const char* name : effects) {
      const Lib::Snd::SoundDef::SoundInfo* info = defs->GetSfxClipInfo(name);
      EXPECT_TRUE(info && info->Clip) << name;
      EXPECT_EQ(defs->GetSfxCount(name), 1)
          << name << " matches several sounds, so a variant is chosen at random that may not exist";
    }
    // The next line uses the result, so a missing entry has to end the check here. ASSERT leaves
    // just this lambda, and the other table is still checked.
    ASSERT_TRUE(defs->GetMusicClipInfo(music));
    EXPECT_TRUE(res->Load<Engine::AudioClip>(defs->GetMusicClipInfo(music)->ClipName)) << music;
  };
  check("Prefabs/Snd/UiSoundDefs",
        {"ButtonClick", "ButtonOn", "ButtonOff", "ChestOpen", "ChestImpact", "ChestItemReveal", "LevelUp",
         "Player_levelup", "ProgressLevel", "PortalFlyThrough", "MapUnlock", "LightBallEffect"},
        "MenuMusic");
  check("Prefabs/Snd/BattleSoundDefs",
        {"button_unit", "button_skill", "button_consumable", "button_energy", "unit_summon_player",
         "unit_summon_opponent", "victory", "defeat"},
        "ep01_main01");
}
