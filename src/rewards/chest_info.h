#pragma once

#include <functional>
#include <string>

#include "base/fields.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"
#include "engine/core/component_class.h"
#include "engine/core/object.h"

namespace App::Ui {

// What a chest gives for sure, and what it may give: "Prefabs/Ui/Components/Menu/ChestRewardInfo". Missions, events and
// chapters show it.
class ChestRewardInfo final : public Engine::Component {
public:
  // Each in its row.
  RequiredRef<Engine::Label> LblCoins, LblGems, LblCommons, LblRares, LblEpics, LblLegendaries;
  Ref<Engine::Label> LblUltimates;
  RequiredRef<Engine::Object> LblMayContain, PnlPossibleReward;
  RequiredRef<Engine::Object> LblPossibleRares, LblPossibleEpics, LblPossibleLegendaries;
  Ref<Engine::Object> LblPossibleUltimates;
  FIELDS(LblCoins, LblGems, LblCommons, LblRares, LblEpics, LblLegendaries, LblUltimates, LblMayContain,
         PnlPossibleReward, LblPossibleRares, LblPossibleEpics, LblPossibleLegendaries, LblPossibleUltimates)

  void Show(const std::string& chestId);  // All of it; an Error for a chest that the game database doesn't know.
  void SetGuaranteedReward(int coins, int gems, int commons, int rares, int epics, int legendaries, int ultimates);
  void SetPossibleReward(bool rares, bool epics, bool legendaries, bool ultimates);
};

// Shows its panel to whoever taps or holds it.
class ChestInfoController final : public Engine::Component, public Engine::PressTarget {
public:
  RequiredRef<Engine::Object> PnlChestInfo;
  FIELDS(PnlChestInfo)

  void OnPointerDown(const Engine::PointerEvent&) override;
  void OnPointerUp(const Engine::PointerEvent&) override;
};

// The same for what its screen shows.
class ChestInfoOpener final : public Engine::Component, public Engine::PressTarget {
public:
  std::function<void()> OnOpenAction, OnCloseAction;

  void OnPointerDown(const Engine::PointerEvent&) override;
  void OnPointerUp(const Engine::PointerEvent&) override;
};

}  // namespace App::Ui
