// Tests the download of asset bundles. So far, the game itself never starts it.
#include <algorithm>

#include "../stub_server.h"
#include "base/files.h"
#include "data/globals.h"
#include "data/user.h"
#include "progress/download_groups.h"
#include "res/asset_bundle_builder.h"
#include "res/resource_manager.h"
#include "res/text_manager.h"
#include "running_game.h"
#include "startup/asset_bundles_downloader.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"

using Lib::Res::Ab::AssetBundleManager, Lib::Res::Ab::AssetBundleSource;

namespace {

struct BundlesTest : RunningGame {
  BundlesTest() {
    Lib::DbDictionary<std::string, AssetBundleSource> sources;
    sources.Set("first", {.Files = {{"First.txt", "first"}}});
    sources.Set("later", {.Files = {{"Later.txt", "later"}}, .DownloadGroup = 1});
    sources.Set("Last", {.Files = {{"Last.txt", "last"}}, .DownloadGroup = 2});
    files = BuildAssetBundles(sources);

    Play("scene Intro");
    FindServices();
    Agree();
    WaitForLobby();
    TakeGift();
  }

  void FindServices() {  // Call this after each restart.
    bundles = Lib::Res::ResourceManager::Current()->ABundles;
    EXPECT_EQ(bundles->RemoteUrl, Network.Url() + "/bundles");
    bundles->RemoteUrl = web.Address();
    downloader = bundles->Get<AssetBundlesDownloader>();
  }

  // Downloads the list of bundles. The game itself never does this.
  void ReadCatalogue() {
    bundles->AssetBundleCode = 13;
    Await(bundles->DownloadManifest({}, {}));
    Await(bundles->DownloadExternalInfo({}, {}));
    downloader->Init();
  }
  void Await(Engine::Coroutine routine) {
    Engine::CoroutineHandle handle = Engine::Run(downloader, std::move(routine));
    for (int i = 0; i < 5000 && handle.IsRunning(); i++) {
      usleep(1000);
      Host.RunFrames(1);
    }
    EXPECT_FALSE(handle.IsRunning());
  }
  std::string Download() {  // Returns the callbacks that were called.
    events.clear();
    auto record = [this](const std::string& event) {
      return [=, this](const std::vector<std::string>& names) {
        events += event + ":" + Extensions::JoinToString(names, ",") + " ";
      };
    };
    Await(downloader->DownloadAssetBundles(record("finished"), record("failed"), {}));
    return events;
  }
  Engine::Coroutine Refresh(std::string name) {
    events += name + " ";
    co_await Engine::NextFrame();
    events += name + "-end ";
  }

  std::string Respond(const std::string& request) {
    constexpr std::string_view start = "GET /13/Android/";
    auto file = files.find(request.substr(start.size(), request.find(" HTTP") - start.size()));
    return request.starts_with(start) && file != files.end() ? Answer("200 OK", file->second)
                                                             : Answer("404 Not Found", "");
  }

  std::map<std::string, std::string> files;  // The files on the server.
  std::string events;
  StubServer web{[this](const std::string& request) { return Respond(request); }};
  Ref<AssetBundleManager> bundles;
  Ref<AssetBundlesDownloader> downloader;
};

}  // namespace

TEST_F(BundlesTest, GameSendsNoRequestForBundles) {
  Ui::SceneUtils::LoadAssetBundlesDownload();
  Play("wait for LoadingWindow\nexpect DownloadingFill\nexpect no LoadingFill");
  Play("wait for UiSceneMap\nwait 2\nexpect no LoadingWindow\nexpect PveContentLanding");
  EXPECT_EQ(Host.World.SceneName, "MapScene");
  EXPECT_EQ(web.Connections, 0);
}

TEST_F(BundlesTest, DownloadsBundlesAndRefreshesWhatUsesThem) {
  ReadCatalogue();
  downloader->Updatables.push_back([this] { return Refresh("icons"); });
  downloader->Updatables.push_back([this] { return Refresh("texts"); });
  EXPECT_EQ(Download(), "icons icons-end texts texts-end finished:first ");
  EXPECT_EQ(Download(), "finished: ");

  Context().Session->User->Profile.Progress.CompletedMissions.Add({Player().Data.Globals.AssetBundlesCheck});
  std::string later = std::exchange(files["later"], "damaged");
  EXPECT_EQ(Download(), "failed:later ");
  downloader->AskForDownloadRestart("failed: later");
  EXPECT_FALSE(downloader->CanStartDownloading());
  Play("wait for MessageWindow\nwait 0.5\ntap BtnMessageOk\nwait 0.5\nexpect no MessageWindow");
  EXPECT_TRUE(downloader->CanStartDownloading());
  files["later"] = later;
  EXPECT_EQ(Download(), "icons icons-end texts texts-end finished:later ");
}

TEST_F(BundlesTest, PlayersProgressDeterminesDownloadGroups) {
  ReadCatalogue();
  using Names = std::vector<std::string>;
  DownloadGroupResolver current(bundles);
  DownloadGroupResolver_NextGroup next(bundles);
  DownloadGroupResolver_AllAtOnce all;
  auto& wonMissions = Context().Session->User->Profile.Progress.CompletedMissions;
  const std::string& checkedMission = Player().Data.Globals.AssetBundlesCheck;
  AssetBundleConditionFinishedMissions condition(checkedMission);

  EXPECT_EQ(bundles->GetAssetBundlesForUpdate(&current), Names{"first"});
  EXPECT_EQ(bundles->GetAssetBundlesForUpdate(&next), Names{"later"});
  EXPECT_TRUE(current.CanBeDownloaded("unknown"));
  EXPECT_FALSE(next.CanBeDownloaded("unknown"));
  EXPECT_FALSE(condition.CanContactAssetServer(*Context().Session));

  wonMissions.Add({checkedMission});
  EXPECT_EQ(bundles->GetAssetBundlesForUpdate(&current), (Names{"first", "later"}));
  EXPECT_EQ(bundles->GetAssetBundlesForUpdate(&next), Names{"Last"});
  EXPECT_EQ(bundles->GetAssetBundlesForUpdate(&all), (Names{"first", "later", "Last"}));
  EXPECT_TRUE(condition.CanContactAssetServer(*Context().Session));

  wonMissions = {};  // Now, the player is in the first tutorial again.
  wonMissions.Add({checkedMission});
  EXPECT_EQ(current.ActiveGroup(), 0);
}

TEST_F(BundlesTest, KeepsDownloadedLanguageAfterRestart) {
  Lib::DbDictionary<std::string, AssetBundleSource> sources;
  sources.Set("texts/texts_polish", {.Files = {{"Texts_Polish.txt", "STR_OPTIONS\nOpcje\n"}}});
  files = BuildAssetBundles(sources);
  ReadCatalogue();
  EXPECT_EQ(Download(), "finished:texts/texts_polish ");
  Await(downloader->Download());
  Play("tap Options\nwait 1\ntap BtnPrevLang\nwait 1\nexpect Options \"Opcje\"");
  Play("expect LblLanguage \"Polish\"\nexpect no ImgLangFlag");

  Restart();
  WaitForLobby();
  FindServices();
  ReadCatalogue();
  Play("expect Options \"Options\"");
  Await(downloader->Download());
  Play("expect Options \"Opcje\"");

  // A damaged language isn't offered until it has been downloaded again.
  const std::vector<std::string>& languages = Context().TextManager->Localizations;
  EXPECT_TRUE(std::ranges::count(languages, "Polish"));
  for (const std::string& file : IOUtils::GetFilesInFolder(Files() / "client/AssetBundles"))
    IOUtils::Save("damaged", file);
  Await(downloader->Download());
  EXPECT_FALSE(std::ranges::count(languages, "Polish"));
}
