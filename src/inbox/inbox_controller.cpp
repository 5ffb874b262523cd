#include "inbox/inbox_controller.h"

#include <algorithm>

#include "data/user.h"
#include "engine/core/world.h"
#include "engine/system/settings.h"
#include "inbox/inbox_message_window.h"
#include "inbox/message_windows.h"
#include "kit/card_memory.h"
#include "net/net_actions.h"
#include "res/text_manager.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

namespace App {

using namespace Usr::Data;
using namespace Ui;
namespace Window = KvUiConfig::Window;
namespace DataKey = KvUiConfig::DataKey;
using Lib::Ui::Evt::Types;

void InboxController::Init(const Lib::Ui::UiContext& services) {
  context = &services;
  Lib::Ui::Evt::Event::Register<&InboxController::OnUiEvent>(this);
}

void InboxController::CheckInbox() {
  if (context->DataSaver->HasKey(DataKey::SeenInboxMsg))
    seenMessageId = context->DataSaver->GetInt(DataKey::SeenInboxMsg);
  context->User->Profile.Inbox.Accept(*this);
  std::ranges::stable_sort(messagesToShow, std::greater(), &MessageToShow::Priority);
  ShowNextMessage();
  isFirstCheck = false;
}

void InboxController::SaveMessageId(int id) {
  if (id <= seenMessageId) return;
  seenMessageId = id;
  context->DataSaver->Save(DataKey::SeenInboxMsg, id);
}

void InboxController::DeleteMessage(int id) { context->User->Actions->DeleteInboxMessages({id}, {}); }

std::function<void()> InboxController::WhenSeen(int id) {
  return [self = Ref<InboxController>(this), id] {
    if (self) self->SaveMessageId(id);
  };
}
std::function<void()> InboxController::WhenDone(int id) {
  return [self = Ref<InboxController>(this), id] {
    if (!self) return;
    self->SaveMessageId(id);
    self->DeleteMessage(id);
  };
}

// The inbox may change while a message waits or is read.
template <class Message>
static std::shared_ptr<const Message> Keep(const Message& message, const Usr::User& user) {
  return std::static_pointer_cast<const Message>(user.Profile.Inbox.Messages.at(message.Id));
}

void InboxController::Queue(const BaseInboxMessage& message, std::function<Shown()> show) {
  if (std::ranges::find(messagesToShow, message.Id, &MessageToShow::Id) != messagesToShow.end()) return;
  messagesToShow.push_back({message.Id, message.Priority, std::move(show)});
}

InboxController::Shown InboxController::Open(const std::string& window, std::any param) {
  if (!context->WindowManager->CanOpenWindow(window)) return Shown::Refused;
  if (!context->WindowManager->OpenWindow(window, std::move(param), {.AddBg = true})) return Shown::Nothing;
  currentMsgWindowName = window;
  return Shown::Open;
}

void InboxController::Visit(const DefaultTextMessage& message) {
  Queue(message, [this, kept = Keep(message, *context->User)] {
    auto done = WhenDone(kept->Id);
    if (!kept->Reward) return Open(Window::InboxMessageWindow, InboxMsgController::MessageParams{kept, done, done});
    Ui::Data::UserSnapshot::Save();
    return Open(Window::PromoRewardWindow, PromoRewardData{*kept->Reward, kept->Text, done});
  });
}

void InboxController::Visit(const ShopOfferMessage& message) {
  bool isNew = message.Id > seenMessageId || (isFirstCheck && message.ShowPopup == "Always");
  if (message.ShowPopup == "Never" || !isNew || (message.IsIAP() && !Lib::Iap::HasStore())) return;
  Queue(message, [this, kept = Keep(message, *context->User)] {
    auto seen = WhenSeen(kept->Id);
    if (kept->IsFree()) return Open(Window::GiftMessageWindow, GiftData{kept, seen});
    return Open(Window::ShopSpecialDealWindow,
                SpecialDealParams{kept, seen, seen, SpecialDealParams::DisplayLocations::Game});
  });
}

void InboxController::Visit(const TrophyExchangeMessage& message) {
  Queue(message, [this, kept = Keep(message, *context->User)] {
    if (!kept->Reward) return Shown::Nothing;
    return Open(Window::TrophyExchangeWindow,
                TrophyExchangeParams{kept->Trophies, kept->Reward->Hard, WhenDone(kept->Id)});
  });
}

void InboxController::Visit(const ClanMessage& message) {
  Queue(message, [this, kept = Keep(message, *context->User)] {
    return Open(Window::ClanMessageWindow, ClamMsgData{kept, WhenDone(kept->Id)});
  });
}

void InboxController::Visit(const ClanDonationMessage& message) {
  Queue(message, [this, kept = Keep(message, *context->User)] {
    return kept->Reward ? Open(Window::ClanDonationWindow, DonationParams{kept, WhenDone(kept->Id)}) : Shown::Nothing;
  });
}

void InboxController::Visit(const EventResultMessage& message) {
  Queue(message, [this, kept = Keep(message, *context->User)] {
    return kept->Reward ? Open(Window::EventLeaderboardRewardWindow, EventResultParams{kept, WhenDone(kept->Id)})
                        : Shown::Nothing;
  });
}

void InboxController::Visit(const ClanChestInfoMessage& message) {
  Queue(message,
        [this, id = message.Id] { return Open(Window::ClanChestMessageWindow, ClanChestMsgData{WhenDone(id)}); });
}

void InboxController::Visit(const VipRenewedMessage& message) {
  Queue(message, [this, kept = Keep(message, *context->User)] {
    if (!kept->Reward) return Shown::Nothing;
    return Open(Window::ShopGemsThxWindow,
                ShopGemsThxData{.Description = context->TextManager->GetText("STR_VIP_RENEWED"),
                                .Title = context->TextManager->GetText("STR_SUBSCRIPTION"),
                                .Index = 2,
                                .Bonnus = kept->Reward->Hard,
                                .Collect = true,
                                .OnBoughtSuccess = WhenDone(kept->Id)});
  });
}

// One that has nothing to show must not keep the others waiting.
void InboxController::ShowNextMessage() {
  while (CanShowMessage()) {
    if (messagesToShow.empty()) {
      currentMsgWindowName.clear();
      return;
    }
    if (Ref<MessagePlace> map = Engine::World::Current().Get<MessagePlace>()) map->CancelAutomaticActions();
    MessageToShow next = std::move(messagesToShow.front());
    messagesToShow.erase(messagesToShow.begin());
    if (next.Show() != Shown::Nothing) return;
  }
}

Ref<MessagePlace> InboxController::Landing() const {
  auto frame = context->UiManager->GetController<Lib::Ui::MainFrameController>();
  Ref<Lib::Ui::Controller> section = frame ? frame->GetMiddleContent() : nullptr;
  return section ? section->Get<MessagePlace>() : nullptr;
}

bool InboxController::CanShowMessage() {
  if (!messagesToShow.empty() && context->WindowManager->GetWindowsCount() > 0) {
    postponeShow = true;
    return false;
  }
  Ref<Lib::Ui::ITutorial> tutorial = context->UiManager->Tutorial;
  if (tutorial && tutorial->IsTeaching()) return false;
  Ref<MessagePlace> place = Landing();
  if (!place) place = Engine::World::Current().Get<MessagePlace>();
  return place && place->CanShowMessage();
}

void InboxController::OnUiEvent(const Lib::Ui::Evt::Event& event) {
  if (event.Type == Types::WindowCloseFinisihed && event.Param == currentMsgWindowName) ShowNextMessage();
  else if (event.Type == Types::MapRegionReady) regionReady = true;
  else if (event.Type == Types::BattleFinished) regionReady = false;
}

void InboxController::Frame() {
  if (!postponeShow || messagesToShow.empty() || context->WindowManager->GetWindowsCount() > 0) return;
  if (!regionReady && !Landing()) return;
  postponeShow = false;
  ShowNextMessage();
}

}  // namespace App
