#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "battle/sim/battle_models.h"
#include "ui/event.h"

namespace Lib::Ui {
struct UiContext;
}

namespace App::Tut {

// Starts the first battle for new players before they see the lobby, and repeats it until they win.
class FlowV3 : public Tracked {
public:
  explicit FlowV3(Lib::Ui::UiContext& context) : context(context) {}

  bool IsTutV3Finished() const;
  bool CanStartNextTutMission() const { return !IsTutV3Finished(); }
  // Returns true if the player has completed the first league, but hasn't learned about the portal to the next one yet.
  bool CanStartPortalTutorial() const;

  enum class Origin {
    Boot,    // The game has just started. Lets the player choose an avatar first, if the server has enabled that.
    Lobby,   // The player lost or left the battle.
    Battle,  // Continues directly from the last battle's chest to the next battle, on the same battlefield.
  };
  void StartFlow(Origin origin, std::function<void()> onFinish = {});

private:
  size_t WonMissionCount() const;  // How many of `flowMissions` the player has won.
  void StartMission(Origin origin, std::function<void()> onFinish);
  void LoadBattle(const std::function<void()>& onFinish);
  void LoadNextBattle();
  void CloseChestWindow();
  void OnUiEvent(const Lib::Ui::Evt::Event& event);

  Lib::Ui::UiContext& context;
  const std::vector<std::string> flowMissions = {"l00_t00_tut1001"};
};

}  // namespace App::Tut
