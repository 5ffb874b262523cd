/*
 * Checks text, image, record and table helpers, mostly by writing a file to a temporary folder and
 * reading it back. Reads that answer through a callback run as coroutines on `owner`. A local file
 * answers at once, while a web request needs `http` and `world` to be driven by hand.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "engine/core/world.h"
#include "framework/frame_updater.h"
#include "framework/io_utils.h"
#include "framework/network_utils.h"

namespace {

// The process id keeps test processes that run side by side out of each other's folder.
struct IoTest : testing::Test {
  std::string folder = testing::TempDir() + "framework_io_" + std::to_string(getpid());
  IoTest() { IOUtils::CreateFolder(folder); }
  ~IoTest() { std::filesystem::remove_all(folder); }
  Engine::World world;
  Engine::HttpClient http;
  Ref<FrameUpdater> owner = Engine::Object::New("owner")->Add<FrameUpdater>();
};

struct Chest {
  int Coins = 0;
  FIELDS(Coins)
};

}  // namespace

TEST_F(IoTest, ReadsFilesImmediatelyAndUrlsAsynchronously) {
  // The three bytes before "hello" are the UTF-8 byte order mark, which reading has to strip.
  IOUtils::Save("\xef\xbb\xbfhello", folder + "/a.txt");
  std::string read;
  Engine::Run(owner, IOUtils::ReadTextFromPath(http, folder + "/a.txt", [&](const std::string& text) { read = text; }));
  EXPECT_EQ(read, "hello");

  int answers = 0;
  // Data would add 100 and a null pointer adds 1, so a final 1 means a single answer that reports
  // failure.
  Engine::Run(owner, IOUtils::ReadBytesFromPath(http, "http://127.0.0.1:1/none",
                                                [&](const std::string* bytes) { answers += bytes ? 100 : 1; }));
  EXPECT_EQ(answers, 0);
  for (int i = 0; i < 1000 && answers == 0; i++) {
    http.Update();
    world.RunFrame(0.01);
  }
  EXPECT_EQ(answers, 1);
}

TEST_F(IoTest, SavesAndLoadsImages) {
  Engine::Pixels image(2, 1);
  // One opaque red pixel and one half-transparent blue pixel. Only a lossless format with alpha
  // returns these exact bytes.
  image.Data = {255, 0, 0, 255, 0, 0, 255, 128};
  // The file extension for JPEG is case-sensitive, so this is saved as a PNG.
  EXPECT_TRUE(IOUtils::SaveTextureData(image, folder + "/a.JPG"));
  EXPECT_EQ(IOUtils::GetTextureData(folder + "/a.JPG")->Data, image.Data);
  EXPECT_TRUE(IOUtils::SaveTextureData(image, folder + "/a.jpg"));
  // A JPEG file starts with the bytes FF D8.
  EXPECT_EQ(IOUtils::LoadText(folder + "/a.jpg").substr(0, 2), "\xff\xd8");
  EXPECT_FALSE(IOUtils::SaveTextureDataPNG(image, folder + "/none/a.png"));
  IOUtils::Save("no picture", folder + "/bad.png");
  EXPECT_FALSE(IOUtils::GetTextureData(folder + "/bad.png"));
  EXPECT_FALSE(IOUtils::GetTextureData(folder + "/missing.png"));
}

TEST_F(IoTest, SavesAndLoadsRecords) {
  IOUtils::Serialize(Chest{7}, folder + "/chest.json");
  EXPECT_EQ(IOUtils::LoadText(folder + "/chest.json"), IOUtils::Serialize(Chest{7}));
  EXPECT_EQ(IOUtils::Deserialize<Chest>(folder + "/chest.json")->Coins, 7);
  EXPECT_FALSE(IOUtils::Deserialize<Chest>(folder + "/none.json"));
}

TEST_F(IoTest, ParsesTables) {
  // Empty fields between pairs and at the end are skipped. A key without a value and a repeated
  // key are errors.
  EXPECT_EQ(Lib::DataLoader::Parse("a;1;;b;2;"), (Lib::DataLoader::Table{{"a", "1"}, {"b", "2"}}));
  EXPECT_THROW(Lib::DataLoader::Parse("a;1;b"), Error);
  EXPECT_THROW(Lib::DataLoader::Parse("a;1;a;2"), Error);
}
