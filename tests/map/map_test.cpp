/*
 * Plays through the world map with simulated time and touches: pins and their flag, victory
 * sequences, region changes, the portal at the end of a league, and the camera. The fixture fills
 * a database and a profile, and `Enter` builds the scene from them. A test therefore changes the
 * progress first, then calls `Enter`, and then lets time pass with `Wait` before it looks at the
 * map. Results are read from the components, the saved settings, the open windows, and the log and
 * trace. Taking the trace before an action keeps older entries out of the check.
 */
#include "../loaded_bundle.h"
#include "../player/player_test.h"
#include "../progress/missions.h"
#include "base/files.h"
#include "battle/view/register.h"
#include "cards/register.h"
#include "events/game_events_controller.h"
#include "events/register.h"
#include "inbox/register.h"
#include "map/map_handler.h"
#include "map/region_introduction.h"
#include "map/region_swiper.h"
#include "map/register.h"
#include "map/world_map.h"
#include "quests/register.h"
#include "rewards/register.h"
#include "ui_common/input_lock.h"

using namespace App;
using namespace App::Map;

namespace {

// Opens the lobby's section "Battle" with a map of two leagues. The first league has two regions, the second has one.
struct MapTest : PlayerTest {
  MapTest() {
    Ui::RegisterInbox(world);
    RegisterBattleView(world);
    RegisterCards(world);
    RegisterRewards(world);
    RegisterEvents(world);
    RegisterQuests(world);
    RegisterMap(world);
    settings.DeleteAll();
    AddMissions(database);
    // Region "gone" deliberately has no prefab, so entering the second league has to log a message
    // and still number its pins.
    database.MapProgress = {{{.MapId = "Meadow"}, {.MapId = "Coast"}}, {{.MapId = "gone"}}};
    database.MapLeagueRewards = {{.LastMission = "t2b"}, {.LastMission = "L2b"}};
    profile.Progress.MapLeague = profile.Progress.MapRegion = 1;
    Win({"l00_t00_tut1001"});
    // The mission window is replaced by a plain one. The tests only ask whether it has been
    // opened.
    AddPlainWindow("VersusWindow 3x2");
    ui->Context.GameEventsController = &news;
    ui->GetController<Lib::Ui::MainFrameController>()->OpenContent("PveContent");
    // The real scene file is offered as a prefab, which lets `Enter` create it again and again
    // within one world.
    world.Assets.AddText("Prefabs/Test/Map.json", IOUtils::LoadText(SOURCE_DIR "/content/Scenes/MapScene.json"));
  }
  // Only adds to the profile, so within a test the victories pile up over several calls.
  void Win(std::initializer_list<const char*> missions) {
    for (const char* id : missions) profile.Progress.CompletedMissions.Add({id});
  }
  // Also stores the mission as the last one finished. The next `Enter` takes this as a fresh
  // victory and moves the flag on from there; plain `Win` stands for victories of the past.
  void WinNow(const char* mission) {
    Win({mission});
    settings.Save("LastFinishedMission", mission);
  }
  // Recreates the lobby's scene, as after each battle.
  void Enter() {
    // The old scene goes first, so there are never two maps in the world that react to the same
    // touches.
    if (scene) scene->DestroyNow();
    scene = Engine::Instantiate(world.Templates.Load("Prefabs/Test/Map"));
    map = scene->FindInChildren<WorldMap>();
    map->Show(true);
  }
  // Lists the pins in the region's order, with "-" for a pin whose label is hidden.
  std::string Numbers() {
    std::string all;
    for (const Ref<BaseMission>& pin : map->Region()->GetMissions())
      all += pin->Label->Owner()->IsActiveSelf() ? pin->Label->Value + " " : "- ";
    return all;
  }
  // Joins the ids of all pins with a flag. No flag gives an empty text, and two flags at once
  // would give a joined id that matches no expected value.
  std::string FlaggedMission() {
    std::string flags;
    for (const Ref<BaseMission>& pin : map->Region()->GetMissions()) flags += pin->IsFlagShown ? pin->Id() : "";
    return flags;
  }
  bool IsOffered() { return ui->WindowManager.IsOpen("VersusWindow 3x2"); }

  GameEventsController news;
  Ref<Engine::Object> scene;
  Ref<WorldMap> map;
};

}  // namespace

TEST_F(MapTest, PinsAreNumberedAcrossRegions) {
  Win({"l01_t01_pve01", "l01_t01_pve02", "l01_t01_pvp03", "l01_t01_pvp04", "t2a", "t2b"});
  profile.Progress.LeaguesFinished = 1;
  Enter();
  EXPECT_EQ(Numbers(), "1 2 3 4 - ");  // Camps have no number.
  // The arguments are league and region, both counted from 1. Meadow has four numbered pins, so
  // Coast continues with 5 and 6, and the next league goes on with 7 and 8 instead of starting
  // again.
  map->Set({1, 2});
  EXPECT_EQ(Numbers(), "5 6 ");
  map->Set({2, 1});
  EXPECT_EQ(Numbers(), "7 8 ");
  EXPECT_NE(TakeLog().find("the map has no region \"gone\""), std::string::npos);
}

TEST_F(MapTest, NextMissionIsOfferedAfterVictory) {
  WinNow("l01_t01_pve01");
  Enter();
  // The flag first stands on the mission just won. Only after the second wait has it moved to the
  // next mission and the window opened.
  Wait(0.5);
  EXPECT_EQ(FlaggedMission(), "l01_t01_pve01");
  Wait(2);
  EXPECT_EQ(FlaggedMission(), "l01_t01_pve02");
  EXPECT_TRUE(IsOffered());
  // The key is removed once it has been used. Otherwise each return to the lobby would offer the
  // mission again, which the second `Enter` checks.
  EXPECT_FALSE(settings.HasKey("LastFinishedMission"));
  ui->WindowManager.CloseAllWindows();
  Enter();
  Wait(2);
  EXPECT_FALSE(IsOffered());

  WinNow("l01_t01_pve02");  // Two missions follow this one, so neither is offered automatically.
  Enter();
  EXPECT_EQ(FlaggedMission(), "l01_t01_pvp03");
  Wait(2);
  EXPECT_FALSE(IsOffered());
}

TEST_F(MapTest, PinTooltipShowsRewards) {
  user.HasFeature = [](std::string_view) { return true; };
  // The reward consists of gems only, so the icon must show the gem pack and the tooltip must hide
  // its coin label.
  database.SpecialMissionRewards.Set("l01_t01_pve02", {.OneTimeHC = 20});
  Enter();
  MapIcon& present = *map->Region()->GetMission("l01_t01_pve02")->Reward;
  EXPECT_EQ(present.Icon->Sprite, world.Assets.Load<Engine::Sprite>("Sprites/Shop/shop_gems_pack"));
  Wait(2);
  Vector2 position = map->Camera->ToScreen(present.Owner()->Position());
  // Returns the tooltip that is present after the tap, or null if there is none.
  auto tap = [&] {
    Engine::Input.Press(0, position);
    Wait(0.1);
    Engine::Input.Release(0, position);
    Wait(0.1);
    return world.Find("Guaranteed");
  };
  Ref<Engine::Object> tooltip = tap();
  ASSERT_TRUE(tooltip);
  EXPECT_TRUE(tooltip->Find("LblGems")->IsActive());
  EXPECT_FALSE(tooltip->Find("LblCoins")->IsActive());
  // The tooltip has no time limit that ends within these 4 seconds, but it is destroyed as soon as
  // a window opens. The reference then tests as false.
  Wait(4);
  EXPECT_TRUE(tooltip);
  ui->WindowManager.OpenWindow("VersusWindow 3x2");
  Wait(0.1);
  EXPECT_FALSE(tooltip);
  EXPECT_FALSE(tap());  // The window covers the icon.
  ui->WindowManager.CloseAllWindows();
  Wait(1);

  Engine::Input.Press(0, position);
  Wait(0.1);
  EXPECT_TRUE(world.Find("Guaranteed"));
  // The finger is still down here, so it is the movement and not the release that must close the
  // tooltip.
  Engine::Input.Move(0, position + Vector2(60, 0));  // Drags the whole region.
  Wait(0.1);
  EXPECT_FALSE(world.Find("Guaranteed"));
  Engine::Input.Release(0, position + Vector2(60, 0));
  Wait(0.1);
}

TEST_F(MapTest, FlagAppearsImmediatelyInNewRegion) {
  // The last victory belongs to region 1 while the profile is already in region 2, so the flag has
  // no earlier pin in this region to start from.
  RegionIntroduction::SaveRegionAsIntroduced(1);
  Win({"l01_t01_pve01", "l01_t01_pve02", "l01_t01_pvp03"});
  WinNow("l01_t01_pvp04");
  profile.Progress.MapRegion = 2;
  TakeTrace();
  Enter();
  // Polls for at most 60 × 0.05 = 3 seconds, so that the flag is checked right when the region
  // reports that it is ready.
  for (int i = 0; i < 60 && TakeTrace().find("MapRegionReady 1 2") == std::string::npos; i++) Wait(0.05);
  EXPECT_EQ(FlaggedMission(), "t2a");

  map->Set({1, 1});
  Wait(1);
  EXPECT_EQ(FlaggedMission(), "");
  map->SelectNewMission("camp1", [] {});
  EXPECT_EQ(FlaggedMission(), "camp1");
}

TEST_F(MapTest, OnlyCurrentRegionStaysInMemory) {
  Enter();
  // The returned pointer is weak and doesn't keep the bundle loaded. It has to survive entering
  // its own region again and must expire when the map moves on to Coast.
  auto meadow = LoadNewBundle("prefabs/map/leagues/meadow");
  Enter();
  EXPECT_FALSE(meadow.expired());
  map->Set({1, 2});
  EXPECT_TRUE(meadow.expired());
  Lib::Res::ResourceCache& cache = Lib::Res::ResourceManager::Current()->PrefabCache;
  EXPECT_FALSE(cache.Get("Prefabs/Map/Leagues/Meadow"));
  EXPECT_TRUE(cache.Get("Prefabs/Map/Leagues/Coast"));
}

TEST_F(MapTest, AutomaticActionsCanBeCancelled) {
  WinNow("l01_t01_pve01");
  Enter();
  // The name differs in case from the window's and lacks its suffix, but it still matches. Only
  // the window is cancelled; the flag moves on as usual.
  map->CancelAutomaticActions("versuswindow");
  Wait(2.5);
  EXPECT_EQ(FlaggedMission(), "l01_t01_pve02");
  EXPECT_FALSE(IsOffered());
}

TEST_F(MapTest, CameraFitsRegionOnAllScreens) {
  // Size is half the height of the view. For 2400 × 1080, the view is 9.9 high and 9.9 × 2400 /
  // 1080 = 22 wide. The old region must end up at half that width plus 10, so at -(11 + 10) = -21.
  struct {
    Engine::ScreenSize screen;
    float size, away;
  } cases[] = {{{1920, 1080}, 5.625F, -20},
               {{2400, 1080}, 4.95F, -21},
               {{2160, 1080}, 5.5F, -21},
               {{2000, 1080}, 5.58F, -20.3333F}};
  Win({"l01_t01_pve01", "l01_t01_pve02", "l01_t01_pvp03", "l01_t01_pvp04"});
  for (const auto& [screen, size, away] : cases) {
    // The screen has to be set before `Enter`, because the map fits its camera when it is shown.
    Engine::Screen = screen;
    Enter();
    Wait(1);
    EXPECT_NEAR(map->Camera->Size, size, 0.001F) << screen.Width;
    // Keeps the region that is about to leave, since after the call the map may return another
    // one. The position is checked without a wait, so the move has to be complete when the call
    // returns.
    Ref<Engine::Object> left = map->Region()->Owner();
    map->AnimateToNextRegion(true);
    EXPECT_NEAR(left->LocalPosition().x, away, 0.001F) << screen.Width;
  }
}

TEST_F(MapTest, RegionIsIntroducedOnce) {
  Enter();
  // The pins appear one after another: after 0.7 seconds none, after 1.1 the first but not the
  // last, after 2.6 the last too. On the second visit the first pin is there at 0.7 seconds
  // already.
  Wait(0.7);
  Ref<BaseMission> first = map->Region()->GetMissions().front(), last = map->Region()->GetMissions().back();
  EXPECT_FALSE(first->Owner()->IsActive());
  Wait(0.4);
  EXPECT_TRUE(first->Owner()->IsActive());
  EXPECT_FALSE(last->Owner()->IsActive());
  Wait(1.5);
  EXPECT_TRUE(last->Owner()->IsActive());
  EXPECT_EQ(settings.GetString("RegionIntroduction"), "[1]");
  RegionIntroduction::SaveRegionAsIntroduced(2);
  EXPECT_EQ(settings.GetString("RegionIntroduction"), "[1,2]");
  Enter();
  Wait(0.7);
  EXPECT_TRUE(map->Region()->GetMissions().front()->Owner()->IsActive());
  // The list is cut off and contains a text. Unreadable settings must count as not introduced
  // instead of causing an error.
  settings.Save("RegionIntroduction", "[1,\"two\"");
  EXPECT_FALSE(RegionIntroduction::WasRegionIntroducted({1, 1}));
  // Finishing a league forgets the introductions, because the regions of the next one are numbered
  // from 1 again.
  map->Get<MapHandler>()->OnFinishLeagueSucceeded();
  EXPECT_FALSE(settings.HasKey("RegionIntroduction"));
}

TEST_F(MapTest, PortalOpensAfterLastMission) {
  Ref<MapFinishButton> portal;
  auto enter = [&] {
    Enter();
    // Inactive objects are included because the portal also has to be found while it is hidden.
    portal = scene->FindInChildren<MapFinishButton>(Engine::Include::Inactive);
  };
  Win({"l01_t01_pve01"});
  enter();
  EXPECT_EQ(portal->Owner()->Name, "MapFinishButtonAdam(Clone)");
  EXPECT_TRUE(portal->Owner()->IsActive());  // The other regions aren't available yet, so the league ends here.
  Wait(3);
  EXPECT_FALSE(portal->Collider->IsEnabled());

  Win({"l01_t01_pve02", "l01_t01_pvp03", "l01_t01_pvp04"});
  enter();
  // With all of Meadow's missions won, the league no longer ends in this region, so its portal is
  // hidden.
  EXPECT_FALSE(portal->Owner()->IsActive());
  Win({"t2a", "t2b"});
  profile.Progress.MapRegion = 2;
  TakeTrace();
  enter();
  // The unlocking takes time: the portal can't be touched after 1.5 seconds but can after 2.5.
  Wait(1.5);
  EXPECT_FALSE(portal->Collider->IsEnabled());
  Wait(1);
  EXPECT_TRUE(portal->Collider->IsEnabled());
  EXPECT_NE(TakeTrace().find("MapPortalUnlocked 1 2"), std::string::npos);
  enter();
  Wait(0.1);
  EXPECT_TRUE(portal->Collider->IsEnabled());  // Opened without the animation, which is played only once.
  map->AnimateToNextRegion(true);              // Destroys the region, but not the portal.
  Wait(0.5);
  EXPECT_TRUE(portal);
}

TEST_F(MapTest, MapIsInactiveBehindWindows) {
  Win({"l01_t01_pve01", "l01_t01_pve02"});
  Enter();
  Wait(1);
  TakeTrace();
  AddPlainWindow("Above");
  ui->WindowManager.OpenWindow("Above");
  Tap(-432, -39);  // Taps the camp.
  Wait(1);
  // The tap does reach the pin, as the trace shows. The map itself has to ignore it while a window
  // is open, so the flag stays where it is.
  EXPECT_NE(TakeTrace().find("Click camp1"), std::string::npos);
  EXPECT_EQ(FlaggedMission(), "l01_t01_pvp03");
  ui->WindowManager.CloseWindow("Above");
  Wait(0.5);
  Tap(-432, -39);  // Taps the camp.
  Wait(1);
  EXPECT_EQ(FlaggedMission(), "camp1");
  EXPECT_TRUE(IsOffered());
}

// A tap counts if the finger touches down and is lifted on the map. Other fingers may rest anywhere.
TEST_F(MapTest, RestingFingersDontAffectTaps) {
  Win({"l01_t01_pve01", "l01_t01_pve02"});
  Enter();
  Wait(1);
  auto add = [&](const char* name, const char* text) {
    world.Assets.AddText("Prefabs/Test/" + std::string(name) + ".json", text);
    return Engine::Instantiate(world.Templates.Load("Prefabs/Test/" + std::string(name)), ui->SceneCanvas->TopPanel);
  };
  add("Bar", R"({"size": [200, 200], "at": [-800, 0], "Image": {}})");
  Ref<Engine::Object> overlay = add("Words", R"({"size": [200, 200], "at": [-432, -39], "Image": {}})");
  // These are pixels from the corner of a 1920 × 1080 screen, while "at" and `Tap` count from its
  // centre. The camp at (-432, -39) is therefore at (960 - 432, 540 - 39) = (528, 501), and the
  // bar at (960 - 800, 540) = (160, 540).
  constexpr Vector2 bar = {160, 540}, meadow = {1300, 250}, camp = {528, 501};
  struct {
    const char* what;
    Vector2 rest;
    bool isCoveredBefore, isCoveredAfter, isAccepted;
  } cases[] = {
      {"a thumb on the bar", bar, false, false, true},   {"a thumb on the map", meadow, false, false, true},
      {"words over the pin", meadow, true, true, false}, {"words that go", meadow, true, false, false},
      {"words that come", meadow, false, true, false},   {"the same finger once more", meadow, false, false, true}};
  // Finger 0 rests during the whole case while finger 1 taps the camp. The overlay is switched
  // between touching down and lifting, so each end of the tap is tested on its own. The last case
  // repeats an accepted one after three refused taps, which must leave nothing behind.
  for (const auto& [what, rest, isCoveredBefore, isCoveredAfter, isAccepted] : cases) {
    overlay->SetActive(isCoveredBefore);
    Engine::Input.Press(0, rest);
    Wait(0.1);
    Engine::Input.Press(1, camp);
    Wait(0.1);
    overlay->SetActive(isCoveredAfter);
    Engine::Input.Release(1, camp);
    Wait(1);
    EXPECT_EQ(IsOffered(), isAccepted) << what;
    Engine::Input.Release(0, rest);
    Wait(0.1);
    ui->WindowManager.CloseAllWindows();
    Wait(1.5);
  }
}

TEST_F(MapTest, PortalReactsOnlyToTaps) {
  database.MapProgress[1][0].UnlockedInLeague = 1;
  AddPlainWindow("ChapterLockedWindow");
  Win({"l01_t01_pve01", "l01_t01_pve02", "l01_t01_pvp03", "l01_t01_pvp04", "t2a", "t2b"});
  profile.Progress.MapRegion = 2;
  Enter();
  Wait(3);
  Vector2 portal = map->Camera->ToScreen(scene->FindInChildren<MapFinishButton>()->Owner()->Position());
  // Presses all fingers on the portal, moves them together, lifts them, and counts how often the
  // trace reports the window. Closing the windows and waiting lets each call start from the same
  // state.
  auto countOpenedWindows = [&](Vector2 movement, int fingers = 1) {
    int opened = 0;
    TakeTrace();
    for (int finger = 0; finger < fingers; finger++) Engine::Input.Press(finger, portal);
    Wait(0.1);
    for (int finger = 0; finger < fingers; finger++) Engine::Input.Move(finger, portal + movement);
    Wait(0.1);
    for (int finger = 0; finger < fingers; finger++) Engine::Input.Release(finger, portal + movement);
    Wait(0.5);
    std::string trace = TakeTrace();
    for (size_t at = 0; (at = trace.find("WindowOpen ChapterLockedWindow", at)) != trace.npos; at++) opened++;
    ui->WindowManager.CloseAllWindows();
    Wait(1.5);
    return opened;
  };
  // A shift of 5 pixels still counts as a tap, and two fingers at once must open the window only
  // once.
  EXPECT_EQ(countOpenedWindows({5, 0}), 1);
  EXPECT_EQ(countOpenedWindows({5, 0}, 2), 1);
  EXPECT_EQ(countOpenedWindows({-100, 0}), 0);  // Drags the region, so it isn't a tap.
  EXPECT_EQ(countOpenedWindows({0, 400}), 0);
  // While input is locked, the map must refuse touches even though no window covers it.
  Ui::InputLock lock("the server");
  EXPECT_FALSE(map->CanProcessTouchOnTheMap());
}

// If one finger touches a button while another one drags the region, the region stays where it is until the next touch.
TEST_F(MapTest, TouchingButtonStopsMapDrag) {
  Enter();
  Wait(3);
  Ref<Engine::Object> region = map->Region()->Owner();
  world.Assets.AddText("Prefabs/Test/Button.json", R"({"size": [200, 200], "at": [-800, 0], "Image": {}})");
  Engine::Instantiate(world.Templates.Load("Prefabs/Test/Button"), ui->SceneCanvas->TopPanel);
  Engine::Input.Press(0, {900, 500});
  Wait(0.05);
  Engine::Input.Move(0, {1000, 500});
  Wait(0.05);
  // The distance after the first 100 pixels of the drag. Once the second finger is on the button,
  // neither the next 50 pixels nor lifting both fingers may change it, so it is compared exactly.
  float pulled = region->LocalPosition().x;
  EXPECT_GT(pulled, 0.5F);
  Engine::Input.Press(1, {160, 540});
  Wait(0.05);
  Engine::Input.Move(0, {1050, 500});
  Engine::Input.Release(1, {160, 540});
  Wait(0.05);
  Engine::Input.Release(0, {1050, 500});
  Wait(0.5);
  EXPECT_EQ(region->LocalPosition().x, pulled);
  // The next touch on the map lets go of the region, which returns to its resting place at 0.
  Tap(300, -300);
  Wait(0.5);
  EXPECT_EQ(region->LocalPosition().x, 0);
}

TEST_F(MapTest, FlagDoesntBlockPinsBelow) {
  Win({"l01_t01_pve01", "l01_t01_pve02"});
  Enter();
  Wait(1);
  Vector2 flagPosition = map->Region()->GetMission("l01_t01_pvp03")->Flag->Collider->WorldBounds().Center();
  // Puts the camp right under the middle of another pin's flag. The tap there must go through the
  // flag to the camp.
  map->Region()->GetMission("camp1")->Owner()->SetPosition(flagPosition);
  Vector2 position = map->Camera->ToScreen(flagPosition);
  TakeTrace();
  Tap(position.x - 960, position.y - 540);
  EXPECT_NE(TakeTrace().find("Click camp1"), std::string::npos);
}

TEST_F(MapTest, DatabaseSelectsRegionVariant) {
  world.Assets.AddText("Prefabs/Map/Leagues/Changing.json",
                       R"({"is": "Prefabs/Map/Leagues/Meadow", "children": [{"name": "Variants", "children": [
    {"name": "Day", "Variant": {}},
    {"name": "Night", "Variant": {"ObjectsToTurnOff": ["/Far/balloon"], "ColorFilters": [{"Renderers": ["/Sky/cloud"], "Value": "#3040a0"}]}}]}]})");
  // "Noon" names no variant of the prefab, so the region must look as it does by day.
  for (const char* look : {"Day", "Night", "Noon"}) {
    database.MapProgress[0][0] = {.MapId = "Changing", .MapVariant = look};
    Enter();
    // `look` is a plain pointer, so it is compared with a std::string to compare the text and not
    // the address.
    bool isNight = look == std::string("Night");
    EXPECT_EQ(map->Region()->Find("balloon")->IsActive(), !isNight) << look;
    EXPECT_EQ(map->Region()->Find("cloud")->Get<Engine::SpriteRenderer>()->Color.r < 1, isNight) << look;
    EXPECT_EQ(map->Region()->Find("Day")->IsActive(), !isNight) << look;
  }
}

TEST_F(MapTest, RegionSceneryDependsOnPositionInLeague) {
  world.Assets.AddText(
      "Prefabs/Map/Leagues/Own.json",
      R"({"is": "Prefabs/Map/Leagues/Meadow", "BoxCollider": {"Size": [24, 12], "Offset": [1, 0.5]}, "children": [
    {"name": "CampIslands", "children": [{"name": "camp"}, {"name": "empty"}]}, {"name": "PathStart"}, {"name": "PathContinue"},
    {"name": "StartLeagueGos", "children": [{"name": "first"}]}, {"name": "FinishLeagueGos", "children": [{"name": "last"}]}]})");
  // Both regions use the same prefab, so the differences can come only from their place in the
  // league and their missions. The first shows the start scenery and the path that goes on, the
  // last shows the end scenery and the path that comes in. The camp's island is seen only in the
  // region that has the camp.
  database.MapProgress[0] = {{.MapId = "Own"}, {.MapId = "Own"}};
  Win({"l01_t01_pve01", "l01_t01_pve02", "l01_t01_pvp03", "l01_t01_pvp04"});
  auto scenery = [&] {
    std::string seen;
    for (const char* name : {"camp", "empty", "first", "last", "PathStart", "PathContinue"})
      if (map->Region()->Find(name)->IsActive()) seen += std::string(name) + " ";
    return seen;
  };
  Enter();
  EXPECT_EQ(scenery(), "camp first PathContinue ");
  map->Set({1, 2});
  EXPECT_EQ(scenery(), "last PathStart ");

  // The view follows the region's collider, which is 24 wide and centred on (1, 0.5).
  Rect view = map->Camera->View();
  EXPECT_NEAR(view.width, 24, 0.001F);
  EXPECT_NEAR(view.Center().x, 1, 0.001F);
  EXPECT_NEAR(view.Center().y, 0.5F, 0.001F);
  PageCounterMapView& counter = *map->PageCounterView;
  counter.UseRelativeBottomPosition = false;
  counter.UseAbsoluteBottomPosition = true;
  // The counter has to stay 2 units above the lower edge of the view, which is `view.y`. The short
  // wait gives it frames in which to apply the new settings.
  counter.AbsolutePositionToCameraBottom = 2;
  Wait(0.05);
  EXPECT_NEAR(counter.Owner()->Position().y, view.y + 2, 0.001F);
}

TEST_F(MapTest, CampShowsConfiguredImage) {
  for (auto [name, isSeen] : {std::pair("shop_coins_pack", true), {"nothing", false}, {"", false}}) {
    // Changes a copy and stores it under the same id before `Enter`, which builds the pins from
    // the database. A name without a matching image must hide the icon.
    Db::Mission camp = database.Missions["camp1"];
    camp.MapIcon = name;
    database.Missions.Set("camp1", camp);
    Enter();
    EXPECT_EQ(map->Region()->GetMission("camp1")->Reward->Owner()->IsActiveSelf(), isSeen) << name;
  }
}
