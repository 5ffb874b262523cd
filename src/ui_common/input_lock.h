#pragma once

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>

#include "base/if_alive.h"

namespace App::Ui {

// No finger counts as long as one of these stands. A routine that is cut short takes it along.
//
//   InputLock whileItMoves("MapEntrance");
//   co_await Engine::Seconds(2);
class InputLock {
public:
  enum class Spinner { Immediate, Delayed, Never };  // What the player sees of it.
  explicit InputLock(std::string owner, Spinner wheel = Spinner::Never);
  InputLock(const InputLock&) = delete;
  ~InputLock() { End(); }
  void End();

private:
  std::string owner;  // The log names those who don't end.
  bool hasEnded = false;
};

// How every screen asks the server: no finger counts until the answer is there, and then the screen goes on, if it is
// still there. By then the player's profile has changed.
//
//   Player().Actions->Accounts->UpdateUserAvatar(name, look, body, WithInputLock(this, [this] { Close(); }));
//   Player().Actions->Shop->BuyOffer(key,
//                                    {WithInputLock(this, [this](const auto& answer) { Show(answer.Reward); }), MakeCloseCallback(*this)});
//
// Without an asker `then` is called in any case. The fingers come back with the answer, whatever has become of the screen.
template <class Then>
auto WithInputLock(Then then, std::string owner = "the server",
                   InputLock::Spinner wheel = InputLock::Spinner::Immediate) {
  return [meanwhile = std::make_shared<InputLock>(std::move(owner), wheel),
          then = std::move(then)](const auto& answer) mutable -> void {
    meanwhile->End();  // First: what comes next may ask, too.
    if constexpr (std::is_invocable_v<Then&, decltype(answer)>) then(answer);
    else if constexpr (std::is_invocable_v<Then&>) then();
    else then(answer);  // Which can't be: the compiler says why.
  };
}
template <class Then>
auto WithInputLock(const Tracked* asker, Then then, std::string owner = "the server",
                   InputLock::Spinner wheel = InputLock::Spinner::Immediate) {
  return WithInputLock(IfAlive(asker, std::move(then)), std::move(owner), wheel);
}

// For who shows already what the answer will bring: the wheel comes only when it takes long.
template <class Then>
auto WithQuietInputLock(Then then, std::string owner = "the server") {
  return WithInputLock(std::move(then), std::move(owner), InputLock::Spinner::Delayed);
}
template <class Then>
auto WithQuietInputLock(const Tracked* asker, Then then, std::string owner = "the server") {
  return WithInputLock(asker, std::move(then), std::move(owner), InputLock::Spinner::Delayed);
}

// What the player has changed in their team is in the profile when the server has answered. Whoever shows the team waits
// for that; mostly it is there already.
void WhenTeamIsSaved(std::function<void()> then);

// For a screen that is drawn anew with each of the server's words: it asks once, and again when the answer is old.
class RequestThrottle {
public:
  bool TryAcquire();

private:
  double next = 0;
};

}  // namespace App::Ui
