#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/profile.h"
#include "engine/canvas/label.h"
#include "engine/core/object.h"
#include "ui/event.h"

namespace App::Ui {

// Shows an active booster, such as more coins in the arena or faster chests, and its remaining time. The template
// defines the booster type and the text.
class BoosterEventNotification final : public Engine::Component {
public:
  using BoosterTypes = Usr::Data::LiveOpsBooster::BoosterTypes;
  struct RefreshEventParams {
    Lib::Ui::Evt::Types Type = Lib::Ui::Evt::Types::ActionFinished;
    std::string Param;
    FIELDS(Type, Param)
  };

  BoosterTypes BoosterType = BoosterTypes::UNSUPPORTED;
  RequiredRef<Engine::Object> RootGo;  // Visible only while the booster is active.
  Ref<Engine::Label> Description, Countdown;
  // The description's text key. If empty, the booster's factor is shown instead, such as "2X".
  std::string Words;
  std::vector<RefreshEventParams> RefreshEvents;  // The booster is checked again after these UI events.
  FIELDS(BoosterType, RootGo, Description, Countdown, Words, RefreshEvents)

  bool IsActive() const { return RootGo->IsActiveSelf(); }
  void Refresh();
  void Created() override;

private:
  const Usr::Data::LiveOpsBooster* GetActiveBooster() const;
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
};

}  // namespace App::Ui
