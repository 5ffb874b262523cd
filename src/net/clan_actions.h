/*
 * Defines the server actions for clans: founding, finding and joining them, chat, roles, card
 * requests and the shared chest. ClanActions offers a member for each request, and the reply
 * arrives as the response type that the request names. GetClanInfoRequest gets a full Clan with
 * its members and chest event, while searches and suggestions return the shorter ClanOverview.
 * Chat and donations are linked, because a donation refers to a chat message by its Index.
 * CreateClan, EditClan, JoinClan and AssignClanRole are methods whose parameters differ from the
 * request's fields in type or order; the other members are Call objects.
 */
#pragma once

#include "data/reward.h"
#include "data/timestamp.h"
#include "data/user_info.h"
#include "net/net_actions.h"

namespace App::Db {
// A declaration is enough, because Globals is only passed by reference here. Including its header
// would make each file that includes this one depend on it, too.
class Globals;
}

namespace App::Net::Api {

// The weekly event in which clan members fill a chest together.
struct ClanChestEvent {
  enum class EventState { RUNNING, CLAIMING, CLOSED, NONE };

  EventState State = EventState::NONE;
  Usr::Data::Timestamp<> StarTime;
  Usr::Data::Timestamp<> EndTime;
  Usr::Data::Timestamp<> EndGraceTime;
  bool IsChestClaimed = false;
  Lib::DbDictionary<std::string, int> Contributors;  // Each participant's number of victories, by player key.

  // Checks only for CLOSED and for a claimed chest. RUNNING, CLAIMING and the initial value NONE
  // therefore all count as active until IsChestClaimed is set.
  bool IsEventActive() const { return State != EventState::CLOSED && !IsChestClaimed; }
  // Looks for the player's key, not at the number of victories: if Contributors holds only "a"
  // with 0 victories, "a" participates and "b" doesn't. Once the chest is claimed, the result is
  // false even for listed players.
  bool IsParticipating(std::string_view userKey) const { return IsEventActive() && Contributors.Contains(userKey); }
  // Returns whether members can request epic cards, which is possible only shortly before the event ends.
  bool AllowsEpicRequests(int64_t now, const Db::Globals& globals) const;
};
// Repeats the enumerators of EventState, so a value added to the enum needs an entry here to get a
// name.
ENUM_NAMES(ClanChestEvent::EventState, RUNNING, CLAIMING, CLOSED, NONE)

struct Clan {
  enum class Role { Member, Leader };

  std::string Key;
  std::string Name;
  std::string Country;
  std::string Icon;
  std::string Description;
  bool UsePassword = false;
  std::string CurrentPassword;
  std::vector<Usr::Data::UserInfo> Members;
  std::string Leader;  // The leader's key.
  // ClanChestEvent has no FIELDS of its own. Its values are flat keys of the clan's JSON, such as
  // "clanChestEndTime", and the list below stores each in this nested struct. A new event value
  // from the server needs an entry there as well.
  ClanChestEvent ClanChest;
  FIELDS(Named("key", Key), Named("name", Name), Named("country", Country), Named("icon", Icon),
         Named("description", Description), Required("usePassword", UsePassword),
         Named("currentPassword", CurrentPassword), Required("members", Members), Named("leader", Leader),
         Named("clanChestStartTime", ClanChest.StarTime), Named("clanChestEndTime", ClanChest.EndTime),
         Named("clanChestGraceEndTime", ClanChest.EndGraceTime), Named("clanChestClaimed", ClanChest.IsChestClaimed),
         Named("clanChestContributors", ClanChest.Contributors), Named("clanChestState", ClanChest.State))
  void AfterRead(JsonView json);
};
ENUM_NAMES(Clan::Role, Member, Leader)

struct ClanOverview {
  std::string Key;
  std::string Country;
  std::string Icon;
  std::string Name;
  int MemberCount = 0;
  int Trophies = 0;
  bool UsePassword = false;
  FIELDS(Named("key", Key), Named("country", Country), Named("icon", Icon), Named("name", Name),
         Required("memberCount", MemberCount), Required("trophies", Trophies), Required("usePassword", UsePassword))
  void AfterRead(JsonView);
};

struct CreateClanResponse : ActionResponse {
  std::string CreateResult;
  FIELDS(Named("createResult", CreateResult))
};
struct CreateClanRequest : Action<"create_clan", CreateClanResponse> {
  std::string Name;
  OptionalText Country;
  std::string Icon;
  std::string Description;
  OptionalText Password;
  FIELDS(Name, Country, Icon, Description, Password)
};

struct EditClanResponse : ActionResponse {
  std::string EditResult;
  FIELDS(Named("editResult", EditResult))
};
struct EditClanRequest : Action<"edit_clan", EditClanResponse> {
  std::string Icon;
  std::string Description;
  OptionalText Password;
  FIELDS(Icon, Description, Password)
};

struct JoinClanResponse : ActionResponse {
  std::string JoinResult;
  FIELDS(Named("joinResult", JoinResult))
};
struct JoinClanRequest : Action<"join_clan", JoinClanResponse> {
  std::string Key;
  OptionalText Password;
  FIELDS(Key, Password)
};
struct LeaveClanRequest : Action<"leave_clan", EmptyResponse> {
  FIELDS()
};

struct FindClanResponse : ActionResponse {
  std::vector<ClanOverview> Clans;
  FIELDS(Required("clans", Clans))
};
struct FindClanRequest : Action<"find_clan", FindClanResponse, Transient> {
  std::string Query;
  std::string Country;
  int MinTrophies = 0;
  int MaxTrophies = 0;
  int MinSize = 0;
  int MaxSize = 0;
  FIELDS(Query, Country, MinTrophies, MaxTrophies, MinSize, MaxSize)
};
// Adds nothing to the Clans list of FindClanResponse, but gives suggestions a response type of
// their own, so that their handlers are distinct from those for searches.
struct GetSuggestedClansResponse : FindClanResponse {
  FIELDS_WITH_BASE(FindClanResponse)
};
struct GetSuggestedClansRequest : Action<"get_suggested_clans", GetSuggestedClansResponse, Transient> {
  FIELDS()
};

struct GetClanInfoResponse : ActionResponse {
  // The type is qualified because the member has the same name. With a plain "Clan Clan", the name
  // would change its meaning within the struct, which C++ doesn't allow.
  Api::Clan Clan;
  FIELDS(Required("clan", Clan))
};
struct GetClanInfoRequest : Action<"get_clan_info", GetClanInfoResponse, Silent | Transient> {
  std::string Key;
  FIELDS(Key)
};

struct ClanChatMessage {
  std::string SenderKey;
  int Index = 0;  // Identifies a card request in DonateCardsRequest.
  // Uses the Date format, unlike the times of the clan chest, which use Timestamp's default.
  Usr::Data::Timestamp<Usr::Data::TimeFormat::Date> Created;
  std::string Type;
  std::string Name;
  Json Payload;  // The content depends on the type.
  FIELDS(Named("senderUserProfileKey", SenderKey), Required("index", Index), Required("created", Created),
         Named("type", Type), Named("name", Name), Named("payload", Payload))
  void AfterRead(JsonView);
};
struct GetClanChatResponse : ActionResponse {
  std::vector<ClanChatMessage> Messages;
  // The chat's version. If "/clanchatpolling" returns a different one, there are new messages.
  int64_t LastUpdateTimestamp = 0;
  FIELDS(Required("messages", Messages), Required("lastUpdateTimestamp", LastUpdateTimestamp))
};
struct GetClanChatRequest : Action<"get_clan_chat", GetClanChatResponse, Silent | Transient> {
  FIELDS()
};
struct SendClanChatMessageRequest : Action<"send_clan_chat_message", EmptyResponse, Silent> {
  std::string Text;
  FIELDS(Text)
};

struct AssignClanRoleRequest : Action<"assign_clan_role", EmptyResponse> {
  std::string MemberKey;
  std::string Role;  // The name of a Clan::Role.
  FIELDS(MemberKey, Role)
};
// Has no member key, unlike AssignClanRoleRequest, so it can't name another member.
struct ResignClanRoleRequest : Action<"resign_clan_role", EmptyResponse> {
  FIELDS()
};
struct KickFromClanRequest : Action<"kick_from_clan", EmptyResponse> {
  enum class KickReason { INACTIVITY, ABUSIVE, PERFORMANCE };

  std::string Kick;    // The member's key.
  std::string Reason;  // The name of a KickReason.
  FIELDS(Kick, Reason)
};
ENUM_NAMES(KickFromClanRequest::KickReason, INACTIVITY, ABUSIVE, PERFORMANCE)

struct RequestCardsRequest : Action<"request_cards", EmptyResponse> {
  std::string Card;
  FIELDS(Card)
};
struct DonateCardsRequest : Action<"donate_cards", EmptyResponse> {
  // The Index of the chat message with the card request, not the message's position in
  // GetClanChatResponse::Messages.
  int MessageIndex = 0;
  FIELDS(MessageIndex)
};
struct ClaimClanChestResponse : ActionResponse {
  // Can be unset, so check it before use.
  std::optional<Db::Reward> Reward;
  FIELDS(Named("reward", Reward))
};
struct ClaimClanChestRequest : Action<"claim_clan_chest", ClaimClanChestResponse, DelaysWorldChange> {
  FIELDS()
};

using ClanRequests = ActionList<CreateClanRequest, EditClanRequest, JoinClanRequest, LeaveClanRequest, FindClanRequest,
                                GetSuggestedClansRequest, GetClanInfoRequest, GetClanChatRequest,
                                SendClanChatMessageRequest, AssignClanRoleRequest, ResignClanRoleRequest,
                                KickFromClanRequest, RequestCardsRequest, DonateCardsRequest, ClaimClanChestRequest>;

}  // namespace App::Net::Api

namespace App::Net {

// Clans, their chat and their chest.
class ClanActions : public ActionGroup {
public:
  using ActionGroup::ActionGroup;

  // Takes the description before the icon, while CreateClanRequest declares them the other way
  // round. Both are strings, so the compiler can't catch a swap. The request's Country isn't a
  // parameter, so callers can't choose it here.
  void CreateClan(const std::string& clanName, const std::string& description, const std::string& icon,
                  const std::string& password, ResponseHandler<Api::CreateClanResponse> onResponse);
  // Takes the description before the icon, as CreateClan does and in reverse of EditClanRequest.
  // The request has no name or country, so this can't change them.
  void EditClan(const std::string& description, const std::string& icon, const std::string& password,
                ResponseHandler<Api::EditClanResponse> onResponse);
  void JoinClan(const std::string& clanKey, const std::string& password,
                ResponseHandler<Api::JoinClanResponse> onResponse);
  Call<Api::LeaveClanRequest> LeaveClan{this};
  // The last four fields are all ints: the trophy range comes first, then the size range, each
  // with its minimum before its maximum. The compiler can't tell them apart, so keep to this
  // order.
  Call<Api::FindClanRequest, &Api::FindClanRequest::Query, &Api::FindClanRequest::Country,
       &Api::FindClanRequest::MinTrophies, &Api::FindClanRequest::MaxTrophies, &Api::FindClanRequest::MinSize,
       &Api::FindClanRequest::MaxSize>
      FindClan{this};
  Call<Api::GetSuggestedClansRequest> GetSuggestedClans{this};
  Call<Api::GetClanInfoRequest, &Api::GetClanInfoRequest::Key> GetClanInfo{this};

  Call<Api::GetClanChatRequest> GetClanChat{this};
  Call<Api::SendClanChatMessageRequest, &Api::SendClanChatMessageRequest::Text> SendClanChatMessage{this};
  // Takes the enum, although the request holds the role's name as a string. A misspelled role
  // therefore fails to compile instead of reaching the server.
  void AssignClanRole(const std::string& memberKey, Api::Clan::Role role, EmptyResponseHandler onResponse);
  Call<Api::ResignClanRoleRequest> ResignClanRole{this};
  // Unlike AssignClanRole, this works on the string fields directly, so the caller has to pass the
  // name of a KickReason, such as "ABUSIVE".
  Call<Api::KickFromClanRequest, &Api::KickFromClanRequest::Kick, &Api::KickFromClanRequest::Reason> KickFromClan{this};

  Call<Api::RequestCardsRequest, &Api::RequestCardsRequest::Card> RequestCards{this};
  Call<Api::DonateCardsRequest, &Api::DonateCardsRequest::MessageIndex> DonateCards{this};
  Call<Api::ClaimClanChestRequest> ClaimClanChest{this};
};

}  // namespace App::Net

// Declares an explicit specialization. C++ requires this declaration before any use that would
// otherwise instantiate the general template for EventState, so it belongs in the header that
// defines the enum.
template <>
const ValueType& TypeOf<App::Net::Api::ClanChestEvent::EventState>();
