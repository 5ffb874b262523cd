#pragma once

#include <functional>
#include <vector>

#include "ui/window.h"

namespace Lib::Ui {

// Queues windows that would interrupt the player, such as messages, gifts, offers and delayed purchases. Shows them one
// at a time, by priority, when the player isn't busy.
class PopupQueue final : public Tracked {
public:
  explicit PopupQueue(UiManager& ui) : ui(ui) {}

  // Returns whether the player is in the lobby and isn't busy with an open window, a request to the server, a tutorial
  // or anything else that mustn't be interrupted. Stays false from the moment the player taps "Fight!" until the lobby
  // has loaded again.
  bool CanInterruptPlayer() const;
  bool IsLobbyOpen() const;  // Also true if windows cover the lobby.

  // Calls `show` when the player isn't busy. Popups with a higher priority come first. If the player is waiting for the
  // popup in an open window, pass that window: `show` can then also be called while the window is on top.
  void Add(std::function<void()> show, int priority = 0, Ref<WindowController> window = nullptr);
  // Like Add, but for an inbox message, which also waits until the player is in a section that can show messages.
  void AddInboxMessage(std::function<void()> show, int priority);

  void Frame();

private:
  struct Popup {
    std::function<void()> Show;
    int Priority;
    Ref<WindowController> Window;
    bool IsMessage = false;
  };
  void Add(Popup popup);
  bool CanShow(const Popup& popup) const;

  UiManager& ui;
  std::vector<Popup> waitingPopups;
  double interruptibleSince = 0;
};

}  // namespace Lib::Ui
