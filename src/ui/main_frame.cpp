/*
 * Routes presses on the lobby's bar and swaps the section above it. A click on a button raises
 * OnClickAction, which leads to OnMainButtonSelected; that updates the selection, tells the open
 * section and then calls the configured callback. OpenContent takes a section from a cache or
 * creates it, and LeaveSection hides the old one and caches it instead of destroying it.
 * MiddleContentObjects stores on the hidden section what was visible, so hiding and showing have
 * to come in pairs. The back key and the return button end a detour through the same click.
 */
#include "ui/main_frame.h"

#include <algorithm>

#include "data/user.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/template_requirements.h"
#include "engine/draw/particles.h"
#include "res/sound_manager.h"
#include "ui/event.h"
#include "ui/game.h"
#include "ui/sprite_renderer_group.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {

using Engine::Include;
using Evt::Event;
using Evt::Types;

// Buttons, views and the HUD.

void MainFrameButton::Created() {
  if (Button) {
    Button->Clicked.Add(this, [this] {
      // The sound comes before the handlers, because they may set Selected, which would silence
      // it. Presses on locked or already selected buttons are silent but still reach the handlers.
      if (Interactable && !Selected) Snd::SoundManager::Current()->PlaySfx("TabChange");
      OnClickAction(*this);
    });
  }
  // Brings StateToggle in line with Selected from the start, whatever state the template gave it.
  Select(false);
}

void MainFrameButton::Select(bool select) {
  Selected = select;
  if (StateToggle) StateToggle->SetState(select);
}

void MainFrameButton::SetInteractable(bool state, Engine::Mesh::MaterialRef lockedMaterial) {
  Interactable = state;
  // The material is passed on for both values of `state`, so the caller has to pass one that fits
  // the new state.
  if (Button) Button->SetGrayscale(lockedMaterial, false, {"Separator", "Lock"});
  if (Ref<Engine::Object> lock = Find("Lock")) lock->SetActive(!state);
}

void MainFrameView::SetParent(Ref<Engine::Object> parent) {
  // The base call comes first, so that Fill applies to the new parent.
  Component::SetParent(parent);
  Owner()->GetOrAdd<Engine::Rectangle>()->Fill();
}

void MainFrameView::Select(const MainFrameButton& selectedButton) {
  for (const Ref<MainFrameButton>& candidate : ButtonList) {
    // Compares addresses, not IDs. If the selected button isn't in ButtonList, the whole list ends
    // up deselected.
    if (candidate) candidate->Select(&*candidate == &selectedButton);
  }
}

Ref<MainFrameButton> MainFrameView::SelectedButton() const {
  // Empty entries in the list are skipped. The result is null if no button is selected.
  auto found = std::ranges::find_if(ButtonList, [](const auto& button) { return button && button->Selected; });
  return found == ButtonList.end() ? nullptr : *found;
}

Ref<MainFrameButton> MainFrameView::FindButton(const std::string& id) const {
  auto found = std::ranges::find_if(ButtonList, [&](const auto& button) { return button && button->Id() == id; });
  return found == ButtonList.end() ? nullptr : *found;
}

void MainFrameView::ShowReturnBar(bool visible) {
  // Exactly one of the two is meant to be active. The quit button's handler reads the return
  // button's active state to decide what a press does.
  if (MainButtonsPanel) MainButtonsPanel->SetActive(!visible);
  if (ReturnButton) ReturnButton->Owner()->SetActive(visible);
}

// Most sections have no visible quit button, because phones have a back key. They get an invisible button that reacts
// to this key.
void MainFrameMiddleView::InitQuitButton(std::function<void()> onQuit) {
  // A button set in the template is used as it is. An invisible one is created on the first call
  // and reused later.
  if (!BtnQuitApp) {
    BtnQuitApp = Engine::Object::New("BtnQuitApp", Owner())->Add<Comp::CButton>();
    BtnQuitApp->Look = Engine::ButtonFeedback::None;
    BtnQuitApp->BackKeyClick = true;
  }
  // Calling this again replaces the previous `onQuit` instead of running both.
  BtnQuitApp->Clicked.Clear();
  BtnQuitApp->Clicked.Add([onQuit = std::move(onQuit)] {
    // The frame is looked up at the time of the press, because it may not exist yet, or no longer,
    // when the handler is added.
    Ref<MainFrameController> frame = UiManager::Current()->GetController<MainFrameController>();
    Ref<MainFrameButton> returnButton = frame ? frame->View->ReturnButton : nullptr;
    if (returnButton && returnButton->Owner()->IsActive()) returnButton->Button->Clicked();
    else onQuit();
  });
}

void MainFrameMiddleView::ActivateQuitButton(bool state) {
  if (BtnQuitApp) BtnQuitApp->Owner()->SetActive(state);
}

void MainFrameHudController::SetSortingOrder(int order) {
  constexpr int aboveSection = 10;
  bool isUsualPosition = order < 0;
  // Creates no canvas: a HUD that never had its own stays part of the frame's drawing, and the two
  // checks below then find nothing to change unless the HUD has a raycaster.
  if (isUsualPosition) order = Comp::SceneCanvas::MIDDLE_ORDER + aboveSection;
  else UiManager::InsertCanvas(*Owner())->SetEnabled(true);  // To appear above a window, the HUD needs its own canvas.
  if (Ref<Engine::Canvas> canvas = Get<Engine::Canvas>()) canvas->Order = order;
  // Touch priority follows the drawing order, so that the HUD also receives touches where it
  // appears on top.
  if (Ref<Engine::Raycaster> raycaster = Get<Engine::Raycaster>()) raycaster->SetPriority(order);
}

void MainFrameHudController::ReattachTo(MainFrameController& frame) {
  Owner()->SetParent(frame.Owner());
  SetSortingOrder(-1);
}

// The result can be passed back to SetSortingOrder to undo a change, since -1 selects the default
// order there.
int MainFrameHudController::GetSortingOrder() const {
  Ref<Engine::Canvas> canvas = Get<Engine::Canvas>();
  return canvas ? canvas->Order : -1;
}

// The frame.

void MainFrameController::Created() {
  // Destroyed also runs for the rejected duplicate, so the count goes from 2 back to 1.
  if (++instanceCount > 1) return Owner()->Destroy();  // There can be only one lobby.
  if (!View) return;
  for (const Ref<MainFrameButton>& button : View->ButtonList) {
    if (button) button->OnClickAction.Add<&MainFrameController::OnMainButtonSelected>(this);
  }
  if (View->ReturnButton) View->ReturnButton->OnClickAction.Add<&MainFrameController::OnReturnAction>(this);
}

void MainFrameController::Init() {
  if (!Hud) return;
  // The context has to be there before Init, which may already use it.
  Hud->InjectUiContext(Context);
  Hud->Init();
}

void MainFrameController::OnMainButtonSelected(MainFrameButton& button) {
  if (button.Interactable) {
    // Buttons with NotSelectable don't become selected through a press, so repeated presses on
    // them get past this check.
    if (button.Selected) return;
    bool areFullTeamsRequired = Context->User && App::Player().Data.RandomDecks.Enabled;
    // Asked before anything changes, so that a refusal leaves the selection and the open section
    // as they are and skips the callback.
    if (areFullTeamsRequired && currentSection && !currentSection->CanClose())
      return currentSection->ShowCantCloseMessage();
    if (!button.NotSelectable) View->Select(button);
    // Has to come before the callback, which may open another section. Here, currentSection is
    // still the one in which the button was pressed.
    if (currentSection) currentSection->OnButtonPress(button);
  }
  // Also called for locked buttons, because the callback then explains to the player why they are locked.
  const auto& onSelected = Context->UiManager->Config.OnMainButtonSelected;
  if (onSelected) onSelected(button, *this);
}

void MainFrameController::SetButtonActive(const std::string& buttonId) {
  // Follows the same rules as a press: an already selected button does nothing, and a locked one
  // just triggers the callback.
  if (Ref<MainFrameButton> button = View->FindButton(buttonId)) OnMainButtonSelected(*button);
}

void MainFrameController::SetButtonInteractable(const std::string& buttonId, bool state,
                                                Engine::Mesh::MaterialRef lockedMaterial) {
  if (Ref<MainFrameButton> button = View->FindButton(buttonId)) button->SetInteractable(state, lockedMaterial);
}

void MainFrameController::RemoveButton(const std::string& buttonId) {
  // A copy of the reference, so it remains valid after the list entry is erased.
  Ref<MainFrameButton> button = View->FindButton(buttonId);
  if (!button) return;
  std::erase(View->ButtonList, button);
  button->Owner()->Destroy();
}

std::string MainFrameController::GetActiveButtonId() const {
  Ref<MainFrameButton> button = View->SelectedButton();
  return button ? button->Id() : "";
}

// Afterwards, a press on the button that was selected counts as new again instead of being
// ignored.
void MainFrameController::DeselectButtons() {
  for (const Ref<MainFrameButton>& button : View->ButtonList) {
    if (button) button->Select(false);
  }
}

void MainFrameController::ShowReturnBar(std::function<void()> onReturnAction) {
  // An earlier action that hasn't run yet is dropped without being called.
  returnAction = std::move(onReturnAction);
  View->ShowReturnBar(true);
}

void MainFrameController::SetButtonsVisible(bool visible) {
  if (View->ButtonsContainer) View->ButtonsContainer->SetActive(visible);
}

void MainFrameController::OnReturnAction(MainFrameButton&) {
  View->ShowReturnBar(false);
  // The bar is hidden and the action cleared before the call, so that the action can call
  // ShowReturnBar itself to start another detour.
  if (auto action = std::exchange(returnAction, nullptr)) action();
}

// Sections.

// Enables or disables a section's rendering and touch input.
static void ToggleCanvas(Engine::Object& section, bool on) {
  section.GetOrAdd<Engine::Canvas>()->SetEnabled(on);
  section.GetOrAdd<Engine::Raycaster>()->SetEnabled(on);
}

void MainFrameController::OpenContent(const std::string& contentName) {
  Ref<MainFrameMiddleController> previousSection = currentSection;
  // Reopening the current section neither closes nor caches it, but the loaded event is sent
  // again.
  if (previousSection && previousSection->Name() == contentName) {
    previousSection->Refresh();
    previousSection->Open();
    return Event{Types::MainFrameSectionLoaded, contentName}.Send();
  }
  Ref<MainFrameMiddleController> newSection = TakeFromCache(contentName);
  // Has to be noted before the section is created, because newSection is set in both cases
  // afterwards.
  bool wasLoaded = bool(newSection);
  if (!newSection) newSection = Context->Factory->Create<MainFrameMiddleController>(contentName);
  // Nothing has changed so far, so the previous section stays open if the template can't be
  // created.
  if (!newSection) return;
  Engine::Object& object = *newSection->Owner();
  // Gives a new section its canvas and raycaster. For a cached one, it turns the raycaster back
  // on, which MiddleContentObjects::Show doesn't do.
  ToggleCanvas(object, true);
  object.SetParent(MiddlePanel);
  object.GetOrAdd<Engine::Rectangle>()->Fill();
  // Set before the old section is left, so that its Close and the handlers of the closed event
  // already get the new section from GetMiddleContent.
  currentSection = newSection;

  if (previousSection) LeaveSection(previousSection);
  newSection->InjectUiContext(Context);
  // A section preloaded in the scene canvas's cache also counts as loaded and gets Refresh, not
  // Load.
  if (wasLoaded) newSection->Refresh();
  else newSection->Load();
  newSection->Open();
  Event{Types::MainFrameSectionLoaded, contentName}.Send();
}

void MainFrameController::LeaveSection(const Ref<MainFrameMiddleController>& section) {
  // Close and the event come before the section is hidden, so they still find its canvases and
  // figures as the player saw them.
  section->Close();
  Event{Types::MainFrameSectionClosed, section->Name()}.Send();
  MoveMiddleControllerToCache(*section);
  // Ignore the second tap of a double tap on a back button: it is meant for the old section, not for the new one.
  constexpr float debounceSeconds = 0.5f;
  constexpr float requiredPause = debounceSeconds;  // Not shorter, so that even a slow second tap is ignored.
  // A longer debounce isn't cut short: with 0.8 seconds left nothing changes, while with 0.2 left
  // a new one of 0.5 is requested.
  bool hasLongerDebounce = Engine::Input.DebounceTimeLeft() >= debounceSeconds;
  if (!hasLongerDebounce) Engine::Input.DebounceTaps(debounceSeconds, requiredPause);
}

Engine::Coroutine MainFrameController::MoveCurrentContentIntoScreen(Ref<MainFrameMiddleController> content) {
  constexpr float duration = 0.2f;
  Ref<Engine::Camera> camera = UiManager::Current()->SceneCanvas->Camera;
  // Starts one screen width to the right of the camera. With a width of 10 and the camera at 0, X
  // is 10 at first, 5 after 0.1 seconds and 0 after 0.2.
  float width = camera->View().width, startX = camera->Owner()->Position().x + width;
  double startTime = Engine::Time.Now;
  float progress = 0;
  // The section can be destroyed while the coroutine waits for the next frame, so it is checked
  // again before each step.
  while (content && progress < 1) {
    progress = std::min(float(Engine::Time.Now - startTime) / duration, 1.f);
    content->Owner()->SetX(startX - progress * width);
    if (progress < 1) co_await Engine::NextFrame();
  }
}

void MainFrameController::MoveMiddleControllerToCache(MainFrameMiddleController& section) {
  // Has to run before ToggleCanvas, or the section's own canvas would be saved as disabled.
  MiddleContentObjects::Hide(*section.Owner());
  ToggleCanvas(*section.Owner(), false);
  cachedSections.emplace_back(&section);
  if (section.Owner()->Parent() != MiddlePanel) section.Owner()->SetParent(MiddlePanel);
}

Ref<MainFrameMiddleController> MainFrameController::TakeFromCache(const std::string& name) {
  Ref<MainFrameMiddleController> section;
  auto found = std::ranges::find_if(cachedSections,
                                    [&](const auto& candidate) { return candidate && candidate->Name() == name; });
  if (found != cachedSections.end()) {
    // Copied before the erase, which invalidates `found`.
    section = *found;
    cachedSections.erase(found);
  } else if (Ref<Engine::Object> preloaded = Context->UiManager->SceneCanvas->GetFromCache(name)) {
    // Null if the preloaded object lacks this component. OpenContent then creates the section.
    section = preloaded->Get<MainFrameMiddleController>();
  }
  // Undoes the Hide from when the section was cached. Does nothing for a section that isn't
  // hidden.
  if (section) MiddleContentObjects::Show(*section->Owner());
  return section;
}

void MainFrameController::ShowMiddleContent(bool show) {
  if (!currentSection) return;
  if (show) MiddleContentObjects::Show(*currentSection->Owner());
  else MiddleContentObjects::Hide(*currentSection->Owner());
}

void MiddleContentObjects::Hide(Engine::Object& section) {
  // Saving again would record everything as invisible, and Show would then have nothing to bring
  // back.
  if (section.Get<MiddleContentObjects>()) return;  // The section is already hidden.
  Ref<MiddleContentObjects> savedState = section.Add<MiddleContentObjects>();
  // Includes inactive objects, so that a canvas stays invisible even if its object is activated
  // while the section is hidden.
  for (const Ref<Engine::Canvas>& canvas : section.FindAllInChildren<Engine::Canvas>(Include::Inactive)) {
    savedState->canvases.emplace_back(canvas, canvas->IsEnabled());
    canvas->SetEnabled(false);
  }
  auto hideObject = [&](Engine::Object* object) {
    // Saves the object's own flag, so that a nested particle effect whose parent was hidden a
    // moment earlier still counts as active.
    savedState->objects.emplace_back(object, object->IsActiveSelf());
    object->SetActive(false);
  };
  for (const Ref<Engine::ParticleSystem>& particle :
       section.FindAllInChildren<Engine::ParticleSystem>(Include::Inactive))
    hideObject(particle->Owner());
  for (const Ref<SpriteRendererGroup>& figure : section.FindAllInChildren<SpriteRendererGroup>(Include::Inactive))
    hideObject(figure->Owner());
}

void MiddleContentObjects::Show(Engine::Object& section) {
  Ref<MiddleContentObjects> savedState = section.Get<MiddleContentObjects>();
  if (!savedState) return;
  for (const auto& [canvas, wasEnabled] : savedState->canvases) {
    // Objects destroyed while the section was hidden are skipped.
    if (canvas) canvas->SetEnabled(wasEnabled);
  }
  for (const auto& [object, wasActive] : savedState->objects) {
    if (object) object->SetActive(wasActive);
  }
  // Removed at once, because Hide takes this component as the sign that a section is hidden. With
  // a delayed removal, a Hide right after this would do nothing.
  savedState->DestroyNow();
}

}  // namespace Lib::Ui
