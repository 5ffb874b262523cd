/*
 * Turns taps on the screen corners, a key press or a typed command into cheats. Taps are collected
 * in Frame until they contain a cheat code, whose events are then called by name on the object
 * that owns the engine. Typed commands reach the same object through Cheat, which first makes sure
 * that it exists. The battle cheats are forwarded to BattleCheats, while the others act on the
 * root, the session or the test manager.
 */
#include "tools/cheat_engine.h"

#include <algorithm>
#include <cstdlib>

#include "engine/canvas/canvas.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "net/session.h"
#include "startup/root.h"
#include "tools/battle_cheats.h"
#include "tools/register.h"
#include "tools/test_scenario.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/message_windows.h"

namespace App {

void CheatEngine::Created() { Owner()->SetActive(false); }  // StartCheats enables it for testers.

// Keeps the last 10 presses between frames. An 11th is still compared with the codes before the
// oldest is dropped, so a longer code could never match.
void CheatEngine::Frame() {
  if (Engine::Input.WasPressed()) {
    constexpr size_t maxPresses = 10;
    currentPresses.push_back(PressedCorner(Engine::Input.Pointer()));
    if (const CheatCode* code = MatchingCode(currentPresses); code && code->Allowed) {
      // Cleared before the cheat runs, so the same taps can't trigger it again with the next
      // press, even if Run throws.
      currentPresses.clear();
      Run(*code);
    }
    if (currentPresses.size() > maxPresses) currentPresses.erase(currentPresses.begin());
  }
  constexpr int rightSide = 1;
  if (Engine::Input.WasKeyPressed(static_cast<Engine::Key>('x'))) KillAllTeamUnits(rightSide);
}

// Calls the events in their listed order. If one is unknown, the effects of those before it
// remain.
void CheatEngine::Run(const CheatCode& code) {
  for (const Engine::ClipEvent& event : code.CheatEvent) {
    if (!Owner()->Call(event))
      throw Error("The cheat \"" + code.Name + "\" calls the unknown function \"" + event.Call + "\".");
  }
}

// The y axis points up. On a screen of 1000 x 800, each corner measures 100 x 100, so a tap at
// (50, 750) is TopLeft and one at (500, 750) is Other. Other is recorded too, so a stray tap
// interrupts a code.
CheatEngine::Corner CheatEngine::PressedCorner(Vector2 tapPos) {
  auto width = float(Engine::Screen.Width), height = float(Engine::Screen.Height);
  float cornerWidth = width / 10, cornerHeight = height / 8;
  bool isLeft = tapPos.x < cornerWidth;
  bool isRight = tapPos.x > width - cornerWidth;
  bool isTop = tapPos.y > height - cornerHeight;
  bool isBottom = tapPos.y < cornerHeight;
  if (isTop && isLeft) return Corner::TopLeft;
  if (isTop && isRight) return Corner::TopRight;
  if (isBottom && isLeft) return Corner::BottomLeft;
  if (isBottom && isRight) return Corner::BottomRight;
  return Corner::Other;
}

// If several codes match, the first in Cheats wins. The result points into Cheats, so it must not
// be used after that list changes.
const CheatEngine::CheatCode* CheatEngine::MatchingCode(const std::vector<Corner>& presses) const {
  auto match =
      std::ranges::find_if(Cheats, [&](const CheatCode& code) { return ContainsMatch(presses, code.Presses); });
  return match == Cheats.end() ? nullptr : &*match;
}

// Returns true if the presses contain the code. Only checks the first position where the code could begin.
bool CheatEngine::ContainsMatch(const std::vector<Corner>& presses, const std::vector<Corner>& code) {
  // An empty code has no front element to read, so it never matches.
  if (code.empty()) return false;
  auto start = std::ranges::find(presses, code.front());
  // The size check must come first, because std::equal reads as many presses as the code has. It
  // also covers a missing first corner, where start is the end and 0 presses remain. With the
  // presses Other, TopLeft, TopRight and the code TopLeft, TopRight, start is at index 1 and the 2
  // remaining presses match.
  return size_t(presses.end() - start) >= code.size() && std::equal(code.begin(), code.end(), start);
}

void CheatEngine::WinGame() { BattleCheats::WinGame(); }
void CheatEngine::KillAllUnits() { BattleCheats::KillAllUnits(); }
void CheatEngine::KillAllTeamUnits(int player) { BattleCheats::KillAllTeamUnits(player); }
void CheatEngine::GiveMoreHp() { BattleCheats::GiveMoreHp(); }
void CheatEngine::GiveEnemyMoreHp() { BattleCheats::GiveEnemyMoreHp(); }

// Only opens a window. The restart happens on confirmation, and the root is looked up at that
// moment rather than when the window opens.
void CheatEngine::Restart() {
  Ui::MessageParams message{.Message = "You have already restarted.",
                            .OnConfirmClick = [] { Root::Instance()->Restart(); }};
  Lib::Ui::UiManager::Current()->WindowManager.OpenWindow("MessageWindow", message);
}

// Makes the game react as if the server had announced a new version of the game database.
void CheatEngine::ForceNewVersion() {
  if (Game().Session) Game().Session->FireWorldUpdate("");
}

// Without a test manager, the game isn't restarted either.
void CheatEngine::ToggleTesting() {
  Ref<TestManager> tests = Engine::World::Current().Get<TestManager>();
  if (!tests) return;
  tests->ToggleTests();
  Root::Instance()->Restart();
}

// Can be called repeatedly, since an existing engine is kept.
void StartCheats(Engine::World& world) {
  if (world.Get<CheatEngine>()) return;
  Ref<Engine::Object> cheats = Engine::Instantiate(world.Templates.Load("Prefabs/Tools/CheatEngine"));
  cheats->Name = "CheatEngine";  // Objects with this name survive restarts.
  cheats->Keep();
  // Has to follow the instantiation, because Created switches the object off.
  cheats->SetActive(true);
}

// The first argument names the function and the second is its number: "KillAllTeamUnits" and "1"
// target the right side. A number that is missing or isn't numeric becomes 0. Without arguments,
// this only starts the engine.
std::string Cheat(const std::vector<std::string>& arguments) {
  StartCheats(Engine::World::Current());
  if (arguments.empty()) return "";
  Engine::ClipEvent event{.Call = arguments[0], .Number = arguments.size() > 1 ? std::atoi(arguments[1].c_str()) : 0};
  if (!Engine::World::Current().Get<CheatEngine>()->Owner()->Call(event))
    throw Error("there is no cheat \"" + arguments[0] + "\"");
  return "";
}

}  // namespace App
