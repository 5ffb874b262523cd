#include "net/server_connection.h"

#include "base/date.h"
#include "base/digest.h"
#include "base/logging.h"
#include "base/text.h"
#include "common/www_requests.h"

namespace App::Net {

namespace {

void Expect(bool isValid, const char* expected, JsonView found) {
  if (!isValid)
    throw JsonError(std::string("The server's reply: expected ") + expected + ", found " +
                    std::string(found.Describe()));
}

std::optional<std::string> TextOrNone(JsonView json) {
  return json.IsNull() ? std::nullopt : std::optional(json.Text());
}

}  // namespace

std::string ReplaceDefaultNames(std::string reply, const std::string& defaultName) {
  constexpr std::string_view quotedKey = "\"STR_NEWCOMER";
  std::string quotedName = Json(defaultName).Write();
  // Leave out the closing quote, because there can be spaces before it: in objects with players' names as keys, the
  // server appends spaces to make equal names unique.
  quotedName.pop_back();
  for (size_t position = reply.find(quotedKey); position != reply.npos;
       position = reply.find(quotedKey, position + 1)) {
    size_t end = reply.find_first_not_of(' ', position + quotedKey.size());
    if (end != reply.npos && reply[end] == '"') reply.replace(position, quotedKey.size(), quotedName);
  }
  return reply;
}

RequestBatchResponse RequestBatchResponse::Parse(std::string_view text) {
  // Anything else doesn't come from the game server. It may be the login page of a public Wi-Fi network, for example.
  if (!text.starts_with('{'))
    throw JsonError("The server's reply: expected JSON, found " + Json(text.substr(0, 80)).Write());
  RequestBatchResponse reply;
  reply.body = Json::Parse(text, "The server's reply");
  JsonView body = reply.body;
  Expect(body.IsObject(), "an object", body);
  reply.LastResponseId = body["responseId"].Int();
  reply.ResponseCode = body["responseCode"].Text();
  if (reply.ResponseCode == "START") return reply;  // Out of sync with the server. The reply contains no more data.
  Expect(reply.ResponseCode == "OK", "\"OK\" or \"START\" as responseCode", body["responseCode"]);

  std::optional<int64_t> time = ParseDate(body["time"].Text());
  Expect(time.has_value(), "a date as time", body["time"]);
  reply.Time = *time;

  JsonView updates = body["updates"];
  Expect(updates.IsObject(), "an object as updates", updates);
  reply.UserProfileUpdates = updates["userProfile"];
  Expect(reply.UserProfileUpdates.IsNull() || reply.UserProfileUpdates.IsObject(), "an object as userProfile",
         reply.UserProfileUpdates);
  for (auto [name, section] : reply.UserProfileUpdates) {
    Expect(section.IsObject(), ("an object as userProfile." + std::string(name)).c_str(), section);
  }
  reply.MatchProfileUpdates = updates["matchProfile"];
  reply.Version = TextOrNone(updates["worldVersion"]).value_or("");
  reply.Key = TextOrNone(updates["key"]).value_or("");
  reply.SessionKey = TextOrNone(updates["sessionKey"]);

  JsonView reactions = body["reactions"];
  Expect(reactions.IsNull() || reactions.IsList(), "a list as reactions", reactions);
  for (auto [_, reaction] : reactions) {
    JsonView id, detail;
    for (auto [name, member] : reaction) {
      if (Extensions::EqualsIgnoreCase(name, "id")) id = member;
      if (Extensions::EqualsIgnoreCase(name, "detail")) detail = member;
    }
    reply.Reactions.push_back({id.Int(), detail});
  }
  return reply;
}

void ServerConnection::SendRequestBatch(const std::string& data) {
  std::string signature = HmacSHA1::CreateToken(data, services.ServerController.SigningKey);
  auto request = WwwRequests::CreateServerPostRequest(
      services.ServerController.Url + "/api", {{"data", data}, {"sig", signature}, {"bundle_code", bundleCode}});
  // Allow automatic retries, because the server recognises a repeated batch by its number. The exception is the first
  // batch of a new player: each retry would create another account.
  request.IsIdempotent = data.find(R"("key":"new")") == data.npos;
  currentCall = services.Http.Start(std::move(request), [this](const Engine::HttpCall& call) {
    // Keep this call alive until the callback returns, because the handlers may start the next call.
    auto keepAlive = std::move(currentCall);
    if (!call.Error.empty()) Dbg::Logging::Get("net").Error("A request to the server failed: " + call.Error);
    if (call.HasFailed) {
      OnError(services.Shell.GetText("STR_NO_CONNECTION"), NO_NETWORK, /*shouldRestart*/ false);
    } else if (call.Status >= 400) {
      HandleHttpError(call.Status);
    } else {
      HandleServerResponse(call);
    }
  });
}

void ServerConnection::HandleHttpError(int status) {
  const char* textKey = "STR_NO_SERVER";
  if (status == INTERNAL_ERR) textKey = "STR_SERVER_INTERNAL_ERROR";
  if (status == AUTH_ERR) textKey = "STR_USER_DATA_NOT_FOUND";
  if (status == SIGNATURE_ERR || status == VERSION_ERR) textKey = "STR_OLD_CLIENT";
  bool shouldRestart = status == INTERNAL_ERR;
  OnError(services.Shell.GetText(textKey), status, shouldRestart);
}

void ServerConnection::HandleServerResponse(const Engine::HttpCall& call) {
  try {
    std::string text = ReplaceDefaultNames(WwwRequests::GetResponse(call), services.Shell.GetText("STR_NEWCOMER"));
    OnBatchResponseReceived(RequestBatchResponse::Parse(text));
  } catch (const std::exception& error) {
    Dbg::Logging::Get("net").Error(std::string("Can't process a reply: ") + error.what());
    OnError(error.what(), FAILED_TO_PARSE, /*shouldRestart*/ false);
  }
}

}  // namespace App::Net
