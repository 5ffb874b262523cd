#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/fields.h"
#include "data/reward.h"
#include "data/timestamp.h"
#include "data/user_info.h"

// The player's inbox: messages, offers, gifts and news from the server.
namespace App::Usr::Data {

enum class InboxMessageTypes {
  LocalizedMessage = 2,
  PlainText,
  Attacked,
  ShopOffer,
  TrophiesToGemsMessage,
  InviteRewardMessage,
  EventMessage,
  ClanMessage,
  ClanDonationMessage,
  EventResultMessage,
  ClanChestInfoMessage,
  VipRenewed
};

enum class ShowPopUpTypes { Once, Never, Always };
ENUM_NAMES(ShowPopUpTypes, Once, Never, Always)

class BaseInboxMessageVisitor;

// The message fields that are sent alongside the payload. All types of messages have them.
struct InboxEnvelope {
  int Id = 0;
  int MessageType = 0;
  int Priority = 0;  // The message with the highest priority pops up first.
  int ActionsTaken = 0;
  Timestamp<TimeFormat::Date> Created;
  FIELDS(Required("inboxId", Id), Required("type", MessageType), Named("priority", Priority),
         Required("actionsTaken", ActionsTaken), Named("created", Created))
};

// Base class of all messages in the inbox. Its fields and those of derived classes come from the message's payload.
// Not in FIELDS: the envelope, which is sent alongside the payload.
class BaseInboxMessage : public InboxEnvelope {
public:
  virtual ~BaseInboxMessage() = default;
  virtual void Accept(BaseInboxMessageVisitor& visitor) const = 0;
  virtual void ReadPayload(JsonView json, const ReadOptions& options) = 0;

  std::optional<Db::Reward> Reward;
  std::string Image;
  std::string Url;
  std::string ButtonLabel;
  // The complete message as received. Not in FIELDS: the inbox stores it instead of the fields.
  Json RawMessage;
  FIELDS(Named("reward", Reward), Named("image", Image), Named("url", Url), Named("buttonLabel", ButtonLabel))
};

template <class Message>
class InboxMessage : public BaseInboxMessage {
public:
  void Accept(BaseInboxMessageVisitor& visitor) const override;
  void ReadPayload(JsonView json, const ReadOptions& options) override;
};

struct LocalizedMessage : InboxMessage<LocalizedMessage> {
  std::string Text;  // The text key of the message.
  // Alternating names and values of the text's placeholders. Not in FIELDS: set by AfterRead.
  std::vector<std::string> Params;
  FIELDS_WITH_BASE(BaseInboxMessage, Named("text", Text))
  void AfterRead(JsonView json);
};

struct DefaultTextMessage : InboxMessage<DefaultTextMessage> {
  std::string Text;
  FIELDS_WITH_BASE(BaseInboxMessage, Named("text", Text))
};

struct ShopOfferMessage : InboxMessage<ShopOfferMessage> {
  enum class OfferType { Shop, Event };

  std::string Key;
  std::string Name;
  std::string PrefabName;
  std::string LocalizedName;
  std::string LocalizedTitle;
  std::string LocalizedSubtitle;
  std::string Sale;
  std::string SaleColor;
  std::string Chest;
  Timestamp<TimeFormat::Seconds> LastsUntil;  // -1 if the offer never ends.
  int PriceSoft = 0;
  int PriceHard = 0;
  Lib::DbDictionary<std::string, std::string> StoreIds;    // The product id in each store.
  Lib::DbDictionary<std::string, std::string> OfferTypes;  // Where the offer is shown. The keys are OfferType names.
  std::string ShowPopup;                                   // The name of a ShowPopUpTypes value.
  FIELDS_WITH_BASE(BaseInboxMessage, Named("key", Key), Named("name", Name), Named("asset", PrefabName),
                   Named("localizationName", LocalizedName), Named("localizationTitle", LocalizedTitle),
                   Named("localizationSubtitle", LocalizedSubtitle), Named("localizationSale", Sale),
                   Named("saleColor", SaleColor), Named("chest", Chest), Required("expiration", LastsUntil),
                   Named("priceSoft", PriceSoft), Named("priceHard", PriceHard), Named("storeIds", StoreIds),
                   Named("locations", OfferTypes), Named("showPopup", ShowPopup))

  bool IsIAP() const { return !StoreIds.Empty(); }
  bool IsInGamePurchase() const { return PriceSoft > 0 || PriceHard > 0; }
  bool IsFree() const { return !IsIAP() && !IsInGamePurchase(); }
  bool IsRewardInChest() const;
};

struct TrophyExchangeMessage : InboxMessage<TrophyExchangeMessage> {
  int Trophies = 0;
  FIELDS_WITH_BASE(BaseInboxMessage, Required("trophies", Trophies))
};

struct InviteRewardMessage : InboxMessage<InviteRewardMessage> {
  // True if the message is for the player who sent the invitation, false if it is for the invited player.
  bool IsInviterMessage = false;
  std::vector<std::string> ClaimedRewardIds;
  std::string CurrectRewardId;
  std::optional<UserInfo> Invitee;
  std::string InviteeFbName;
  bool FacebookLoginStep = false;
  std::optional<Db::Reward> RewardForLogin;
  FIELDS_WITH_BASE(BaseInboxMessage, Required("inviterMessage", IsInviterMessage),
                   Named("claimedRewardIds", ClaimedRewardIds), Named("currentRewardId", CurrectRewardId),
                   Named("invitee", Invitee), Named("inviteeFbName", InviteeFbName),
                   Named("facebookLoginStep", FacebookLoginStep), Named("rewardForLogin", RewardForLogin))
};

struct EventMessage : InboxMessage<EventMessage> {
  std::string Key;
  std::string Name;
  std::string LocalizedTitle;
  std::string LocalizedSubtitle;
  std::string LocalizedText;
  std::string LocalizedMenuTitle;
  std::string PrefabName;
  Timestamp<TimeFormat::Seconds> LastsUntil;  // -1 if it never ends.
  bool ShowTimer = true;
  std::string ShowPopup;  // The name of a ShowPopUpTypes value.
  std::vector<std::string> ButtonLabels;
  std::vector<std::string> ButtonUrls;
  FIELDS_WITH_BASE(BaseInboxMessage, Named("key", Key), Named("name", Name), Named("localizationTitle", LocalizedTitle),
                   Named("localizationSubtitle", LocalizedSubtitle), Named("localizationText", LocalizedText),
                   Named("localizationMenuTitle", LocalizedMenuTitle), Named("asset", PrefabName),
                   Required("expiration", LastsUntil), Named("showTimer", ShowTimer), Named("showPopup", ShowPopup),
                   Required("buttonLabels", ButtonLabels), Required("buttonUrls", ButtonUrls))
};

struct ClanMessage : InboxMessage<ClanMessage> {
  std::string ClanMsgType;
  std::string ClanName;
  std::string ClanIcon;
  std::string KickReason;
  FIELDS_WITH_BASE(BaseInboxMessage, Named("clanMsgType", ClanMsgType), Named("clanName", ClanName),
                   Named("clanIcon", ClanIcon), Named("kickReason", KickReason))
  void AfterRead(JsonView);
};

struct ClanDonationMessage : InboxMessage<ClanDonationMessage> {
  Lib::DbDictionary<std::string, int> Donators;
  int Received = 0;
  FIELDS_WITH_BASE(BaseInboxMessage, Named("donators", Donators), Required("received", Received))
  void AfterRead(JsonView);
};

// The prize for the player's rank in a live event, as shown in the event's result window.
struct LiveOpsEventReward {
  int SC = 0;
  int HC = 0;
  std::string CardId;  // Not in FIELDS: set by AfterRead.
  int CardAmount = 0;  // Not in FIELDS: set by AfterRead.
  std::string ChestId;
  Db::Reward ChestReward;
  std::string GearId;  // Not in FIELDS: set by AfterRead.
  FIELDS(Required(SC), Required(HC), ChestId, Named("ChestContent", ChestReward))
  void AfterRead(JsonView json);
};

struct EventResultMessage : InboxMessage<EventResultMessage> {
  std::string EventNameTxtId;
  int Score = 0;
  int LeaderboardPosition = 0;
  std::vector<LiveOpsEventReward> TierRewards;
  FIELDS_WITH_BASE(BaseInboxMessage, Named("eventId", EventNameTxtId), Required("score", Score),
                   Required("position", LeaderboardPosition), Named("eventRewards", TierRewards))
};

struct ClanChestInfoMessage : InboxMessage<ClanChestInfoMessage> {};

struct VipRenewedMessage : InboxMessage<VipRenewedMessage> {};

// Handles each type of message with its own function. Override Visit for the types that you need.
class BaseInboxMessageVisitor {
public:
  virtual ~BaseInboxMessageVisitor() = default;
  virtual void Visit(const LocalizedMessage&) {}
  virtual void Visit(const DefaultTextMessage&) {}
  virtual void Visit(const ShopOfferMessage&) {}
  virtual void Visit(const TrophyExchangeMessage&) {}
  virtual void Visit(const InviteRewardMessage&) {}
  virtual void Visit(const EventMessage&) {}
  virtual void Visit(const ClanMessage&) {}
  virtual void Visit(const ClanDonationMessage&) {}
  virtual void Visit(const EventResultMessage&) {}
  virtual void Visit(const ClanChestInfoMessage&) {}
  virtual void Visit(const VipRenewedMessage&) {}
};

// The profile's "inbox" section.
class UserInbox {
public:
  int LastId = 0;
  std::map<int, std::shared_ptr<const BaseInboxMessage>> Messages;

  void Accept(BaseInboxMessageVisitor& visitor) const;  // Visits the newest message first.
};

class InboxMessageFactory {
public:
  // Creates a message from its JSON. Returns null for unsupported types.
  static std::shared_ptr<const BaseInboxMessage> Create(JsonView json, const ReadOptions& options = {});
};

}  // namespace App::Usr::Data

// Messages that can't be read are logged and skipped. Otherwise, a single faulty message could prevent the game from
// starting, because the inbox is read at every start.
template <>
const ValueType& TypeOf<App::Usr::Data::UserInbox>();
