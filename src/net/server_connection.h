#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/json.h"
#include "net/shell.h"

namespace Engine {
struct HttpCall;
}

namespace App::Net {

// The server's reply to a batch: the changes to the player's profile, and a response to each action.
struct RequestBatchResponse {
  int LastResponseId = 0;
  // "OK", or "START" if the game and the server are out of sync. In that case, the members below are empty.
  std::string ResponseCode;
  int64_t Time = 0;  // The server's time, in Unix milliseconds.
  JsonView UserProfileUpdates;
  JsonView MatchProfileUpdates;
  struct Reaction {
    int Id = 0;  // The action's id within its batch.
    JsonView Detail;
  };
  std::vector<Reaction> Reactions;
  std::string Version;  // The version of the game database.
  std::string Key;      // The player's key. Empty if the reply doesn't contain it.
  std::optional<std::string> SessionKey;

  static RequestBatchResponse Parse(std::string_view text);  // Throws a JsonError if the reply is invalid.
  RequestBatchResponse(RequestBatchResponse&&) = default;

private:
  RequestBatchResponse() = default;
  Json body;  // The complete reply. The JsonView members refer to it.
};

// For players who haven't chosen a name, the server sends the text key STR_NEWCOMER. Replaces it with its translation,
// `defaultName`. Longer strings that contain the key, such as chat messages, stay unchanged.
std::string ReplaceDefaultNames(std::string reply, const std::string& defaultName);

// Signs batches of actions, sends them to the server and receives the replies. Doesn't store anything.
class ServerConnection {
public:
  enum ErrorCodes {
    NO_NETWORK = 1,
    FAILED_TO_PARSE = 2,
    INTERNAL_ERR = 500,
    WRONG_RESPONSE = 501,
    WORLD_DOWNLOAD_ERR = 502,
    AUTH_ERR = 900,
    DATA_ERR = 901,
    PROCESSING_ERR = 902,
    SIGNATURE_ERR = 903,
    VERSION_ERR = 904
  };

  ServerConnection(const Services& services, std::string bundleCode)
      : services(services), bundleCode(std::move(bundleCode)) {}

  void SendRequestBatch(const std::string& data);
  void Abandon() { currentCall.reset(); }  // Ignores the reply to the current batch.

  // One of these events is raised for each batch that isn't abandoned. If an OnBatchResponseReceived handler throws,
  // OnError is raised, too. `shouldRestart` is true if the game has to restart, because a retry wouldn't help.
  Event<const RequestBatchResponse&> OnBatchResponseReceived;
  Event<const std::string& /*message*/, int /*code*/, bool /*shouldRestart*/> OnError;

private:
  void HandleHttpError(int status);
  void HandleServerResponse(const Engine::HttpCall& call);

  const Services& services;
  std::string bundleCode;
  std::shared_ptr<const Engine::HttpCall> currentCall;
};

}  // namespace App::Net
