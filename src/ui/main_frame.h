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

// One of the lobby's ways, on the bar along its lower edge. It goes by its object's name: "Cards", "Shop".
class MainFrameButton final : public Engine::Component {
public:
  bool NotSelectable = false;  // It never stays pressed.
  Ref<Comp::CButton> Button;
  Ref<Kelvar::AToggleableBehaviour> StateToggle;  // Shows whether it is selected.
  FIELDS(NotSelectable, Button, StateToggle)
  ::Event<MainFrameButton&> OnClickAction;

  bool Selected = false;
  bool Interactable = true;  // A locked one can be pressed, to hear why.

  const std::string& Id() const { return Owner()->Name; }
  void Select(bool select);
  void SetInteractable(bool state, Engine::Mesh::MaterialRef locked = nullptr);

  void Created() override;
};

// What the lobby's frame shows around its section.
class MainFrameView final : public Component {
public:
  std::vector<Ref<MainFrameButton>> ButtonList;  // From the left.
  Ref<Engine::Object> MainButtonsPanel;
  Ref<MainFrameButton> ReturnButton;     // Takes the place of all others while a section is on loan.
  Ref<Engine::Object> ButtonsContainer;  // The whole bar.
  FIELDS(ButtonList, MainButtonsPanel, ReturnButton, ButtonsContainer)

  void SetParent(Ref<Engine::Object> parent) override;  // And fills it.
  void Select(const MainFrameButton& button);           // And no other.
  Ref<MainFrameButton> SelectedButton() const;
  Ref<MainFrameButton> FindButton(const std::string& id) const;
  void ShowReturnBar(bool visible);
};

// What a section shows in the middle of the lobby.
class MainFrameMiddleView : public Component {
public:
  Ref<Comp::CButton> BtnQuitApp;
  FIELDS(BtnQuitApp)

  void InitQuitButton(std::function<void()> onQuit);  // While there is a way back, the key takes that.
  void ActivateQuitButton(bool state);
};

// One section of the lobby: cards, shop, arena. It is loaded once, and then kept for the next time.
class MainFrameMiddleController : public Controller {
public:
  Ref<MainFrameMiddleView> View;

  virtual void Load() {}
  virtual void Open() {}     // It comes into view...
  virtual void Refresh() {}  // ... which isn't the first time.
  virtual void Close() {}    // Another one takes its place.
  virtual void OnButtonPress(MainFrameButton&) {}
  virtual bool CanClose() { return true; }
  virtual bool CanBeInterrupted() const { return true; }  // Not while it shows something of its own.
  virtual bool CanShowMessages() const { return false; }  // Home and the map do. Elsewhere the player is busy.
  virtual void ShowCantCloseMessage() {}

  void Created() override { View = Get<MainFrameMiddleView>(); }  // Overriders call this.
};

class MainFrameController;

// The strip along the upper edge: what the player owns.
class MainFrameHudController : public Controller {
public:
  void Show() { Owner()->SetActive(true); }
  void Hide() { Owner()->SetActive(false); }
  void SetSortingOrder(int order);              // Below 0: with the section. Else apart, above all of a lower order.
  int GetSortingOrder() const;                  // -1 while it isn't apart.
  void ReattachTo(MainFrameController& frame);  // It lies and hides with it again.
};

// The lobby's frame: a bar of buttons, and above it the section that was chosen. What each button does is the game's
// business (UiConfig::OnMainButtonSelected).
class MainFrameController final : public Controller {
public:
  Ref<MainFrameView> View;
  Ref<MainFrameHudController> Hud;
  Ref<Engine::Object> MiddlePanel;  // Where sections lie.
  FIELDS(View, Hud, MiddlePanel)

  void OpenContent(const std::string& contentName);  // "CardsContent".
  Ref<MainFrameMiddleController> GetMiddleContent() const { return current; }
  void MoveMiddleControllerToCache(MainFrameMiddleController& section);
  void ShowMiddleContent(bool show);  // It isn't drawn while a window fills the screen.

  // All of these do nothing for a button that there isn't.
  void SetButtonActive(const std::string& buttonId);  // As if it was pressed.
  void SetButtonInteractable(const std::string& buttonId, bool state, Engine::Mesh::MaterialRef locked = nullptr);
  void RemoveButton(const std::string& buttonId);
  std::string GetActiveButtonId() const;  // Empty for none.
  void DeselectButtons();
  void ShowReturnBar(std::function<void()> onReturnAction);  // One way back in place of all buttons.
  void SetButtonsVisible(bool visible);

  // Lets a section slide in from the right.
  static Engine::Coroutine MoveCurrentContentIntoScreen(Ref<MainFrameMiddleController> content);

  void Created() override;
  void Destroyed() override { count--; }
  using Controller::Init;
  void Init() override;

private:
  void OnMainButtonSelected(MainFrameButton& button);
  void OnReturnAction(MainFrameButton&);
  Ref<MainFrameMiddleController> TakeFromCache(const std::string& name);

  static inline int count = 0;
  Ref<MainFrameMiddleController> current;
  std::vector<Ref<MainFrameMiddleController>> cached;  // Sections that were left.
  std::function<void()> returnAction;
};

// What of a section was to be seen before it was put out of sight. It is on the section for just that long.
class MiddleContentObjects final : public Engine::Component {
public:
  static void Hide(Engine::Object& section);  // All canvases, particles and figures below it.
  static void Show(Engine::Object& section);  // As they were.

private:
  std::vector<std::pair<Ref<Engine::Canvas>, bool>> canvases;
  std::vector<std::pair<Ref<Engine::Object>, bool>> objects;
};

}  // namespace Lib::Ui
