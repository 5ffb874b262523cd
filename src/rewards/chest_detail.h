#pragma once

#include <functional>
#include <string>

#include "rewards/chest_slot.h"
#include "ui/button.h"
#include "ui_common/badges.h"
#include "ui_common/watch_ad_button.h"

namespace App::Ui {

// An overlay that covers the arena and shows what one of its chests contains. Lets the player unlock or open the chest.
class ChestDetail final : public Engine::Component {
public:
  enum class DetailType {
    locked,         // The chest can start to unlock.
    active,         // The chest is unlocking.
    anotherActive,  // Another chest is unlocking, so this one can only be opened instantly, with gems.
  };
  struct Param {
    QxChestSlotData Slot;
    DetailType Type = DetailType::locked;
    std::string ButtonText;
    std::function<void()> Action, SpeedUpAction, OnClose;
    bool AdAvailable = false;
  };

  RequiredRef<Lib::Ui::Comp::CButton> ActionButton, BackButton;
  // Lets the player watch an ad to shorten the wait. To hide the button, deactivate its parent.
  RequiredRef<App::Ui::WatchAdButton> WatchAdButton;
  RequiredRef<Engine::Image> ChestImage, ImgBanner;
  RequiredRef<Engine::Label> ChestName, CoinsText, CardsText, RareCountText, EpicCountText, LegendaryCountText,
      ButtonText, WatchAdText;
  RequiredRef<Engine::Object> ExtraCardsPanel, StatePanel, AnotherChestInProgressText, ActiveChestPanel;
  FIELDS(ActionButton, BackButton, WatchAdButton, ChestImage, ImgBanner, ChestName, CoinsText, CardsText, RareCountText,
         EpicCountText, LegendaryCountText, ButtonText, WatchAdText, ExtraCardsPanel, StatePanel,
         AnotherChestInProgressText, ActiveChestPanel)

  void Open(Param newParam, const Ref<Engine::Object>& parent);
  void SetButtonText(const std::string& text, const std::string& style = "title") {
    ButtonText->SetStyle(style);
    ButtonText->SetText(text);
  }
  void Close();

private:
  void ShowState();
  void ShowRewards(const QxChestData& chest);
  void ShowWatchAd();

  Param param;
};

}  // namespace App::Ui
