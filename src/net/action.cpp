/*
 * Keeps one shared ActionType for each listed request type and uses it to turn the server's JSON
 * into a typed response. The request lists of the action headers are joined at compile time and
 * described on first use. Lookups by type search all these descriptions, while lookups by name see
 * just the actions sent under their own name. CreateResponse makes the response, reads its fields
 * and falls back to a fresh one on errors. The AfterRead methods adjust records that were just
 * read, for example by escaping text written by players.
 */
#include "net/action.h"

#include <typeindex>

#include "base/logging.h"
#include "base/text.h"
#include "data/globals.h"
#include "data/player_text.h"
#include "data/shop_records.h"
#include "net/account_actions.h"
#include "net/battle_actions.h"
#include "net/card_actions.h"
#include "net/clan_actions.h"
#include "net/event_actions.h"
#include "net/exact_name.h"
#include "net/leaderboard_actions.h"
#include "net/local_server.h"
#include "net/shop_actions.h"
#include "net/sign_in_actions.h"

using namespace App::Net;
using namespace App::Net::Api;

namespace {

template <class Request>
const ActionType& DescribeAction() {
  // Being static, the description exists once for each request type and until the program ends, so
  // the lists below can hold plain pointers to it.
  static const ActionType type{.Name = Request::Type,
                               .IsSilent = Request::IsSilent,
                               .DelaysWorldChange = Request::DelaysWorldChange,
                               .IsTransient = Request::IsTransient,
                               .Request = Fields::Of<Request>(),
                               .Response = Fields::Of<typename Request::Response>(),
                               .MakeRequest = []() -> std::shared_ptr<void> { return std::make_shared<Request>(); },
                               .MakeResponse = [](const void* request) -> std::shared_ptr<ActionResponse> {
                                 // `request` must point to an object of type Request, because the
                                 // cast below can't check it. The request's values are copied
                                 // before CreateResponse reads the JSON, so a member that the
                                 // server does send replaces the copy.
                                 auto response = std::make_shared<typename Request::Response>();
                                 // Some responses contain values that the server doesn't send, so copy them from the
                                 // request.
                                 if constexpr (requires(const Request& r) { r.AddRequestValues(*response); })
                                   static_cast<const Request*>(request)->AddRequestValues(*response);
                                 return response;
                               }};
  return type;
}

using Types = std::vector<std::pair<std::type_index, const ActionType*>>;
template <class... Requests>
Types TypesOf(ActionList<Requests...>) {
  return {{typeid(Requests), &DescribeAction<Requests>()}...};
}

// Only the types matter, as the lists are empty: ActionList<A, B>() + ActionList<C>() yields
// ActionList<A, B, C>.
template <class... Left, class... Right>
ActionList<Left..., Right...> operator+(ActionList<Left...>, ActionList<Right...>) {
  return {};
}

// Returns a copy for the log, with keys and passwords masked.
Json RedactSecrets(JsonView json) {
  // Compared exactly, including case. A response member that holds a new kind of secret has to be
  // added here, or it is logged in plain text.
  static constexpr std::string_view secretNames[] = {"useKey", "useSessionKey", "key", "sessionKey", "currentPassword"};
  if (!json.IsObject() && !json.IsList()) return Json(json);
  Json copy = json.IsObject() ? Json::Object() : Json::List();
  for (auto [name, value] : json) {
    bool isSecret = std::ranges::find(secretNames, name) != std::end(secretNames);
    // A secret is masked as a whole, even if it is an object or a list. Other values are searched
    // recursively, so {"a": {"key": "x"}} becomes {"a": {"key": "***"}}.
    Json redacted = isSecret ? Json("***") : RedactSecrets(value);
    if (json.IsObject()) copy.Set(name, std::move(redacted));
    else copy.Add(std::move(redacted));
  }
  return copy;
}

}  // namespace

namespace App::Net {

// An outdated action doesn't count as a success, whatever its status. A response without a status
// has failed too.
bool ActionResponse::Success() const { return !IsOutdated && Extensions::EqualsIgnoreCase(Status, "ok"); }

// Only this file instantiates the action descriptions, because they are slow to compile. Other files get them from
// ActionTypeOf.
static const Types& SentTypes() {
  static const Types types = TypesOf(AccountRequests() + BattleRequests() + CardRequests() + ClanRequests() +
                                     EventRequests() + LeaderboardRequests() + ShopRequests() + SignInRequests());
  return types;
}

// Actions that are handled on this device, and actions that are sent under another action's name.
static const Types& OtherTypes() {
  // Kept out of ActionType::All, so a name shared with a sent action always leads to the sent one.
  // ForRequest still finds these types.
  static const Types types = TypesOf(ActionList<LevelUpAction, UpdateTeamAction, GetClansLeaderboardRequest>());
  return types;
}

const std::unordered_map<std::string_view, const ActionType*>& ActionType::All() {
  static const auto all = [] {
    std::unordered_map<std::string_view, const ActionType*> byName;
    for (auto [request, type] : SentTypes()) byName.emplace(type->Name, type);
    return byName;
  }();
  return all;
}

// The search is linear, but ActionTypeOf keeps the result for each request type. A request that is
// missing from the lists compiles and throws only here, when it is first used.
const ActionType& ActionType::ForRequest(const std::type_info& request) {
  for (const Types* types : {&SentTypes(), &OtherTypes()}) {
    for (auto [requestType, type] : *types) {
      if (requestType == request) return *type;
    }
  }
  throw Error(std::string("no ActionList contains the action ") + request.name());
}

const ActionType* ActionType::Find(std::string_view name) {
  auto found = All().find(name);
  return found == All().end() ? nullptr : found->second;
}

std::shared_ptr<ActionResponse> ActionType::CreateResponse(const void* request, JsonView detail,
                                                           int64_t clockOffset) const {
  std::shared_ptr<ActionResponse> response = MakeResponse(request);
  // The other members aren't read in this case, and DelaysWorldChange stays false even if the
  // action has that trait.
  if (detail["missed"].IsText()) {
    response->IsOutdated = true;
    response->Message = detail["missed"].Text();
    return response;
  }
  std::string readError;
  try {
    if (!detail.IsObject()) throw JsonError("expected an object, found " + std::string(detail.Describe()));
    Response.Read(response.get(), detail, {.IsCaseSensitive = true, .ClockOffset = clockOffset});
    response->DelaysWorldChange = DelaysWorldChange;
  } catch (const Error& error) {
    readError = error.what();
    // Reading may have stopped halfway with some fields already filled, so start again with a
    // fresh response. It contains the request's values again.
    response = MakeResponse(request);
    Dbg::Logging::Get("net").Error("Failed to parse " + std::string(Name) +
                                   " response: " + RedactSecrets(detail).Write());
  }
  // Read separately from the fields, so the server's message survives if they can't be parsed. It
  // takes precedence over the parse error.
  if (detail["message"].IsText()) response->Message = detail["message"].Text();
  if (detail["status"].IsText()) response->Status = detail["status"].Text();
  if (response->Message.empty()) response->Message = readError;
  return response;
}

}  // namespace App::Net

namespace App::Net::Api {

void GetLeaderboardResponse::AfterRead(JsonView) {
  // The server sends the records sorted by position.
  for (size_t i = 0; i < Records.size(); i++) Records[i].Position = int(i) + 1;
  // Positions are assigned before sorting, so they keep the server's ranking. Records with 50, 70
  // and 70 trophies get the positions 1, 2 and 3 and end up in the order 2, 3, 1. The sort is
  // stable, so ties stay in the server's order.
  std::ranges::stable_sort(Records, std::greater(), &Record::Trophies);
}

// Prevent markup injection: escape the tags in names and other text written by players.
void GetLeaderboardResponse::Record::AfterRead(JsonView) { Nick = Usr::PlayerText::EscapeTags(Nick); }
void GetClansLeaderboardResponse::Record::AfterRead(JsonView) { Name = Usr::PlayerText::EscapeTags(Name); }
void ClanOverview::AfterRead(JsonView) { Name = Usr::PlayerText::EscapeTags(Name); }

void ClanChatMessage::AfterRead(JsonView) {
  Name = Usr::PlayerText::EscapeTags(Name);
  JsonView text = Payload["text"], name = Payload["params"]["name"];
  if (name.IsText()) {
    // Copy all parameters and replace just the name, so that the others are kept.
    Json params(Payload["params"]);
    params.Set("name", Usr::PlayerText::EscapeTags(name.Text()));
    Payload.Set("params", std::move(params));
  }
  if (text.IsText()) Payload.Set("text", Usr::PlayerText::EscapeTags(text.Text()));
}

bool ClanChestEvent::AllowsEpicRequests(int64_t now, const Db::Globals& globals) const {
  // Both ends are excluded. With an EndTime of 10,000,000 and a duration of 3,600, requests are
  // allowed from 6,400,001 to 9,999,999.
  return now < EndTime && now > EndTime - globals.ClanEpicCardRequestDuration * int64_t(1000);
}

void Clan::AfterRead(JsonView json) {
  Name = Usr::PlayerText::EscapeTags(Name);
  Description = Usr::PlayerText::EscapeTags(Description);
  // If this member is missing, there is no clan chest. Otherwise, the members below are required.
  if (json["clanChestStartTime"].IsAbsent()) {
    ClanChest = {};
    return;
  }
  for (const char* member :
       {"clanChestEndTime", "clanChestGraceEndTime", "clanChestClaimed", "clanChestContributors", "clanChestState"}) {
    // Throwing rejects the whole response instead of passing on a clan with an incomplete chest.
    if (json[member].IsNull()) throw JsonError("the member \"" + std::string(member) + "\" is missing");
  }
}

void ShopItemList::Add(const Db::StoreItem& item, int amount) { Order.push_back({item.Value, item.Amount, amount}); }

// Shop must be set before this call, because it selects the items to search. Both the value and
// the content amount have to match, so one value can be sold in several sizes. The first match is
// used.
void ShopItemList::Add(const Db::Data& data, std::string_view itemValue, int contentAmount, int amount) {
  for (const Db::StoreItem& item : data.StoreItems[Shop]) {
    if (item.Value == itemValue && item.Amount == contentAmount) return Add(item, amount);
  }
  throw Error("The shop \"" + Shop + "\" doesn't sell " + std::to_string(contentAmount) + " of \"" +
              std::string(itemValue) + "\"");
}

}  // namespace App::Net::Api

namespace {

// Accepts the name of a result, or "0" to "3". Anything else is read as "Invalid".
class PromoResult : public ValueTypeBase<ConsumePromoCodeResponse::Results> {
  using Results = ConsumePromoCodeResponse::Results;
  void Read(void* value, JsonView json, const ReadOptions&) const override {
    std::string text = json.IsText() ? json.Text() : "";
    bool isNumber = text.size() == 1 && text[0] >= '0' && text[0] <= '3';
    // The cast relies on the numeric values of the enum: "2" becomes the result with the value 2.
    // "7" and "12" aren't single digits in the range, so they are looked up as names.
    As(value) =
        isNumber ? static_cast<Results>(text[0] - '0') : FindExactName<Results>(text).value_or(Results::Invalid);
  }
  // Writes the name even if a digit was read. Read accepts both forms.
  Json Write(const void* value, const WriteOptions&) const override { return NameOf(As(value)); }
};

}  // namespace

template <>
const ValueType& TypeOf<ConsumePromoCodeResponse::Results>() {
  static const PromoResult type;
  return type;
}
template <>
const ValueType& TypeOf<ClanChestEvent::EventState>() {
  static const ExactName<ClanChestEvent::EventState> type;
  return type;
}
