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

// What the player lets which service know.
struct ConsentSettings {
  Lib::DbDictionary<std::string, bool> settings;
  bool Has(std::string_view service) const;
};

// The player's connection to the game server for one start of the game: who they are to it, the game database that it
// plays by, the profile that it sends, and the way there. A restart throws it away and makes a new one.
class Session {
  // Its header knows all that can be asked, so only those who ask include it.
  const std::unique_ptr<NetActions> actions;

public:
  explicit Session(const Net::Services& services, Api::UserInfoRequest client = {});
  Session(const Session&) = delete;
  ~Session();

  const Net::Services Services;
  const Api::UserInfoRequest Client;  // How this game introduces itself.
  UserSerializer Store;

  // Both are on the device as soon as they are set.
  const std::string& UserKey() const { return userKey; }
  void SetUserKey(const std::string& key);
  const std::string& SessionKey() const { return sessionKey; }
  void SetSessionKey(const std::string& key);

  std::string WorldVersion;  // Of the game database, as the server last announced it; empty before it has.

  // The boot steps fill these.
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
  Event<const std::string& /*text*/>
      OnOutdatedRequest;     // The player was too late for something. A text's key tells why.
  Event<> OnUserDesync;      // The server and this device disagree about the player: only a restart helps.
  Event<> OnProfileUpdated;  // Before the answers of the same reply are handed over.

  void FireWorldUpdate(const std::string& version);
  void ChangeUser(const std::string& userKey, const std::string& sessionKey, int lastResponseKey);

  // The server's clock, in Unix milliseconds.
  void SetServerTime(int64_t server);
  int64_t TimeOffset() const { return timeOffset; }
  int64_t ServerTimeToLocalTime(int64_t server) const { return server + timeOffset; }

private:
  std::string userKey;
  std::string sessionKey;
  int64_t timeOffset = 0;
};

}  // namespace App::Net
