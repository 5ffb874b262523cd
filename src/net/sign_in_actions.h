#pragma once

#include "base/version.h"
#include "net/action.h"

// The actions that sign in the player. Separate from account_actions.h, so that session.h doesn't have to include it.
namespace App::Net::Api {

// Sends the game's version and the device model to the server. The reply also contains the player's profile.
struct UserInfoRequest : Action<"user_info", EmptyResponse, Transient> {
  std::string ClientVersion = Version_Platform::Version();
  std::string ClientBundleCode = std::to_string(Version_Platform::BundleCode());
  std::string Platform = std::string(Version_Platform::Platform());
  std::string DeviceModel;
  bool Test = Version_Platform::Test();
  FIELDS(ClientVersion, ClientBundleCode, Platform, DeviceModel, Test)
};

struct GetExperimentsResponse : ActionResponse {
  Lib::DbDictionary<std::string, bool> experiments;
  FIELDS(Required(experiments))
};
struct GetExperimentsRequest : Action<"get_experiments", GetExperimentsResponse, Transient> {
  std::vector<std::string> Experiments;
  FIELDS(Experiments)
};

using SignInRequests = ActionList<UserInfoRequest, GetExperimentsRequest>;

}  // namespace App::Net::Api
