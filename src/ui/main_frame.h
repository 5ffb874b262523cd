#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/canvas/canvas.h"
#include "engine/core/coroutine.h"
#include "framework/toggles.h"
#include "ui/button.h"
#include "ui/ui_config.h"

namespace Lib::Ui {

// A button on the bar at the bottom of the lobby. Its object's name, such as "Cards" or "Shop", is its ID.
class MainFrameButton final : public Engine::Component {
public:
  bool NotSelectable = false;  // If true, the button is never shown as selected.
  Ref<Comp::CButton> Button;
  Ref<Kelvar::AToggleableBehaviour> StateToggle;  // Shows whether the button is selected.
  FIELDS(NotSelectable, Button, StateToggle)
  ::Event<MainFrameButton&> OnClickAction;

  bool Selected = false;
  bool Interactable = true;  // If false, pressing the button only explains why it is locked.

  const std::string& Id() const { return Owner()->Name; }
  void Select(bool select);
  void SetInteractable(bool state, Engine::Mesh::MaterialRef lockedMaterial = nullptr);

  void Created() override;
};

// The view of the lobby's frame, which surrounds the current section.
class MainFrameView final : public Component {
public:
  std::vector<Ref<MainFrameButton>> ButtonList;  // From left to right.
  Ref<Engine::Object> MainButtonsPanel;
  // Replaces all other buttons while the player is on a detour, for example to the shop.
  Ref<MainFrameButton> ReturnButton;
  Ref<Engine::Object> ButtonsContainer;  // The whole bar.
  FIELDS(ButtonList, MainButtonsPanel, ReturnButton, ButtonsContainer)

  void SetParent(Ref<Engine::Object> parent) override;  // Also resizes the frame to fill its parent.
  void Select(const MainFrameButton& button);           // Deselects all other buttons.
  Ref<MainFrameButton> SelectedButton() const;
  Ref<MainFrameButton> FindButton(const std::string& id) const;
  void ShowReturnBar(bool visible);
};

// The view of a section in the middle of the lobby.
class MainFrameMiddleView : public Component {
public:
  Ref<Comp::CButton> BtnQuitApp;
  FIELDS(BtnQuitApp)

  // `onQuit` is called when the player presses the back key or BtnQuitApp. If the return button is visible, that button
  // is clicked instead.
  void InitQuitButton(std::function<void()> onQuit);
  void ActivateQuitButton(bool state);
};

// A section of the lobby, such as the cards, the shop or the arena. Loaded once and then cached.
class MainFrameMiddleController : public Controller {
public:
  Ref<MainFrameMiddleView> View;

  virtual void Load() {}
  virtual void Open() {}     // Called whenever the section is opened.
  virtual void Refresh() {}  // Updates the section. Also called before Open, unless Load has just been called.
  virtual void Close() {}    // Called when another section replaces this one.
  virtual void OnButtonPress(MainFrameButton&) {}
  virtual bool CanClose() { return true; }
  // Returns false while the section shows something that popups mustn't interrupt.
  virtual bool CanBeInterrupted() const { return true; }
  // Returns whether inbox messages may open in this section. Only the home page and the map allow this.
  virtual bool CanShowMessages() const { return false; }
  virtual void ShowCantCloseMessage() {}

  void Created() override { View = Get<MainFrameMiddleView>(); }  // Overrides have to call this.
};

class MainFrameController;

// The HUD at the top of the lobby, which shows the player's level, coins and gems.
class MainFrameHudController : public Controller {
public:
  void Show() { Owner()->SetActive(true); }
  void Hide() { Owner()->SetActive(false); }
  // A negative value restores the default order, just above the section. Otherwise the HUD gets its own canvas with
  // this order, for example to appear above a window.
  void SetSortingOrder(int order);
  // Returns the order of the HUD's own canvas, or -1 if it has none yet. Once created, the canvas is kept, even after
  // the default order has been restored.
  int GetSortingOrder() const;
  // Makes the HUD part of the frame again, so that both are hidden together.
  void ReattachTo(MainFrameController& frame);
};

// The lobby's frame: a bar of buttons with the selected section above it. UiConfig::OnMainButtonSelected defines what
// each button does.
class MainFrameController final : public Controller {
public:
  Ref<MainFrameView> View;
  Ref<MainFrameHudController> Hud;
  Ref<Engine::Object> MiddlePanel;  // Parent of all sections.
  FIELDS(View, Hud, MiddlePanel)

  // Opens a section by the name of its template, such as "CardsContent".
  void OpenContent(const std::string& contentName);
  Ref<MainFrameMiddleController> GetMiddleContent() const { return currentSection; }
  void MoveMiddleControllerToCache(MainFrameMiddleController& section);
  void ShowMiddleContent(bool show);  // Used to hide the section while a window covers the whole screen.

  // Functions that take a button's ID do nothing if the button doesn't exist.
  void SetButtonActive(const std::string& buttonId);  // Like pressing the button, but without its sound.
  void SetButtonInteractable(const std::string& buttonId, bool state,
                             Engine::Mesh::MaterialRef lockedMaterial = nullptr);
  void RemoveButton(const std::string& buttonId);
  std::string GetActiveButtonId() const;  // Empty if no button is selected.
  void DeselectButtons();
  // Replaces all buttons with a return button that calls `onReturnAction`.
  void ShowReturnBar(std::function<void()> onReturnAction);
  void SetButtonsVisible(bool visible);

  // Slides a section in from the right.
  static Engine::Coroutine MoveCurrentContentIntoScreen(Ref<MainFrameMiddleController> content);

  void Created() override;
  void Destroyed() override { instanceCount--; }
  using Controller::Init;
  void Init() override;

private:
  void OnMainButtonSelected(MainFrameButton& button);
  void OnReturnAction(MainFrameButton&);
  void LeaveSection(const Ref<MainFrameMiddleController>& section);
  Ref<MainFrameMiddleController> TakeFromCache(const std::string& name);

  static inline int instanceCount = 0;
  Ref<MainFrameMiddleController> currentSection;
  std::vector<Ref<MainFrameMiddleController>> cachedSections;  // Sections that are loaded but not open.
  std::function<void()> returnAction;
};

// Stores which parts of a section were visible before it was hidden, so that they can be restored. A section has this
// component only while it is hidden.
class MiddleContentObjects final : public Engine::Component {
public:
  static void Hide(Engine::Object& section);  // Hides all canvases, particles and figures in the section.
  static void Show(Engine::Object& section);  // Restores their previous state.

private:
  std::vector<std::pair<Ref<Engine::Canvas>, bool>> canvases;
  std::vector<std::pair<Ref<Engine::Object>, bool>> objects;
};

}  // namespace Lib::Ui
