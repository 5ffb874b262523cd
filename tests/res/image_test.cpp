/*
 * Checks how localized images are downloaded, and how they are kept on disk between runs of the
 * game. A stub server answers the downloader, and the texture manager then writes the image and an
 * index into the data folder. A second manager that reads the same folder stands for the next run.
 */
#include "../stub_server.h"
#include "base/files.h"
#include "game.h"
#include "res/data_downloader.h"
#include "res/extern_texture_manager.h"

using App::Res::LocalizedDataDownloader;
using namespace Lib::Res;

namespace {

struct PixelTest : ResourceTest {
  const std::string file = Engine::EncodeJpeg(Engine::Pixels(3, 2));
  ImagePtr Any() const { return std::make_shared<Engine::ImageFile>(file, "any"); }
};

}  // namespace

TEST_F(PixelTest, DownloadsLocalizedImageOnce) {
  // There is no French image, so the first request gets 404 and the downloader has to ask for the
  // default one.
  StubServer web([this](const std::string& request) {
    bool exists = request.find("_default") != request.npos;
    return exists ? Answer("200 OK", file) : Answer("404 Not Found", "");
  });
  auto downloader = Engine::Object::New("Banner")->Add<LocalizedDataDownloader>();
  downloader->Url = web.Address() + "/data";
  ImagePtr banner;
  Engine::Run(downloader, downloader->Download<Engine::ImageFile>(
                              "b.png", "French", [&](ImagePtr image) { banner = image; },
                              [](const std::string& error) { FAIL() << error; }));
  WaitFor([&] { return banner != nullptr; });
  ASSERT_EQ(web.Requests.size(), 2u);
  EXPECT_TRUE(web.Requests[0].starts_with("GET /data/b_French.png "));
  EXPECT_TRUE(web.Requests[1].starts_with("GET /data/b_default.png "));

  res->ExTextureLoader->AddTexture("b.png", {.Timestamp = 1700000000, .FileName = "b.png", .Texture = banner}, true);
  EXPECT_EQ(data.Read("Images/b.png"), file);  // Stored unchanged, although its name says PNG.
  EXPECT_EQ(data.Read("PngCache.txt"), R"({"b.png":{"Timestamp":1700000000,"FileName":"b.png"}})");
  // This manager has nothing in memory yet, so it has to find the image through the index and the
  // file.
  ExternTextureManager nextRun(data);
  ASSERT_TRUE(nextRun.GetTexture("b.png"));
  EXPECT_EQ(nextRun.GetTexture("b.png")->Bytes, file);
  EXPECT_EQ(nextRun.GetTexture("b.png")->Width, 3);
  // Clearing drops the images from memory but not from disk, so the next call can load this one
  // again.
  nextRun.ClearAllTextureReferences();
  EXPECT_TRUE(nextRun.GetTexture("b.png"));
  data.Write("Images/b.png", file.substr(0, file.size() / 2));
  // The file is damaged, so the image will be downloaded again.
  EXPECT_FALSE(ExternTextureManager(data).GetTexture("b.png"));
}

TEST_F(PixelTest, ReportsInvalidDownload) {
  // The status reports success, so the failure has to be found in the content.
  StubServer web(Answer("200 OK", "<html>"));
  auto downloader = Engine::Object::New("Banner")->Add<LocalizedDataDownloader>();
  downloader->Url = web.Address();
  std::string failure;
  Engine::Run(downloader,
              downloader->Download<Engine::ImageFile>(
                  "b.png", "French", [](ImagePtr) { FAIL(); }, [&](const std::string& error) { failure += error; }));
  WaitFor([&] { return !failure.empty(); });
  EXPECT_EQ(failure, "Data downloaded but doesn't contain Texture2");
}

TEST_F(PixelTest, BuildsLocalizedFileNames) {
  EXPECT_EQ(LocalizedDataDownloader::GetLocalizedName("Offers/gems.png", "French"), "Offers/gems_French.png");
  EXPECT_EQ(LocalizedDataDownloader::GetLocalizedName("gems", "French"), "gems_French");
  // The dot is searched for in the whole path, so one in a folder name splits the path there.
  EXPECT_EQ(LocalizedDataDownloader::GetLocalizedName("v1.2/gems", "French"), "v1_French.2/gems");
}

TEST_F(PixelTest, WritesOnlyIntoItsFolder) {
  ExternTextureManager& pictures = *res->ExTextureLoader;
  IOUtils::CreateFolder(folder);
  for (const char* name : {"../../x.png", "../x.png", "/x.png", "a/../../x.png", "..\\x.png", "C:x.png"}) {
    pictures.AddTexture(name, {.FileName = name, .Texture = Any()}, true);
    EXPECT_TRUE(pictures.GetTexture(name));  // The image can still be shown, although its file isn't written.
    // Without the copy in memory the image is gone, which shows that there is no file to load it
    // from.
    pictures.ClearAllTextureReferences();
    EXPECT_FALSE(pictures.GetTexture(name));
  }
  pictures.AddTexture("deep", {.FileName = "Messages/May/x.jpg", .Texture = Any()}, true);
  EXPECT_TRUE(data.Read("Images/Messages/May/x.jpg"));
  // The list includes subfolders, so a file written under a wrong name elsewhere in the data
  // folder would be counted as well.
  std::vector<std::string> files = IOUtils::GetFilesInFolder(folder);
  EXPECT_EQ(files.size(), 2u);  // One image and the index.
}

TEST_F(PixelTest, IgnoresBrokenIndex) {
  // The closing brace is missing, and there is a number in place of an entry. The image just
  // counts as not stored.
  data.Write("PngCache.txt", "{\"b.png\": 5");
  EXPECT_FALSE(ExternTextureManager(data).GetTexture("b.png"));
}
