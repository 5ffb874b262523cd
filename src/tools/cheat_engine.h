#pragma once

#include <string>
#include <vector>

#include "base/vector.h"
#include "engine/core/component_class.h"
#include "engine/core/object.h"

namespace App {

// Lets testers enter cheat codes during the game by tapping the corners of the screen in a certain order. Nothing on
// the screen indicates this. The codes are defined in the template "Prefabs/Tools/CheatEngine". Pressing X kills the
// opponent's units.
class CheatEngine final : public Engine::Component {
public:
  enum class Corner { TopLeft, TopRight, BottomLeft, BottomRight, Other };
  struct CheatCode {
    std::string Name;
    bool Allowed = true;
    std::vector<Corner> Presses;
    std::vector<Engine::ClipEvent> CheatEvent;  // Which of the functions below to call.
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
  void Restart();  // Opens a message with a button that restarts the game.
  void ForceNewVersion();
  void ToggleTesting();

  static Corner PressedCorner(Vector2 tapPos);
  // Returns null if `presses` doesn't contain any of the codes.
  const CheatCode* MatchingCode(const std::vector<Corner>& presses) const;
  static bool ContainsMatch(const std::vector<Corner>& presses, const std::vector<Corner>& code);

  void Created() override;
  void Frame() override;

private:
  void Run(const CheatCode& code);

  std::vector<Corner> currentPresses;  // The latest presses, oldest first.
};
ENUM_NAMES(CheatEngine::Corner, TopLeft, TopRight, BottomLeft, BottomRight, Other)

}  // namespace App
