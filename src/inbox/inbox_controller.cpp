/*
 * Turns the messages of the player's inbox into popups. CheckInbox passes this object through the
 * inbox as a visitor, and the Visit overload for each message type hands QueueMessage a function
 * that opens the matching window. That function runs when the popup queue gets to it, and gives
 * the window a callback for the player's answer: the "done" one also deletes the message, the
 * "seen" one only moves the stored mark. Init has to come before CheckInbox, which uses the
 * context unchecked.
 */
#include "inbox/inbox_controller.h"

#include "base/if_alive.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "engine/system/settings.h"
#include "inbox/inbox_message_window.h"
#include "inbox/message_windows.h"
#include "net/account_actions.h"
#include "res/text_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/main_frame_handler.h"
#include "ui_common/time_utils.h"

namespace App {

using namespace Usr::Data;
using namespace Ui;
namespace Window = KvUiConfig::Window;
namespace DataKey = KvUiConfig::DataKey;

void InboxController::Init(const Lib::Ui::UiContext& uiContext) { context = &uiContext; }

void InboxController::CheckInbox() {
  // Without a stored value the mark keeps its initial -1, so even an offer with ID 0 would count
  // as unseen.
  if (context->DataSaver->HasKey(DataKey::SeenInboxMsg))
    seenMessageId = context->DataSaver->GetInt(DataKey::SeenInboxMsg);
  Player().Profile.Inbox.Accept(*this);
  // Cleared only after the visit, because the overload for shop offers reads it to decide whether
  // an "Always" offer is due again.
  isFirstCheck = false;
  Ref<Lib::Ui::ITutorial> tutorial = context->UiManager->Tutorial;
  // The set can also hold messages from earlier checks that are still waiting. During a tutorial
  // lesson the map keeps its automatic actions.
  if (queuedIds.empty() || (tutorial && tutorial->IsLessonActive())) return;
  // A message will open, so the map mustn't open the next battle automatically.
  if (Ref<IWorldMap> map = Engine::World::Current().Get<IWorldMap>()) map->CancelAutomaticActions("versuswindow");
}

void InboxController::SaveMessageId(int id) {
  // The mark only moves forward: with 12 stored, a call with 9 changes nothing and one with 15
  // stores 15.
  if (id <= seenMessageId) return;
  seenMessageId = id;
  context->DataSaver->Save(DataKey::SeenInboxMsg, id);
}

void InboxController::DeleteMessage(int id) { Player().Actions->Accounts->DeleteInboxMessages({id}, {}); }

std::function<void()> InboxController::GetSeenCallback(int id) {
  return IfAlive(this, [this, id] { SaveMessageId(id); });
}
std::function<void()> InboxController::GetDoneCallback(int id) {
  return IfAlive(this, [this, id] {
    SaveMessageId(id);
    // The inbox may still contain the message until the server has deleted it. Without this entry,
    // a check in the meantime would queue it again.
    handledIds.insert(id);
    DeleteMessage(id);
  });
}

// Returns the inbox's shared_ptr to a message. Callbacks store it to keep the message alive, because the inbox can
// change while the message is queued or visible.
template <class Message>
static std::shared_ptr<const Message> GetSharedMessage(const Message& message) {
  // The cast relies on the inbox holding this very message under its ID; `at` throws if the ID is
  // missing.
  return std::static_pointer_cast<const Message>(Player().Profile.Inbox.Messages.at(message.Id));
}

void InboxController::QueueMessage(const BaseInboxMessage& message, std::function<void()> showMessage) {
  // The insertion fails for an ID that is already waiting, so a message visited by two checks in a
  // row gets one popup. Handled IDs are tested first and thus never enter the set.
  if (handledIds.contains(message.Id) || !queuedIds.insert(message.Id).second) return;
  auto onDequeued = IfAlive(this, [this, id = message.Id, showMessage = std::move(showMessage)] {
    // Frees the ID before showing, so that a later check can queue the message again if the player
    // hasn't answered it.
    queuedIds.erase(id);
    if (Player().Profile.Inbox.Messages.contains(id)) showMessage();  // Otherwise the server has withdrawn it.
  });
  context->UiManager->PopupQueue.AddInboxMessage(std::move(onDequeued), message.Priority);
}

void InboxController::OpenWindow(const std::string& window, std::any param) {
  context->WindowManager->OpenWindow(window, std::move(param));
}

void InboxController::Visit(const DefaultTextMessage& message) {
  QueueMessage(message, [this, message = GetSharedMessage(message)] {
    auto onDone = GetDoneCallback(message->Id);
    // With no reward to collect, confirming and closing both count as an answer and delete the
    // message.
    if (!message->Reward)
      return OpenWindow(Window::InboxMessageWindow,
                        InboxMsgController::MessageParams{message, /*OnConfirmClick*/ onDone, /*OnCloseClick*/ onDone});
    Ui::Data::UserSnapshot::Save();
    OpenWindow(Window::PromoRewardWindow, PromoRewardData{*message->Reward, message->Text, onDone});
  });
}

// With a mark of 20, offer 21 is due in any check, but offer 18 only in the first one and only if
// it is an "Always" offer.
void InboxController::Visit(const ShopOfferMessage& message) {
  // Offers whose ShowPopup is "Always" are shown again every time the game starts.
  bool isDue = message.Id > seenMessageId || (isFirstCheck && message.ShowPopup == "Always");
  bool isPurchasable = !message.IsIAP() || Lib::Iap::HasStore();
  if (message.ShowPopup == "Never" || !isDue || !isPurchasable) return;
  QueueMessage(message, [this, message = GetSharedMessage(message)] {
    auto onSeen = GetSeenCallback(message->Id);
    // Tested here and not before queuing, because the offer can expire while it waits. The time is
    // in milliseconds, and -1 means no end. An expired offer is marked as seen without a window.
    if (message->LastsUntil != -1 && message->LastsUntil <= TimeUtils::UnixTimeNowMilliseconds()) return onSeen();
    if (message->IsFree()) return OpenWindow(Window::GiftMessageWindow, GiftData{message, onSeen});
    // Refusing marks the offer as seen just as buying does.
    return OpenWindow(Window::ShopSpecialDealWindow,
                      SpecialDealParams{message, /*OnBought*/ onSeen, /*OnRefuse*/ onSeen,
                                        SpecialDealParams::DisplayLocations::Game});
  });
}

void InboxController::Visit(const TrophyExchangeMessage& message) {
  QueueMessage(message, [this, message = GetSharedMessage(message)] {
    if (message->Reward)
      OpenWindow(Window::TrophyExchangeWindow,
                 TrophyExchangeParams{message->Trophies, message->Reward->Hard, GetDoneCallback(message->Id)});
  });
}

void InboxController::Visit(const ClanMessage& message) {
  QueueMessage(message, [this, message = GetSharedMessage(message)] {
    OpenWindow(Window::ClanMessageWindow, ClamMsgData{message, GetDoneCallback(message->Id)});
  });
}

void InboxController::Visit(const ClanDonationMessage& message) {
  QueueMessage(message, [this, message = GetSharedMessage(message)] {
    if (message->Reward) OpenWindow(Window::ClanDonationWindow, DonationParams{message, GetDoneCallback(message->Id)});
  });
}

void InboxController::Visit(const EventResultMessage& message) {
  QueueMessage(message, [this, message = GetSharedMessage(message)] {
    if (message->Reward)
      OpenWindow(Window::EventLeaderboardRewardWindow, EventResultParams{message, GetDoneCallback(message->Id)});
  });
}

void InboxController::Visit(const ClanChestInfoMessage& message) {
  // The window needs nothing but the callback, so the ID is enough and the message isn't kept
  // alive.
  QueueMessage(message, [this, id = message.Id] {
    OpenWindow(Window::ClanChestMessageWindow, ClanChestMsgData{GetDoneCallback(id)});
  });
}

// Reuses the window for gem purchases, which is why the "done" callback is passed as
// OnBoughtSuccess although nothing is bought here.
void InboxController::Visit(const VipRenewedMessage& message) {
  QueueMessage(message, [this, message = GetSharedMessage(message)] {
    if (!message->Reward) return;
    OpenWindow(Window::ShopGemsThxWindow,
               ShopGemsThxData{.Description = context->TextManager->GetText("STR_VIP_RENEWED"),
                               .Title = context->TextManager->GetText("STR_SUBSCRIPTION"),
                               .Index = 2,  // The same number of flying gems as when the subscription is bought.
                               .Bonnus = message->Reward->Hard,
                               .Collect = true,
                               .OnBoughtSuccess = GetDoneCallback(message->Id)});
  });
}

}  // namespace App
