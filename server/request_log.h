#pragma once

#include <string>

#include "base/json.h"

namespace App::Db {
class Data;
}
namespace App::Net {
struct ActionType;
}

// Log messages about requests. Anybody can send requests, so a modified game mustn't be able to fill the log, and the
// log mustn't contain players' tokens, receipts or chat messages.
namespace Server {

using namespace App;

// Each message is logged only once an hour, and at most a hundred different messages are logged in that time. Refused
// requests are counted separately, so that they can't crowd out server errors. `details` are only logged with the first
// occurrence.
void LogRefusal(const std::string& message, const std::string& details = "");
void LogServerError(const std::string& message, const std::string& details = "");
// Logs how often each message was repeated in the last hour. Call this often: it only acts when a new hour has begun.
void LogRepetitions();

// Describes the fields of an action. Strings that aren't IDs from the game database are replaced with their length.
std::string DescribeFields(JsonView action, const Net::ActionType& type, const Db::Data& data);

// Replaces the quoted string in an error message with its length. IDs from the game database are kept if `data` is
// given.
std::string HideTexts(const std::string& message, const Db::Data* data = nullptr);

}  // namespace Server
