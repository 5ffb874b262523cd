#include "net/user_serializer.h"

#include <algorithm>
#include <limits>

#include "base/logging.h"
#include "net/action.h"

namespace App::Net {

std::string UserSerializer::ReadUserKey() {
  std::string key = settings.GetSecret("userKey");
  return key.empty() ? NewPlayerKey : key;
}

// If the settings are damaged, the stored id may be too high. Clamps it, so that incrementing it can't overflow.
int UserSerializer::ReadLastResponseId() {
  return std::clamp(settings.GetInt("lastResponseId"), 0, std::numeric_limits<int>::max() - 1);
}

std::optional<UserSerializer::StoredBatch> UserSerializer::ReadLastRequest() {
  std::string data = settings.GetSecret("lastBatch");
  if (data.empty()) return std::nullopt;
  try {
    Json batch = Json::Parse(data, "lastBatch");
    for (auto [_, action] : batch["actions"]) {
      if (!ActionType::Find(action["type"].Text()))
        throw JsonError("\"" + action["type"].Text() + "\" isn't an action");
    }
    return StoredBatch{batch["requestId"].Int(), data};
  } catch (const JsonError& error) {
    Dbg::Logging::Get("net").Error(std::string("The stored batch can't be sent again: ") + error.what());
    return std::nullopt;
  }
}

// Stores the batch and the waiting actions in a single write. If the game were closed between two separate writes, an
// action could be stored in both places, and would be sent twice.
void UserSerializer::SaveLastRequest(const std::string& data, const std::vector<Json>& waitingActions) {
  SetWaitingActions(waitingActions);
  settings.SaveSecret("lastBatch", data);
}

void UserSerializer::SaveWaitingActions(const std::vector<Json>& actions) {
  SetWaitingActions(actions);
  settings.Flush();
}

void UserSerializer::SetWaitingActions(const std::vector<Json>& actions) {
  if (actions.empty()) return settings.DeleteKey("waiting");
  Json list = Json::List();
  for (const Json& action : actions) list.Add(action);
  settings.SetSecret("waiting", list.Write());
}

std::vector<Json> UserSerializer::ReadWaitingActions() {
  std::vector<Json> actions;
  std::string text = settings.GetSecret("waiting");
  if (text.empty()) return actions;
  try {
    Json list = Json::Parse(text, "waiting");
    for (auto [_, action] : JsonView(list)) {
      if (action["type"].IsText() && ActionType::Find(action["type"].Text())) actions.emplace_back(action);
    }
  } catch (const JsonError& error) {
    Dbg::Logging::Get("net").Error(std::string("Can't read the stored actions that wait to be sent: ") + error.what());
  }
  return actions;
}

void UserSerializer::ClearLastRequest() {
  for (const char* key : {"lastBatch", "waiting"}) settings.DeleteKey(key);
  settings.Flush();
}

void UserSerializer::Acknowledge(int responseId) {
  settings.DeleteKey("lastBatch");
  SaveLastResponseId(responseId);
}

void UserSerializer::SaveWorldToCache(const std::string& world, const std::string& version) {
  try {
    files.Write("currentdb.json", world);
    settings.Save("worldVersion", version);
  } catch (const std::exception& error) {  // The database is downloaded again the next time the game starts.
    Dbg::Logging::Get("net").Error(error.what());
  }
}

void UserSerializer::ClearCachedWorld() {
  files.Delete("currentdb.json");
  settings.DeleteKey("worldVersion");
  settings.Flush();
}

void UserSerializer::Clean() {
  for (const char* key : {"lastResponseId", "userKey", "sessionKey", "lastBatch", "waiting"}) settings.DeleteKey(key);
  settings.Flush();
}

}  // namespace App::Net
