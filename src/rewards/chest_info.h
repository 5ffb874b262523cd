#pragma once

#include <functional>
#include <string>

#include "base/fields.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"
#include "engine/core/component_class.h"
#include "engine/core/object.h"

namespace App::Ui {

// Lists a chest's guaranteed and possible contents. The template is
// "Prefabs/Ui/Components/Menu/ChestRewardInfo". Used for missions, events and chapters.
class ChestRewardInfo final : public Engine::Component {
public:
  // Each label is in its own row.
  RequiredRef<Engine::Label> LblCoins, LblGems, LblCommons, LblRares, LblEpics, LblLegendaries;
  Ref<Engine::Label> LblUltimates;
  RequiredRef<Engine::Object> LblMayContain, PnlPossibleReward;
  RequiredRef<Engine::Object> LblPossibleRares, LblPossibleEpics, LblPossibleLegendaries;
  Ref<Engine::Object> LblPossibleUltimates;
  FIELDS(LblCoins, LblGems, LblCommons, LblRares, LblEpics, LblLegendaries, LblUltimates, LblMayContain,
         PnlPossibleReward, LblPossibleRares, LblPossibleEpics, LblPossibleLegendaries, LblPossibleUltimates)

  void Show(const std::string& chestId);  // Throws an Error if the game database doesn't contain the chest.
  void SetGuaranteedReward(int coins, int gems, int commons, int rares, int epics, int legendaries, int ultimates);
  void SetPossibleReward(bool rares, bool epics, bool legendaries, bool ultimates);
};

// Shows a panel while this object is touched, and for a few seconds after a tap.
class ChestInfoController final : public Engine::Component, public Engine::PressTarget {
public:
  RequiredRef<Engine::Object> PnlChestInfo;
  FIELDS(PnlChestInfo)

  void OnPointerDown(const Engine::PointerEvent&) override;
  void OnPointerUp(const Engine::PointerEvent&) override;
};

// Like ChestInfoController, but with callbacks that show and hide the information.
class ChestInfoOpener final : public Engine::Component, public Engine::PressTarget {
public:
  std::function<void()> OnOpenAction, OnCloseAction;

  void OnPointerDown(const Engine::PointerEvent&) override;
  void OnPointerUp(const Engine::PointerEvent&) override;
};

}  // namespace App::Ui
