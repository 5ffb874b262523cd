#include "data/inbox.h"

#include "base/logging.h"
#include "data/player_text.h"

namespace App::Usr::Data {

template <class Message>
void InboxMessage<Message>::Accept(BaseInboxMessageVisitor& visitor) const {
  visitor.Visit(static_cast<const Message&>(*this));
}

template <class Message>
void InboxMessage<Message>::ReadPayload(JsonView from, const ReadOptions& rules) {
  ReadRecord(static_cast<Message&>(*this), from, rules);
}

void LocalizedMessage::AfterRead(JsonView from) {
  for (int i = 1;; i++) {
    std::string name = "param" + std::to_string(i);
    if (from[name].IsAbsent()) return;
    Params.push_back(name);
    Params.push_back(from[name].IsNull() ? "" : from[name].Text());
  }
}

void ClanMessage::AfterRead(JsonView) { ClanName = PlayerText::EscapeTags(ClanName); }

void ClanDonationMessage::AfterRead(JsonView) {
  for (const auto& [name, count] : std::exchange(Donators, {})) Donators.Set(PlayerText::EscapeTags(name), count);
}

bool ShopOfferMessage::IsRewardInChest() const {
  if (!Chest.empty()) return true;
  for (const char* cards : {"OneCard", "TwoCards", "ThreeCards"}) {
    if (PrefabName.find(cards) != std::string::npos) return true;
  }
  return false;
}

// The server sends lists, but the screens show only the last entry of each.
void LiveOpsEventReward::AfterRead(JsonView from) {
  for (auto [none, gear] : from["SummonerGear"]) GearId = gear.Text();
  for (auto [card, amount] : from["Units"]) {
    CardId = card;
    CardAmount = amount.Int();
  }
}

void UserInbox::Accept(BaseInboxMessageVisitor& visitor) const {
  for (auto message = Messages.rbegin(); message != Messages.rend(); ++message) message->second->Accept(visitor);
}

namespace {

template <class Message>
std::shared_ptr<BaseInboxMessage> MakeMessage() {
  return std::make_shared<Message>();
}

using Factory = std::shared_ptr<BaseInboxMessage> (*)();
const std::map<int, Factory> factories = {
    {int(InboxMessageTypes::LocalizedMessage), MakeMessage<LocalizedMessage>},
    {int(InboxMessageTypes::PlainText), MakeMessage<DefaultTextMessage>},
    {int(InboxMessageTypes::ShopOffer), MakeMessage<ShopOfferMessage>},
    {int(InboxMessageTypes::TrophiesToGemsMessage), MakeMessage<TrophyExchangeMessage>},
    {int(InboxMessageTypes::InviteRewardMessage), MakeMessage<InviteRewardMessage>},
    {int(InboxMessageTypes::EventMessage), MakeMessage<EventMessage>},
    {int(InboxMessageTypes::ClanMessage), MakeMessage<ClanMessage>},
    {int(InboxMessageTypes::ClanDonationMessage), MakeMessage<ClanDonationMessage>},
    {int(InboxMessageTypes::EventResultMessage), MakeMessage<EventResultMessage>},
    {int(InboxMessageTypes::ClanChestInfoMessage), MakeMessage<ClanChestInfoMessage>},
    {int(InboxMessageTypes::VipRenewed), MakeMessage<VipRenewedMessage>},
};

class InboxType : public ValueTypeBase<UserInbox> {
  void Read(void* value, JsonView from, const ReadOptions& rules) const override {
    if (from.IsNull()) return;
    UserInbox inbox;
    if (!from["lastId"].IsNull()) inbox.LastId = from["lastId"].Int();
    if (!from["messages"].IsObject())
      throw JsonError("messages: expected an object, found " + std::string(from["messages"].Describe()));
    for (auto [name, sent] : from["messages"]) {
      try {
        auto message = InboxMessageFactory::Create(sent, rules);
        if (message) inbox.Messages.try_emplace(message->Id, message);
      } catch (JsonError& error) {
        Dbg::Logging::Get("default").Error("Skipped the inbox message " + std::string(name) + ": " + error.what());
      }
    }
    As(value) = std::move(inbox);
  }
  Json Write(const void* value, const WriteOptions&) const override {
    Json messages = Json::Object();
    for (const auto& [id, message] : As(value).Messages) messages.Set(std::to_string(id), message->RawMessage);
    return Json::Object({{"lastId", As(value).LastId}, {"messages", messages}});
  }
};

}  // namespace

std::shared_ptr<const BaseInboxMessage> InboxMessageFactory::Create(JsonView sent, const ReadOptions& rules) {
  auto envelope = ReadRecord<InboxEnvelope>(sent, rules);
  auto factory = factories.find(envelope.MessageType);
  if (factory == factories.end()) return nullptr;
  if (!sent["payload"].IsObject())
    throw JsonError("payload: expected an object, found " + std::string(sent["payload"].Describe()));
  std::shared_ptr<BaseInboxMessage> message = factory->second();
  static_cast<InboxEnvelope&>(*message) = envelope;
  message->ReadPayload(sent["payload"], rules);
  message->RawMessage = Json(sent);
  return message;
}

}  // namespace App::Usr::Data

template <>
const ValueType& TypeOf<App::Usr::Data::UserInbox>() {
  static const App::Usr::Data::InboxType type;
  return type;
}
