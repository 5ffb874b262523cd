#pragma once

#include <algorithm>
#include <concepts>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <unordered_map>

#include "base/fields.h"

// The game sends actions to its server. Each action consists of a request and the server's response. The game and the
// server share the definitions of these records:
//
//   struct OpenChestRequest : Action<"open_chest", OpenChestResponse, DelaysWorldChange> {
//     int SlotId = 0;
//     bool Pay = false;
//     FIELDS(SlotId, Pay)
//   };
namespace App::Net {

// The server's response to an action.
struct ActionResponse {
  int ResponseCode = 0;
  std::string Message;  // The reason for the failure, if any.
  std::string Status;
  // True if the action had no effect, for example because it came too late. `Message` is then the text key of an
  // explanation.
  bool IsOutdated = false;
  // Whether the player must see the result before the game may restart with a new game database.
  bool DelaysWorldChange = false;
  bool Success() const;
};

// The callbacks for a response. If the action isn't possible at the moment, for example because an offer has ended or
// another player was faster, `OnOutdated` is called instead of `OnSuccess`. The profile is already up to date by then,
// and the player sees a message with the reason.
//
//   Actions->Shop->BuyOffer(key, {[](const auto& response) { Show(response.Reward); }, [] { CloseWindow(); }});
template <class Response>
struct ResponseHandler {
  ResponseHandler() = default;
  template <std::invocable<const Response&> Callback>
  ResponseHandler(Callback onSuccess, std::function<void()> onOutdated = {})
      : OnSuccess(std::move(onSuccess)), OnOutdated(std::move(onOutdated)) {}

  std::function<void(const Response&)> OnSuccess;
  std::function<void()> OnOutdated;
};

enum ActionTraits {
  Plain = 0,
  // If there is a new game database, the game restarts only after the player has seen the result of this action.
  DelaysWorldChange = 1,
  Silent = 2,  // If the action fails, no error is shown. `OnSuccess` is called with the failed response instead.
  // The action isn't stored on the device while it waits to be sent, so it is lost if the game is closed. Used for
  // queries and for starting a battle, for example.
  Transient = 4,
};

template <size_t Size>
struct ActionName {
  char Text[Size];
  constexpr ActionName(const char (&text)[Size]) { std::copy_n(text, Size, Text); }
};

template <ActionName Name, class ResponseType, int Traits = Plain>
struct Action {
  using Response = ResponseType;
  static constexpr std::string_view Type{Name.Text, sizeof Name.Text - 1};
  static constexpr bool IsSilent = Traits & Silent;
  static constexpr bool DelaysWorldChange = Traits & Net::DelaysWorldChange;
  static constexpr bool IsTransient = Traits & Transient;
};

// A compile-time list of requests. Each header that defines actions for the server has one, such as ShopRequests.
template <class... Requests>
struct ActionList {};

// Runtime type information about an action, for code that handles all actions in the same way.
struct ActionType {
  std::string_view Name;
  bool IsSilent = false;
  bool DelaysWorldChange = false;
  bool IsTransient = false;
  const Fields& Request;
  const Fields& Response;
  std::shared_ptr<void> (*MakeRequest)();
  std::shared_ptr<ActionResponse> (*MakeResponse)(const void* request);

  // Parses the server's response. Never throws: if `detail` is invalid, returns an empty response whose Message is the
  // server's message or, if there is none, the parse error.
  std::shared_ptr<ActionResponse> CreateResponse(const void* request, JsonView detail, int64_t clockOffset) const;

  static const ActionType* Find(std::string_view name);  // Returns null if there is no such action.
  static const ActionType& ForRequest(const std::type_info& request);
  static const std::unordered_map<std::string_view, const ActionType*>& All();
};

template <class Request>
const ActionType& ActionTypeOf() {
  static const ActionType& type = ActionType::ForRequest(typeid(Request));
  return type;
}

}  // namespace App::Net

namespace App::Net::Api {

struct EmptyResponse : ActionResponse {
  FIELDS()
};

// An optional string in a request. Sent as null if unset.
using OptionalText = std::optional<std::string>;

}  // namespace App::Net::Api
