/*
 * Checks that settings survive restarts, broken files and failed writes, and that secrets are
 * stored encrypted. A restart is simulated by creating another Settings object for the same
 * folder, which has to read everything from disk. The files settings.json and device.key depend on
 * each other, because secrets can't be read without the key.
 */
#include "engine/system/settings.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <csignal>

#include "base/error.h"

namespace fs = std::filesystem;

namespace {

struct SettingsTest : testing::Test {
  // Declared before the folder, which is constructed from it.
  fs::path root = fs::temp_directory_path() / ("settings_test_" + std::to_string(getpid()));
  Engine::DataFolder folder{root};
  ~SettingsTest() override { fs::remove_all(root); }
};

}  // namespace

TEST_F(SettingsTest, PersistAcrossRestarts) {
  {
    Engine::Settings settings(folder);
    EXPECT_FALSE(settings.HasKey("Locale"));
    EXPECT_EQ(settings.GetString("Locale"), "");
    settings.Save("Locale", "Français");
    settings.Save("MusicEnabled", true);
    settings.Save("Volume", 0.7f);
    settings.Save("Odd", 5);
  }
  // The first object is destroyed by now, so these values can only come from the file.
  Engine::Settings settings(folder);
  EXPECT_EQ(settings.GetString("Locale"), "Français");
  EXPECT_TRUE(settings.GetBool("MusicEnabled"));
  // A stored true can also be read as the number 1, but the number 5 doesn't count as true.
  EXPECT_EQ(settings.GetInt("MusicEnabled"), 1);
  EXPECT_EQ(settings.GetFloat("Volume"), 0.7f);
  EXPECT_FALSE(settings.GetBool("Odd"));
  settings.DeleteKey("Locale");
  // The other object reads the file while this one still exists, so the change has to be written
  // first.
  settings.Flush();
  EXPECT_FALSE(Engine::Settings(folder).HasKey("Locale"));
}

TEST_F(SettingsTest, EncryptsSecrets) {
  Engine::Settings settings(folder);
  settings.Save("userKey", "plain-old-key");  // As earlier versions stored it.
  // Reading a plain value as a secret also encrypts it in the file, as the next check shows.
  EXPECT_EQ(settings.GetSecret("userKey"), "plain-old-key");
  EXPECT_EQ(folder.Read("settings.json")->find("plain-old-key"), std::string::npos);
  EXPECT_EQ(Engine::Settings(folder).GetSecret("userKey"), "plain-old-key");

  struct stat key;
  ASSERT_EQ(stat((root / "device.key").c_str(), &key), 0);
  // The mask keeps the permission bits: only the owner may read and write the key.
  EXPECT_EQ(key.st_mode & 0777, 0600u);
  folder.Delete("device.key");
  EXPECT_EQ(Engine::Settings(folder).GetSecret("userKey"), "");
}

// Encrypted secrets would be lost without their key.
TEST_F(SettingsTest, SavesNothingBeforeTheEncryptionKey) {
  fs::create_directories(root / "device.key.new");  // Prevents the key from being written.
  Engine::Settings settings(folder);
  settings.SaveSecret("userKey", "abc");
  settings.Save("Volume", 5);
  EXPECT_TRUE(settings.HasSaveFailed());
  // Even the volume, which isn't secret, has to wait until the key is stored.
  EXPECT_FALSE(folder.Read("settings.json"));
  fs::remove(root / "device.key.new");
  // Tries again to write the key and the values that are still only in memory.
  settings.Flush();
  EXPECT_FALSE(settings.HasSaveFailed());
  EXPECT_EQ(Engine::Settings(folder).GetSecret("userKey"), "abc");
}

TEST_F(SettingsTest, KeepsCopyOfBrokenFile) {
  Engine::Settings(folder).SaveSecret("userKey", "abc");
  folder.Write("settings.json", "{\"userKey\": ");
  Engine::Settings settings(folder);
  EXPECT_FALSE(settings.HasKey("userKey"));
  EXPECT_TRUE(settings.HasLostSecrets());
  // The unreadable text is kept under another name, so new settings can't overwrite it.
  EXPECT_EQ(folder.Read("settings.broken.json"), "{\"userKey\": ");
}

// If the program is killed during a write, or the disk is full, all values that were saved before and after that must
// survive.
TEST_F(SettingsTest, TruncatedChangeDoesntAffectOthers) {
  Engine::Settings(folder).Save("Locale", "Français");
  Engine::Settings(folder).Save("Volume", 5);
  // Imitates a write that was cut off in the middle: a line with neither a closing quote nor a
  // brace.
  folder.AppendPrivate("settings.json", "\n{\"userKey\": \"sea");
  for (int odd : {1, 2}) {
    Engine::Settings settings(folder);
    EXPECT_EQ(settings.GetString("Locale"), "Français");
    EXPECT_EQ(settings.GetInt("Volume"), 5);
    // The first round finds no value and gets 0. The second finds the 1 that was saved after the
    // broken line.
    EXPECT_EQ(settings.GetInt("Odd"), odd - 1);
    settings.Save("Odd", odd);
  }
  Engine::Settings settings(folder);
  // Writes 5 million characters in total. The file must stay below a million, so replaced values
  // have to be removed from it now and then.
  for (int i = 0; i < 100; i++) settings.Save("Long", std::string(50'000, char('a' + i % 20)));
  EXPECT_LT(folder.Read("settings.json")->size(), 1'000'000u);
  // The last value was written with i = 99, and 'a' + 99 % 20 is 't'.
  EXPECT_EQ(Engine::Settings(folder).GetString("Long")[0], 't');
}

// An incomplete new file would take up space that other files need.
TEST_F(SettingsTest, FailedWriteKeepsOldFile) {
  folder.Write("world.json", "old");
  rlimit usual;
  getrlimit(RLIMIT_FSIZE, &usual);
  auto handler = std::signal(SIGXFSZ, SIG_IGN);
  // Allows 1000 of the 5000 bytes, so the write fails partway. The signal is ignored because it
  // would end the process.
  rlimit small{.rlim_cur = 1000, .rlim_max = usual.rlim_max};
  setrlimit(RLIMIT_FSIZE, &small);
  std::string why;
  try {
    folder.Write("world.json", std::string(5000, 'x'));
  } catch (const Error& error) {
    why = error.what();
  }
  // Restored before the checks, whose own output could otherwise exceed the limit.
  setrlimit(RLIMIT_FSIZE, &usual);
  std::signal(SIGXFSZ, handler);
  EXPECT_NE(why.find("File too large"), why.npos) << why;
  EXPECT_EQ(folder.Read("world.json"), "old");
  EXPECT_FALSE(fs::exists(root / "world.json.new"));
}

TEST_F(SettingsTest, RejectsPathsOutsideFolder) {
  folder.Write("Pictures/a/b.png", "picture");
  EXPECT_EQ(folder.Read("Pictures/a/b.png"), "picture");
  EXPECT_EQ(folder.Read("Pictures"), std::nullopt);
  // The second name starts inside the folder, but its two steps up lead out of it.
  for (const char* name : {"../escape", "a/../../escape", "/etc/passwd", ""})
    EXPECT_THROW(folder.Write(name, ""), Error) << name;
}
