/*
 * Runs the window of a live event: it shows the reward tiers, keeps timers and buttons in step
 * with the event model, and turns taps into battles, server requests or further windows. Created
 * wires the buttons, and Init must supply the model before the window starts to open, because the
 * opening handler already reads it. Draw refreshes the whole view from Init and on model updates,
 * while a coroutine refreshes the timers and the button state once a second. Requests share one
 * input lock name, and skipping or refilling first checks that the player can pay, leading to the
 * shop otherwise.
 */
#include "events/event_controller.h"

#include <algorithm>
#include <utility>

#include "battle/screens/versus_launcher.h"
#include "common/experimentation.h"
#include "data/user.h"
#include "engine/core/input.h"
#include "inbox/inbox_controller.h"
#include "inbox/message_windows.h"
#include "net/event_actions.h"
#include "player/hud_helper.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/chest_data.h"
#include "ui_common/chest_params.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/ui_utils.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

using Lib::Ui::Translate;
constexpr auto EventInputLock = "EventController";

constexpr Vector2 CardCountPosition = {34, 126};  // Keeps the number of copies from covering the card's name.

// Links creation and scrolling: CreateRewardItem gives an item this name, and ScrollToItem later
// finds it by the same name. Indexes start at 0, so the third tier is "ProgressReward_2". Both
// sides must keep using this function.
static std::string GetItemName(int tierIndex) { return "ProgressReward_" + std::to_string(tierIndex); }

void EventController::Created() {
  WindowController::Created();
  factory = Get<EventRewardFactory>();
  eventView = Get<EventView>();
  staminaController = Owner()->FindInChildren<StaminaController>(Engine::Include::Inactive);
  // The layout of the rewards depends on the size of the window, which isn't known until it opens.
  eventView->OpenStart.Add(this, [this](Lib::Ui::Window&) { ShowRewards(); });
  // Stops drawing the lobby, because this window covers it.
  eventView->OpenFinished.Add(this, [](Lib::Ui::Window&) { UiUtils::DisableCurrentMainFrame(); });
  UiUtils::KeepHudAbove(*this);
  eventView->ClaimButton->Clicked.Add<&EventController::HandleClaimClick>(this);
  // HandleFightClick is virtual, and a call through a pointer to a virtual member still
  // dispatches, so a derived window only has to override it to change what this button does.
  eventView->FightButton->Clicked.Add<&EventController::HandleFightClick>(this);
  eventView->SkipButton->Clicked.Add<&EventController::HandleSkipClick>(this);
  eventView->StaminaButton->Clicked.Add<&EventController::HandleRefillStaminaClick>(this);
  eventView->BackButton->Clicked.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
  // This button is optional in the view, unlike the ones above, which are used without a check.
  if (eventView->LimitedOfferBtn)
    eventView->LimitedOfferBtn->Clicked.Add<&EventController::HandleLimitedOfferClick>(this);
}

// Undoes the DisableCurrentMainFrame call made when the window finished opening. Without it the
// lobby would stay undrawn after this window is gone.
void EventController::Destroyed() { UiUtils::EnableCurrentMainFrame(); }

// The model is stored first, because the expiry check, Draw and the coroutine all read it. The
// cast throws std::bad_any_cast if the parameter holds anything but an EventModelPtr.
void EventController::Init(const std::any& param) {
  eventModel = std::any_cast<EventModelPtr>(param);
  eventView->Theme->Show(eventModel->Data().EventSkin);
  auto shouldStayOpen = [this] {
    Ref<MainHudController> hud = HudHelper::GetHud();
    // Claiming the last reward may end the event. Don't close the window before the player has seen that reward.
    bool isRewardSeen =
        !Context->WindowManager->IsOpen(KvUiConfig::Window::ChestRewardWindow) && !(hud && hud->IsCounting());
    // An expired event keeps the window open only while its reward is still being shown. For
    // example, if time runs out with the chest window open, isRewardSeen is false and the window
    // stays; once the chest window is closed and the HUD has stopped counting, the result turns
    // false.
    return eventModel->IsOngoing() || !isRewardSeen;
  };
  CloseWhenExpired(*this, shouldStayOpen, "STR_MISSED_EVENT");
  ChestInfoTooltip->Owner()->SetActive(false);
  Draw();
  eventModel->OnUpdate.Add<&EventController::Draw>(this);
  Engine::Run(this, UpdateEverySecond());
}

// Must be repeatable, because it runs again on model updates: ShowRewards reuses the items it has
// already created, and InitLimitedOffer starts from a cleared offer. DoCustomInit comes last, so
// that a derived window can adjust a view that is already filled.
void EventController::Draw() {
  ShowRewards();
  eventView->SetTimeLeft(Translate("STR_ENDS_IN"), eventModel->GetTimeLeftInSec());
  eventView->NameText->SetText(Translate(eventModel->Data().Name));
  InitLimitedOffer();
  SetViewToCurrentState();
  staminaController->Set(eventModel);
  DoCustomInit();
}

// Brings the items in line with the model and scrolls to the tier that matters next. Called from
// Draw, when the window starts to open, and when its width changes. With tiers 0 to 4, tier 1
// claimed last and tier 2 claimable, items 0 and 1 become claimed, item 2 is offered for claiming,
// and later items are left as they are.
void EventController::ShowRewards() {
  int lastClaimedTier = eventModel->Active().RewardTierClaimed;
  int claimableTier = eventModel->GetRewardTierIndexForClaim();
  for (int i = 0; i < int(eventModel->Data().RewardTiers.size()); i++) {
    // Items are created only on the first pass. The loop counts up from 0 and adds one whenever it
    // reaches the end of the list, so an item's position in the list is its tier index.
    if (i == int(rewardItemList.size())) CreateRewardItem(i);
    if (i <= lastClaimedTier) rewardItemList[size_t(i)]->SetClaimed();
    else if (i == claimableTier) rewardItemList[size_t(i)]->SetForClaim();
  }
  // A negative claimableTier means that nothing can be claimed. The view then moves to the tier
  // being worked on: after tier 1 was claimed last, that is tier 2.
  int nextTier = claimableTier >= 0 ? claimableTier : lastClaimedTier + 1;
  eventView->SetRewards(rewardItemList, *eventModel);
  eventView->ScrollToItem(GetItemName(nextTier));
}

// Appends the item for one tier. Call it only with tierIndex equal to the current length of
// rewardItemList, because other methods use the tier index to look up the item.
void EventController::CreateRewardItem(int tierIndex) {
  const Db::LiveOpsEventTier& tier = eventModel->Data().RewardTiers[size_t(tierIndex)];
  Ref<EventReward> item = rewardItemList.emplace_back(factory->CreateEventProgressReward(tier, *eventModel));
  item->Owner()->Name = GetItemName(tierIndex);
  // Only card rewards need another scale and another place for the count. The search includes
  // inactive children, so a card that is currently hidden is found too.
  if (item->Owner()->FindInChildren<CardController>(Engine::Include::Inactive)) {
    item->SetIconScale(EventReward::CardIconScale);
    item->CountText->Get<Engine::Rectangle>()->SetAnchoredPosition(CardCountPosition);
  }
  eventView->AddRewardItem(*item);
  // The tooltip actions are set only for tiers with a chest, and only for players who have the
  // feature.
  if (tier.ChestId.empty() || !Player().HasFeature(Experimentation::EventChestsInfo)) return;
  item->SetChestInfoActions(
      [this, chestId = tier.ChestId] {
        ChestInfoTooltip->Owner()->SetActive(true);
        ChestInfoTooltip->Show(chestId);
      },
      [this] { ChestInfoTooltip->Owner()->SetActive(false); });
}

// Works out which buttons and texts fit the moment. It runs every second as well as from Draw,
// because several of these values depend only on the clock and change without a model update.
void EventController::SetViewToCurrentState() {
  // Events scored by points are never won, because players can always score more.
  EventMode mode{.HasClaim = eventModel->GetRewardTierIndexForClaim() >= 0,
                 .IsWon = eventModel->MaxPointsReached() && !eventModel->IsScorePointsEvent(),
                 .IsOver = eventModel->GetTimeLeftInSec() <= 0,
                 .IsWaiting = eventModel->GetTimeLeftUntilNextPhaseInSec() > 0};
  // The price is requested only if the event supports skipping. Otherwise it stays zero in both
  // currencies, which makes CanSkip false and leaves the button text alone.
  Db::Cost skippingCost = eventModel->SupportSkip() ? eventModel->GetSkippingCost() : Db::Cost{};
  mode.CanSkip =
      (skippingCost.Hard > 0 || skippingCost.Soft > 0) && !Player().HasFeature(Experimentation::HideLiveOpsSkipButton);
  // Only one price fits on the button, and gems take precedence: a cost of 10 Hard and 500 Soft is
  // shown as 10 gems.
  if (skippingCost.Hard > 0) eventView->SetSkipButtonText(Translate("STR_SKIP"), "ico_gems", skippingCost.Hard);
  else if (skippingCost.Soft > 0) eventView->SetSkipButtonText(Translate("STR_SKIP"), "ico_coins", skippingCost.Soft);
  eventView->SetMode(mode);
  // The previous value is kept to detect the moment when the claim button goes away. hasClaim
  // starts as false, so the first call after opening never blocks taps.
  bool hadClaim = hasClaim;
  hasClaim = mode.HasClaim;
  // The fight button has appeared where the claim button was. Ignore the second tap of a double tap.
  constexpr float doubleTapDuration = 0.7f;
  if (hadClaim && !hasClaim) Engine::Input.DebounceTaps(doubleTapDuration);
}

// Looks after everything that changes without a model update: the window's width and the passing
// of time.
Engine::Coroutine EventController::UpdateEverySecond() {
  co_await Engine::NextFrame();
  // Starting from 0 makes the first pass arrange the rewards as soon as the viewport has a width.
  // Later passes skip this work, and the scrolling that comes with it, unless the width differs.
  float arrangedWidth = 0;
  while (true) {
    // Arrange the rewards again if the width of the window has changed.
    float width = eventView->ScrollRect->Viewport->Size().x;
    if (width != arrangedWidth) {
      arrangedWidth = width;
      ShowRewards();
    }
    eventView->SetTimeLeft(Translate("STR_ENDS_IN"), eventModel->GetTimeLeftInSec());
    eventView->SetNextPhaseTimeLeft(Translate("STR_NEXT_PHASE_STARTS"), eventModel->GetTimeLeftUntilNextPhaseInSec());
    SetViewToCurrentState();
    // Waits in real time, as the countdowns follow the clock.
    co_await Engine::RealSeconds(1);
  }
}

// Checks stamina first, so no opponent is requested for a fight the player can't start. With a
// cost of 2 and 1 left, the refill message opens instead. A PvE mission is launched at once,
// because the model knows the mission; other battles first need an opponent from the server.
void EventController::HandleFightClick() {
  const std::string& eventId = eventModel->Active().Id;
  if (eventModel->GetCurrentStamina() < eventModel->Data().StaminaCost)
    return OpenStaminaConfirmationWindow("STR_NO_STAMINA");
  if (eventModel->IsPveMission())
    return VersusWindowLauncher::LaunchForEventBattle(eventId, eventModel->GetMissionId());
  // Although eventId is a reference here, the capture copies the string, so the callback doesn't
  // depend on the model when the reply arrives.
  auto onResponse = [eventId](const auto& reply) { VersusWindowLauncher::LaunchForEventBattle(eventId, reply); };
  Player().Actions->Events->GetEventCandidate(eventId, WithInputLock(this, onResponse, EventInputLock));
}

// Claims the next reward. Looks it up before sending the request, because by the time the response arrives, the model
// already refers to the following reward.
void EventController::HandleClaimClick() {
  int tierIndex = eventModel->GetRewardTierIndexForClaim();
  // Without a claimable tier the index is negative and must not be used to look up a tier or an
  // item.
  if (tierIndex < 0) return;
  const Db::LiveOpsEventTier& tier = eventModel->Data().RewardTiers[size_t(tierIndex)];
  eventView->ScrollToItem(GetItemName(tierIndex));
  bool hasChest = !tier.ChestId.empty();
  // Coins and gems fly out at once, without waiting for the server. A tier with a chest has its
  // own window for this, which opens with the reply.
  if (!hasChest) factory->CreateClaimEffect(tier.SC, tier.HC, rewardItemList[size_t(tierIndex)]->Owner());
  auto onClaimed = [&tier](const Net::Api::ClaimLiveOpsRewardResponse& reply) {
    if (EventUtils::IsRewardInChest(tier)) EventUtils::OpenEventChest(reply, /*onClose*/ {});
  };
  Data::UserSnapshot::Save();  // Lets the chest window show which cards are new.
  // Without a chest, the claim effect is already visible, so the spinner appears only if the response is slow.
  auto callback = hasChest ? WithInputLock(onClaimed, EventInputLock) : WithQuietInputLock(onClaimed, EventInputLock);
  Player().Actions->Events->ClaimLiveOpsReward(eventModel->Active().Id, callback);
}

// Pays to skip a step of the event. The price is read again at the tap rather than taken from the
// button, and a player who can't pay is sent to the shop without a request.
void EventController::HandleSkipClick() {
  Db::Cost cost = eventModel->GetSkippingCost();
  if (!Player().CanPay(cost)) return OpenShop(cost);
  auto onSkipped = [](const auto& reply) {
    // The contents of the reply are stored before the chest window opens. The callback reaches
    // both through Game(), so it doesn't need this controller.
    Game().PersistentData->PushData(KvUiConfig::DataKey::ChestData, Data::ChestData(reply));
    Game().WindowManager->OpenWindow(KvUiConfig::Window::ChestRewardWindow, ChestParams{}, {.AddBg = false});
  };
  Data::UserSnapshot::Save();  // Lets the chest window show which cards are new.
  Player().Actions->Events->SkipLiveOpsStep(eventModel->Active().Id, WithInputLock(onSkipped, EventInputLock));
}

void EventController::HandleRefillStaminaClick() { OpenStaminaConfirmationWindow("STR_AGREE_ON_BUYING_STAMINA"); }

// Asks before buying stamina. The caller picks the text: one for a fight without enough stamina,
// another for a tap on the stamina button.
void EventController::OpenStaminaConfirmationWindow(const std::string& textId) {
  Db::Cost cost{.Soft = eventModel->Data().RefreshCostSc, .Hard = eventModel->Data().RefreshCostHc};
  auto onConfirmed = [this, cost] {
    // The balance is checked on confirmation, not when the message opens, because it may have
    // changed in between.
    if (!Player().CanPay(cost)) return OpenShop(cost);
    Player().Actions->Events->RefillLiveOpsRestriction(eventModel->Active().Id, WithInputLock([] {}, EventInputLock));
  };
  UiMessageBox::OpenYesNoMessage(
      Translate(textId, {{"value", TextUtils::GetNumberWithSpacing(cost.Hard)},
                         {"minutes", std::to_string(staminaController->GetMinutesToNextStamina())}}),
      "STR_REFILL", IfAlive(this, onConfirmed));
}

// Gems decide the shop category if both currencies are part of the cost. The flow carries this
// window's name, so that the player can be led back here from the shop.
void EventController::OpenShop(const Db::Cost& cost) {
  auto flow = NotEnoughResFlow::BackTo(Name());
  std::string category = cost.Hard > 0 ? "GemsShopCategory" : "CoinsShopCategory";
  UiMessageBox::OpenNotEnoughResources(cost, [=] { HudHelper::OpenShop(category, flow); });
}

// Clears the old offer before searching, so that the button stays hidden if the inbox no longer
// has an offer for this event.
void EventController::InitLimitedOffer() {
  limitedOffer.reset();
  eventView->SetLimitedOffer(false);
  Player().Profile.Inbox.Accept(*this);  // Calls Visit for each offer.
}

// Keeps an offer if one of its types is tied to the ID of the active event. If several offers
// match, the last one visited replaces the others.
void EventController::Visit(const Usr::Data::ShopOfferMessage& message) {
  bool isForThisEvent = std::ranges::any_of(
      message.OfferTypes, [&](const auto& offerType) { return offerType.second == eventModel->Active().Id; });
  if (!isForThisEvent) return;
  // Share ownership of the message, because the inbox may change while this window is open.
  const auto& inbox = Player().Profile.Inbox.Messages;
  limitedOffer = std::static_pointer_cast<const Usr::Data::ShopOfferMessage>(inbox.at(message.Id));
  eventView->SetLimitedOffer(true);
}

void EventController::HandleLimitedOfferClick() {
  if (!limitedOffer) return;
  // The callback may run after this window is gone. It therefore holds the inbox controller and
  // the message ID itself, and touches the window only if it still exists.
  auto markAsSeen = [self = Ref(this), inbox = Context->InboxController, id = limitedOffer->Id] {
    inbox->SaveMessageId(id);
    if (self) self->InitLimitedOffer();
  };
  // Buying and refusing are treated alike: either way the offer counts as seen, and the search for
  // an offer runs again.
  SpecialDealParams params{limitedOffer, /*OnBought*/ markAsSeen, /*OnRefuse*/ markAsSeen,
                           SpecialDealParams::DisplayLocations::Event};
  Context->WindowManager->OpenWindow(KvUiConfig::Window::ShopSpecialDealWindow, std::move(params));
}

}  // namespace App::Ui
