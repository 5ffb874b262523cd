#pragma once

#include <functional>
#include <string>

#include "rewards/chest_slot.h"
#include "ui/button.h"
#include "ui_common/badges.h"
#include "ui_common/watch_ad_button.h"

namespace App::Ui {

// What is in a chest that waits in the arena, and what can be done with it. It lies over the arena until it is closed.
class ChestDetail final : public Engine::Component {
public:
  enum class DetailType {
    locked,         // It can start to unlock.
    active,         // It unlocks.
    anotherActive,  // Another one does: this one opens only at once, for gems.
  };
  struct Param {
    QxChestSlotData Slot;
    DetailType Type = DetailType::locked;
    std::string ButtonText;
    std::function<void()> Action, SpeedUpAction, OnClose;
    bool AdAvailable = false;
  };

  RequiredRef<Lib::Ui::Comp::CButton> ActionButton, BackButton;
  RequiredRef<App::Ui::WatchAdButton> WatchAdButton;  // Shown with all that is on its parent.
  RequiredRef<Engine::Image> ChestImage, ImgBanner;
  RequiredRef<Engine::Label> ChestName, CoinsText, CardsText, RareCountText, EpicCountText, LegendaryCountText,
      ButtonText, WatchAdText;
  RequiredRef<Engine::Object> ExtraCardsPanel, StatePanel, AnotherChestInProgressText, ActiveChestPanel;
  FIELDS(ActionButton, BackButton, WatchAdButton, ChestImage, ImgBanner, ChestName, CoinsText, CardsText, RareCountText,
         EpicCountText, LegendaryCountText, ButtonText, WatchAdText, ExtraCardsPanel, StatePanel,
         AnotherChestInProgressText, ActiveChestPanel)

  void Open(Param param, const Ref<Engine::Object>& parent);
  void SetButtonText(const std::string& text, const std::string& style = "title") {
    ButtonText->SetStyle(style);
    ButtonText->SetText(text);
  }
  void Close();

private:
  void ShowState();
  void ShowRewards(const QxChestData& chest);
  void ShowWatchAd();

  Param shown;
};

}  // namespace App::Ui
