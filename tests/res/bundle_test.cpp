#include "../stub_server.h"
#include "game.h"

using Lib::Res::Ab::VersionCompatibility;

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

TEST_F(ResourceTest, DownloadsBundleInformation) {
  StubServer web([](const std::string& request) {
    if (request.starts_with("GET /VersionCompatibility.txt ")) return Answer("200 OK", "503-12,13\n");
    bool isSet = request.starts_with("GET /13/Android/externalabinfo.json ");
    return isSet ? Answer("200 OK", R"({"Textures_HD": {"Size": 5000000000, "DownloadGroup": 1}})")
                 : Answer("404 Not Found", "");
  });
  Lib::Res::Ab::AssetBundleManager& bundles = res->ABundles;
  bundles.RemoteUrl = web.Address();
  std::string result;
  auto finished = [&] { result += "finished "; };
  auto failed = [&](const std::string& error) { result += error; };
  Engine::Run(res, bundles.DownloadAssetBundleVersionsList(finished, failed));
  WaitFor([&] { return !result.empty(); });
  Engine::Run(res, bundles.DownloadExternalInfo(finished, failed));
  WaitFor([&] { return result == "finished finished "; });
  EXPECT_EQ(bundles.AssetBundleExternalInfo["textures_hd"].Size, 5000000000);

  result.clear();
  bundles.AssetBundleCode = 14;
  Engine::Run(res, bundles.DownloadExternalInfo(finished, failed));
  WaitFor(
      [&] { return result.starts_with("AssetBundleManager.DownloadExternalInfo() from + " + web.Address() + "/14/"); });
  EXPECT_TRUE(bundles.GetAssetBundlesForUpdate().empty());
}
