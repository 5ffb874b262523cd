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

void InboxController::Init(const Lib::Ui::UiContext& services) { context = &services; }

void InboxController::CheckInbox() {
  if (context->DataSaver->HasKey(DataKey::SeenInboxMsg))
    seenMessageId = context->DataSaver->GetInt(DataKey::SeenInboxMsg);
  Player().Profile.Inbox.Accept(*this);
  isFirstCheck = false;
  Ref<Lib::Ui::ITutorial> tutorial = context->UiManager->Tutorial;
  if (waiting.empty() || (tutorial && tutorial->IsLessonActive())) return;
  // A message will open, so the map shouldn't open the next battle by itself.
  if (Ref<IWorldMap> map = Engine::World::Current().Get<IWorldMap>()) map->CancelAutomaticActions("versuswindow");
}

void InboxController::SaveMessageId(int id) {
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
    handledIds.insert(id);
    DeleteMessage(id);
  });
}

// Keeps a message alive while it is queued or visible, because the inbox can change in the meantime.
template <class Message>
static std::shared_ptr<const Message> KeepAlive(const Message& message, const Usr::User& user) {
  return std::static_pointer_cast<const Message>(user.Profile.Inbox.Messages.at(message.Id));
}

void InboxController::Queue(const BaseInboxMessage& message, std::function<void()> show) {
  if (IsHandled(message.Id) || !waiting.insert(message.Id).second) return;
  auto open = IfAlive(this, [this, id = message.Id, show = std::move(show)] {
    waiting.erase(id);
    if (Player().Profile.Inbox.Messages.contains(id)) show();  // Otherwise the server has withdrawn it.
  });
  context->UiManager->PopupQueue.AddInboxMessage(std::move(open), message.Priority);
}

void InboxController::Open(const std::string& window, std::any param) {
  context->WindowManager->OpenWindow(window, std::move(param));
}

void InboxController::Visit(const DefaultTextMessage& message) {
  Queue(message, [this, message = KeepAlive(message, Player())] {
    auto done = GetDoneCallback(message->Id);
    if (!message->Reward)
      return Open(Window::InboxMessageWindow, InboxMsgController::MessageParams{message, done, done});
    Ui::Data::UserSnapshot::Save();
    Open(Window::PromoRewardWindow, PromoRewardData{*message->Reward, message->Text, done});
  });
}

void InboxController::Visit(const ShopOfferMessage& message) {
  bool isNew = message.Id > seenMessageId || (isFirstCheck && message.ShowPopup == "Always");
  bool isPurchasable = !message.IsIAP() || Lib::Iap::HasStore();
  if (message.ShowPopup == "Never" || !isNew || !isPurchasable) return;
  Queue(message, [this, message = KeepAlive(message, Player())] {
    auto seen = GetSeenCallback(message->Id);
    if (message->LastsUntil != -1 && message->LastsUntil <= TimeUtils::UnixTimeNowMilliseconds()) return seen();
    if (message->IsFree()) return Open(Window::GiftMessageWindow, GiftData{message, seen});
    return Open(Window::ShopSpecialDealWindow,
                SpecialDealParams{message, seen, seen, SpecialDealParams::DisplayLocations::Game});
  });
}

void InboxController::Visit(const TrophyExchangeMessage& message) {
  Queue(message, [this, message = KeepAlive(message, Player())] {
    if (message->Reward)
      Open(Window::TrophyExchangeWindow,
           TrophyExchangeParams{message->Trophies, message->Reward->Hard, GetDoneCallback(message->Id)});
  });
}

void InboxController::Visit(const ClanMessage& message) {
  Queue(message, [this, message = KeepAlive(message, Player())] {
    Open(Window::ClanMessageWindow, ClamMsgData{message, GetDoneCallback(message->Id)});
  });
}

void InboxController::Visit(const ClanDonationMessage& message) {
  Queue(message, [this, message = KeepAlive(message, Player())] {
    if (message->Reward) Open(Window::ClanDonationWindow, DonationParams{message, GetDoneCallback(message->Id)});
  });
}

void InboxController::Visit(const EventResultMessage& message) {
  Queue(message, [this, message = KeepAlive(message, Player())] {
    if (message->Reward)
      Open(Window::EventLeaderboardRewardWindow, EventResultParams{message, GetDoneCallback(message->Id)});
  });
}

void InboxController::Visit(const ClanChestInfoMessage& message) {
  Queue(message,
        [this, id = message.Id] { Open(Window::ClanChestMessageWindow, ClanChestMsgData{GetDoneCallback(id)}); });
}

void InboxController::Visit(const VipRenewedMessage& message) {
  Queue(message, [this, message = KeepAlive(message, Player())] {
    if (!message->Reward) return;
    Open(Window::ShopGemsThxWindow, ShopGemsThxData{.Description = context->TextManager->GetText("STR_VIP_RENEWED"),
                                                    .Title = context->TextManager->GetText("STR_SUBSCRIPTION"),
                                                    .Index = 2,
                                                    .Bonnus = message->Reward->Hard,
                                                    .Collect = true,
                                                    .OnBoughtSuccess = GetDoneCallback(message->Id)});
  });
}

}  // namespace App
