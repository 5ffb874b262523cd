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

// Replaces the third-party services with fakes. A script defines how they respond:
//
//   {"ISocialNetwork.GetAppLink": "vyx://openshop",
//    "IAds.ShowRewardedVideo": [{"answer": "watched", "after": 2}, "skipped", {"silent": true}],
//    "IStore.buy": {"error": "out of order"}}
//
// "after" is a delay in seconds, and "silent" means that the service never responds. A list contains the responses to
// successive calls. Its last response is repeated. Responses are always asynchronous. Calls that aren't in the script
// get an empty response. Each call is logged as a line of JSON. The responses for ads and purchases are described in
// fake_ads.cpp and fake_store.cpp.
class FakeServices final : public Engine::Component {
public:
  using Callback = std::function<void(JsonView response, const std::string& error)>;

  // Creates the fakes. They store their data in `folder`. If `folder` is empty, the data is lost when the program ends.
  static Ref<FakeServices> Start(JsonView script, std::filesystem::path folder = {});
  void Call(std::string_view method, Json arguments = {}, Callback onResponse = nullptr);
  bool HasResponse(std::string_view method) const { return responses.contains(method); }

  std::function<void(const std::string& line)> Log;  // Receives each line of the log. If unset, the lines are printed.
  std::filesystem::path Folder;

private:
  std::map<std::string, std::deque<Json>, std::less<>> responses;
};

}  // namespace App
