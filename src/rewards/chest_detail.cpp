/*
 * Fills a window with the details of a chest slot and reports the player's choice through the
 * callbacks in `param`. Open has to store `param` first, because the Show methods and the button
 * handlers read it. The buttons, the full-screen closer and the timer all lead to Close.
 */
#include "rewards/chest_detail.h"

#include <fmt/format.h>

#include "engine/core/input.h"
#include "ui/event.h"
#include "ui/full_screen_window_closer.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/overlay.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;

void ChestDetail::Open(Param newParam, const Ref<Engine::Object>& parent) {
  param = std::move(newParam);
  // Refers to the member, because `newParam` has already been moved from.
  const QxChestSlotData& slot = param.Slot;
  // The action runs before Close, so OnClose comes after it.
  ActionButton->Clicked.Add(this, [this] {
    param.Action();
    Close();
  });
  auto closeOnTap = [this] {
    Close();
    Engine::Input.DebounceTaps();
  };
  BackButton->Clicked.Add(this, closeOnTap);
  Owner()->Add<Lib::Ui::FullScreenWindowCloser>()->OnClick = closeOnTap;
  // ArenaIndex counts from 0, so index 0 is shown as arena 1.
  ChestName->SetText(
      fmt::format("{} / {} {}", Translate(slot.ChestData.ChestName), Translate("STR_PVP"), slot.ArenaIndex + 1));
  ChestImage->SetSprite(UiManager::Current()->Resources->GetSprite("chests", "battlechest_" + slot.ChestType));
  SetButtonText(param.ButtonText);
  ShowState();
  ShowRewards(slot.ChestData);
  ShowWatchAd();

  Owner()->SetParent(parent, Engine::KeepTransform::Local);
  Owner()->SetLastSibling();
  MakeOverlay(*Owner());
  Engine::Input.DebounceCostlyTaps();
  Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::ArenaChestDetailOpened}.Send();
}

void ChestDetail::ShowState() {
  constexpr float delay = 0.7f;
  bool isLocked = param.Type == DetailType::locked;
  bool isActive = param.Type == DetailType::active;
  StatePanel->SetActive(false);
  // A locked chest never shows this panel. For the others it appears after 0.7 seconds.
  if (!isLocked) Engine::CallLater(this, delay, [this] { StatePanel->SetActive(true); });
  AnotherChestInProgressText->SetActive(!isActive);
  ActiveChestPanel->SetActive(isActive);
  ImgBanner->SetStyle(param.Type == DetailType::anotherActive ? "tray red" : "tray blue");
  // Only an active chest has a running timer, whose callback closes the window.
  if (isActive)
    ActiveChestPanel->Get<OpenTimer>()->Init(param.Slot.OpenningStartTime, param.Slot.TotalOpenTime,
                                             [this] { Close(); });
}

void ChestDetail::ShowRewards(const QxChestData& chest) {
  constexpr float delay = 0.6f;
  // With hints of 20 common, 3 rare and 1 epic card, this is 4 and the total below is "x24".
  int extraCards = chest.HintRare + chest.HintEpic + chest.HintLegendary;
  CoinsText->SetText(fmt::format("{} - {}", TextUtils::GetNumberWithSpacing(chest.CoinsMinCount),
                                 TextUtils::GetNumberWithSpacing(chest.CoinsMaxCount)));
  CardsText->SetText(fmt::format("x{}", chest.HintCommon + extraCards));
  ExtraCardsPanel->SetActive(false);
  // The panel stays hidden, so its labels needn't be filled.
  if (extraCards < 1) return;
  auto showCount = [](const Ref<Engine::Label>& label, int count) {
    // Hides the label's parent, so that whatever surrounds the count disappears with it.
    label->Owner()->Parent()->SetActive(count > 0);
    label->SetText(fmt::format("x{}", count));
  };
  showCount(RareCountText, chest.HintRare);
  showCount(EpicCountText, chest.HintEpic);
  showCount(LegendaryCountText, chest.HintLegendary);
  Engine::CallLater(this, delay, [this] { ExtraCardsPanel->SetActive(true); });
}

void ChestDetail::ShowWatchAd() {
  WatchAdButton->Owner()->Parent()->SetActive(param.AdAvailable);
  if (!param.AdAvailable) return;
  constexpr bool useGrayscale = true;
  WatchAdButton->Initialize(useGrayscale);
  WatchAdButton->Button->Clicked.Add(this, [this] {
    param.SpeedUpAction();
    Close();
  });
  // AdSpeedUpTime is in minutes: 30 gives 1800 seconds.
  int savedSeconds = param.Slot.ChestData.AdSpeedUpTime * 60;
  WatchAdText->SetText("-" + TimeUtils::FormatTime(float(savedSeconds)));
}

void ChestDetail::Close() {
  // Close can be called twice, for example if the action has already closed the window. OnClose
  // must run only once.
  if (Owner()->IsDying()) return;
  Owner()->Destroy();
  // `param` belongs to this component, so this relies on Destroy not deleting it immediately.
  if (param.OnClose) param.OnClose();
}

}  // namespace App::Ui
