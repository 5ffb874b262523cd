#pragma once

#include <functional>
#include <string>
#include <vector>

#include "rewards/chest_detail.h"
#include "ui/controller.h"
#include "ui_common/badges.h"

namespace App::Db {
struct Reward;
}

namespace App::Ui {

// A chest slot in the arena. Chests take hours to unlock, one at a time. Gems and ads shorten the wait.
class ChestSlotController final : public Lib::Ui::Controller {
public:
  RequiredRef<Lib::Ui::Comp::CButton> ActionButton;
  RequiredRef<Engine::Object> CardContainer;  // Contains everything that belongs to a chest.
  RequiredRef<Engine::Image> ChestImage;
  RequiredRef<Engine::Label> StateText, OpenNowCostText, TotalOpenTime;
  RequiredRef<Engine::Object> VideoAdIcon;
  RequiredRef<App::Ui::OpenTimer> OpenTimer;
  std::vector<Ref<Engine::Object>> States;  // Each object is visible only in the state that it is named after.
  RequiredRef<Engine::Object> ChestDetailPrefab;
  FIELDS(ActionButton, CardContainer, ChestImage, StateText, OpenNowCostText, TotalOpenTime, VideoAdIcon, OpenTimer,
         Required(States), ChestDetailPrefab)

  void SetQxArenaContent(IQxArenaContent& newArena) { arena = &newArena; }
  void Load(QxChestSlotData data, bool useAnimatedState);
  const QxChestSlotData& Data() const { return data; }
  void RefreshLockedState();  // Call this when another chest has started or finished unlocking.

  void LanguageChanged(const std::string&) override { Load(data, false); }
  void Created() override;
  void Frame() override;

private:
  void ShowState(bool isAnimated);
  void ShowPrice();
  void UpdateBoost();
  std::string GetUnlockText() const;
  const char* PriceStyle() const;  // Red if the player can't afford the price.
  bool CanWatchAd() const;

  void OnButtonClick();
  void OpenDetail(ChestDetail::DetailType type, std::string buttonText, std::function<void()> action);
  void StartUnlocking();
  void OpenNow();
  void OpenChest(bool payWithGems);
  void SpeedUpOpening();
  void Reload(int slotId);

  QxChestSlotData data;
  IQxArenaContent* arena = nullptr;
  int price = 0;
  float boost = 1;                // The booster factor that applied when `data` was calculated.
  Ref<ChestDetail> paidDetail;    // The visible panel, if its chest can be opened instantly with gems.
  Ref<ChestDetail> unlockDetail;  // The visible panel, if its chest can start to unlock.
};

}  // namespace App::Ui
