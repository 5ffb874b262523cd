#include <malloc.h>

#include "../stub_server.h"
#include "base/version.h"
#include "engine/canvas/image.h"
#include "engine/system/device.h"
#include "engine/system/url.h"
#include "framework/service_locator.h"
#include "net/account_actions.h"
#include "net/shop_actions.h"
#include "res/text_manager.h"
#include "running_game.h"
#include "services/fake_services.h"
#include "startup/intro.h"
#include "ui/main_frame.h"
#include "ui/reset_callback.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/ui_utils.h"

namespace {

struct GameTest : RunningGame {
  std::string Section() {
    auto frame = Context().UiManager->GetController<Lib::Ui::MainFrameController>();
    return frame->GetMiddleContent() ? frame->GetMiddleContent()->Name() : "";
  }
  void SwitchOn(const std::string& fault) {
    Engine::HttpClient http;
    auto call = http.Start({.Url = Server.Url() + "/fault?do=" + fault});
    while (!call->IsDone) http.Update();
  }
};

// Delays the boot, as an intro does until it has been seen.
struct HoldsBoot : Engine::Component {
  void Created() override { Engine::World::Current().Get<Root>()->CanBoot(false); }
};

}  // namespace

TEST_F(GameTest, BootWaitsForIntro) {
  Host.World.Classes.Add<HoldsBoot>();
  Host.World.Assets.AddText("Scenes/Intro.json",
                            R"({"children": [{"HoldsBoot": {}}, {"name": "Root", "is": "Prefabs/Lib/Root"}]})");
  Play("scene Intro\nwait 1\nexpect no LoadingWindow");
  Host.World.Get<Root>()->CanBoot(true);
  Play("wait 0.1\nexpect LoadingWindow");
}

TEST_F(GameTest, LogoPrecedesIntroAndReplacesItLater) {
  Host.World.Assets.AddText("Scenes/Intro.json", R"({"children": [
    {"name": "Intro", "Intro": {"IntroGo": "Film", "TransitionBgGo": "Cover", "Logo": "Logo"},
     "children": [{"name": "Film", "AnimationHelpController": {}}, {"name": "Cover"}, {"name": "Logo"}]},
    {"name": "Root", "is": "Prefabs/Lib/Root"}]})");
  auto tap = [&] { Host.World.Get<Intro>()->OnClick(); };
  Play("scene Intro\nwait 2.9\nexpect Logo\nexpect no Film\nwait 0.2");
  tap();  // The logo is already being covered.
  Play("wait 0.3\nexpect no Logo\nexpect Film\nwait 3");
  tap();
  Play("wait 0.6");
  tap();
  Play("wait 1\nexpect Film\nexpect no LoadingWindow");
  tap();
  Play("wait 0.2");
  tap();
  tap();
  Play("wait 0.5\nexpect no Film\nexpect LoadingWindow");

  Restart();
  Play("scene Intro\nwait 1\nexpect Logo");
  tap();
  Play("wait 0.2\nexpect no Film\nwait 0.3\nexpect LoadingWindow");
}

// Galleries and tests of single screens create a root on demand, to use the game's services.
TEST_F(GameTest, RootOnDemandNeverBoots) {
  DeviceInfo& device = Root::Instance()->Device;
  EXPECT_EQ(device.DPI(), 400);  // The default, because the real value is unknown without a screen.
  EXPECT_EQ(device.ClassesByModel().at("iPad2Gen"), DeviceInfo::PerformanceClass::Low);
  EXPECT_EQ(Context().TextManager->GetText("STR_OK"), "OK");
  Play("scene Intro\nwait 1\nexpect no LoadingWindow");
}

TEST_F(GameTest, AsksForConsentOnceAndOpensLobby) {
  StubServer silent(Answer("404 Not Found", ""));
  Root::Start.Server.Url = silent.Address();
  Play("scene Intro\nwait for BtnAgree\nwait 5");
  EXPECT_TRUE(silent.Requests.empty());
  EXPECT_FALSE(Saved().HasKey("GdprAgreed"));

  std::string opened;
  Engine::Device.OpenUrl = [&](const std::string& address) { opened += address + " "; };
  Play("tap BtnPrivacy\ntap BtnTerms");
  EXPECT_EQ(opened, silent.Address() + "/privacy?lang=English " + silent.Address() + "/terms?lang=English ");
  Engine::Device = {};

  Root::Start.Server.Url = Network.Url();
  Restart();
  Agree();
  EXPECT_EQ(Saved().GetInt("GdprAgreed"), 1);
  EXPECT_EQ(Saved().GetInt("Gdpr2Agreed"), 1);
  std::string agreed = Saved().GetString("GdprTimestamp");
  EXPECT_EQ(agreed.size(), 13u);
  EXPECT_EQ(agreed.find_first_not_of("0123456789"), agreed.npos);
  WaitForLobby();
  EXPECT_EQ(Section(), "LandingContent");

  Restart();
  Play("wait for LoadingWindow\nwait 0.2\nexpect no GDPRWindow");
  WaitForLobby();
}

TEST_F(GameTest, AsksAgainWhenTermsHaveChanged) {
  OpenLobby();
  // Wait for the server's timestamp, because it would replace the test's.
  for (int i = 0; i < 10000 && !Context().PersistentData->GetData<int64_t>("GdprServerTimestamp"); ++i)
    Host.NextFrame();
  auto visit = [&](int64_t termsChanged) {
    Context().PersistentData->PushData("GdprServerTimestamp", termsChanged);
    Context().UiManager->LoadScene("MapScene", {.MainFrameSection = "Landing"});
    Play("wait 1");
  };
  int64_t agreed = std::stoll(Saved().GetString("GdprTimestamp"));
  visit(agreed);
  Play("expect no GDPRWindow");
  int64_t ahead = agreed + 1'000'000'000;  // The consent counts even if the device's clock is behind.
  visit(ahead);
  Play("tap BtnAgree\nwait 1\nexpect no GDPRWindow");
  visit(ahead);
  Play("expect no GDPRWindow");
}

TEST_F(GameTest, LobbyOpensOnMapWithoutLandingScreen) {
  Play("scene Intro\nwait for BtnAgree\nwait 0.5");
  Context().Session->BootSequence.OnFinished.Add(
      [&] { Context().Session->Services.Experimentation.Data.Remove("landing_screen"); });
  Agree();
  WaitForLobby();
  EXPECT_EQ(Section(), "PveContent");
  TakeGift();  // The gift also appears on top of the map.
}

TEST_F(GameTest, ShowsLoadingProgressAndVersion) {
  Version_Platform::GameVersion = {1, 4, 5, 7};
  Play("scene Intro\nwait for BtnAgree\nwait 0.5\ntap BtnAgree");
  std::vector<float> seen;
  std::string version;
  for (int frame = 0; Ref<Engine::Object> bar = Host.World.Find("LoadingFill"); frame++) {
    ASSERT_LT(frame, 10000) << "The lobby never opens.";
    float fill = bar->Get<Engine::Image>()->Fill();
    if (seen.empty() || fill > seen.back()) seen.push_back(fill);
    EXPECT_GE(fill, seen.back());
    version = TextOf("ClientVersion");
    Host.NextFrame();
  }
  EXPECT_EQ(seen.back(), 1);  // After the last of six steps.
  EXPECT_EQ(version, "Ver. 1.4.005(503)");
  EXPECT_EQ(Context().Session->Client.ClientVersion, "1.4.005");  // This version is sent to the server.
  EXPECT_EQ(Context().Session->Services.ServerController.GetClientVersionTxt(true), "Ver. 1.4.005(503) - Live");
  Version_Platform::GameVersion = {1, 0, 0, 0};
}

TEST_F(GameTest, UsesDeviceLanguageOnceSupported) {
  const char* usual = std::getenv("LC_ALL");
  std::string before = usual ? usual : "";
  setenv("LC_ALL", "fr_FR", 1);
  OpenLobby();
  EXPECT_EQ(Saved().GetString("Locale"), "English");
  EXPECT_EQ(Saved().GetInt("IsLocaleSupported"), 0);
  Host.World.Assets.AddText("Texts/Texts_French.txt", "STR_HOME\nMaison\n");
  Restart();
  WaitForLobby();
  EXPECT_EQ(Saved().GetString("Locale"), "French");
  EXPECT_EQ(Saved().GetInt("IsLocaleSupported"), 1);
  Play("expect \"Maison\"");
  setenv("LC_ALL", before.c_str(), 1);
}

// After a restart, nothing of the old game may be left in memory.
TEST_F(GameTest, RestartsDontLeak) {
  OpenLobby();
  std::vector<size_t> objects, memory;
  for (int i = 0; i < 10; i++) {
    Restart();
    WaitForLobby();
    size_t count = 0;
    for (const auto& [path, living] : Host.World.Templates.LiveCopies()) count += size_t(living);
    objects.push_back(count);
    memory.push_back(mallinfo2().uordblks);
    EXPECT_EQ(Host.World.GetAll<Root>().size(), 1u);
  }
  EXPECT_EQ(objects.front(), objects.back());
  EXPECT_LT(memory.back(), memory[4] + 100'000);
}

TEST_F(GameTest, RestartKeepsInactiveAndPersistentObjects) {
  OpenLobby();
  auto make = [](const char* name, bool isActive) {
    Ref<Engine::Object> made = Engine::Object::New(name);
    made->Keep();
    made->SetActive(isActive);
    return made;
  };
  Ref<Engine::Object> left = make("Left", true), asleep = make("Asleep", false), cheats = make("CheatEngine", true);
  Ref<Kelvar::AGame> game = Kelvar::AGame::Instance();
  Restart();
  EXPECT_FALSE(left);
  EXPECT_TRUE(asleep && cheats && game);
  EXPECT_EQ(Kelvar::AGame::Instance(), game);
}

// The player's key must stay secret, because it is their login.
TEST_F(GameTest, AdNetworksGetPublicPlayerId) {
  Play("scene Intro");
  std::string calls;
  App::FakeServices::Start(Json::Object())->Log = [&](const std::string& line) { calls += line; };
  Agree();
  WaitForLobby();
  EXPECT_NE(calls.find(R"("IAds.SetUserId","with":[")" + Context().User->Profile.Id), calls.npos) << calls;
  EXPECT_EQ(calls.find(Context().Session->UserKey()), calls.npos);
}

TEST_F(GameTest, DeletesPlayerData) {
  OpenLobby();
  const char* const ofThePlayer[] = {"LastPlayedAnimMission",
                                     "LastFinishedMission",
                                     "SelectedMission",
                                     "UnlockFinishButtonAnimationPlayed",
                                     "RegionIntroduction",
                                     "LeagueReward",
                                     "SeenChangeName",
                                     "seenQuests",
                                     "NewUnits",
                                     "BattlesPlayedCount",
                                     "seenInboxMsg",
                                     "seenEventMsg",
                                     "SeenSyncPvpInfo",
                                     "LastAnimFinshedChapter",
                                     "GdprAgreed",
                                     "Gdpr2Agreed",
                                     "GdprTimestamp",
                                     "GdprServerTimestamp"};
  Saved().Save("Swipe", 1);
  // Tutorials that one account has finished don't count for another account.
  Context().Session->Services.Shell.DeleteSavedData();
  EXPECT_FALSE(Saved().HasKey("Swipe"));
  for (const char* key : ofThePlayer) Saved().Save(key, 1);
  std::string id = Context().User->Profile.Id;
  Engine::DataFolder files(Files() / "client");
  files.Write("AssetBundles/castle", "a downloaded bundle");
  ResetCallback::Do(Context());
  EXPECT_FALSE(files.Read("AssetBundles/castle"));
  for (const char* key : ofThePlayer) EXPECT_FALSE(Saved().HasKey(key)) << key;
  for (const char* key : {"sessionKey", "lastResponseId", "lastBatch"}) EXPECT_FALSE(Saved().HasKey(key)) << key;
  for (const char* key : {"SfxEnabled", "Locale", "worldVersion"}) EXPECT_TRUE(Saved().HasKey(key)) << key;
  EXPECT_EQ(Context().Session->Store.ReadUserKey(), "new");

  Restart();
  Agree();
  WaitForLobby();
  EXPECT_NE(Context().User->Profile.Id, id);
  EXPECT_EQ(Host.World.GetAll<Root>().size(), 1u);
}

// When the player returns to the game, it asks the server for changes, but only once they have reached the lobby.
TEST_F(GameTest, RefreshesPlayerAfterBackground) {
  auto leaveAndReturn = [&] {
    Host.World.Pause(true);
    Host.RunFrames(3);
    Host.World.Pause(false);
  };
  int refreshed = 0;
  Play("scene Intro\nwait for BtnAgree");
  Context().Session->ResumeSequence.OnFinished.Add([&] { refreshed++; });
  leaveAndReturn();
  Agree();
  WaitForLobby();
  EXPECT_EQ(refreshed, 0);
  leaveAndReturn();
  Play("wait 1");
  EXPECT_EQ(refreshed, 1);
}

TEST_F(GameTest, AppliesNewGameDatabase) {
  Play("scene Intro\nwait for BtnAgree\nwait 0.5");
  SwitchOn("world&with=early");  // While the game is still starting, it just uses the new database.
  Play("tap BtnAgree");
  WaitForLobby();
  EXPECT_EQ(Context().User->Data.Version, "early");
  TakeGift();

  SwitchOn("world&with=late");
  Context().User->Actions->Accounts->CheckAgreement({});
  Play("wait 1\nexpect \"The game has just got better. Restart to see it.\"\ntap BtnMessageOk\nwait 0.2");
  WaitForLobby();
  EXPECT_EQ(Context().User->Data.Version, "late");
}

TEST_F(GameTest, ReadsInstalledGameDatabaseIfStoredCopyIsGone) {
  OpenLobby();
  std::filesystem::path copy = Root::Start.DataFolder / "currentdb.json";
  ASSERT_TRUE(std::filesystem::remove(copy));
  Restart();
  WaitForLobby();
  EXPECT_FALSE(std::filesystem::exists(copy));  // A download would have stored it again.
}

// The HTTP statuses 903 and 904 mean that the game is too old. The player has to update it to continue.
TEST_F(GameTest, MessageAboutNewVersionStaysOpen) {
  OpenLobby();
  std::string opened;
  Engine::Device.OpenUrl = [&](const std::string& address) { opened += address + "\n"; };
  for (const char* status : {"903", "904"}) {
    opened.clear();
    SwitchOn(std::string("status&with=") + status);
    Context().User->Actions->Accounts->CheckAgreement({});
    Play("wait for BtnMessageOk\nwait 0.5\ntap BtnMessageOk\nwait 1\ntap BtnMessageOk\nwait 1");
    EXPECT_EQ(std::ranges::count(opened, '\n'), 2);
    Play("expect \"There's a new version. Get it from the store to play on.\"");
    Restart();
    WaitForLobby();
  }
  Engine::Device = {};
}

TEST_F(GameTest, NewAccountReplacesLostOne) {
  OpenLobby();
  Saved().Save("SeenChangeName", 1);  // Otherwise, the game would never ask for the new player's name.
  std::string key = Context().Session->UserKey();
  Server::Store store(Files() / "server.db");
  store.Write("damaged player", key, *store.Read("player", key));
  store.Delete("player", key);
  Restart();
  Play("wait for ObjectPool");  // The tutorial begins again, so there is no lobby yet.
  EXPECT_NE(Context().Session->UserKey(), key);
  EXPECT_FALSE(Saved().HasKey("SeenChangeName"));
}

TEST_F(GameTest, RestartsOnServerRequest) {
  Play("scene Intro\nwait for BtnAgree\nwait 0.5");
  SwitchOn("start");  // During the start, the game restarts without a message.
  Play("tap BtnAgree");
  WaitForLobby();
  TakeGift();
  SwitchOn("start");
  Context().User->Actions->Shop->BuyCoins(200, {});
  Play("wait 1\nexpect UiSceneMap\ntap BtnMessageOk\nwait 0.2\nexpect no UiSceneMap");
  WaitForLobby();
}

TEST_F(GameTest, BackKeyQuitsWithoutConsent) {
  Play("scene Intro\nwait for BtnAgree\nwait 0.5\nkey Back");
  EXPECT_TRUE(Host.World.HasQuit);
  EXPECT_FALSE(Saved().HasKey("GdprAgreed"));
}

TEST_F(GameTest, SharesInvitationLink) {
  OpenLobby();
  std::string shared;
  Engine::Device.Share = [&](const std::string& subject, const std::string& text) { shared = subject + ": " + text; };
  Ui::UiHelper::FriendInvite();
  std::string link = Network.Url() + "/invite?lang=English&from=" + Context().User->Profile.Id;
  EXPECT_EQ(shared, "Come and play Vyx: I'm building decks and winning battles in Vyx. Join me: " + link);
  Play("wait 0.5\nexpect no BtnMessageOk");
  Engine::Device.OpenFailed("mailto:?subject=Vyx&body=" + Engine::UrlEncode(shared));
  Play("wait 0.5\nexpect \"We can't open an email program. The address is: " + link + "\"");
  Engine::Device = {};
}

// The message about a lost response is needed to send the request again. It may wait for another message, but it must
// not get lost.
TEST_F(GameTest, LostResponseIsRequestedAgainAfterOpenMessage) {
  OpenLobby();
  SwitchOn("html&action=buy_coins");
  int answers = 0, coins = Context().User->Profile.SoftCurrency;
  Ui::UiMessageBox::OpenMessage("Still locked", "Win mission 3.");
  Context().User->Actions->Shop->BuyCoins(200, [&](auto&) { answers++; });
  Play(
      "wait 1\nexpect LblMessage \"Win mission 3.\"\ntap BtnMessageOk\nwait 1\nexpect BtnMessageOk\nexpect no \"Win "
      "mission 3.\"");
  EXPECT_EQ(answers, 0);
  Play("tap BtnMessageOk\nwait 1\nexpect no BtnMessageOk");
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(Context().User->Profile.SoftCurrency, coins + 200);  // Credited once, although the request was sent twice.
}
