#pragma once

#include <string>
#include <vector>

#include "engine/canvas/debug_gui.h"
#include "engine/core/object.h"

namespace Dbg::Con {

// One page of the console.
class ConsoleSubWindow : public Engine::Component {
public:
  std::string Name;  // The text on its tab.
  Vector2 Size;
  bool IsVisible = false;

  void Init(Rect parentRect) {
    ParentRect = parentRect;
    OnInit();
  }
  virtual void OnDraw(Engine::DebugGui&) {}  // Draws the page. Called every frame while the page is open.

protected:
  virtual void OnInit() {}
  Rect ParentRect;  // The console's page area, in pixels from the top left corner.
};

// The debug console: a row of tabs over the running game, with the open page below them.
class ConsoleWindow final : public Engine::Component {
public:
  static Ref<ConsoleWindow> CreateInstance();

  template <class T>
  Ref<T> AddSubWindow(const std::string& name) {
    Ref<T> window = CreateChild(Engine::ClassOf<T>().Name)->template Add<T>();
    AddPage(window, name);
    return window;
  }
  Ref<ConsoleSubWindow> ActiveWindow() const;  // Null if no page is open.

  void Created() override;
  void Enabled() override { Engine::DebugGui::Draw.Add<&ConsoleWindow::OnGui>(this); }
  void Disabled() override { Engine::DebugGui::Draw.Remove<&ConsoleWindow::OnGui>(this); }

private:
  Ref<Engine::Object> CreateChild(const std::string& typeName);
  void AddPage(const Ref<ConsoleSubWindow>& window, const std::string& name);
  void OnGui(Engine::DebugGui& gui);
  void OnButtonAction(int index);

  Rect mainRect;
  std::vector<Ref<ConsoleSubWindow>> subWindows;
  int activeWindow = -1;
};

// Toggles the console with F1 or a three-finger touch. The console is hidden by default, because it covers the HUD.
class ConsoleSwitch final : public Engine::Component {
public:
  Ref<ConsoleWindow> Console;
  void Frame() override;
};

}  // namespace Dbg::Con
