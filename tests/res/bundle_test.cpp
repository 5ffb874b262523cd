/*
 * Runs the asset bundle code against a local web server and compares what its callbacks report
 * with expected text. BundleTest packs sources with Build(), keeps the results in `files`, and
 * Respond() serves them to the bundle manager. Callbacks append words to `events`, which
 * WaitForEvents() waits for, compares and clears, so one step's events have to be consumed before
 * the next step starts. Publish() precedes downloads, because the manager learns from the manifest
 * which bundles exist. Tests then alter `files`, `missingBytes` or the stored copies to cause
 * failures. Manifest and version parsing are tested without the fixture.
 */
#include <fmt/format.h>

#include "../stub_server.h"
#include "base/files.h"
#include "engine/draw/image_file.h"
#include "engine/sound/audio_clip.h"
#include "game.h"
#include "res/asset_bundle_builder.h"
#include "res/asset_bundles.h"
#include "res/data_downloader.h"
#include "res/data_watcher.h"
#include "res/text_manager.h"

using namespace Lib::Res::Ab;

namespace {

// A sound with a single sample.
const std::string WaveFile("RIFF\x26\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x44\xAC\0\0\x88\x58\1\0\2\0\x10\0data\2\0\0\0\0\0",
                           46);

using Sources = std::initializer_list<std::pair<std::string, AssetBundleSource>>;

// Returns contents by file name. Besides the bundles, the result holds the manifest as "Android"
// and the sizes and download groups as "externalabinfo.json", which Publish() downloads.
std::map<std::string, std::string> Build(const Sources& sources) {
  Lib::DbDictionary<std::string, AssetBundleSource> sourceByName;
  for (const auto& [name, source] : sources) sourceByName.Set(name, source);
  return BuildAssetBundles(sourceByName);
}

// A set of bundles on a web server.
struct BundleTest : ResourceTest {
  // All members are initialised before this body runs, so `web` already has an address although it
  // is declared last. The code 13 has to match the "/13/" in Respond(), or requests get a 404.
  BundleTest() {
    bundles->RemoteUrl = web.Address();
    bundles->AssetBundleCode = 13;
  }

  // Puts new bundles on the server, and lets the game download their manifest.
  void Publish(const Sources& sources) {
    // Has to come first, since Respond() looks up the manifest and the info in this map as soon as
    // the downloads start.
    files = Build(sources);
    Engine::Run(res, bundles->DownloadManifest(Record("manifest"), RecordName("failed")));
    WaitForEvents("manifest ");
    Engine::Run(res, bundles->DownloadExternalInfo(Record("info"), RecordName("failed")));
    WaitForEvents("info ");
    // Forgets the requests for the manifest and the info, so that tests count bundle requests from
    // zero.
    web.Requests.clear();
  }
  // Adds bundles to those that come with the game.
  void Package(const Sources& sources) {
    for (auto& [name, content] : Build(sources))
      world.Assets.AddText("ab/" + (name == "Android" ? "assetbundlemanifest" : name), content);
    // Has to follow the loop, because it reads the manifest that was just added.
    bundles->InitAssetBundlesFromStreamingAssets();
  }

  // With `onlyIfCached`, a bundle that isn't stored is reported as a failure instead of being
  // requested. The bundle is kept in `loaded`, so it stays usable after the callback.
  void Load(const std::string& name, bool onlyIfCached = false) {
    auto onLoaded = [this](const std::shared_ptr<AssetBundle>& bundle) {
      loaded = bundle;
      events += "loaded:" + bundle->Name + " ";
    };
    bundles->LoadBundle(name, onLoaded, RecordName("failed"), /*onProgress*/ {}, onlyIfCached);
  }
  // Adds one event per reported list, such as "updated:castle,stones ". If nothing was updated,
  // "updated: " still appears, but without failures there is no "failed" event. The handle tells
  // whether the download is still running.
  Engine::CoroutineHandle DownloadAll(int parallelDownloads) {
    auto recordList = [this](const std::string& event) {
      // Copies `event`, because the callback runs after the temporary string passed to
      // recordList() is gone.
      return [=, this](const std::vector<std::string>& names) {
        events += event + ":" + Extensions::JoinToString(names, ",") + " ";
      };
    };
    return Engine::Run(res, bundles->DownloadAllAssetBundles(
                                recordList("updated"), recordList("failed"),
                                [this](const DownloadAllABProgress& report) { progress = report; }, parallelDownloads));
  }

  // Unloads the bundles first, so that the next Load() has to read the damaged file instead of
  // using a bundle in memory.
  void DamageStoredFiles(const std::string& newContent) {
    bundles->UnloadAllBundles(true);
    for (const std::string& file : IOUtils::GetFilesInFolder(data.PathOf("AssetBundles")))
      IOUtils::Save(newContent, file);
  }

  // The event name is copied into the callback, which may run many frames later. The space at the
  // end separates events, so expected texts need it too.
  std::function<void()> Record(const std::string& event) {
    return [=, this] { events += event + " "; };
  }
  std::function<void(const std::string&)> RecordName(const std::string& event) {
    return [=, this](const std::string& name) { events += event + ":" + name + " "; };
  }
  // Waits until the expected callbacks have been called, and then clears `events`.
  void WaitForEvents(const std::string& expected) {
    // Compares lengths, not contents: for "updated:castle,stones " it waits for 22 characters. A
    // wrong text of that length then ends the wait at once, and the comparison below shows it.
    WaitFor([&] { return events.size() >= expected.size(); });
    EXPECT_EQ(events, expected);
    events.clear();
  }

  std::string Respond(const std::string& request) {
    constexpr std::string_view start = "GET /13/Android/";
    // Cuts the file name out of the request line. In "GET /13/Android/castle HTTP/1.1" the start
    // has 16 characters and " HTTP" is at 22, so 6 characters remain: "castle".
    auto file = files.find(request.substr(start.size(), request.find(" HTTP") - start.size()));
    if (!request.starts_with(start) || file == files.end()) return Answer("404 Not Found", "");
    std::string response = Answer("200 OK", file->second);
    // Cuts the finished response, so the headers were still made for the whole file and the client
    // can notice that the end is missing. A 404 is returned earlier and stays complete.
    return response.substr(0, response.size() - missingBytes);
  }

  Ref<AssetBundleManager> bundles = res->ABundles;
  std::map<std::string, std::string> files;  // The files on the server.
  // Atomic, so that a test can change it while the server answers.
  std::atomic<size_t> missingBytes = 0;      // How much is missing at the end of each response.
  std::string events;                        // The callbacks that were called.
  std::shared_ptr<AssetBundle> loaded;
  DownloadAllABProgress progress;
  // Stays the last member: it is then destroyed first, before `files` and `missingBytes`, which
  // Respond() uses.
  StubServer web{[this](const std::string& request) { return Respond(request); }};
};

}  // namespace

// Lines that were read before an error stay valid: after "503-12" and "abc-13", version 503 still
// gets 12. A line with an error adds nothing, so "503-12,x" gives -1, the result for unknown
// versions. Of several codes the highest is expected, 13 for "12,13".
TEST(VersionCompatibility, ParsesUpToFirstError) {
  struct Case {
    const char* text;
    const char* problem;
    int code;  // Expected result for version 503.
  };
  for (const Case& list : std::initializer_list<Case>{{"503-12,13\n504-14\n", "", 13},
                                                      {"504-14", "", -1},
                                                      {"503-12,13\n503-15", "App Code included twice 503", 13},
                                                      {"503-12\nabc-13", "couldn't parse app code from \"abc-13\"", 12},
                                                      {"503-12,x", "couldn't parse ab codes from \"503-12,x\"", -1},
                                                      {"503", "couldn't parse app code from \"503\"", -1}}) {
    VersionCompatibility versions;
    EXPECT_EQ(versions.Load(list.text), list.problem);
    EXPECT_EQ(versions.GetAssetBundleCodeFor(503), list.code) << list.text;
  }
}

TEST(AssetBundleManifest, RejectsInvalidManifests) {
  // 32 hexadecimal digits, the form of an MD5 checksum, so that the entries fail for the reason
  // under test and not for their hash.
  std::string hash(32, 'a');
  auto entry = [&](const std::string& dependencies) {
    // Doubled braces are how fmt writes a single brace. With empty `dependencies` the list becomes
    // [].
    return fmt::format(R"({{"Hash": "{}", "Dependencies": [{}]}})", hash, dependencies);
  };
  struct Case {
    std::string json;
    const char* problem;
  };
  // The cases cover a cycle of two bundles, a bundle that needs itself, an unknown dependency,
  // names and hashes that look like paths, and JSON of the wrong type. The empty problem accepts
  // any message, because an empty text is found in every string.
  for (const Case& manifest : std::initializer_list<Case>{
           {R"({"a": )" + entry(R"("b")") + R"(, "b": )" + entry(R"("a")") + "}", "need each other"},
           {R"({"a": )" + entry(R"("a")") + "}", "need each other"},
           {R"({"a": )" + entry(R"("b")") + "}", R"("a" needs "b", which doesn't exist)"},
           {R"({"../a": )" + entry("") + "}", "isn't a valid name"},
           {R"({"/a": )" + entry("") + "}", "isn't a valid name"},
           {R"({"a": {"Hash": "../../settings"}})", "isn't an MD5 checksum"},
           {R"(["a"])", ""},
           {"null", "only contains null"}}) {
    try {
      AssetBundleManifest(Json::Parse(manifest.json));
      // Reached only if the constructor didn't throw.
      ADD_FAILURE() << "accepted " << manifest.json;
    } catch (const Error& error) {
      EXPECT_NE(std::string_view(error.what()).find(manifest.problem), std::string_view::npos) << error.what();
    }
  }
}

// Each bundle needs the next one: "0" needs "1", and so on up to "49999", which needs nothing.
// Dependencies have to be loaded before the bundles that need them, so "49999" comes first and "1"
// last. "0" itself isn't listed, which leaves 49999 names.
TEST(AssetBundleManifest, ListsDependenciesInLoadOrder) {
  Json manifest;
  constexpr int count = 50000;  // Long enough to crash a recursive search.
  for (int i = 0; i < count; i++) {
    Json dependencies = Json::List();
    if (i + 1 < count) dependencies.Add(std::to_string(i + 1));
    manifest.Set(std::to_string(i), Json::Object({{"Hash", std::string(32, 'a')}, {"Dependencies", dependencies}}));
  }
  std::vector<std::string> dependencies = AssetBundleManifest(manifest).GetAllDependencies("0");
  // Stops here if the list has the wrong size, since front() and back() must not be called on an
  // empty vector.
  ASSERT_EQ(dependencies.size(), count - 1);
  EXPECT_EQ(dependencies.front(), std::to_string(count - 1));
  EXPECT_EQ(dependencies.back(), "1");
}

// The builder writes its manifest and its info under these names, so a bundle with the same name
// would collide with them. "./Android" is another spelling of the same path.
TEST(AssetBundleBuilder, RejectsNamesOfOtherFiles) {
  for (const char* name : {"Android", "./Android", "externalabinfo.json"})
    EXPECT_THROW(Build({{name, {.Files = {{"Castle.txt", "a castle"}}}}}), Error) << name;
}

TEST_F(BundleTest, DownloadsInformation) {
  StubServer versions(Answer("200 OK", "503-12,13\n"));
  bundles->RemoteUrl = versions.Address();
  Engine::Run(res, bundles->DownloadAssetBundleVersionsList(Record("versions"), RecordName("failed")));
  WaitForEvents("versions ");
  EXPECT_EQ(bundles->AssetBundleCode, 13);
  // The list has no line for 505, so the download succeeds but the callback reports a failure.
  bundles->AppCode = 505;
  Engine::Run(res, bundles->DownloadAssetBundleVersionsList(Record("versions"), RecordName("failed")));
  WaitForEvents("failed:No compatible assetBundle found for appCode 505 ");

  bundles->RemoteUrl = web.Address();
  bundles->AssetBundleCode = 13;
  // The size is above 4294967295, so it would not survive in 32 bits. The lookup below also uses
  // another case than the file does.
  files["externalabinfo.json"] = R"({"Textures_HD": {"Size": 5000000000, "DownloadGroup": 1}})";
  Engine::Run(res, bundles->DownloadExternalInfo(Record("info"), RecordName("failed")));
  WaitForEvents("info ");
  EXPECT_EQ(bundles->AssetBundleExternalInfo()["textures_hd"].Size, 5000000000);

  // Valid JSON, but not an object. The failure must leave the information from the previous
  // download in place, as the check for Empty() shows.
  files["externalabinfo.json"] = "null";
  Engine::Run(res, bundles->DownloadExternalInfo(Record("info"), RecordName("failed")));
  WaitForEvents("failed:externalabinfo.json should contain an object, but it contains null ");
  EXPECT_FALSE(bundles->AssetBundleExternalInfo().Empty());

  // From here on, the server answers every request with a 404.
  files.clear();
  Engine::Run(res, bundles->DownloadExternalInfo(Record("info"), RecordName("failed")));
  // Compares just the start, as the rest of the message isn't fixed here. Unlike WaitForEvents(),
  // this leaves `events` filled, so it has to be cleared by hand.
  WaitFor([&] {
    return events.starts_with("failed:AssetBundleManager.DownloadExternalInfo() from + " + web.Address() + "/13/");
  });
  events.clear();
  Engine::Run(res, bundles->DownloadManifest(Record("manifest"), RecordName("failed")));
  WaitForEvents("failed:Android ");
  // Without a manifest, no bundle is known that could need an update.
  EXPECT_TRUE(bundles->GetAssetBundlesForUpdate().empty());
}

TEST_F(BundleTest, DownloadsLoadsAndUnloadsBundles) {
  Publish({{"castle", {.Files = {{"Texts/Castle.txt", "a castle"}}, .Dependencies = {"stones"}}},
           {"stones", {.Files = {{"Texts/Stones.txt", "stones"}}}}});
  Load("castle", /*onlyIfCached*/ true);
  // Checked without waiting, because a load that may only use stored bundles fails before
  // LoadBundle() returns.
  EXPECT_EQ(events, "failed:Asset bundle with name castle is not present in ab cache-> try localy ");
  events.clear();
  DownloadAll(1);
  WaitForEvents("updated:castle,stones ");
  EXPECT_EQ(web.Requests.size(), 2u);
  EXPECT_EQ(progress.TotalABCount, 2);
  // Progress counts the size of the bundle files as they are on the server, not of the texts
  // inside them.
  EXPECT_EQ(progress.TotalBytesToDowload, files["castle"].size() + files["stones"].size());
  EXPECT_TRUE(bundles->GetAssetBundlesForUpdate().empty());

  // From now on, no more downloads are necessary.
  Load("castle", /*onlyIfCached*/ true);
  EXPECT_EQ(events, "loaded:castle ");
  std::shared_ptr<std::string> text = loaded->Load<std::string>("castle");
  EXPECT_EQ(*text, "a castle");
  // Keeps the assets that were already loaded, so the bundle still returns the same text object
  // two lines below.
  EXPECT_TRUE(bundles->UnloadBundle("castle", /*allObjects*/ false));
  EXPECT_FALSE(bundles->UnloadBundle("stones", false)) << "is unloaded together with the bundle that needs it";
  EXPECT_EQ(loaded->Load<std::string>("castle"), text);
  // Now the assets are dropped as well. The bundle returns null, although `text` still holds the
  // string.
  loaded->Unload(/*allObjects*/ true);
  EXPECT_EQ(loaded->Load<std::string>("castle"), nullptr);
  EXPECT_EQ(web.Requests.size(), 2u);

  EXPECT_TRUE(bundles->CleanBundleCache());
  // With the stored files gone, both bundles are due for download again.
  EXPECT_EQ(bundles->GetAssetBundlesForUpdate().size(), 2u);
}

TEST_F(BundleTest, LoadsAssetsOfAllTypes) {
  std::string image = Engine::EncodePng(Engine::Pixels(3, 2));
  Publish({{"assets", {.Files = {{"Images/Hero.png", image}, {"Sounds/Roar.wav", WaveFile}}}}});
  DownloadAll(1);
  WaitForEvents("updated:assets ");
  std::shared_ptr<Engine::ImageFile> hero;
  std::shared_ptr<Engine::AudioClip> roar;
  // The type of the callback decides which type of asset is loaded, so these are written as
  // std::function and not as plain lambdas.
  std::function<void(std::shared_ptr<Engine::ImageFile>)> keepImage = [&](auto asset) { hero = asset; };
  std::function<void(std::shared_ptr<Engine::AudioClip>)> keepSound = [&](auto asset) { roar = asset; };
  Engine::Run(res, bundles->LoadAssetFromAssetBundleCoroutine("assets", "Images/Hero", keepImage, {}));
  // The file name without folder and extension is enough to find "Sounds/Roar.wav".
  Engine::Run(res, bundles->LoadAssetFromAssetBundleCoroutine("assets", "Roar", keepSound, {}));
  ASSERT_TRUE(hero && roar);
  EXPECT_EQ(hero->Width, 3);
  EXPECT_GT(roar->Length(), 0);
  // An image isn't a sound.
  Engine::Run(res, bundles->LoadAssetFromAssetBundleCoroutine("assets", "Hero", keepSound, RecordName("failed")));
  EXPECT_EQ(events, "failed:Cannot load asset ");
}

// Battles unload all bundles when they start, but the sound manager still needs the sounds.
TEST_F(BundleTest, KeepsLoadedAssetsUntilAllObjectsAreUnloaded) {
  AssetBundleSource source{.Files = {{"Roar.wav", WaveFile}}};
  // Captures `source` by reference, so that files added to it later are part of the next version.
  auto update = [&] {
    Publish({{"sounds", source}});
    DownloadAll(1);
    WaitForEvents("updated:sounds ");
  };
  auto loadRoar = [&] {
    Load("sounds");
    WaitForEvents("loaded:sounds ");
    // Empties `loaded` and keeps just a Ref, which doesn't own the clip. The clip thus survives
    // only if the bundle manager holds it.
    Ref<Engine::AudioClip> roar = std::exchange(loaded, nullptr)->Load<Engine::AudioClip>("Roar").get();
    bundles->UnloadAllBundles(/*allObjects*/ false);
    return roar;
  };
  update();
  Ref<Engine::AudioClip> roar = loadRoar();
  EXPECT_TRUE(roar);
  // Loading the bundle again has to find the clip that is still alive instead of creating a second
  // one.
  EXPECT_EQ(loadRoar(), roar);

  // Another file gives the bundle new contents, so it is downloaded again. Its "Roar" is a new
  // object, while the one from the previous version stays alive beside it.
  source.Files["Purr.wav"] = WaveFile;
  update();
  Ref<Engine::AudioClip> newRoar = loadRoar();
  EXPECT_TRUE(roar && newRoar);
  EXPECT_FALSE(newRoar == roar);
  bundles->UnloadAllBundles(/*allObjects*/ true);
  // A Ref turns false once its object is destroyed, so this shows that the clips of both versions
  // are gone.
  EXPECT_FALSE(roar || newRoar);
}

TEST_F(BundleTest, ReportsDamagedBundles) {
  Publish({{"castle", {.Files = {{"Castle.txt", "a castle"}}}}});
  // A copy, because the loop overwrites the file on the server.
  std::string intact = files["castle"];
  struct Case {
    const char* description;
    std::string file;
    size_t missingBytes;
  };
  // The first file is one byte too long, the second is a valid archive with the wrong contents,
  // and the third lacks its last 10 bytes. None may be stored.
  for (const Case& broken : std::initializer_list<Case>{{"replaced by other bytes", intact + "x", 0},
                                                        {"replaced by another bundle", files["Android"], 0},
                                                        {"connection closed too early", intact, 10}}) {
    SCOPED_TRACE(broken.description);
    files["castle"] = broken.file;
    missingBytes = broken.missingBytes;
    Load("castle");
    WaitForEvents("failed:castle ");
    DownloadAll(1);
    // DownloadAll() reports failures before updates, and the list of updates is empty here.
    WaitForEvents("failed:castle updated: ");
    EXPECT_FALSE(bundles->IsRemoteAssetBundleCached("castle"));
  }
  files["castle"] = intact;
  missingBytes = 0;
  // Earlier failures must not keep the bundle from being requested again.
  Load("castle");
  WaitForEvents("loaded:castle ");

  // A stored file that is damaged later is downloaded again.
  DamageStoredFiles("damaged");
  Load("castle");
  WaitForEvents("loaded:castle ");
  DamageStoredFiles("damaged");
  // Without permission to download, the damaged file is a failure. The bundle then counts as
  // missing and is listed for an update.
  Load("castle", /*onlyIfCached*/ true);
  EXPECT_EQ(events, "failed:castle ");
  EXPECT_EQ(bundles->GetAssetBundlesForUpdate(), std::vector<std::string>{"castle"});
  events.clear();
  DownloadAll(1);
  WaitForEvents("updated:castle ");
  DamageStoredFiles("");  // A power cut can empty files.
  EXPECT_EQ(bundles->GetAssetBundlesForUpdate(), std::vector<std::string>{"castle"});
}

TEST_F(BundleTest, LeavesRoomOnTheDisk) {
  Publish({{"Castle", {.Files = {{"Castle.txt", "a castle"}}}}, {"stones", {.Files = {{"Stones.txt", "stones"}}}}});
  // Claims 10^15 bytes, a thousand terabytes, which is more than the disk has. It is set after
  // Publish(), which would otherwise replace it with the real size.
  files["externalabinfo.json"] = R"({"Castle": {"Size": 1000000000000000}})";
  Engine::Run(res, bundles->DownloadExternalInfo(Record("info"), RecordName("failed")));
  WaitForEvents("info ");
  web.Requests.clear();
  DownloadAll(1);
  WaitForEvents("failed:Castle updated:stones ");
  // The request is for "stones". "Castle" fails before it is requested and doesn't stop the other
  // bundle.
  EXPECT_EQ(web.Requests.size(), 1u);
}

// Loads of a bundle that is already on its way join the running request, and each still gets its
// own callback. After a failure, the next load starts a new request.
TEST_F(BundleTest, SharesRequests) {
  Publish({{"castle", {.Files = {{"Castle.txt", "a castle"}}}}});
  missingBytes = 10;
  Load("castle");
  Load("castle");
  WaitForEvents("failed:castle failed:castle ");
  EXPECT_EQ(web.Requests.size(), 1u);
  missingBytes = 0;
  Load("castle");
  // Joins the request of the load before it, as does the load after it. The callbacks come in the
  // order of the calls, and the total rises from one request to two.
  DownloadAll(1);
  Load("castle");
  WaitForEvents("loaded:castle updated:castle loaded:castle ");
  EXPECT_EQ(web.Requests.size(), 2u);
}

TEST_F(BundleTest, LimitsAndStopsDownloads) {
  AssetBundleSource source{.Files = {{"Text.txt", "text"}}};
  Publish({{"a", source}, {"b", source}, {"c", source}, {"d", source}});
  for (auto& [name, content] : files) content += name;  // Different bundles, so that each is downloaded.
  // No download finishes, because the server neither sends the last bytes nor closes the connection.
  web.KeepsConnections = true;
  missingBytes = 1;
  // Publish() has opened connections too, so counting starts again here.
  web.Connections = 0;
  // Waits for the expected number, then gives surplus connections a chance to show up: 20 rounds
  // with at least 1 ms of real time each. The frames add 0.02 seconds of game time, far too little
  // for a timeout.
  auto expectConnections = [&](int count) {
    WaitFor([&] { return web.Connections >= count; });
    for (int i = 0; i < 20; i++) {  // Time for further connections.
      usleep(1000);
      Frames(1, 0.001);
    }
    EXPECT_EQ(web.Connections, count);
  };
  Engine::CoroutineHandle download = DownloadAll(3);
  // Joins the running download of "a", so it needs no fourth connection.
  Load("a");
  expectConnections(3);
  EXPECT_GT(progress.BytesDownloaded, 0) << "should include the other running downloads";

  // If a download has made no progress for 20 seconds, the same URL can be requested again.
  bundles->TimeOut = [&](const std::string& url) { events += url.substr(url.rfind('/')) + " "; };
  // 50 seconds in total, well beyond the 20. Each URL is still reported just once.
  Frames(5, 10);
  EXPECT_EQ(events, "/a /b /c ");
  events.clear();
  Load("a");
  // The fourth connection is the new request for "a". "d" isn't started, although the three others
  // have timed out.
  expectConnections(4);

  bundles->StopAllDownloads();
  expectConnections(4);
  // Stopping is silent: neither the loads nor the download of all bundles call back.
  EXPECT_EQ(events, "");
  EXPECT_FALSE(download.IsRunning());
}

TEST_F(BundleTest, ReportsTheEndOfParallelDownloadsLast) {
  Publish({{"a", {.Files = {{"a.txt", "a"}}}}, {"b", {.Files = {{"b.txt", "b"}}}}, {"c", {.Files = {{"c.txt", "c"}}}}});
  // The request for "b" gets a 404, while "a" and "c" succeed.
  files.erase("b");
  DownloadAll(2);
  // Waits for the first event but then expects both. The failure of "b" must therefore be held
  // back until the last download has ended.
  WaitFor([&] { return !events.empty(); });
  EXPECT_EQ(events, "failed:b updated:a,c ");
}

TEST_F(BundleTest, DoesNotWaitForFurtherBundlesAfterTimeout) {
  Publish({{"a", {.Files = {{"a.txt", "a"}}}}, {"b", {.Files = {{"b.txt", "b"}}}}, {"c", {.Files = {{"c.txt", "c"}}}}});
  for (auto& [name, file] : files) file.resize(1000);  // Takes ten seconds.
  web.SendsSlowly = true;
  // "a" needs longer than this, so it times out. "b" and "c" are then reported as failed without
  // being requested, which leaves a single request.
  http.TimeoutSeconds = 1;
  DownloadAll(1);
  WaitForEvents("failed:a,b,c updated: ");
  EXPECT_EQ(web.Requests.size(), 1u);
}

TEST_F(BundleTest, PrefersPackagedBundlesUntilNewerOnesAreDownloaded) {
  AssetBundleSource same{.Files = {{"Same.txt", "same"}}, .BuiltIn = true};
  AssetBundleSource castle{.Files = {{"Tex/Castle.txt", "old"}}, .Dependencies = {"same"}, .BuiltIn = true};
  // "missing" isn't marked as built in, so it is listed in the manifest but doesn't count as
  // available.
  Package({{"same", same}, {"castle", castle}, {"missing", {.Files = {{"Missing.txt", ""}}}}});
  EXPECT_TRUE(bundles->ExistsAssetBundle("castle")->Cached);
  EXPECT_FALSE(bundles->ExistsAssetBundle("missing")) << "isn't part of the game";

  AssetBundleSource changed = same;
  changed.Files["Same.txt"] = "changed";
  Publish({{"same", changed}, {"castle", castle}});
  // A changed dependency doesn't make "castle" outdated: its own contents are the same as in the
  // package.
  EXPECT_EQ(bundles->GetAssetBundlesForUpdate(), std::vector<std::string>{"same"});

  castle.Files["Tex/Castle.txt"] = "new";
  castle.DownloadGroup = 1;
  // "same" is back to its packaged contents, so only "castle" differs from what the game has.
  Publish({{"same", same}, {"castle", castle}});
  EXPECT_EQ(bundles->GetAssetBundlesForUpdate(), std::vector<std::string>{"castle"});
  struct OnlyFirstGroup final : IDownloadGroupResolver {
    explicit OnlyFirstGroup(AssetBundleManager& bundles) : bundles(bundles) {}
    bool CanBeDownloaded(const std::string& name) const override {
      // "castle" is in group 1 and the active group is 0, so 1 <= 0 is false and nothing is left
      // to download.
      return bundles.AssetBundleExternalInfo()[name].DownloadGroup <= ActiveGroup();
    }
    int ActiveGroup() const override { return 0; }
    AssetBundleManager& bundles;
  } resolver(*bundles);
  EXPECT_TRUE(bundles->GetAssetBundlesForUpdate(&resolver).empty());

  // Unloads first, so that the text is read again from the best stored copy. Before the download
  // that is the packaged one, even though the manifest already names a newer version.
  auto readCastle = [&] {
    bundles->UnloadAllBundles(true);
    Load("castle", /*onlyIfCached*/ true);
    return *loaded->Load<std::string>("Castle");
  };
  EXPECT_EQ(readCastle(), "old");
  // readCastle() has left "loaded:castle " behind.
  events.clear();
  DownloadAll(1);
  WaitForEvents("updated:castle ");
  EXPECT_EQ(readCastle(), "new");

  // An asset is found by the end of its path.
  EXPECT_EQ(bundles->ExistsAssetBundle("castle")->AssetName, "castle");
  // The asset is "Tex/Castle.txt", so "tower/castle" isn't the end of its path. The complete
  // "tex/castle" matches, because case is ignored.
  EXPECT_EQ(bundles->ExistsAssetBundle("tower/castle"), std::nullopt);
  EXPECT_EQ(bundles->ExistsAssetBundle("tex/castle")->BundleName, "castle");
  // With this flag just names of bundles count, and no bundle is called "tex/castle".
  EXPECT_FALSE(bundles->ExistsAssetBundle("tex/castle", /*assetBundleOnly*/ true));
}

TEST_F(BundleTest, DeletesOutdatedVersions) {
  for (const char* text : {"old", "new"}) {
    Publish({{"castle", {.Files = {{"Castle.txt", text}}}}});
    DownloadAll(1);
    WaitForEvents("updated:castle ");
  }
  // The second version has replaced the file of the first.
  EXPECT_EQ(IOUtils::GetFilesInFolder(data.PathOf("AssetBundles")).size(), 1u);

  // An invalid manifest deletes nothing.
  files["Android"] = Build({{"list", {.Files = {{"assetbundlemanifest.json", "null"}}}}})["list"];
  // The server now sends a valid archive whose manifest is null. It has to be rejected before old
  // files are cleaned up, since a manifest without bundles would make every stored file look
  // outdated.
  Engine::Run(res, bundles->DownloadManifest(Record("manifest"), RecordName("failed")));
  WaitForEvents("failed:Android ");
  EXPECT_EQ(IOUtils::GetFilesInFolder(data.PathOf("AssetBundles")).size(), 1u);
}

TEST_F(BundleTest, ReadsSubManifests) {
  // The bundle "castle.manifest" describes further assets of "castle". It has to be stored first:
  // until then the step fails and names "castle", without the ending.
  Publish({{"castle", {.Files = {{"Castle.txt", "a castle"}}}}, {"castle.manifest", {.Files = {{"Tower.txt", ""}}}}});
  Engine::Run(res, bundles->DownloadSubManifestsCoroutine(Record("finished"), RecordName("failed")));
  WaitForEvents("failed:Couldn't download submanifests castle ");
  DownloadAll(1);
  WaitForEvents("updated:castle,castle.manifest ");
  Engine::Run(res, bundles->DownloadSubManifestsCoroutine(Record("finished"), RecordName("failed")));
  WaitForEvents("finished ");
  // "Tower.txt" is packed in "castle.manifest", but the answer is the bundle that it belongs to.
  EXPECT_EQ(bundles->ExistsAssetBundle("tower")->BundleName, "castle");
}

TEST_F(BundleTest, FindsAssetsInBundlesWithCapitalLetters) {
  Publish({{"speech_Polish", {.Files = {{"Sounds/Hello.txt", "Cześć"}}}}});
  DownloadAll(1);
  WaitForEvents("updated:speech_Polish ");
  // Names an asset, not a bundle. The bundle that contains it is loaded, and the event shows its
  // name with the capital letter intact.
  Load("Sounds/Hello");
  WaitForEvents("loaded:speech_Polish ");
}

TEST_F(BundleTest, DownloadsFilesInThePlayersLanguage) {
  Publish({{"speech_French", {.Files = {{"Hello.txt", "Bonjour"}}}}});
  // Added after Publish(), which replaces the whole map.
  files["roar_default.wav"] = WaveFile;
  files["speech_default"] = files["Android"];  // A valid archive that isn't in the manifest.
  auto downloader = Engine::Object::New("Downloader")->Add<App::Res::LocalizedDataDownloader>();
  downloader->Url = web.Address() + "/13/Android";

  std::shared_ptr<Engine::AudioClip> roar;
  Lib::Res::Loaded<Engine::AudioClip> keepSound = [&](auto sound) { roar = sound; };
  // There is no "roar_French.wav", so the downloader falls back to "roar_default.wav".
  Engine::Run(downloader, downloader->Download("roar.wav", "French", keepSound, RecordName("failed")));
  WaitFor([&] { return roar != nullptr; });
  EXPECT_GT(roar->Length(), 0);

  Lib::Res::Loaded<AssetBundle> keepBundle = [&](auto bundle) { loaded = bundle; };
  Engine::Run(downloader, downloader->Download("speech", "French", keepBundle, RecordName("failed")));
  WaitFor([&] { return loaded != nullptr; });
  EXPECT_EQ(*loaded->Load<std::string>("Hello"), "Bonjour");
  // "speech_German" doesn't exist, so "speech_default" is fetched. It arrives, but is refused as
  // it isn't in the manifest.
  Engine::Run(downloader, downloader->Download("speech", "German", keepBundle, RecordName("failed")));
  WaitForEvents("failed:Data downloaded but doesn't contain AssetBundle ");
}

TEST_F(BundleTest, OffersLanguagesOfDownloadedBundles) {
  Engine::Assets assets;
  assets.AddText("Texts/Texts_English.txt", "STR_OK\nOK\nSTR_NEW\nNew\n");
  Lib::Res::TextManager texts(assets, data);
  Publish({{"texts/texts_french", {.Files = {{"Texts/Texts_French.txt", "STR_OK\nD'accord\n"}}}}});
  // The manifest alone doesn't make French available. Its bundle has to be downloaded first.
  EXPECT_EQ(texts.RefreshAvailableLocalizations(), std::vector<std::string>{"English"});
  EXPECT_FALSE(texts.Load("French"));
  DownloadAll(1);
  WaitForEvents("updated:texts/texts_french ");
  EXPECT_EQ(texts.RefreshAvailableLocalizations(), (std::vector<std::string>{"English", "French"}));
  EXPECT_TRUE(texts.Load("French"));
  EXPECT_EQ(texts.GetText("STR_OK"), "D'accord");
  EXPECT_EQ(texts.GetText("STR_NEW"), "New") << "isn't translated yet";
}

TEST_F(ResourceTest, ShowsDownloadSpeed) {
  Ref<DataWatcher> watcher = Engine::Object::New("Watcher")->Add<DataWatcher>();
  watcher->Init(1000);
  // 1100 kB in 11 frames of 0.1 seconds are 1100 / 1.1 = 1000 kB/s. In the next 11 frames nothing
  // arrives, and the number is left out instead of showing 0. The total isn't reset.
  watcher->UpdateData(1024 * 1100);
  Frames(11);  // Of 100 ms each.
  EXPECT_EQ(watcher->Text, "1000 kB/s");
  Frames(11);
  EXPECT_EQ(watcher->Text, " kB/s");
  EXPECT_EQ(watcher->TotalBytesDownloaded, 1024 * 1100);
}
