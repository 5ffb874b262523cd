#pragma once

#include <string>
#include <vector>

#include "engine/canvas/debug_gui.h"
#include "engine/core/object.h"

namespace Dbg::Con {

// One page of the console.
class ConsoleSubWindow : public Engine::Component {
public:
  std::string Name;  // On its tab.
  Vector2 Size;
  bool IsVisible = false;

  void Init(Rect parentRect) {
    ParentRect = parentRect;
    OnInit();
  }
  virtual void OnDraw(Engine::DebugGui&) {}  // Within its window, every frame in which it is open.

protected:
  virtual void OnInit() {}
  Rect ParentRect;  // What the console leaves to its pages, in pixels from the upper left.
};

// A row of tabs over the running game, and one page at a time below it.
class ConsoleWindow final : public Engine::Component {
public:
  static Ref<ConsoleWindow> CreateInstance();

  template <class T>
  Ref<T> AddSubWindow(const std::string& name) {
    Ref<T> window = NewChild(Engine::ClassOf<T>().Name)->template Add<T>();
    Take(window, name);
    return window;
  }
  Ref<ConsoleSubWindow> ActiveWindow() const;  // None while all are closed.

  void Created() override;
  void Enabled() override { Engine::DebugGui::Draw.Add<&ConsoleWindow::OnGui>(this); }
  void Disabled() override { Engine::DebugGui::Draw.Remove<&ConsoleWindow::OnGui>(this); }

private:
  Ref<Engine::Object> NewChild(const std::string& typeName);
  void Take(const Ref<ConsoleSubWindow>& window, const std::string& name);
  void OnGui(Engine::DebugGui& gui);
  void OnButtonAction(int index);

  Rect mainRect;
  std::vector<Ref<ConsoleSubWindow>> subWindows;
  int activeWindow = -1;
};

// Shows and hides the console, which would lie over the game's own strip: F1, or three fingers at once.
class ConsoleSwitch final : public Engine::Component {
public:
  Ref<ConsoleWindow> Console;
  void Frame() override;
};

}  // namespace Dbg::Con
