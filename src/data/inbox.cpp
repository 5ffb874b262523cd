/*
 * Converts the profile's inbox between JSON and typed messages. InboxType reads the section and
 * hands each message to the factory, which reads the envelope, looks up the type number in a table
 * and lets the new object read its own payload. Accept later leads a visitor to the overload for
 * each message's concrete type. Saving ignores the parsed fields and writes the JSON that the
 * factory kept, so changes made while reading, such as escaped names, aren't saved.
 */
#include "data/inbox.h"

#include "base/logging.h"
#include "data/player_text.h"

namespace App::Usr::Data {

// The cast is valid because every message struct passes itself as the template argument. With the
// concrete type known, the compiler picks the matching Visit overload.
template <class Message>
void InboxMessage<Message>::Accept(BaseInboxMessageVisitor& visitor) const {
  visitor.Visit(static_cast<const Message&>(*this));
}

template <class Message>
void InboxMessage<Message>::ReadPayload(JsonView json, const ReadOptions& options) {
  ReadRecord(static_cast<Message&>(*this), json, options);
}

// Collects the members "param1", "param2" and so on. Params contains the name of each, followed by its value.
void LocalizedMessage::AfterRead(JsonView json) {
  for (int i = 1;; i++) {
    std::string name = "param" + std::to_string(i);
    // The first gap ends the list: with param1 and param3, only param1 is collected.
    if (json[name].IsAbsent()) return;
    Params.push_back(name);
    // A null value becomes an empty text instead of being skipped, which keeps names and values in
    // pairs.
    Params.push_back(json[name].IsNull() ? "" : json[name].Text());
  }
}

void ClanMessage::AfterRead(JsonView) { ClanName = PlayerText::EscapeTags(ClanName); }

void ClanDonationMessage::AfterRead(JsonView) {
  // The keys change, so the dictionary is emptied first and then refilled with the escaped names.
  for (const auto& [name, count] : std::exchange(Donators, {})) Donators.Set(PlayerText::EscapeTags(name), count);
}

bool ShopOfferMessage::IsRewardInChest() const {
  if (!Chest.empty()) return true;
  // If the template's name contains one of these words, the offer consists of cards, which players receive in a chest.
  for (const char* cards : {"OneCard", "TwoCards", "ThreeCards"}) {
    if (PrefabName.find(cards) != std::string::npos) return true;
  }
  return false;
}

// Keeps only the last entry of each list, because the screens show only one.
void LiveOpsEventReward::AfterRead(JsonView json) {
  for (auto [_, gear] : json["SummonerGear"]) GearId = gear.Text();
  for (auto [card, amount] : json["Units"]) {
    CardId = card;
    CardAmount = amount.Int();
  }
}

// Visits the newest message first, which is the one with the highest id.
void UserInbox::Accept(BaseInboxMessageVisitor& visitor) const {
  for (auto entry = Messages.rbegin(); entry != Messages.rend(); ++entry) entry->second->Accept(visitor);
}

namespace {

template <class Message>
std::shared_ptr<BaseInboxMessage> MakeMessage() {
  return std::make_shared<Message>();
}

using Factory = std::shared_ptr<BaseInboxMessage> (*)();
// Types without an entry, such as Attacked, make Create return null.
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
  void Read(void* value, JsonView json, const ReadOptions& options) const override {
    if (json.IsNull()) return;
    // Filled completely before it replaces the value, so an exception leaves the old inbox intact.
    UserInbox inbox;
    if (!json["lastId"].IsNull()) inbox.LastId = json["lastId"].Int();
    // Thrown outside the try block: without an object of messages the whole read fails, not just
    // one message.
    if (!json["messages"].IsObject())
      throw JsonError("messages: expected an object, found " + std::string(json["messages"].Describe()));
    for (auto [name, messageJson] : json["messages"]) {
      try {
        auto message = InboxMessageFactory::Create(messageJson, options);
        // Unsupported types are dropped without a log entry. If two messages share an id, the
        // first one stays.
        if (message) inbox.Messages.try_emplace(message->Id, message);
      } catch (JsonError& error) {
        Dbg::Logging::Get("default").Error("Skipped the inbox message " + std::string(name) + ": " + error.what());
      }
    }
    As(value) = std::move(inbox);
  }
  Json Write(const void* value, const WriteOptions&) const override {
    Json messages = Json::Object();
    // Keyed by Id, whatever name the message was read under. Messages that Read skipped are no
    // longer included.
    for (const auto& [id, message] : As(value).Messages) messages.Set(std::to_string(id), message->RawMessage);
    return Json::Object({{"lastId", As(value).LastId}, {"messages", messages}});
  }
};

}  // namespace

std::shared_ptr<const BaseInboxMessage> InboxMessageFactory::Create(JsonView json, const ReadOptions& options) {
  auto envelope = ReadRecord<InboxEnvelope>(json, options);
  auto factory = factories.find(envelope.MessageType);
  // Comes before the payload check, so an unsupported message isn't reported as faulty.
  if (factory == factories.end()) return nullptr;
  if (!json["payload"].IsObject())
    throw JsonError("payload: expected an object, found " + std::string(json["payload"].Describe()));
  std::shared_ptr<BaseInboxMessage> message = factory->second();
  static_cast<InboxEnvelope&>(*message) = envelope;
  message->ReadPayload(json["payload"], options);
  message->RawMessage = Json(json);
  return message;
}

}  // namespace App::Usr::Data

template <>
const ValueType& TypeOf<App::Usr::Data::UserInbox>() {
  static const App::Usr::Data::InboxType type;
  return type;
}
