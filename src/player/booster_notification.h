#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/profile.h"
#include "engine/canvas/label.h"
#include "engine/core/object.h"
#include "ui/event.h"

namespace App::Ui {

// Tells of a booster for as long as it lasts, wherever it helps: more coins in the arena, faster chests. Its template
// says which one, and in what words.
class BoosterEventNotification final : public Engine::Component {
public:
  using BoosterTypes = Usr::Data::LiveOpsBooster::BoosterTypes;
  struct RefreshEventParams {
    Lib::Ui::Evt::Types Type = Lib::Ui::Evt::Types::ActionFinished;
    std::string Param;
    FIELDS(Type, Param)
  };

  BoosterTypes BoosterType = BoosterTypes::UNSUPPORTED;
  RequiredRef<Engine::Object> RootGo;  // Seen only while it lasts.
  Ref<Engine::Label> Description, Countdown;
  std::string Words;                              // A text's key. Without it the description is how often: "2X".
  std::vector<RefreshEventParams> RefreshEvents;  // News of screens after which to look anew.
  FIELDS(BoosterType, RootGo, Description, Countdown, Words, RefreshEvents)

  bool IsActive() const { return RootGo->IsActiveSelf(); }
  void Refresh();
  void Created() override;

private:
  const Usr::Data::LiveOpsBooster* GetActiveBooster() const;
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
};

}  // namespace App::Ui
