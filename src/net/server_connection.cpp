#include "net/server_connection.h"

#include "base/date.h"
#include "base/digest.h"
#include "base/logging.h"
#include "base/text.h"
#include "common/www_requests.h"

namespace App::Net {

namespace {

void Expect(bool isValid, const char* what, JsonView found) {
  if (!isValid)
    throw JsonError(std::string("The server's reply: expected ") + what + ", found " + std::string(found.Describe()));
}

std::optional<std::string> TextOrNone(JsonView from) {
  return from.IsNull() ? std::nullopt : std::optional(from.Text());
}

}  // namespace

std::string ReplaceDefaultNames(std::string reply, const std::string& defaultName) {
  constexpr std::string_view key = "\"STR_NEWCOMER";
  std::string name = Json(defaultName).Write();
  // Removes the closing quote, because spaces may follow: in a list of players without names, each has one space more
  // than the last.
  name.pop_back();
  for (size_t at = reply.find(key); at != reply.npos; at = reply.find(key, at + 1)) {
    size_t end = reply.find_first_not_of(' ', at + key.size());
    if (end != reply.npos && reply[end] == '"') reply.replace(at, key.size(), name);
  }
  return reply;
}

RequestBatchResponse RequestBatchResponse::Parse(std::string_view text) {
  if (!text.starts_with('{'))  // For example the login page of a hotel's network.
    throw JsonError("The server's reply: expected JSON, found " + Json(text.substr(0, 80)).Write());
  RequestBatchResponse reply;
  reply.body = Json::Parse(text, "The server's reply");
  JsonView body = reply.body;
  Expect(body.IsObject(), "an object", body);
  reply.LastResponseId = body["responseId"].Int();
  reply.ResponseCode = body["responseCode"].Text();
  if (reply.ResponseCode == "START") return reply;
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
  for (auto [none, reaction] : reactions) {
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
  // The server recognises a repeated batch by its number, but not the first batch of a new player: each repetition
  // would create another account.
  request.IsIdempotent = data.find(R"("key":"new")") == data.npos;
  call = services.Http.Start(std::move(request), [this](const Engine::HttpCall& done) {
    auto keepAlive = std::move(call);
    if (!done.Error.empty()) Dbg::Logging::Get("net").Error("A request to the server failed: " + done.Error);
    if (done.HasFailed) {
      OnError(services.Shell.GetText("STR_NO_CONNECTION"), NO_NETWORK, false);
    } else if (done.Status >= 400) {
      HandleHttpError(done.Status);
    } else {
      HandleServerResponse(done);
    }
  });
}

void ServerConnection::HandleHttpError(int status) {
  const char* text = "STR_NO_SERVER";
  if (status == INTERNAL_ERR) text = "STR_SERVER_INTERNAL_ERROR";
  if (status == AUTH_ERR) text = "STR_USER_DATA_NOT_FOUND";
  if (status == SIGNATURE_ERR || status == VERSION_ERR) text = "STR_OLD_CLIENT";
  OnError(services.Shell.GetText(text), status, status == INTERNAL_ERR);
}

void ServerConnection::HandleServerResponse(const Engine::HttpCall& done) {
  try {
    std::string text = ReplaceDefaultNames(WwwRequests::GetResponse(done), services.Shell.GetText("STR_NEWCOMER"));
    OnBatchResponseReceived(RequestBatchResponse::Parse(text));
  } catch (const std::exception& error) {
    Dbg::Logging::Get("net").Error(std::string("Can't process a reply: ") + error.what());
    OnError(error.what(), FAILED_TO_PARSE, false);
  }
}

}  // namespace App::Net
