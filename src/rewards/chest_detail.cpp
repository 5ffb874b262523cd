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

void ChestDetail::Open(Param param, const Ref<Engine::Object>& parent) {
  shown = std::move(param);
  const QxChestSlotData& slot = shown.Slot;
  ActionButton->Clicked.Add(this, [this] {
    shown.Action();
    Close();
  });
  auto putAway = [this] {
    Close();
    Engine::Input.DebounceTaps();
  };
  BackButton->Clicked.Add(this, putAway);
  Owner()->Add<Lib::Ui::FullScreenWindowCloser>()->OnClick = putAway;
  ChestName->SetText(
      fmt::format("{} / {} {}", Translate(slot.ChestData.ChestName), Translate("STR_PVP"), slot.ArenaIndex + 1));
  ChestImage->SetPicture(UiManager::Current()->Resources->GetSprite("chests", "battlechest_" + slot.ChestType));
  SetButtonText(shown.ButtonText);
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
  bool isLocked = shown.Type == DetailType::locked, isActive = shown.Type == DetailType::active;
  StatePanel->SetActive(false);
  if (!isLocked) Engine::CallLater(this, delay, [this] { StatePanel->SetActive(true); });
  AnotherChestInProgressText->SetActive(!isActive);
  ActiveChestPanel->SetActive(isActive);
  ImgBanner->SetStyle(shown.Type == DetailType::anotherActive ? "tray red" : "tray blue");
  if (isActive)
    ActiveChestPanel->Get<OpenTimer>()->Init(shown.Slot.OpenningStartTime, shown.Slot.TotalOpenTime,
                                             [this] { Close(); });
}

void ChestDetail::ShowRewards(const QxChestData& chest) {
  constexpr float delay = 0.6f;
  int extra = chest.HintRare + chest.HintEpic + chest.HintLegendary;
  CoinsText->SetText(fmt::format("{} - {}", TextUtils::GetNumberWithSpacing(chest.CoinsMinCount),
                                 TextUtils::GetNumberWithSpacing(chest.CoinsMaxCount)));
  CardsText->SetText(fmt::format("x{}", chest.HintCommon + extra));
  ExtraCardsPanel->SetActive(false);
  if (extra < 1) return;
  auto show = [](const Ref<Engine::Label>& label, int count) {
    label->Owner()->Parent()->SetActive(count > 0);
    label->SetText(fmt::format("x{}", count));
  };
  show(RareCountText, chest.HintRare);
  show(EpicCountText, chest.HintEpic);
  show(LegendaryCountText, chest.HintLegendary);
  Engine::CallLater(this, delay, [this] { ExtraCardsPanel->SetActive(true); });
}

void ChestDetail::ShowWatchAd() {
  WatchAdButton->Owner()->Parent()->SetActive(shown.AdAvailable);
  if (!shown.AdAvailable) return;
  WatchAdButton->Initialize(true);
  WatchAdButton->Button->Clicked.Add(this, [this] {
    shown.SpeedUpAction();
    Close();
  });
  WatchAdText->SetText("-" + TimeUtils::FormatTime(float(shown.Slot.ChestData.AdSpeedUpTime) * 60));
}

void ChestDetail::Close() {
  if (Owner()->IsDying()) return;
  Owner()->Destroy();
  if (shown.OnClose) shown.OnClose();
}

}  // namespace App::Ui
