/*
 * Checks the shared widgets by building each from a small JSON prefab, letting game time pass and
 * reading what is then visible. Children are matched by name, so the names in the JSON have to be
 * those the components look for. Frames and Wait advance the world, and effects that last longer
 * are started with Engine::Run and sampled at chosen moments. The last tests load images from a
 * local stub server, which needs real time as well as game time.
 */
#include "../stub_server.h"
#include "engine/canvas/layout.h"
#include "ui_common/badges.h"
#include "ui_common/bookmarks.h"
#include "ui_common/button_lock.h"
#include "ui_common/chat_rows.h"
#include "ui_common/fly_up_and_fade.h"
#include "ui_common/localized_sprite_loader.h"
#include "ui_common/screen_helpers.h"
#include "ui_common/small_widgets.h"
#include "ui_common/story_board.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_utils.h"
#include "ui_common/watch_ad_button.h"
#include "ui_common_test.h"

using namespace App;
using namespace App::Ui;
using Engine::Object;

TEST_F(UiCommonTest, TabsShowOnePage) {
  // Tabs and pages are paired by order. Tab2 has "On" and "Off" children that show whether it is
  // selected, while Tab1 has none and is only dimmed.
  Ref<BookmarkController> tabs = Make<BookmarkController>(R"({"BookmarkController": {}, "children": {
    "Tabs": {"children": {"Tab1": {"Image": {}, "Button": {}}, "Tab2": {"Image": {}, "Button": {}, "children": {"On": {}, "Off": {}}}}},
    "Pages": {"children": {"One": {"BookmarkPageController": {}}, "Two": {"BookmarkPageController": {}}}}}})");
  auto visibleObjects = [&] {
    std::string names;
    for (const char* name : {"One", "Two", "On", "Off"}) names += IsVisible(name) ? std::string(name) + " " : "";
    return names;
  };
  EXPECT_EQ(visibleObjects(), "One Off ");
  // Page 0 is already shown and page 2 does not exist, so neither call changes anything.
  EXPECT_FALSE(tabs->ShowPage(0));
  EXPECT_FALSE(tabs->ShowPage(2));
  Click("Tab2");
  EXPECT_EQ(visibleObjects(), "Two On ");
  EXPECT_EQ(world.Find("Tab1")->Get<Engine::Image>()->Color.r, 0.3f);
}

TEST_F(UiCommonTest, LayoutHelpersReactToScreenAndChildren) {
  Ref<Object> screen = Make(R"({"anchor": "fill", "children": {
    "Wide": {"size": [960, 540], "Image": {}, "BackgroundScaler": {}}, "Square": {"size": [1080, 1080], "Image": {}, "BackgroundScaler": {}},
    "Shower": {"ContainerActivator": {"Container": "../Container"}}, "Container": {}}})");
  // The wide picture already has the ratio 16:9 and keeps its size. The square one is enlarged
  // until its width fits that ratio: 1080 * 16 / 9 = 1920, on both sides.
  EXPECT_EQ(screen->Find("Wide")->Get<Engine::Rectangle>()->Size(), Vector2(960, 540));
  EXPECT_EQ(screen->Find("Square")->Get<Engine::Rectangle>()->Size(), Vector2(1920, 1920));
  Frames(1);
  EXPECT_FALSE(IsVisible("Container"));
  // FindPath reaches the container although it is inactive. The new child has to make it visible
  // again.
  Ref<Object> child = Object::New("Child", screen->FindPath("Container"));
  Frames(1);
  EXPECT_TRUE(IsVisible("Container"));
  child->Destroy();
  Frames(2);
  EXPECT_FALSE(IsVisible("Container"));
}

TEST_F(UiCommonTest, LayoutsAdaptToAspectRatio) {
  // Each helper holds the values for one kind of screen, and the values next to it are those for
  // ordinary screens. The picture is mirrored by its scale of -1, which has to survive the
  // scaling.
  Ref<Object> screen = Make(R"({"anchor": "fill", "children": {
    "Picture": {"at": [100, 0], "size": [200, 100], "scale": [-1, 1, 1], "OnTablets": {"At": [100, -40], "Scale": 1.5}},
    "Cards": {"size": [500, 400], "Grid": {"Gap": [10, 20]}, "OnTablets": {"Gap": [10, 60]}},
    "Group": {"size": [10, 10], "OnHalfScreens": {"Scale": 1.2}},
    "Row": {"size": [500, 400], "Row": {"Gap": 10}, "OnLongPhones": {"Gap": [50, 0]}}}})");
  auto gap = [&] { return screen->Find("Cards")->Get<Engine::Grid>()->Gap; };
  auto at = [&] { return screen->Find("Picture")->Get<Engine::Rectangle>()->AnchoredPosition(); };
  auto resize = [&](int width, int height) {
    Engine::Screen = {width, height};
    Frames(1);
  };
  // OnTablets asks for the same horizontal gap of 10 as the grid, so it has nothing to change on
  // that axis and must not overwrite this 0.
  screen->Find("Cards")->Get<Engine::Grid>()->Gap.x = 0;  // Changed by the screen itself.
  resize(1024, 768);
  EXPECT_NEAR(at().y, -40, 0.01f);
  // The factor multiplies the existing scale: -1 * 1.5 = -1.5.
  EXPECT_NEAR(screen->Find("Picture")->LocalScale().x, -1.5f, 0.001f);
  EXPECT_EQ(gap().x, 0);
  EXPECT_NEAR(gap().y, 60, 0.01f);
  EXPECT_EQ(screen->Find("Group")->LocalScale().x, 1);
  // This screen is higher than it is wide. OnHalfScreens now applies, and the tablet offset stays
  // at its full value instead of growing beyond -40.
  resize(960, 1050);
  EXPECT_NEAR(screen->Find("Group")->LocalScale().x, 1.2f, 0.001f);
  EXPECT_NEAR(at().y, -40, 0.01f);
  // 3:2 lies between 4:3 and 16:9, so the offset is blended and has to fall between 0 and -40.
  resize(1200, 800);
  EXPECT_LT(at().y, -20);
  EXPECT_GT(at().y, -25);
  // On a wide screen the tablet values have to be taken back completely, while the gap for long
  // phones applies.
  resize(2000, 1000);
  EXPECT_EQ(at(), Vector2(100, 0));
  EXPECT_NEAR(gap().y, 20, 0.01f);
  EXPECT_EQ(screen->Find("Row")->Get<Engine::Row>()->Gap, 50);
  // Back at 16:9, the row has to return to its own gap of 10.
  resize(1280, 720);
  EXPECT_EQ(screen->Find("Row")->Get<Engine::Row>()->Gap, 10);
}

TEST_F(UiCommonTest, ButtonLockRestoresOnlyItsOwnButtons) {
  Ref<Engine::Object> screen =
      Make(R"({"children": {"Go": {"Button": {}}, "Shut": {"Button": {"Interactable": false}}}})");
  auto open = [&] {
    std::string names;
    for (const char* name : {"Go", "Shut"})
      names += screen->Find(name)->Get<Engine::Button>()->IsInteractable() ? name : "";
    return names;
  };
  // The outer lock disables "Go" and remembers it. The inner one then finds nothing left to
  // disable, so enabling it restores nothing. "Shut" was disabled from the start and belongs to
  // neither of them.
  EnableAllButtons outer(false), inner(false), all(true);
  for (EnableAllButtons* lock : {&outer, &inner}) lock->Perform();
  inner.SetEnabled(true);
  inner.Perform();
  EXPECT_EQ(open(), "");
  outer.SetEnabled(true);
  outer.Perform();
  EXPECT_EQ(open(), "Go");
  // This one has never disabled anything, so it has no buttons of its own to restore and enables
  // both, even "Shut".
  all.Perform();
  EXPECT_EQ(open(), "GoShut");
}

TEST_F(UiCommonTest, AdButtonFollowsAvailability) {
  Ads::Status ads = Ads::Status::Requesting;
  // The button asks this function for the status, so changing the local variable is enough to
  // simulate the ad service.
  auto before = std::exchange(Ads::RewardedVideoStatus, [&] { return ads; });
  Ref<WatchAdButton> button = Make<WatchAdButton>(R"({"Image": {}, "Button": {}, "WatchAdButton": {},
    "children": {"PnlLoading": {}, "PnlContent": {}, "PnlNotAvailable": {}}})");
  // Set before Initialize, so that the first state is noted too.
  button->OnStateChange = [](bool isReady) { Note(isReady ? "ready" : "loading"); };
  auto update = [&](Ads::Status now) {
    ads = now;
    Frames(1);
    std::string state = button->Button->IsInteractable() ? "can " : "";
    for (const char* panel : {"PnlLoading", "PnlContent", "PnlNotAvailable"}) state += IsVisible(panel) ? panel : "";
    return state;
  };
  button->Initialize(true);
  EXPECT_EQ(update(Ads::Status::Requesting), "PnlLoading");
  EXPECT_EQ(update(Ads::Status::Ready), "can PnlContent");
  // Without a request the button stays usable and keeps its content panel.
  EXPECT_EQ(update(Ads::Status::None), "can PnlContent");
  EXPECT_EQ(update(Ads::Status::NotAvailable), "PnlNotAvailable");
  // Four statuses give two notes: the callback does not run again when the status becomes None or
  // NotAvailable.
  EXPECT_EQ(Notes(), "loading ready");
  // The replacement refers to a local variable, so it must not stay in place after this test.
  Ads::RewardedVideoStatus = before;
}

TEST_F(UiCommonTest, SwitchTogglesAndNotifies) {
  Ref<SwitchController> sound =
      Make<SwitchController>(R"({"Image": {}, "Button": {}, "SwitchController": {}, "children": {"ImgTick": {}}})");
  sound->Init(SwitchController::ST_MUSIC, true);
  EXPECT_TRUE(IsVisible("ImgTick"));
  // Listeners run after the change, so On() already returns the new state.
  sound->Switched.Add([](SwitchController& of) { Note(of.On() ? "on" : "off"); });
  sound->Get<Engine::Button>()->Click();
  EXPECT_FALSE(IsVisible("ImgTick"));
  EXPECT_EQ(Notes(), "off");
}

TEST_F(UiCommonTest, BadgesAndTimersShowCountsAndTimes) {
  Ref<NotificationIconBase> badge = Make<NotificationIconBase>(R"({"size": [10, 10], "NotificationIconBase": {}})");
  badge->Show(3);
  EXPECT_TRUE(badge->Owner()->IsActive());
  // The prefab has no label, so the badge has to make its own.
  EXPECT_EQ(badge->Owner()->FindInChildren<Engine::Label>()->Text(), "3");
  badge->Show(0);
  EXPECT_FALSE(badge->Owner()->IsActive());

  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  // The badge was hidden by the zero above. The deactivator first shows it, and as its time has
  // already passed, the next frame hides it again.
  ObjectTimeDeactivator::CreateDeactivator(now - 5, *badge->Owner());
  EXPECT_TRUE(badge->Owner()->IsActive());
  Frames(1);
  EXPECT_FALSE(badge->Owner()->IsActive());

  Ref<OpenTimer> timer = Make<OpenTimer>(R"({"label": "", "name": "TextField", "OpenTimer": {"TextField": "."}})");
  int ends = 0;
  timer->Init(now, 2 * 3600000 + 30000, [&] { ends++; });
  // The length is 2 hours and 30 seconds, and the seconds are not shown. The space in front
  // belongs to the text.
  EXPECT_EQ(timer->TextField->Text(), " 2h 0m");
  // A negative length means that the time is already over. The timer ticks once a second, so 2.1
  // seconds give 1 + 2 = 3 calls.
  timer->SetStartEndTime(now, -1000);
  Wait(2.1);
  EXPECT_EQ(ends, 3);  // Once immediately, and then with every tick.
  // After a reset the timer must not call back any more, so the count stays at 3.
  timer->Reset();
  Wait(2.1);
  EXPECT_EQ(ends, 3);
}

TEST_F(UiCommonTest, ChatMessagesFollowLanguage) {
  world.Assets.AddText("Texts/Texts_Czech.txt",
                       "STR_KICKED\n{*who*}: {*reason*}, {*where*}\nSTR_KICK_REASON1\nrude\nSTR_PVP\nArena");
  world.Assets.AddText("Texts/Texts_Danish.txt", "STR_KICKED\nOther {*who*}: {*reason*}");
  texts.Load("Czech");
  Ref<LocalizedMessage> row =
      Make<LocalizedMessage>(R"({"LocalizedMessage": {}, "children": {"MessageTxt": {"label": ""}}})");
  auto show = [&](const char* payload) {
    row->Set({.Index = 7, .Payload = Json::Parse(payload)}, {});
    return TextOf("MessageTxt");
  };
  // Each parameter is handled by its value: "Bo" is shown as it is, ABUSIVE becomes the text of
  // STR_KICK_REASON1, and STR_PVP is looked up as a key.
  EXPECT_EQ(show(R"({"textId": "STR_KICKED", "params": {"who": "Bo", "reason": "ABUSIVE", "where": "STR_PVP"}})"),
            "Bo: rude, Arena");
  texts.Load("Danish");
  // Loading only replaces the texts. This call makes the rows that are already shown build their
  // text again.
  ui->ShowLanguage("Danish");
  EXPECT_EQ(TextOf("MessageTxt"), "Other Bo: rude");
  EXPECT_EQ(show("{}"), "");
  // Values of the wrong type, here a number as the key and a list as the name, give an empty row
  // and no error.
  EXPECT_EQ(show(R"({"textId": 3, "params": {"who": [1]}})"), "");

  Ref<TextMessage> text = Make<TextMessage>(
      R"({"TextMessage": {}, "children": {"Said": {"label": ""}, "NickTxt": {"label": ""}, "ImgOnline": {"Image": {}}, "ImgLeaderIco": {"Image": {}}},
    "TextMessage": {"MessageTxt": "Said"}})");
  Net::Api::Clan clan;
  clan.Leader = "k1";
  clan.Members.push_back({.Key = "k1", .Name = "New name", .IsOnline = true});
  // The sender is found in the clan by key, so the member's current name replaces the one stored
  // in the message, and the leader's icon appears. The markup in the text has to reach the label
  // unchanged.
  text->Set({.SenderKey = "k1", .Index = 8, .Name = "Old name", .Payload = Json::Parse(R"({"text": "<size=900>Hi"})")},
            clan);
  EXPECT_EQ(TextOf("Said"), "<size=900>Hi");
  EXPECT_EQ(TextOf("NickTxt"), "New name");
  EXPECT_TRUE(IsVisible("ImgLeaderIco"));
  EXPECT_EQ(world.Find("ImgOnline")->Get<Engine::Image>()->Color.g, Message::OnlineColor.g);
}

// Servers send the key of a bot's message as "text", as "textId" or as both. Players' texts are never translated.
TEST_F(UiCommonTest, BotMessagesAreTranslated) {
  world.Assets.AddText("Texts/Texts_Czech.txt", "STR_PVP\nArena");
  world.Assets.AddText("Texts/Texts_Danish.txt", "STR_PVP\nKamp");
  texts.Load("Czech");
  Ref<TextMessage> text =
      Make<TextMessage>(R"({"TextMessage": {}, "children": {"MessageTxt": {"label": ""}, "NickTxt": {"label": ""}}})");
  auto read = [&](const char* sender, const char* payload) {
    text->Set({.SenderKey = sender, .Payload = Json::Parse(payload)}, {});
    return TextOf("MessageTxt");
  };
  // A key that begins with "p/" belongs to a player and one that begins with "m/" to a bot. The
  // player's text stays as it was typed, even if it looks like a key.
  EXPECT_EQ(read("p/1", R"({"text": "STR_PVP"})"), "STR_PVP");
  EXPECT_EQ(read("p/1", R"({"textId": "STR_PVP", "text": "Hi"})"), "Hi");
  // A key that the loaded texts do not know is shown as dots, so that the player never sees the
  // raw key.
  EXPECT_EQ(read("m/1/1/1", R"({"textId": "STR_NEWER", "text": "STR_NEWER"})"), "...");
  for (const char* payload :
       {R"({"textId": "STR_PVP"})", R"({"text": "STR_PVP"})", R"({"textId": "STR_PVP", "text": "STR_PVP"})"})
    EXPECT_EQ(read("m/1/1/1", payload), "Arena") << payload;
  texts.Load("Danish");
  ui->ShowLanguage("Danish");
  EXPECT_EQ(TextOf("MessageTxt"), "Kamp");
}

TEST_F(UiCommonTest, ComicPanelsAppearOnSchedule) {
  // Image paths are relative to the board. The first page has two panels and the second has one.
  Ref<ComicsBoard> board = Make<ComicsBoard>(
      R"({"ComicsBoard": {"Pages": [{"Page": "One", "Images": ["One/A", "One/B"]}, {"Page": "Two", "Images": ["Two/C"]}]},
    "children": {"One": {"children": {"A": {"SpriteRenderer": {}}, "B": {"SpriteRenderer": {}}}}, "Two": {"children": {"C": {"SpriteRenderer": {}}}}}})");
  double ended = 0, start = Engine::Time.Now;
  board->OnFinished = [&] { ended = Engine::Time.Now - start; };
  board->Init();
  Engine::Run(board, board->Play());
  auto alpha = [&](const char* panel) { return board->Owner()->Find(panel)->Get<Engine::SpriteRenderer>()->Color.a; };
  Wait(2.9);
  // The sum shows how many panels of the page are visible: 1 while only the first has appeared,
  // and 2 once both have faded in.
  EXPECT_EQ(alpha("A") + alpha("B"), 1);
  Wait(0.6);
  EXPECT_EQ(alpha("A") + alpha("B"), 2);
  Wait(3.2);  // The next page appears.
  EXPECT_GT(alpha("C"), 0);
  Wait(0.4);
  EXPECT_EQ(alpha("C"), 1);
  EXPECT_FALSE(IsVisible("One"));
  Wait(8);
  // Three panels of 3.3 seconds, then 0.3 and 3 more, make 13.2 seconds. The waits above add up to
  // 15.1, so the board has ended by now.
  EXPECT_NEAR(ended, 3 * 3.3 + 0.3 + 3, 0.3);
}

TEST_F(UiCommonTest, StoryImagesCrossFade) {
  Ref<StoryBoard> board =
      Make<StoryBoard>(R"({"StoryBoard": {"ImageSeconds": 1, "Images": ["Sprites/Cards/veil", "Sprites/Cards/ledge"]},
    "children": {"Img1": {"SpriteRenderer": {}}, "Img2": {"SpriteRenderer": {}}}})");
  bool isOver = false;
  board->OnFinished = [&] { isOver = true; };
  board->Init();
  Engine::Run(board, board->Play());
  // The first image is shown for 1 second, so this moment is in the middle of the fade. Both
  // alphas have to add up to 1, and the image cannot be changed until the fade ends.
  Wait(1.15);
  EXPECT_FALSE(board->CanChangeImage());
  EXPECT_NEAR(board->Img1->Color.a + board->Img2->Color.a, 1, 0.01F);
  Wait(0.3);
  // After the fade the new image has moved to Img1 at full alpha, so Img2 is free for the next
  // one.
  EXPECT_EQ(board->Img1->Sprite, board->Images[1]);
  EXPECT_EQ(board->Img1->Color.a, 1);
  EXPECT_FALSE(isOver);
  Wait(1);
  EXPECT_TRUE(isOver);
}

TEST_F(UiCommonTest, TextFliesUpAndFades) {
  Ref<FlyUpAndFade> flyingText = Make<FlyUpAndFade>(R"({"FlyUpAndFade": {}, "children": {"Txt": {"label": ""}}})");
  // This reference becomes empty when the object is destroyed, which the last check relies on.
  Ref<Object> object = flyingText->Owner();
  flyingText->Init("+50", {1, 1, 0});
  float start = object->LocalPosition().y;
  Wait(5);
  // The text rises by 30 units a second: 5 * 30 = 150.
  EXPECT_NEAR(object->LocalPosition().y - start, 150, 3);
  EXPECT_EQ(flyingText->Txt->Color.a, 1);  // It has to be readable for most of the time.
  Wait(3.5);
  // 8.5 seconds have passed and half of the fade is done. The object is gone by 10.1 seconds.
  EXPECT_NEAR(flyingText->Txt->Color.a, 0.5, 0.02);
  Wait(1.6);
  EXPECT_FALSE(object);
}

TEST_F(UiCommonTest, FiguresFadeIntoEachOther) {
  Ref<Object> stage =
      Make(R"({"VisualFadeEffect": {}, "children": {"Old": {"SpriteRenderer": {}}, "New": {"SpriteRenderer": {}}}})");
  auto white = [&](const char* who) {
    // Each figure has a material of its own, so the brightness of one can be read without the
    // other.
    return stage->Find(who)->Get<Engine::SpriteRenderer>()->OwnMaterial().GetFloat("_BrightnessAdditive");
  };
  Ref<VisualFadeEffect> effect = stage->Get<VisualFadeEffect>();
  // The conversion to int cuts fractions, so the note says 1 only if the old figure is completely
  // white when the callback runs.
  std::function<void()> onWhite = [&] { Note("white " + std::to_string(int(white("Old")))); };
  Engine::Run(effect, effect->Run(stage->Find("Old"), stage->Find("New"), 0.1f, 0.4f, onWhite));
  // Turning white takes 0.1 seconds and fading back 0.4. At 0.3 the new figure is still partly
  // white, and at 0.7 it is back to normal.
  Wait(0.3);
  EXPECT_EQ(Notes(), "white 1");
  EXPECT_GT(white("New"), 0);
  Wait(0.4);
  EXPECT_EQ(white("New"), 0);
}

namespace {

struct ImagesTest : UiCommonTest {
  StubServer web{[](const std::string&) { return ::Answer("200 OK", Engine::EncodePng(Engine::Pixels(60, 50))); }};
  // The process id makes the name differ between runs, so an image stored by an earlier run is not
  // taken for this one.
  std::string name = std::to_string(getpid()) + ".png";
  // Waits until the notes have at least this many characters. Responses arrive in real time, so
  // each round also sleeps for a moment. After 2000 rounds it gives up, and the checks of the
  // caller then fail.
  void WaitForNotes(size_t length) {
    for (int frame = 0; frame < 2000 && notes.size() < length; frame++) {
      http.Update();
      Frames(1, 0.001);
      usleep(500);
    }
  }
};

}  // namespace

TEST_F(ImagesTest, LocalizedImagesAreDownloadedOnce) {
  Ref<LocalizedSpriteLoader> loader =
      Make<LocalizedSpriteLoader>(R"({"LocalizedSpriteLoader": {"Downloader": "."}, "LocalizedDataDownloader": {}})");
  LocalizedSpriteLoader::SuccessCallback loaded = [](LocalizedSpriteLoader::SpritePtr image, bool wasDownloaded) {
    Note(std::to_string(image->Texture->Height) + (wasDownloaded ? " from the web" : " from here"));
  };
  for (size_t i = 1; i <= 2; i++) {
    Engine::Run(loader, loader->Load(web.Address(), "Events", name, "German", loaded,
                                     [](const std::string& error) { FAIL() << error; }));
    // "50 from the web" has 15 characters, enough for the first limit of 14. With the second note
    // the text has exactly 28.
    WaitForNotes(i * 14);
  }
  EXPECT_EQ(Notes(), "50 from the web 50 from here");
  // An assertion that ends the test, because the next line reads the first request.
  ASSERT_EQ(web.Requests.size(), 1u);
  EXPECT_TRUE(web.Requests[0].starts_with("GET /Events/")) << web.Requests[0];
}

TEST_F(ImagesTest, ProfilePhotosAreDownloadedOnce) {
  UiHelper::Photo first;
  std::function<void(UiHelper::Photo)> take = [&](UiHelper::Photo photo) {
    // The second call has to return the same photo object, not another copy of the picture.
    EXPECT_TRUE(!first || photo == first);
    first = photo;
    Note("face");
  };
  for (size_t i = 1; i <= 2; i++) {
    Engine::Run(ui, UiHelper::GetProfilePhoto(web.Address() + "/face.png", take));
    // Each "face" has 4 characters, so the second round waits for a second note.
    WaitForNotes(i * 4);
  }
  EXPECT_TRUE(first);
  EXPECT_EQ(web.Requests.size(), 1u);
}
