#pragma once

#include <functional>
#include <vector>

#include "ui/window.h"

namespace Lib::Ui {

// What comes by itself: letters, gifts, prizes, offers, late thanks. All of it waits here until the player is free for
// it, and then one comes after the other, the most important first.
class PopupQueue final : public Tracked {
public:
  explicit PopupQueue(UiManager& ui) : ui(ui) {}

  // They stand in the lobby with nothing open, and nobody asks or teaches them anything. From the tap on "Fight!" until
  // the lobby stands again nobody is free.
  bool IsPlayerFree() const;
  bool IsLobbyOpen() const;  // It is there, whatever lies over it.

  // With a window it also comes while that lies on top: the player waits there for it.
  void Add(std::function<void()> show, int priority = 0, Ref<WindowController> where = nullptr);
  void AddInboxMessage(std::function<void()> show, int priority);  // Waits until the player is where letters come.

  void Frame();

private:
  struct Popup {
    std::function<void()> Show;
    int Priority;
    Ref<WindowController> Window;
    bool IsMessage = false;
  };
  void Add(Popup surprise);
  bool CanShow(const Popup& surprise) const;

  UiManager& ui;
  std::vector<Popup> waiting;
  double freeSince = 0;
};

}  // namespace Lib::Ui
