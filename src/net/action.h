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

// Every decision of the player is an action: a request record with the answer that the server gives to it. The game
// and its server share these records, so each says once what it consists of:
//
//   struct OpenChestRequest : Action<"open_chest", OpenChestResponse, DelaysWorldChange> {
//     int SlotId = 0;
//     bool Pay = false;
//     FIELDS(SlotId, Pay)
//   };
namespace App::Net {

// What the server answered to one action.
struct ActionResponse {
  int ResponseCode = 0;
  std::string Message;  // Why it refused.
  std::string Status;
  // It was too late for this, and nothing was done. The message is the key of a text that says why.
  bool IsOutdated = false;
  bool DelaysWorldChange = false;  // The player must see what came of it first.
  bool Success() const;
};

// What to do on an answer. When the player was too late (the offer is over, somebody else was faster), `OnOutdated` is
// called in place of `OnSuccess`. By then the profile tells how things stand; the player reads why and plays on.
//
//   Actions->Shop->BuyOffer(key, {[](const auto& answer) { Show(answer.Reward); }, [] { CloseWindow(); }});
template <class Response>
struct ResponseHandler {
  ResponseHandler() = default;
  template <std::invocable<const Response&> Answered>
  ResponseHandler(Answered done, std::function<void()> missed = {})
      : OnSuccess(std::move(done)), OnOutdated(std::move(missed)) {}

  std::function<void(const Response&)> OnSuccess;
  std::function<void()> OnOutdated;
};

enum ActionTraits {
  Plain = 0,
  DelaysWorldChange = 1,  // The player must see what came of it before a new game database restarts the game.
  Silent = 2,             // Whoever asked deals with a refusal; the player isn't told.
  Transient = 4,          // A question, or the start of a fight: nobody misses it when the game was closed meanwhile.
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

// Each header with actions ends with a list of those that go to the server.
template <class... Requests>
struct ActionList {};

// One kind of action, for those who handle them all alike.
struct ActionType {
  std::string_view Name;
  bool IsSilent = false;
  bool DelaysWorldChange = false;
  bool IsTransient = false;
  const Fields& Request;
  const Fields& Response;
  std::shared_ptr<void> (*MakeRequest)();
  std::shared_ptr<ActionResponse> (*MakeResponse)(const void* request);

  // Never fails: an answer that can't be read is an empty one that tells why.
  std::shared_ptr<ActionResponse> CreateResponse(const void* request, JsonView detail, int64_t clockOffset) const;

  static const ActionType* Find(std::string_view name);  // None for a name that no action has.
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

// Goes out as null when there is none.
using MaybeText = std::optional<std::string>;

}  // namespace App::Net::Api
