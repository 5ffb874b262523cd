#pragma once

#include <memory>
#include <string>

#include "base/event.h"
#include "data/data.h"
#include "data/user.h"
#include "net/boot_sequence.h"
#include "net/pvp_server_connection.h"
#include "net/server_queue.h"
#include "net/sign_in_actions.h"
#include "net/user_serializer.h"
#include "net/user_updater.h"

namespace App::Net {

class NetActions;

// Whether the player has consented to each service.
struct ConsentSettings {
  Lib::DbDictionary<std::string, bool> settings;
  bool Has(std::string_view service) const;
};

// The player's session with the game server: the player's keys, the game database, the profile and the action queue.
// Restarting the game destroys the session and creates a new one.
class Session {
  // Held by pointer, so that only files that send actions have to include net_actions.h.
  const std::unique_ptr<NetActions> actions;

public:
  explicit Session(const Net::Services& services, Api::UserInfoRequest client = {});
  Session(const Session&) = delete;
  ~Session();

  const Net::Services Services;
  const Api::UserInfoRequest Client;  // The game's version and the device model. Sent to the server.
  UserSerializer Store;

  // The keys are stored on the device as soon as they are set.
  const std::string& UserKey() const { return userKey; }
  void SetUserKey(const std::string& key);
  const std::string& SessionKey() const { return sessionKey; }
  void SetSessionKey(const std::string& key);

  // The game database version announced by the server. Empty if unknown.
  std::string WorldVersion;

  // Set by the steps in boot_steps.h while the game starts.
  ConsentSettings Consent;
  std::unique_ptr<const Db::Data> Data;
  std::unique_ptr<Usr::Data::UserProfile> UserProfile;
  std::unique_ptr<Net::UserUpdater> UserUpdater;
  std::unique_ptr<Usr::User> User;

  ServerConnection Connection;
  std::unique_ptr<ServerQueue> Queue;
  NetActions& Actions = *actions;
  Net::PvpServerConnection PvpServerConnection;
  Net::BootSequence BootSequence;
  Net::BootSequence ResumeSequence;

  struct WorldChangeHandling {
    bool CancelRestart = false;
  };
  Event<const NetError&> OnNetError;
  Event<const std::string& /*version*/, WorldChangeHandling&> OnNewWorldVersion;
  // Raised if an action had no effect, for example because the player was too late. The argument is the text key of an
  // explanation.
  Event<const std::string& /*text*/> OnOutdatedRequest;
  Event<> OnUserDesync;  // The server and this device disagree about the player's progress. The game has to restart.
  Event<> OnProfileUpdated;  // A reply has updated the profile. Its response handlers are called later.

  void FireWorldUpdate(const std::string& version);
  void ChangeUser(const std::string& userKey, const std::string& sessionKey, int lastResponseKey);

  // Conversion from the server's clock to this device's clock. All times are in Unix milliseconds.
  void SetServerTime(int64_t serverTime);
  int64_t TimeOffset() const { return timeOffset; }
  int64_t ServerTimeToLocalTime(int64_t serverTime) const { return serverTime + timeOffset; }

private:
  std::string userKey;
  std::string sessionKey;
  int64_t timeOffset = 0;  // This device's time minus the server's.
};

}  // namespace App::Net
