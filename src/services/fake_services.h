#pragma once

#include <deque>
#include <filesystem>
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
//    "IAds.ShowRewardedVideo": [{"answer": "watched", "after": 2}, "skipped", {"silent": true}],
//    "IStore.buy": {"error": "out of order"}}
//
// Several answers come one after the other, and the last one from then on. None ever comes inside the call; a call that
// the script doesn't know is answered with nothing. Each call leaves a line of JSON in the log. What advertisers and
// the store understand stands in ads_double.cpp and store_double.cpp.
class FakeServices final : public Engine::Component {
public:
  using Callback = std::function<void(JsonView answer, const std::string& error)>;

  // All services that the game knows, below the object "Game". What they remember lies in the folder; without one it
  // ends with the program.
  static Ref<FakeServices> Start(JsonView script, std::filesystem::path folder = {});
  void Call(std::string_view what, Json arguments = {}, Callback answered = nullptr);
  bool HasResponse(std::string_view what) const { return responses.contains(what); }

  std::function<void(const std::string& line)> Log;  // Else it's printed.
  std::filesystem::path Folder;

private:
  std::map<std::string, std::deque<Json>, std::less<>> responses;
};

}  // namespace App
