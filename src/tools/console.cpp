/*
 * Draws the debug console in immediate mode, so tabs and the open page are rebuilt on each GUI
 * call and clicks are handled while drawing. Created derives the page area from the screen size
 * and AddPage hands it to each page, so Created has to run before pages are added. The index
 * activeWindow decides which page is drawn. A separate switch component shows or hides the console
 * by toggling its object.
 */
#include "tools/console.h"

#include "engine/core/input.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "engine/draw/camera.h"

namespace Dbg::Con {
namespace {

constexpr float EDGE_GAP = 5, WINDOW_GAP = 80, BUTTON_WIDTH = 200, BUTTON_HEIGHT = 80;
const Engine::DebugGui::Style tabStyle = {.Size = 40, .Background = {0, 0, 0, 0.8f}, .Align = Engine::AlignX::Center};

}  // namespace

Ref<ConsoleWindow> ConsoleWindow::CreateInstance() {
  // Load the template without the game's services, because the gallery (scenes for developers) has none.
  Engine::Templates& templates = Engine::World::Current().Templates;
  return Engine::Instantiate(templates.Load("Prefabs/Lib/Dbg/Console/ConsoleWindow"))->Get<ConsoleWindow>();
}

void ConsoleWindow::Created() {
  auto width = float(Engine::Screen.Width), height = float(Engine::Screen.Height);
  // On a 1920 x 1080 screen this gives {5, 85, 1910, 995}: the tabs fit above it, and it ends at
  // the bottom edge.
  mainRect = {EDGE_GAP, EDGE_GAP + WINDOW_GAP, width - 2 * EDGE_GAP, height - EDGE_GAP - WINDOW_GAP};
}

Ref<Engine::Object> ConsoleWindow::CreateChild(const std::string& typeName) {
  return Engine::Object::New("SubWindow " + typeName, Owner());
}

void ConsoleWindow::AddPage(const Ref<ConsoleSubWindow>& window, const std::string& name) {
  window->Name = name;
  subWindows.push_back(window);
  window->Init(mainRect);
}

Ref<ConsoleSubWindow> ConsoleWindow::ActiveWindow() const {
  // The check has to come before the cast, because -1 would become a huge index.
  return activeWindow < 0 ? nullptr : subWindows[size_t(activeWindow)];
}

void ConsoleWindow::OnGui(Engine::DebugGui& gui) {
  Rect tabArea = {mainRect.x, mainRect.y - WINDOW_GAP, BUTTON_WIDTH, BUTTON_HEIGHT};
  for (size_t i = 0; i < subWindows.size(); i++, tabArea.x += BUTTON_WIDTH) {
    if (gui.Button(tabArea, subWindows[i]->Name, tabStyle)) OnButtonAction(int(i));
  }
  // Looked up after the tabs, so that a click on one takes effect in the same call.
  Ref<ConsoleSubWindow> openPage = ActiveWindow();
  if (!openPage) return;
  gui.BeginWindow({mainRect.x, mainRect.y, openPage->Size.x, openPage->Size.y}, openPage->Name);
  openPage->OnDraw(gui);
  gui.EndWindow();
}

// Opens a page, or closes it if it is already open.
void ConsoleWindow::OnButtonAction(int index) {
  // The old page must be hidden before the index changes, because ActiveWindow() reads the index.
  // If page 1 is open and its tab is pressed, the index becomes -1 and the second lookup returns
  // null.
  if (Ref<ConsoleSubWindow> previousPage = ActiveWindow()) previousPage->IsVisible = false;
  activeWindow = index == activeWindow ? -1 : index;
  if (Ref<ConsoleSubWindow> newPage = ActiveWindow()) newPage->IsVisible = true;
}

void ConsoleSwitch::Frame() {
  const auto touches = Engine::Input.Touches();
  // Requiring the Began phase makes a touch toggle the console once, not in every frame while
  // three fingers are down.
  bool isThirdFingerDown = touches.size() == 3 && touches.back().Phase == Engine::TouchPhase::Began;
  if (Console && (isThirdFingerDown || Engine::Input.WasKeyPressed(Engine::Key::F1)))
    Console->Owner()->SetActive(!Console->Owner()->IsActiveSelf());
}

}  // namespace Dbg::Con
