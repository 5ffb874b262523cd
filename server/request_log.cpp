#include "server/request_log.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <utility>

#include "base/date.h"
#include "base/logging.h"
#include "data/chest_records.h"
#include "data/data.h"
#include "data/shop_records.h"
#include "engine/system/clock.h"
#include "net/action.h"

namespace Server {

namespace {

// Writes each message only once an hour, and limits the number of different messages, so that nobody can fill the disk
// by sending invalid requests.
class LimitedLog {
public:
  void Write(std::string message, const std::string& details) {
    constexpr size_t maxMessages = 100, maxLength = 500;
    message = message.substr(0, maxLength);
    std::lock_guard lock(mutex);
    BeginHour();
    if (auto known = counts.find(message); known != counts.end()) {
      known->second++;
      return;
    }
    if (counts.size() >= maxMessages) return;
    counts.emplace(message, 1);
    auto& log = Dbg::Logging::Get("default");
    log.Error(details.empty() ? message : message + " " + details.substr(0, maxLength));
    if (counts.size() == maxMessages) log.Error("Too many different errors. The next ones are logged in an hour.");
  }

  void WriteRepetitions() {
    std::lock_guard lock(mutex);
    BeginHour();
  }

private:
  // If a new hour has begun, logs how often each message occurred in the previous one, and resets the counts.
  void BeginHour() {
    int64_t hour = Engine::Clock::UtcMilliseconds() / Hour;
    if (std::exchange(currentHour, hour) == hour) return;
    for (const auto& [message, count] : std::exchange(counts, {})) {
      if (count > 1)
        Dbg::Logging::Get("default").Error("Occurred " + std::to_string(count) + " times within an hour: " + message);
    }
  }

  std::mutex mutex;
  int64_t currentHour = 0;
  std::map<std::string, int> counts;  // How often each message has occurred in the current hour.
};

LimitedLog& Refusals() {
  static LimitedLog log;
  return log;
}

LimitedLog& ServerErrors() {
  static LimitedLog log;
  return log;
}

std::string LengthOf(std::string_view text) { return "(" + std::to_string(text.size()) + " bytes)"; }

bool IsId(const Db::Data& data, std::string_view text) {
  return data.Units.Contains(text) || data.Missions.Contains(text) || data.AiDb.Missions.Contains(text) ||
         data.SlotChests.Contains(text) || data.Quests.Contains(text) || data.LiveOpsEvents.Contains(text) ||
         data.Leagues.Contains(text) || data.StoreItems.Contains(text) ||
         std::ranges::count(data.SummonerGear, text, &Db::SummonerGearDefinition::ID) > 0;
}

// Describes a value for the log. Members of nested objects are written without their names, because the names can also
// come from the player.
std::string DescribeValue(JsonView value, const Db::Data& data) {
  if (value.IsText()) return IsId(data, value.RawText()) ? value.Text() : LengthOf(value.RawText());
  if (!value.IsList() && !value.IsObject()) return value.Write();
  std::string items;
  for (auto [name, item] : value) items += (items.empty() ? "" : ", ") + DescribeValue(item, data);
  return "[" + items + "]";
}

}  // namespace

void LogRefusal(const std::string& message, const std::string& details) { Refusals().Write(message, details); }

void LogServerError(const std::string& message, const std::string& details) { ServerErrors().Write(message, details); }

void LogRepetitions() {
  for (LimitedLog* log : {&Refusals(), &ServerErrors()}) log->WriteRepetitions();
}

std::string DescribeFields(JsonView action, const Net::ActionType& type, const Db::Data& data) {
  std::string fields;
  for (auto [name, value] : action) {
    // Unknown members are left out, because their names could be anything that the player has sent.
    if (const Field* field = type.Request.Find(name))
      fields += (fields.empty() ? "" : ", ") + std::string(field->Name) + ": " + DescribeValue(value, data);
  }
  return fields;
}

// The quoted string may be a secret or a chat message.
std::string HideTexts(const std::string& message, const Db::Data* data) {
  size_t start = message.find('"'), end = message.find('"', start + 1);
  if (start == message.npos) return message;
  std::string text = message.substr(start + 1, end - start - 1);
  // If there are more quotes, they can be part of the text, so the rest of the message is hidden, too.
  if (end == message.npos || message.find('"', end + 1) != message.npos)
    return message.substr(0, start) + LengthOf(message.substr(start));
  if (data && IsId(*data, text)) return message;
  return message.substr(0, start) + LengthOf(text) + message.substr(end + 1);
}

}  // namespace Server
