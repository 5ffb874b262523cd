#include "net/user_serializer.h"

#include "base/logging.h"
#include "net/action.h"

namespace App::Net {

std::string UserSerializer::ReadUserKey() {
  std::string key = settings.GetSecret("userKey");
  return key.empty() ? NewPlayer : key;
}

std::optional<UserSerializer::StoredBatch> UserSerializer::ReadLastRequest() {
  std::string data = settings.GetSecret("lastBatch");
  if (data.empty()) return std::nullopt;
  try {
    Json batch = Json::Parse(data, "lastBatch");
    for (auto [none, action] : batch["actions"]) {
      if (!ActionType::Find(action["type"].Text())) throw JsonError("\"" + action["type"].Text() + "\" is no action");
    }
    return StoredBatch{batch["requestId"].Int(), data};
  } catch (const JsonError& error) {
    Dbg::Logging::Get("net").Error(std::string("The stored batch can't be sent again: ") + error.what());
    return std::nullopt;
  }
}

void UserSerializer::ClearLastRequest() {
  settings.DeleteKey("lastBatch");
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
  } catch (const std::exception& error) {  // Then it is loaded down again the next time.
    Dbg::Logging::Get("net").Error(error.what());
  }
}

void UserSerializer::ClearCachedWorld() {
  files.Delete("currentdb.json");
  settings.DeleteKey("worldVersion");
  settings.Flush();
}

void UserSerializer::Clean() {
  for (const char* key : {"lastResponseId", "userKey", "sessionKey", "lastBatch"}) settings.DeleteKey(key);
  settings.Flush();
}

}  // namespace App::Net
