/*
 * Runs one chest slot in the arena, from the locked chest through the countdown to the opened one.
 * A full redraw goes through Load, which takes complete slot data and sets price, timer, texts and
 * state from it. Frame handles what changes with time, and OnButtonClick what the player does.
 * Server actions work on the player's profile, which is read back through FindSlot and Convert. A
 * chest that starts or stops unlocking affects the other slots, so such changes end with the
 * arena's RefreshLockedChests. The arena must therefore be set with SetQxArenaContent before the
 * slot gets a chest.
 */
#include "rewards/chest_slot_controller.h"

#include <fmt/format.h>

#include <algorithm>

#include "common/experimentation.h"
#include "data/chest_records.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "engine/core/tween.h"
#include "net/card_actions.h"
#include "res/sound_manager.h"
#include "services/ad_controller.h"
#include "ui/event.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/chest_params.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;
using Usr::Data::ChestSlot;
using enum QxArenaDefs::ChestSlotState;
using DetailType = ChestDetail::DetailType;

// The pointer leads into the profile's own vector. Writing through it changes the profile, and it
// mustn't be kept until a server reply, which can replace the slot.
static ChestSlot* FindSlot(int slotId) {
  std::vector<ChestSlot>& slots = Player().Profile.ChestSlots;
  auto found = std::ranges::find(slots, slotId, &ChestSlot::SlotId);
  return found == slots.end() ? nullptr : &*found;
}

static float GetChestBoost() {
  return Player().Boost(Usr::Data::LiveOpsBooster::BoosterTypes::CHEST_SLOT_COOLDOWN,
                        TimeUtils::UnixTimeNowMilliseconds());
}

// Display

void ChestSlotController::Created() {
  ActionButton->Clicked.Add(this, [this] { OnButtonClick(); });
}

// Takes the data by value, so callers can pass the member `data` itself. `price` must be set
// before ShowPrice, and `boost` is recorded so that UpdateBoost can tell when the duration shown
// here is outdated.
void ChestSlotController::Load(QxChestSlotData newData, bool useAnimatedState) {
  data = std::move(newData);
  boost = GetChestBoost();
  OpenTimer->Reset();
  price = data.PriceToOpenNow(TimeUtils::UnixTimeNowMilliseconds());
  TotalOpenTime->SetText(TimeUtils::MilisecToHours(float(data.ChestData.OpeningDuration)));
  if (!data.ChestType.empty())
    ChestImage->SetSprite(UiManager::Current()->Resources->GetSprite("chests", "battlechest_" + data.ChestType));
  if (data.State == Unlocking && data.OpenningStartTime > 0)
    OpenTimer->Init(data.OpenningStartTime, data.TotalOpenTime, {});
  if (data.State == Open) StateText->SetText(Translate("STR_OPEN"));
  else StateText->SetText(fmt::format("{} {}", Translate("STR_PVP"), data.ArenaIndex + 1));
  ShowPrice();
  ShowState(useAnimatedState);
}

void ChestSlotController::ShowState(bool isAnimated) {
  // In the order of ChestSlotState.
  static constexpr std::string_view stateNames[] = {"Locked", "Unlocking", "Open", "LockedForGems", "Empty"};
  for (const Ref<Engine::Object>& state : States) state->SetActive(state->Name == stateNames[data.State]);
  CardContainer->SetActive(data.State != Empty);
  ActionButton->SetEnabled(data.State != Empty);
  StateText->Owner()->SetActive(data.State == Open || data.State == Locked);
  Ref<Engine::Object> chest = ChestImage->Owner();
  // The animation of an earlier load may still be running. Stopping it and restoring the scale
  // keeps the chest from staying at a size in between when this load isn't animated.
  Engine::StopTweens(*chest);
  chest->SetLocalScale(1);
  if (!isAnimated || data.State == Empty) return;
  constexpr float startScale = 0.4f, duration = 0.45f;
  chest->SetLocalScale(startScale);
  Engine::ScaleTo(chest, {1, 1, 1}, duration)->With(Engine::Ease::OutBack);
  Lib::Snd::SoundManager::Current()->PlaySfx(data.State == Open ? "ChestShake3" : "ChestImpact");
}

const char* ChestSlotController::PriceStyle() const {
  return Player().CanPay({.Hard = price}) ? "title" : "unaffordable";
}

void ChestSlotController::ShowPrice() {
  OpenNowCostText->SetStyle(PriceStyle());
  OpenNowCostText->SetText(TextUtils::GetNumberWithSpacing(price));
  VideoAdIcon->SetActive(data.State == Unlocking && CanWatchAd());
  constexpr int iconPercent = 120;  // In percent of the text size.
  if (paidDetail)
    paidDetail->SetButtonText(
        fmt::format("{} {} {}", Translate("STR_OPEN_NOW"), TextUtils::GetTagForInlineSprite("ico_gems", iconPercent),
                    TextUtils::GetNumberWithSpacing(price)),
        PriceStyle());
}

bool ChestSlotController::CanWatchAd() const {
  return Player().HasFeature(Experimentation::ChestSpeedUpAds) && data.AdWatchesAvailable > 0 &&
         AdHelper::CanShowRewardedVideo();
}

std::string ChestSlotController::GetUnlockText() const {
  constexpr int iconPercent = 120;  // In percent of the text size.
  return fmt::format("{} {} {}", Translate("STR_START_UNLOCK"),
                     TextUtils::GetTagForInlineSprite("ico_time", iconPercent),
                     TimeUtils::MilisecToHours(float(data.ChestData.OpeningDuration)));
}

// Recalculates the chest's times if a booster has started or ended, which can happen at any moment.
void ChestSlotController::UpdateBoost() {
  // Frame calls this again and again for locked chests, so it returns at once unless the factor
  // differs from the recorded one. The Load below records the new factor, which ends the
  // repetition.
  if (boost == GetChestBoost()) return;
  const ChestSlot* slot = FindSlot(data.SlotIndex);
  if (!slot) return;
  // Convert takes the state from the profile, which may replace a LockedForGems set by
  // RefreshLockedState. The arena's refresh afterwards lets that state be worked out again.
  Load(ChestsSlotDataConvertor::Convert(*slot), /*useAnimatedState*/ false);
  if (unlockDetail) unlockDetail->SetButtonText(GetUnlockText());
  arena->RefreshLockedChests();
}

void ChestSlotController::Frame() {
  // A chest that is already unlocking isn't checked for boosters, because its start and end times
  // are stored in the profile.
  if (data.State == Locked || data.State == LockedForGems) return UpdateBoost();
  if (data.State != Unlocking || data.OpenningStartTime < 1) return;
  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  if (data.IsTimeOver(now)) {
    if (paidDetail) paidDetail->Close();  // Prevents the player from paying for a chest that is free now.
    // This changes the controller's copy only. The profile's slot stays as it is, and Convert
    // makes the same correction when the slot is read again.
    data.State = Open;
    data.OpenningStartTime = -1;
    Load(data, /*useAnimatedState*/ true);
    arena->RefreshLockedChests();
  } else if (int newPrice = data.PriceToOpenNow(now); newPrice != price) {
    price = newPrice;
    ShowPrice();
  }
}

// Switches between Locked and LockedForGems, depending on whether a chest is unlocking. The other
// states don't depend on the other slots and are left alone.
void ChestSlotController::RefreshLockedState() {
  if (data.State != Locked && data.State != LockedForGems) return;
  auto state = arena->IsSomeChestUnlocking() ? LockedForGems : Locked;
  if (state == data.State) return;
  data.State = state;
  Load(data, /*useAnimatedState*/ false);
  if (!paidDetail || state != Locked) return;
  // Reopen the details, because their text still says that another chest is unlocking.
  paidDetail->Close();
  // No chest is unlocking at this point, so the click leads to the panel that offers to start the
  // countdown.
  OnButtonClick();
}

// Player actions

void ChestSlotController::OnButtonClick() {
  // OpenNow reads `price` when the player confirms, not when the panel opens, so the price is the
  // one last shown.
  auto openNow = [this] { OpenNow(); };
  if (data.State == Open) {
    OpenChest(/*payWithGems*/ false);
  } else if (data.State == Unlocking) {
    // This state is handled before the arena is asked, so that the chest's own countdown isn't
    // taken for another one's.
    OpenDetail(DetailType::active, {}, openNow);
  } else if (data.State != Empty && arena->IsSomeChestUnlocking()) {
    OpenDetail(DetailType::anotherActive, {}, openNow);
  } else if (data.State != Empty) {
    OpenDetail(DetailType::locked, GetUnlockText(), [this] { StartUnlocking(); });
  }
}

void ChestSlotController::OpenDetail(DetailType type, std::string buttonText, std::function<void()> action) {
  arena->ActivateQuitButton(false);
  ChestDetail::Param param{.Slot = data,
                           .Type = type,
                           .ButtonText = buttonText,
                           .Action = std::move(action),
                           .SpeedUpAction = [this] { SpeedUpOpening(); },
                           .AdAvailable = type == DetailType::active && CanWatchAd()};
  param.OnClose = [this] {
    paidDetail = nullptr;
    arena->ActivateQuitButton(true);
  };
  Ref<ChestDetail> newDetail = Engine::Instantiate(ChestDetailPrefab)->Get<ChestDetail>();
  Ref<Engine::Object> slotsPanel = Owner()->Parent()->Parent();
  // Cover the whole arena.
  newDetail->Open(std::move(param), slotsPanel->Parent() ? slotsPanel->Parent() : slotsPanel);
  if (type == DetailType::locked) {
    unlockDetail = newDetail;
    return;
  }
  paidDetail = newDetail;  // Its button shows the price, which decreases while the chest unlocks.
  // Fills in the button's text, which OnButtonClick leaves empty for these two types.
  ShowPrice();
}

// Updates the slot in the profile and starts the countdown immediately, without waiting for the server. The server's
// response then replaces the slot in the profile.
void ChestSlotController::StartUnlocking() {
  ChestSlot* slot = FindSlot(data.SlotIndex);
  if (!slot) return;
  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  slot->ChestStatus = ChestSlot::Status::Unlocking;
  slot->UnlockingFrom = now;
  // Convert gets TotalOpenTime back as AvailableFrom - UnlockingFrom, so it equals the duration
  // shown on the panel's button.
  slot->AvailableFrom = now + data.ChestData.OpeningDuration;
  Load(ChestsSlotDataConvertor::Convert(*slot), /*useAnimatedState*/ true);
  arena->RefreshLockedChests();

  auto onStarted = [this](const Net::Api::StartUnlockingChestResponse& reply) {
    const ChestSlot* updatedSlot = FindSlot(reply.SlotId);
    if (!updatedSlot) return;
    data = ChestsSlotDataConvertor::Convert(*updatedSlot);  // The times may differ slightly from those set above.
    // Adjusts the running timer without the reset and redraw that Load would do.
    OpenTimer->SetStartEndTime(data.OpenningStartTime, data.TotalOpenTime);
  };
  // Called if the server refuses to unlock the chest. By then, the profile contains the slot's real state again.
  auto onOutdated = IfAlive(this, [this, slotId = data.SlotIndex] { Reload(slotId); });
  Player().Actions->Cards->StartUnlockingChest(data.SlotIndex, {WithQuietInputLock(this, onStarted), onOutdated});
}

void ChestSlotController::OpenNow() {
  Db::Cost cost{.Hard = price};
  if (Player().CanPay(cost)) OpenChest(true);
  else UiMessageBox::OpenNotEnoughResources(cost);
}

void ChestSlotController::OpenChest(bool payWithGems) {
  Data::UserSnapshot::Save();  // Lets the chest window show which cards are new.
  // Holds a Ref and a copy of the ID rather than relying on `this`. The reward window thus opens
  // even if the slot has been destroyed in the meantime, and the chest is still known if `data`
  // has changed.
  auto onOpened = [self = Ref(this), chestId = data.ChestId](const Net::Api::OpenChestResponse& reply) {
    Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::ArenaChestOpened}.Send();
    const Db::SlotChestDefinition* chest = Player().Data.SlotChests.Find(chestId);
    if (reply.Reward.HasReward())
      UiMessageBox::OpenNewChestWindow(reply.Reward, chest ? chest->ChestType : "silver", chest ? chest->Stars : 0,
                                       ChestParams{});
    if (!self) return;
    self->Load(/*newData*/ {}, /*useAnimatedState*/ false);  // The slot is empty now.
    self->arena->RefreshLockedChests();
  };
  // Called if the chest isn't ready on the server yet, for example because the device's clock is fast.
  auto onOutdated = IfAlive(this, [this, slotId = data.SlotIndex] { Reload(slotId); });
  Player().Actions->Cards->OpenChest(data.SlotIndex, payWithGems, {WithInputLock(onOpened), onOutdated});
}

void ChestSlotController::SpeedUpOpening() {
  // The slot's ID is taken before the ad starts, so the request and the reload concern the same
  // slot even if `data` changes meanwhile.
  AdHelper::ShowRewardedVideo(Ads::AdPlaces::RV_ArenaChestSpeedUp, [self = Ref(this), slotId = data.SlotIndex] {
    Player().Actions->Cards->SpeedUpUnlockingChest(slotId,
                                                   WithInputLock(self.Get(), [self, slotId] { self->Reload(slotId); }));
  });
}

// Brings the display back in line with the profile. If the slot is no longer there, the display
// stays as it is.
void ChestSlotController::Reload(int slotId) {
  const ChestSlot* slot = FindSlot(slotId);
  if (!slot) return;
  Load(ChestsSlotDataConvertor::Convert(*slot), /*useAnimatedState*/ true);
  arena->RefreshLockedChests();
}

}  // namespace App::Ui
