/*
 * Sets up the UI without a running game and fills the gallery's scenes with buttons and sample
 * content. GalleryRoot creates the services, the sample player and an entry for each gallery
 * scene; the click handlers reach all of this through UiManager::Current(), so it has to exist
 * before a button is pressed. Buttons placed in a scene derive from GalleryButton, which
 * subscribes to the click and leaves the reaction to OnClick. WindowBoard and SoundBoard instead
 * make their buttons from the asset list and attach lambdas to them. RegisterGallery makes these
 * classes known to the world, together with those from the gallery's other files.
 */
#include "gallery.h"

#include <algorithm>
#include <memory>

#include "engine/canvas/label.h"
#include "engine/core/coroutine.h"
#include "engine/draw/particles.h"
#include "net/session.h"
#include "player/hud_helper.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "res/text_manager.h"
#include "sample_player.h"
#include "startup/root.h"
#include "ui/button.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"
#include "ui/window_samples.h"
#include "ui_common/chat_rows.h"
#include "ui_common/fly_up_and_fade.h"
#include "ui_common/ui_message_box.h"

using namespace Lib::Ui;

namespace {

// Creates the services that all screens need, without starting the game.
class GalleryRoot final : public Engine::Component {
public:
  void Created() override {
    // A second GalleryRoot stops here, so it neither replaces the sample player nor adds every
    // scene to the configuration again.
    if (UiManager::Current()) return;
    // There was no UiManager a moment ago, and the next line dereferences it, so this call has to
    // come first.
    App::Root::Instance();
    UiManager& ui = *UiManager::Current();
    MakeSamplePlayer(*ui.Context.Session);
    // Borrowed pointer: the session stays the owner of the user. It is read only after
    // MakeSamplePlayer has worked on the session.
    ui.Context.User = ui.Context.Session->User.get();
    // "Prefabs/Ui/UiScene/GalleryLists" is the UI of the scene "Gallery/Lists". Only "Gallery/Lobby" has the main frame
    // with the buttons for the lobby's sections.
    constexpr std::string_view folder = "Prefabs/Ui/UiScene/";
    for (const std::string& path : Engine::World::Current().Assets.List(std::string(folder) + "Gallery", ".json")) {
      // For "GalleryLobby", substr(7) drops "Gallery" and leaves "Lobby", which gives the scene
      // "Gallery/Lobby". The name can't be shorter than 7 characters, because List was asked for
      // paths that begin with "Gallery".
      std::string uiName = path.substr(folder.size()), scene = "Gallery/" + uiName.substr(7);
      ui.Config.StateMachinesBehavs.push_back({.StateName = scene,
                                               .SceneUi = uiName,
                                               .LoadingSceneFlag = scene == "Gallery/Battle",
                                               .DestroyMainFrame = scene != "Gallery/Lobby"});
    }
    // The button's ID selects the content by name: a button with the ID "Cards" opens
    // "GalleryCards".
    ui.Config.OnMainButtonSelected = [](MainFrameButton& button, MainFrameController& frame) {
      frame.OpenContent("Gallery" + button.Id());
    };
    ui.Context.SoundManager->LoadSoundDef();
    // Comes last, when the user, the scenes, the button handler and the sounds are in place.
    ui.DoPostInit();
  }
};

// Opens a section of the lobby as soon as the scene starts.
class ShowsSection final : public Engine::Component {
public:
  std::string Section;
  FIELDS(Section)
  void Started() override { UiManager::Current()->ShowMainFrame(Section); }
};

// Base class for the gallery's buttons.
class GalleryButton : public Engine::Component {
public:
  // Needs an Engine::Button on the same object. A derived class that overrides Created must call
  // this version too, or its OnClick is not subscribed.
  void Created() override { Get<Engine::Button>()->Clicked.Add<&GalleryButton::OnClick>(this); }

protected:
  virtual void OnClick() = 0;
  static UiManager& Ui() { return *UiManager::Current(); }
};

// Opens the window without data. Windows that need sample data are opened by WindowBoard instead.
class OpensWindow final : public GalleryButton {
public:
  std::string Window;
  bool Background = true;
  bool Front = false;
  bool Instead = false;  // Also closes the window that contains the button.
  FIELDS(Window, Background, Front, Instead)

private:
  void OnClick() override {
    // The window to close is the nearest WindowController above the button, so Instead may only be
    // set on a button inside a window. Taking the name from there lets the same button work in
    // different windows.
    if (Instead) Ui().WindowManager.CloseWindow(Owner()->FindInParents<WindowController>()->Name());
    Ui().WindowManager.OpenWindow(Window, {}, {.AddBg = Background, .ToFrontLayer = Front});
  }
};

// Opens a sample message or question, depending on Kind.
class OpensMessage final : public GalleryButton {
public:
  // "Long", "Two", "Question" or "Poor". Any other text, also an empty one, shows the message
  // about the connection.
  std::string Kind;
  FIELDS(Kind)

private:
  void OnClick() override {
    namespace Box = App::Ui::UiMessageBox;
    if (Kind == "Long")
      Box::OpenMessage("Season 4",
                       "All trophies above 4 000 were halved, and everybody got a chest for each league that they had "
                       "reached.\n\nThe new season ends in 28 days. Good luck!");
    else if (Kind == "Two") {
      // Both messages are requested in the same click, without waiting until the first one is
      // closed, to show what happens when messages pile up.
      Box::OpenMessage("One", "A second message waits behind this one.");
      Box::OpenMessage("Two", "Here it is.");
    } else if (Kind == "Question")
      Box::OpenYesNoMessage("Leave the clan? Your cards stay with you.", "STR_LEAVE",
                            [] { Box::OpenMessage("", "You are free."); });
    else if (Kind == "Poor") Box::OpenNotEnoughResources({.Soft = 500});
    else Box::OpenMessage("Oh no!", "The server doesn't answer. Check your connection and try again.");
  }
};

// Adds a button for each window that works in the gallery, by copying the existing button. Windows that need data get
// sample data.
class WindowBoard final : public Engine::Component {
public:
  void Created() override {
    constexpr std::string_view folder = "Prefabs/Ui/Windows/";
    // These windows only work in a battle, or with the store or the server. The scripts in tests/play open them
    // instead.
    constexpr std::string_view dependentWindows[] = {
        "ClanInfoWindow",         "EventLeaderboardWindow", "EventLeaderboardWindow2",  "FacebookFriendsWindow",
        "FacebookSyncInfoWindow", "LoadingWindow",          "NewShopSpecialDealWindow", "PvpPauseMenuWindow",
        "QuestsLandingWindow",    "ShopCoinsConfirmWindow", "ShopOfferConfirmWindow",   "ShopWatchAdWindow",
        "VersusWindow 3x2",       "VersusWindow 4x2",       "SyncPvpMatchmakerWindow",  "VipSubscriptionWindow",
        "VyxOMatVersusWindow"};
    // The buttons follow from the files in the folder, so a new window gets its button without a
    // change here, unless it is in the list above.
    for (const std::string& path : Engine::World::Current().Assets.List(folder, ".json")) {
      std::string window = path.substr(folder.size());
      // Compares the whole name below the folder, so variants such as "VersusWindow 3x2" and
      // "VersusWindow 4x2" each need their own entry.
      if (std::ranges::find(dependentWindows, window) != std::end(dependentWindows)) continue;
      // The first child is the pattern for all copies, so it must stay in first place and contain
      // a label and a button.
      Ref<Engine::Object> button = Engine::Instantiate(Owner()->Child(0), Owner());
      button->Name = "Open" + window;
      // Lets the pattern itself be inactive, and thus invisible, while its copies are shown.
      button->SetActive(true);
      button->FindInChildren<Engine::Label>()->SetText(window);
      // Captures the name by value, because the loop variable is gone when the button is pressed.
      button->Get<Engine::Button>()->Clicked.Add(this, [=] {
        // The sample is made on each click by calling the function found here, so every opening
        // starts with new data. A window without an entry gets an empty std::any.
        auto sample = WindowSamples.find(window);
        UiManager::Current()->WindowManager.OpenWindow(window,
                                                       sample == WindowSamples.end() ? std::any() : sample->second());
      });
    }
  }
};

// Shows a clan chat.
class GalleryChat final : public Engine::Component {
public:
  void Created() override {
    using namespace App;
    Net::Api::Clan clan;
    clan.Leader = "bo";
    // These keys are the ones that the messages below give as their sender: Bo is the leader and
    // online, Cleo is neither.
    clan.Members = {{.Key = "bo", .Name = "Bo", .IsOnline = true}, {.Key = "cleo", .Name = "Cleo"}};
    // The first argument names the prefab of the row and so decides its look; the payload is JSON
    // whose fields depend on that kind of row.
    auto addMessage = [&](const char* row, const char* sender, const char* payload) {
      Ref<Ui::Message> message =
          Engine::Instantiate(Engine::World::Current().Templates.Load(std::string("Prefabs/Ui/Chat/") + row), Owner())
              ->Get<Ui::Message>();
      message->Set({.SenderKey = sender, .Name = "Ann", .Payload = Json::Parse(payload)}, clan);
      // Follows Set, because the size of the row depends on the text that it has just received.
      message->UpdateLayout();
    };
    // This payload holds a text ID and its parameters instead of the finished text, and it has no
    // sender.
    addMessage("LocalizedMessage", "", R"({"textId": "STR_CLAN_CHAT_JOINED", "params": {"name": "Cleo"}})");
    addMessage(
        "TextMessage", "bo",
        R"({"text": "Hello Cleo! We open the clan chest on Sunday, so bring your trophies. Who has a troll to spare?"})");
    addMessage("TextMessage", "cleo", R"({"text": "Me! Take mine."})");
    addMessage("OwnTextMessage", "ann", R"({"text": "Thanks for the cards!"})");
  }
};

// Each click creates another text at the button's position, so several can be in the air at once.
class ShowsFlyingText final : public GalleryButton {
public:
  std::string Text;
  FIELDS(Text)

private:
  void OnClick() override {
    Ui().Context.ResourceManager->Instantiate<App::Ui::FlyUpAndFade>("Prefabs/Ui/Components/Menu/FlyingText")
        ->Init(Text, Owner()->Position());
  }
};

// Gives the player coins, gems and experience, which fly to their counters in the HUD.
class GrantsReward final : public GalleryButton {
public:
  int Coins = 0;
  int Gems = 0;
  int Xp = 0;
  FIELDS(Coins, Gems, Xp)

private:
  void OnClick() override {
    namespace Hud = App::Ui::HudHelper;
    App::Usr::User& player = *Ui().Context.User;
    Vector3 position = Owner()->Position();
    constexpr int coinStep = 1, gemStep = 0, xpParticles = 8;  // The higher the step, the more coins or gems fly.
    // The counters switch to manual updates before the player's balance changes. In the reverse
    // order they could show the new total before the particles arrive.
    if (Coins > 0) Hud::EnableManualScUpdate(Coins, coinStep);
    if (Gems > 0) Hud::EnableManualHcUpdate(Gems, gemStep);
    if (Xp > 0) Hud::EnableManualXpUpdate(Xp, xpParticles);
    // A negative price is a gift: with Coins = 100, the player pays -100 and so gains 100.
    player.Pay({.Soft = -Coins, .Hard = -Gems});
    player.AddXp(Xp);
    // Raised by hand after AddXp, so listeners already see the new experience.
    player.Events.OnXpChanged(Xp);
    // Must use the same step as the call of EnableManualScUpdate above; the shared constants keep
    // the two together. The same goes for gems and experience.
    if (Coins > 0) Hud::PlayCoinsParticles(coinStep, position);
    if (Gems > 0) Hud::PlayGemsParticles(gemStep, position);
    if (Xp > 0) Hud::PlayXpParticles(xpParticles, position);
  }
};

class SetsLanguage final : public GalleryButton {
public:
  std::string Language;
  FIELDS(Language)

private:
  void OnClick() override {
    // The texts are loaded first, so that ShowLanguage already finds those of the new language.
    Ui().Context.TextManager->Load(Language);
    Ui().ShowLanguage(Language);
  }
};

class LoadsScene final : public GalleryButton {
public:
  std::string Scene;
  std::string Transition;
  FIELDS(Scene, Transition)

private:
  void OnClick() override {
    LoadSceneParam parameters;
    // With an empty Transition, the default from LoadSceneParam remains.
    if (!Transition.empty()) parameters.UsedTransition = {{Transition}};
    Ui().LoadScene(Scene, std::move(parameters));
  }
};

// Shows the loading spinner, as if the server were slow.
class FakesServerWait final : public GalleryButton {
public:
  float Seconds = 5;
  FIELDS(Seconds)

private:
  void OnClick() override {
    Ui().ShowNetActionLoading(false, "gallery", true);
    // Runs on the UiManager rather than on this button. EndWait is static and has its own copy of
    // the seconds, so it needs nothing from the button while it waits.
    Engine::Run(UiManager::Current(), EndWait(Seconds));
  }
  static Engine::Coroutine EndWait(float seconds) {
    co_await Engine::RealSeconds(seconds);
    // Has to be the same key as in ShowNetActionLoading, since it tells which wait has ended.
    Ui().HideNetActionLoading("gallery");
  }
};

// Adds a button for each sound in the game, by copying the existing button. Music stops when its button is pressed
// again.
class SoundBoard final : public Engine::Component {
public:
  void Created() override {
    for (const std::string& path : Engine::World::Current().Assets.List("Audio/", ".ogg")) {
      Ref<Engine::Object> button = Engine::Instantiate(Owner()->Child(0), Owner());
      button->SetActive(true);
      // Shows only the last part of the path: "Audio/Music/Lobby" becomes "Lobby". The whole path
      // is kept for Play.
      button->FindInChildren<Engine::Label>()->SetText(path.substr(path.rfind('/') + 1));
      button->Get<Engine::Button>()->Clicked.Add(this, [=, this] { Play(path); });
    }
  }

private:
  // Sounds are played once on the shared source without becoming its clip. Music does become the
  // clip, which is how a second press recognises it.
  void Play(const std::string& path) {
    auto clip = Engine::World::Current().Assets.Load<Engine::AudioClip>(path);
    auto source = Get<Engine::AudioSource>();
    if (!path.starts_with("Audio/Music/")) return source->PlayOnce(clip);
    // Must be determined before SetClip, after which the clips would always be equal. If another
    // piece is playing, this is false, and the new piece starts at once.
    bool isPlaying = source->IsPlaying() && source->Clip() == clip;
    source->SetClip(clip);
    if (isPlaying) source->Stop();
    else source->Play();
  }
};

}  // namespace

// The components are in anonymous namespaces, so each file registers its own in a function that is
// called here. A new gallery file needs such a call too.
void RegisterGallery(Engine::World& world) {
  world.Classes.Add<GalleryRoot, ShowsSection, OpensWindow, OpensMessage, WindowBoard, GalleryChat, ShowsFlyingText>();
  world.Classes.Add<GrantsReward, SetsLanguage, LoadsScene, FakesServerWait, SoundBoard>();
  RegisterGalleryLists(world.Classes);
  RegisterGalleryParts(world.Classes);
  RegisterGalleryPlaces(world.Classes);
  RegisterGalleryCast(world.Classes);
  RegisterGalleryFight(world.Classes);
  RegisterGalleryEffects(world.Classes);
  RegisterGalleryKit(world.Classes);
}
