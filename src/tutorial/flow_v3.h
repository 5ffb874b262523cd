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

// A new player doesn't see the lobby first: they fight. This leads them into that battle, and there again until it is
// won.
class FlowV3 : public Tracked {
public:
  explicit FlowV3(Lib::Ui::UiContext& context) : context(context) {}

  bool IsTutV3Finished() const;
  bool CanStartNextTutMission() const { return !IsTutV3Finished(); }
  bool CanStartPortalTutorial() const;  // The first league is won, and nobody has shown the player the way on.

  enum class From {
    Boot,    // Before the very first one the player says who they are.
    Lobby,   // They lost, or left.
    Battle,  // From the present of the last fight straight into the next, in the same place.
  };
  void StartFlow(From from, std::function<void()> onFinish = {});

private:
  size_t MissionIndex() const;  // So many are won.
  void StartMission(From from, std::function<void()> onFinish);
  void LoadBattle(const std::function<void()>& onFinish);
  void LoadNextBattle();
  void CloseChest();
  void OnUiEvent(const Lib::Ui::Evt::Event& event);

  Lib::Ui::UiContext& context;
  const std::vector<std::string> flowMissions = {"l00_t00_tut1001"};
};

}  // namespace App::Tut
