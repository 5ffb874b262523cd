#pragma once

#include <string>
#include <vector>

#include "base/vector.h"
#include "engine/core/component_class.h"
#include "engine/core/object.h"

namespace App {

// Taps into the corners of the screen, in the right order, are codes for what testers need in the middle of a game. It
// shows nothing. The codes stand in its template, "Prefabs/Tools/CheatEngine".
class CheatEngine final : public Engine::Component {
public:
  enum class Corner { TopLeft, TopRight, BottomLeft, BottomRight, Other };
  struct CheatCode {
    std::string Name;
    bool Allowed = true;
    std::vector<Corner> Presses;
    std::vector<Engine::ClipEvent> CheatEvent;  // Which of the operations below it calls.
    FIELDS(Name, Allowed, Required(Presses), Required(CheatEvent))
  };
  std::vector<CheatCode> Cheats;
  FIELDS(Cheats)
  CALLABLE(WinGame, KillAllUnits, KillAllTeamUnits, GiveMoreHp, GiveEnemyMoreHp, Restart, ForceNewVersion,
           ToggleTesting)

  void WinGame();
  void KillAllUnits();
  void KillAllTeamUnits(int player);
  void GiveMoreHp();
  void GiveEnemyMoreHp();
  void Restart();  // Asks first.
  void ForceNewVersion();
  void ToggleTesting();

  static Corner PressedCorner(Vector2 tapPos);
  const CheatCode* MatchingCode(const std::vector<Corner>& presses) const;  // None when they are no code.
  static bool ContainsMatch(const std::vector<Corner>& containing, const std::vector<Corner>& contained);

  void Created() override;
  void Frame() override;

private:
  std::vector<Corner> currentPresses;  // The last ones, the oldest first.
};
ENUM_NAMES(CheatEngine::Corner, TopLeft, TopRight, BottomLeft, BottomRight, Other)

}  // namespace App
