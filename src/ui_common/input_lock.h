#pragma once

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>

#include "base/if_alive.h"

namespace App::Ui {

// Blocks touch input while it exists, for example during an animation. If a coroutine is cancelled, its local variables
// are destroyed, so the input can't stay blocked.
//
//   InputLock duringEntrance("MapEntrance");
//   co_await Engine::Seconds(2);
class InputLock {
public:
  enum class Spinner { Immediate, Delayed, Never };  // When to show a loading spinner.
  explicit InputLock(std::string owner, Spinner spinner = Spinner::Never);
  InputLock(const InputLock&) = delete;
  ~InputLock() { End(); }
  void End();

private:
  std::string owner;  // What blocks the input. Appears in the log if the input stays blocked for too long.
  bool hasEnded = false;
};

// Wraps the callback of a server request: blocks touch input until the response has arrived, and then calls
// `onResponse` if `screen` still exists. By then, the player's profile has been updated.
//
//   Player().Actions->Accounts->UpdateUserAvatar(name, look, body, WithInputLock(this, [this] { Close(); }));
//   Player().Actions->Shop->BuyOffer(
//       key, {WithInputLock(this, [this](const auto& answer) { Show(answer.Reward); }), MakeCloseCallback(*this)});
//
// Without `screen`, `onResponse` is always called. The input is unblocked in either case.
template <class Handler>
auto WithInputLock(Handler onResponse, std::string owner = "the server",
                   InputLock::Spinner spinner = InputLock::Spinner::Immediate) {
  return [lock = std::make_shared<InputLock>(std::move(owner), spinner),
          onResponse = std::move(onResponse)](const auto& response) mutable -> void {
    lock->End();  // Unblock first, because `onResponse` may send another request.
    if constexpr (std::is_invocable_v<Handler&, decltype(response)>) onResponse(response);
    else if constexpr (std::is_invocable_v<Handler&>) onResponse();
    else onResponse(response);  // For an unsuitable handler, this causes a helpful compiler error.
  };
}
template <class Handler>
auto WithInputLock(const Tracked* screen, Handler onResponse, std::string owner = "the server",
                   InputLock::Spinner spinner = InputLock::Spinner::Immediate) {
  return WithInputLock(IfAlive(screen, std::move(onResponse)), std::move(owner), spinner);
}

// Like WithInputLock, but the loading spinner appears only if the response is slow. For screens that already show the
// expected result.
template <class Handler>
auto WithQuietInputLock(Handler onResponse, std::string owner = "the server") {
  return WithInputLock(std::move(onResponse), std::move(owner), InputLock::Spinner::Delayed);
}
template <class Handler>
auto WithQuietInputLock(const Tracked* screen, Handler onResponse, std::string owner = "the server") {
  return WithInputLock(screen, std::move(onResponse), std::move(owner), InputLock::Spinner::Delayed);
}

// Calls `onSaved` as soon as the player's profile contains all changes to the team, which is usually immediately. Use
// this before showing the team, because the profile doesn't contain a change until the server has responded.
void WhenTeamIsSaved(std::function<void()> onSaved);

// Allows a request only if the last one was at least 30 seconds ago. For screens that request new data whenever they
// are updated: each response updates them again, which would otherwise cause an endless loop of requests.
class RequestThrottle {
public:
  bool TryAcquire();

private:
  double nextRequestTime = 0;  // Unix time in seconds.
};

}  // namespace App::Ui
