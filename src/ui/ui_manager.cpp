#include "ui/ui_manager.h"

#include <ranges>

#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "engine/draw/text.h"
#include "engine/system/device.h"
#include "res/localizator.h"
#include "ui/button.h"
#include "ui/main_frame.h"
#include "ui/text_ext.h"
#include "ui/tooltip.h"

namespace Lib::Ui {

static Ref<UiManager> current;

Ref<UiManager> UiManager::Current() { return current; }

void UiManager::Created() {
  current = this;
  Evt::EventDispatcher::Current = &EventDispatcher;
}

void UiManager::Destroyed() {
  if (Evt::EventDispatcher::Current == &EventDispatcher) Evt::EventDispatcher::Current = nullptr;
}

void UiManager::Init(UiConfig config, const UiContext& services) {
  Config = std::move(config);
  Context = services;
  Context.UiManager = this;
  Context.WindowManager = &WindowManager;
  Context.Factory = &Factory;
  Resources = Config.Resources;
  if (Context.Localizator) Engine::Text::Language = Engine::LanguageCode(Context.Localizator->Language());
  // Register this listener before screens and tutorials register theirs: when a scene has loaded, the old scene's
  // windows have to be closed before other listeners open new ones.
  WindowManager.ListenToEvents();
  Factory.Init(Config);

  SceneCanvas = Factory.Create<Comp::SceneCanvas>();
  SceneCanvas->Owner()->Keep();
  for (const Ref<Engine::Object>& panel : {SceneCanvas->TopPanel, SceneCanvas->MiddlePanel, SceneCanvas->BottomPanel}) {
    if (!panel) throw Error("the template of the SceneCanvas has to set TopPanel, MiddlePanel and BottomPanel");
  }
  eventSystem = Get<Engine::EventSystem>();

  if (Context.Localizator) Context.Localizator->TextsChanged.Add<&UiManager::ShowLanguage>(this);
  LevelSceneCalledAction.Add<&UiState::OnSceneOpen>(&UiState);
  WindowManager.ActionOpenWindowCalled.Add<&UiState::OnWindowOpen>(&UiState);
  WindowManager.ActionCloseWindowCalled.Add<&UiState::OnWindowClose>(&UiState);
  Engine::World::Current().SceneLoaded.Add<&UiManager::OnSceneReady>(this);
  isInitialized = true;
}

void UiManager::DoPostInit() {
  Ref<MainFrameController> frame = Factory.Create<MainFrameController>();
  if (!frame) return;
  frame->InjectUiContext(&Context);
  frame->View->SetParent(SceneCanvas->MiddlePanel);
  controllers.push_back(frame);
  frame->Init();
}

void UiManager::OnAppRestart() {
  std::vector<Ref<WindowController>> windows = WindowManager.Windows();
  for (const Ref<WindowController>& window : std::views::reverse(windows)) {
    if (window) window->Owner()->DestroyNow();
  }
}

void UiManager::Frame() {
  if (!isInitialized) return;
  if (Engine::Input.WasKeyPressed(Engine::Key::Back) && !PopoverManager.Close()) PressBack();
  PopoverManager.Frame();
  PopupQueue.Frame();
  if (Engine::Time.Now <= nextTickTime) return;
  OnTimerTick();
  constexpr double tickInterval = 1;  // In seconds.
  nextTickTime = Engine::Time.Now + tickInterval;
}

// Finds all buttons that react to the back key before clicking any of them. Otherwise the same key press would also
// click buttons that only appear because of the first click.
void UiManager::PressBack() {
  Ref<WindowController> topWindow = WindowManager.GetActualWindow();
  if (topWindow && WindowManager.IsWaiting(topWindow->Name())) return;  // The player can't see the window yet.
  // If the shop covers the window, the key is meant for the shop. Close the hidden window, because the player won't
  // return to it.
  bool isHiddenByShop = topWindow && !topWindow->Get<Engine::Canvas>()->IsEnabled() && !IsBusy();
  constexpr bool immediately = true;
  if (isHiddenByShop) WindowManager.CloseWindow(topWindow->Name(), immediately);
  std::vector<Ref<Comp::CButton>> backButtons;
  for (Comp::CButton* button : Comp::CButton::All()) {
    if (button->BackKeyClick && button->IsEnabledInScene() && button->IsInteractable() &&
        IsComponentActive(button->Owner(), button->BackKeyInTutorial))
      backButtons.emplace_back(button);
  }
  for (const Ref<Comp::CButton>& button : backButtons) {
    if (button) button->Clicked();
  }
}

static bool IsInTree(const Engine::Object& object, const Ref<Engine::Object>& root) {
  return root && (root == &object || object.IsDescendantOf(*root));
}

// Returns whether a tutorial is running or the game is waiting for the server. Always false while `Tutorial` is null,
// for example during startup.
bool UiManager::IsBusy() const {
  return Tutorial && (Tutorial->IsLessonActive() || SceneCanvas->NetActionLoading->IsActive());
}

bool UiManager::IsComponentActive(const Ref<Engine::Object>& object, bool ignoreTutorial) const {
  if (!object || !isInitialized || !object->IsActive()) return false;
  if (!ignoreTutorial && IsBusy()) return false;
  if (Ref<WindowController> window = WindowManager.GetActualWindow()) return IsInTree(*object, window->Owner());
  Ref<MainFrameController> frame = GetController<MainFrameController>();
  Ref<MainFrameMiddleController> section = frame && frame->Owner()->IsActive() ? frame->GetMiddleContent() : nullptr;
  if (section) return IsInTree(*object, section->Owner());
  Ref<UiSceneController> scene = GetController<UiSceneController>();
  return scene && IsInTree(*object, scene->Owner());
}

Ref<Controller> UiManager::GetController(std::string_view name) const {
  for (const Ref<Controller>& controller : controllers) {
    if (controller && controller->Name() == name) return controller;
  }
  return nullptr;
}

void UiManager::ShowMainFrame(const std::string& section) {
  Ref<MainFrameController> frame = GetController<MainFrameController>();
  if (!frame) return;  // The first scene is entered before the frame exists.
  frame->Owner()->SetActive(true);
  // Deselect all buttons, because SetButtonActive would ignore a section that is already selected.
  if (!section.empty()) frame->DeselectButtons();
  frame->SetButtonActive(section);
}

void UiManager::HideMainFrame() {
  Ref<MainFrameController> frame = GetController<MainFrameController>();
  if (!frame) return;
  frame->DeselectButtons();
  frame->View->ShowReturnBar(false);               // Otherwise the lobby would reopen with an outdated return button.
  if (frame->Hud) frame->Hud->ReattachTo(*frame);  // The HUD may have been moved above a window.
  frame->Owner()->SetActive(false);
}

void UiManager::ShowNetActionLoading(bool invisible, const std::string& owner, bool useDelay) {
  SceneCanvas->NetActionLoading->Show(invisible, owner, useDelay);
}
void UiManager::HideNetActionLoading(const std::string& owner) { SceneCanvas->NetActionLoading->Hide(owner); }

void UiManager::ShowLanguage(const std::string& locale) {
  Engine::Text::Language = Engine::LanguageCode(locale);
  for (TextExt* text : std::vector(TextExt::All())) text->ShowLanguage(locale);
  for (TooltipController* tooltip : TooltipController::All()) tooltip->ShowLanguage();
  Evt::Event{Evt::Types::LanguageChanged, locale}.Send();
  for (const Ref<Controller>& controller :
       SceneCanvas->Owner()->FindAllInChildren<Controller>(Engine::Include::Inactive)) {
    if (controller) controller->LanguageChanged(locale);
  }
}

int UiManager::GetPixelDragThreshold() const { return eventSystem ? eventSystem->DragDistance() : 0; }
void UiManager::SetPixelDragThreshold(int threshold) {
  if (eventSystem) eventSystem->DragThreshold = threshold;
}
void UiManager::EnableEventSystem(bool enable) {
  if (eventSystem) eventSystem->SetEnabled(enable);
}

Ref<Engine::Canvas> UiManager::InsertCanvas(Engine::Object& object) {
  Ref<Engine::Canvas> canvas = object.GetOrAdd<Engine::Canvas>();
  canvas->OverridesOrder = true;
  canvas->Layer = Engine::SortingLayer::UI;
  object.GetOrAdd<Engine::Raycaster>();
  Engine::Canvas::MarkOrderDirty();
  return canvas;
}

}  // namespace Lib::Ui
