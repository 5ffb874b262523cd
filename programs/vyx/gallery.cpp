#include "gallery.h"

#include <filesystem>
#include <memory>

#include "engine/core/routine.h"
#include "engine/system/http.h"
#include "kit/ui_message_box.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "res/text_manager.h"
#include "ui/button.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

using namespace Lib::Ui;

namespace {

// Stands in for the game's root: it starts the UI, once.
class GalleryRoot final : public Engine::Component {
  struct Services {
    Engine::Http http;
    Engine::DataFolder folder{std::filesystem::temp_directory_path() / "vyx_gallery"};
    App::PersistentData data;
    Lib::Res::TextManager texts{Engine::World::Current().Assets, folder};
  };
  std::unique_ptr<Services> services;

public:
  void Created() override {
    if (UiManager::Current()) return;
    Owner()->Keep();
    services = std::make_unique<Services>();
    services->texts.Init("English", "English", {});
    UiConfig config = App::Ui::KvUiConfig::Create();
    config.StateMachinesBehavs.push_back({.StateName = "Gallery/Windows", .SceneUi = "GalleryWindows"});
    config.StateMachinesBehavs.push_back({.StateName = "Gallery/Battle", .SceneUi = "GalleryBattle", .LoadingSceneFlag = true, .DestroyMainFrame = true});
    config.StateMachinesBehavs.push_back({.StateName = "Gallery/Lobby", .SceneUi = "GalleryLobby"});
    config.OnMainButtonSelected = [](MainFrameButton& button, MainFrameController& frame) { frame.OpenContent("Gallery" + button.Id()); };
    UiContext context;
    context.PersistentData = &services->data;
    context.TextManager = &services->texts;
    context.ResourceManager = Lib::Res::ResourceManager::CreateInstance(services->http, services->folder);
    context.SoundManager = Lib::Snd::SoundManager::CreateInstance();
    context.SoundManager->Init(std::string("Prefabs/Snd/UiSoundDefs"));
    context.SoundManager->LoadSoundDef();
    Ref<UiManager> ui = context.ResourceManager->Instantiate<UiManager>("Prefabs/Lib/Ui/UiManager");
    context.ResourceManager->Owner()->SetParent(Owner());
    context.SoundManager->Owner()->SetParent(Owner());
    ui->Owner()->SetParent(Owner());
    ui->Init(std::move(config), context);
    ui->DoPostInit();
  }
};

// Opens a section of the lobby, as loading a scene would.
class ShowsSection final : public Engine::Component {
public:
  std::string Section;
  FIELDS(Section)
  void Started() override { UiManager::Current()->ShowMainFrame(Section); }
};

// What a button of the gallery does.
class GalleryButton : public Engine::Component {
public:
  void Created() override { Get<Engine::Button>()->Clicked.Add<&GalleryButton::Act>(this); }

protected:
  virtual void Act() = 0;
  static UiManager& Ui() { return *UiManager::Current(); }
};

class OpensWindow final : public GalleryButton {
public:
  std::string Window;
  bool Background = true;
  bool Front = false;
  FIELDS(Window, Background, Front)

private:
  void Act() override { Ui().WindowManager.OpenWindow(Window, {}, {.AddBg = Background, .ToFrontLayer = Front}); }
};

// The small windows that tell and ask.
class OpensMessage final : public GalleryButton {
public:
  std::string Kind;
  FIELDS(Kind)

private:
  void Act() override {
    namespace Box = App::Ui::UiMessageBox;
    if (Kind == "Long") Box::OpenMessage("Season 4", "All trophies above 4 000 were halved, and everybody got a chest for each league that they had reached.\n\nThe new season ends in 28 days. Good luck!");
    else if (Kind == "Two") Box::OpenMessage("One", "A second message waits behind this one."), Box::OpenMessage("Two", "Here it is.");
    else if (Kind == "Question") Box::OpenYesNoMessage("Leave the clan? Your cards stay with you.", [] { Box::OpenMessage("", "You are free."); });
    else if (Kind == "Poor") Box::OpenNotEnoughResources({.Soft = 500});
    else Box::OpenMessage("Oh no!", "The server doesn't answer. Check your connection and try again.");
  }
};

class SpeaksLanguage final : public GalleryButton {
public:
  std::string Language;
  FIELDS(Language)

private:
  void Act() override {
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
  void Act() override {
    LoadSceneParam param;
    if (!Transition.empty()) param.UsedTransition = {{Transition}};
    Ui().LoadScene(Scene, std::move(param));
  }
};

// As a server that takes its time.
class AsksServer final : public GalleryButton {
public:
  float Seconds = 5;
  FIELDS(Seconds)

private:
  void Act() override {
    Ui().ShowNetActionLoading(false, "gallery", true);
    Engine::Run(UiManager::Current(), Answer(Seconds));
  }
  static Engine::Routine Answer(float seconds) {
    co_await Engine::RealSeconds(seconds);
    Ui().HideNetActionLoading("gallery");
  }
};

}  // namespace

void RegisterGallery(Engine::World& world) {
  world.Classes.Add<GalleryRoot>("GalleryRoot");
  world.Classes.Add<ShowsSection>("ShowsSection");
  world.Classes.Add<OpensWindow>("OpensWindow");
  world.Classes.Add<OpensMessage>("OpensMessage");
  world.Classes.Add<SpeaksLanguage>("SpeaksLanguage");
  world.Classes.Add<LoadsScene>("LoadsScene");
  world.Classes.Add<AsksServer>("AsksServer");
}
