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

// One reply of the server: how the player's state changed, and an answer to each action.
struct RequestBatchResponse {
  int LastResponseId = 0;
  std::string ResponseCode;  // "OK", or "START" when client and server are out of step. Then the rest is empty.
  int64_t Time = 0;          // The server's, in Unix milliseconds.
  JsonView UserProfileUpdates;
  JsonView MatchProfileUpdates;
  struct Reaction {
    int Id = 0;  // Of the action in its batch.
    JsonView Detail;
  };
  std::vector<Reaction> Reactions;
  std::string Version;  // Of the game database.
  std::string Key;      // The player's from now on; empty when it stays.
  std::optional<std::string> SessionKey;

  static RequestBatchResponse Parse(std::string_view text);  // An error says what is wrong with it.
  RequestBatchResponse(RequestBatchResponse&&) = default;

private:
  RequestBatchResponse() = default;
  Json body;  // The whole answer; all below are views of it.
};

// A player who hasn't said their name comes as the key of a text. Everybody calls them that in their own language,
// wherever they meet them; what others have written stays as it is.
std::string ReplaceDefaultNames(std::string reply, const std::string& newcomer);

// Carries batches of actions to the server, signed, and its replies back. It keeps nothing.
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
  void Abandon() { call.reset(); }  // Whatever still comes, nobody hears it.

  // Each batch ends in one of the two. A reply that its listener can't process ends in an error after all.
  Event<const RequestBatchResponse&> OnBatchResponseReceived;
  Event<const std::string& /*message*/, int /*code*/, bool /*reset*/> OnError;

private:
  void HandleHttpError(int status);
  void HandleServerResponse(const Engine::HttpCall& call);

  const Services& services;
  std::string bundleCode;
  std::shared_ptr<const Engine::HttpCall> call;
};

}  // namespace App::Net
