#include "gallery.h"

#include "engine/core/routine.h"
#include "ui/button.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

using namespace Lib::Ui;

namespace {

// Stands in for the game's root: it starts the UI, once.
class GalleryRoot final : public Engine::Component {
public:
  void Created() override {
    if (UiManager::Current()) return;
    static App::PersistentData data;
    UiConfig config = App::Ui::KvUiConfig::Create();
    config.StateMachinesBehavs.push_back({.StateName = "Gallery/Windows", .SceneUi = "GalleryWindows"});
    config.StateMachinesBehavs.push_back({.StateName = "Gallery/Battle", .SceneUi = "GalleryBattle", .LoadingSceneFlag = true, .DestroyMainFrame = true});
    Ref<Engine::Object> made = Engine::Instantiate(Engine::World::Current().Templates.Load("Prefabs/Lib/Ui/UiManager"));
    made->Keep();
    UiContext services;
    services.PersistentData = &data;
    made->Get<UiManager>()->Init(std::move(config), services);
    made->Get<UiManager>()->DoPostInit();
  }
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

class ClosesWindow final : public GalleryButton {
  void Act() override { Ui().WindowManager.CloseWindow(Owner()->GetAbove<WindowController>()->Name()); }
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
  world.Classes.Add<OpensWindow>("OpensWindow");
  world.Classes.Add<ClosesWindow>("ClosesWindow");
  world.Classes.Add<LoadsScene>("LoadsScene");
  world.Classes.Add<AsksServer>("AsksServer");
}
