#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "base/json.h"
#include "engine/core/object.h"

namespace App {

// Plays the houses outside the game where there are none. A script says what they answer:
//
//   {"ISocialNetwork.GetAppLink": "vyx://openshop",
//    "IAds.ShowRewardedVideo": [{"answer": "watched", "after": 2}, "skipped", {"silent": true}]}
//
// Several answers come one after the other, and the last one from then on. None ever comes inside the call; a call that the
// script doesn't know is answered with nothing. Each call leaves a line of JSON in the log.
class Doubles final : public Engine::Component {
public:
  using Answered = std::function<void(JsonView answer, const std::string& error)>;

  static Ref<Doubles> Start(JsonView script);  // All services that the game knows, below the object "Game".
  void Call(std::string_view what, Json arguments = {}, Answered answered = nullptr);
  bool Knows(std::string_view what) const { return answers.contains(what); }

  std::function<void(const std::string& line)> Log;  // Else it's printed.

private:
  std::map<std::string, std::deque<Json>, std::less<>> answers;
};

}  // namespace App
