#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/system/data_folder.h"
#include "engine/system/settings.h"

namespace App::Net {

// Stores the session's data on this device: the player's keys, the number of the next batch, the last batch until the
// server has replied, the actions waiting for the next batch, and the game database. The profile isn't stored, because
// the server sends it every time the game starts.
class UserSerializer {
public:
  UserSerializer(Engine::Settings& settings, Engine::DataFolder& files) : settings(settings), files(files) {}

  static constexpr const char* NewPlayerKey = "new";  // The key of a player who doesn't have an account yet.
  std::string ReadUserKey();
  void SaveUserKey(const std::string& key) { settings.SaveSecret("userKey", key); }
  std::string ReadSessionKey() { return settings.GetSecret("sessionKey"); }
  void SaveSessionKey(const std::string& key) { settings.SaveSecret("sessionKey", key); }

  int ReadLastResponseId();
  void SaveLastResponseId(int id) { settings.Save("lastResponseId", id); }

  // A batch exactly as it was sent, so that the server recognises it.
  struct StoredBatch {
    int RequestId = 0;
    std::string Data;
  };
  std::optional<StoredBatch> ReadLastRequest();  // Returns nullopt if there is no batch that can be sent again.
  void SaveLastRequest(const std::string& data, const std::vector<Json>& waitingActions = {});
  std::vector<Json> ReadWaitingActions();  // The actions waiting for the next batch. Skips unknown ones.
  void SaveWaitingActions(const std::vector<Json>& actions);
  void ClearLastRequest();  // Deletes the stored batch and the waiting actions.
  // Call this when the server has replied: deletes the stored batch, and saves the id of the next one. Uses a single
  // write, because the server replies very often.
  void Acknowledge(int responseId);

  std::string ReadWorldVersion() { return settings.GetString("worldVersion"); }  // The version of the cached database.
  std::optional<std::string> ReadCachedWorld() { return files.Read("currentdb.json"); }
  void SaveWorldToCache(const std::string& world, const std::string& version);
  void ClearCachedWorld();

  void Clean();  // Deletes everything that belongs to the player, but keeps the game database.

private:
  void SetWaitingActions(const std::vector<Json>& actions);  // Doesn't write the settings to disk yet.

  Engine::Settings& settings;
  Engine::DataFolder& files;
};

}  // namespace App::Net
