#pragma once

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>

#include "base/if_alive.h"

namespace App::Ui {

// Blocks touch input while it exists, for example during an animation. Cancelling a coroutine destroys its local
// variables, so the input can't stay blocked.
//
//   InputLock duringEntrance("MapEntrance");
//   co_await Engine::Seconds(2);
class InputLock {
public:
  enum class Spinner { Immediate, Delayed, Never };  // When the player sees a loading spinner.
  explicit InputLock(std::string owner, Spinner spinner = Spinner::Never);
  InputLock(const InputLock&) = delete;
  ~InputLock() { End(); }
  void End();

private:
  std::string owner;  // Named in the log if the input stays blocked for too long.
  bool hasEnded = false;
};

// Wraps the callback of a request to the server: blocks touch input until the response has arrived, and then calls
// `then` if the screen (`asker`) still exists. By then, the player's profile has been updated.
//
//   Player().Actions->Accounts->UpdateUserAvatar(name, look, body, WithInputLock(this, [this] { Close(); }));
//   Player().Actions->Shop->BuyOffer(
//       key, {WithInputLock(this, [this](const auto& answer) { Show(answer.Reward); }), MakeCloseCallback(*this)});
//
// Without `asker`, `then` is called even if the screen no longer exists. The input is unblocked in any case.
template <class Then>
auto WithInputLock(Then then, std::string owner = "the server",
                   InputLock::Spinner spinner = InputLock::Spinner::Immediate) {
  return [lock = std::make_shared<InputLock>(std::move(owner), spinner),
          then = std::move(then)](const auto& response) mutable -> void {
    lock->End();  // Unblock first, because `then` may send another request.
    if constexpr (std::is_invocable_v<Then&, decltype(response)>) then(response);
    else if constexpr (std::is_invocable_v<Then&>) then();
    else then(response);  // This can't compile, but the compiler's message explains what is wrong with `then`.
  };
}
template <class Then>
auto WithInputLock(const Tracked* asker, Then then, std::string owner = "the server",
                   InputLock::Spinner spinner = InputLock::Spinner::Immediate) {
  return WithInputLock(IfAlive(asker, std::move(then)), std::move(owner), spinner);
}

// For screens that already show the expected result: the spinner appears only if the response takes long.
template <class Then>
auto WithQuietInputLock(Then then, std::string owner = "the server") {
  return WithInputLock(std::move(then), std::move(owner), InputLock::Spinner::Delayed);
}
template <class Then>
auto WithQuietInputLock(const Tracked* asker, Then then, std::string owner = "the server") {
  return WithInputLock(asker, std::move(then), std::move(owner), InputLock::Spinner::Delayed);
}

// Calls `then` as soon as the player's profile contains all changes to the team, which is usually immediately. Use this
// before you show the team, because a change reaches the profile only with the server's response.
void WhenTeamIsSaved(std::function<void()> then);

// Limits the requests of a screen that is updated after each response of the server: allows one request, and another
// one when the last one is outdated.
class RequestThrottle {
public:
  bool TryAcquire();

private:
  double nextAllowed = 0;
};

}  // namespace App::Ui
