#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/system/data_folder.h"
#include "engine/system/settings.h"

namespace App::Net {

// What the connection keeps on this device: who the player is, how far the talk with the server got, the batch that
// may not have arrived, what waits behind it, and the game database. The profile itself comes from the server at every
// start.
class UserSerializer {
public:
  UserSerializer(Engine::Settings& settings, Engine::DataFolder& files) : settings(settings), files(files) {}

  static constexpr const char* NewPlayer = "new";  // The key of a device without an account.
  std::string ReadUserKey();
  void SaveUserKey(const std::string& key) { settings.SaveSecret("userKey", key); }
  std::string ReadSessionKey() { return settings.GetSecret("sessionKey"); }
  void SaveSessionKey(const std::string& key) { settings.SaveSecret("sessionKey", key); }

  int ReadLastResponseId();
  void SaveLastResponseId(int id) { settings.Save("lastResponseId", id); }

  // The batch as it was sent, so that the server knows it again.
  struct StoredBatch {
    int RequestId = 0;
    std::string Data;
  };
  std::optional<StoredBatch> ReadLastRequest();  // None also when it holds what this game never sends.
  void SaveLastRequest(const std::string& data, const std::vector<Json>& waiting = {});
  std::vector<Json> ReadWaiting();  // The actions that are to follow it, without those that this game never sends.
  void SaveWaiting(const std::vector<Json>& actions);
  void ClearLastRequest();           // And what waits behind it.
  void Acknowledge(int responseId);  // The batch has its answer: in one go, since it happens all the time.

  std::string ReadWorldVersion() { return settings.GetString("worldVersion"); }  // Of the cached document.
  std::optional<std::string> ReadCachedWorld() { return files.Read("currentdb.json"); }
  void SaveWorldToCache(const std::string& world, const std::string& version);
  void ClearCachedWorld();

  void Clean();  // The player starts anew; the game database stays.

private:
  void SetWaiting(const std::vector<Json>& actions);

  Engine::Settings& settings;
  Engine::DataFolder& files;
};

}  // namespace App::Net
