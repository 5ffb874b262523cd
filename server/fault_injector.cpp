#include "server/fault_injector.h"

#include <algorithm>

namespace Server {

namespace {

constexpr std::pair<const char*, const char*> known[] = {
    {"status", "answers with the HTTP status in `with`, such as 500, 900, 903 or 904; nothing is done"},
    {"start", "answers START, as to a player who is out of step; nothing is done"},
    {"delay", "answers after `with` milliseconds"},
    {"silence", "does what was asked for and never answers"},
    {"hangup", "does what was asked for and hangs up in the middle of the answer"},
    {"html", "does what was asked for and answers with an HTML page"},
    {"cut", "does what was asked for and answers with a cut-off gzip body"},
    {"strip", "leaves the member `with` out of the profile, such as property.soft"},
    {"missing", "leaves the reaction to `action` out"},
    {"refuse", "refuses `action` with the message in `with`"},
    {"world", "announces the game database as version `with` from now on"},
    {"later", "no fault, but handy: `with` hours pass at once, for all that takes its time"},
};

std::string Field(const std::map<std::string, std::string>& fields, const char* name, const char* otherwise) {
  auto found = fields.find(name);
  return found == fields.end() || found->second.empty() ? otherwise : found->second;
}

}  // namespace

std::string FaultInjector::Change(const std::map<std::string, std::string>& fields) {
  std::string what = Field(fields, "do", "");
  if (what == "none") {
    faults.clear();
  } else if (!what.empty()) {
    if (std::ranges::none_of(known, [&](auto& fault) { return what == fault.first; }))
      throw Error("There is no fault \"" + what + "\"");
    faults.push_back(
        {what, Field(fields, "with", ""), Field(fields, "action", ""), std::atoi(Field(fields, "times", "1").c_str())});
  }
  std::string text = "Switched on:\n";
  for (const Fault& fault : faults) text += "  " + WriteRecord(fault, {.IsCamelCase = true}).Write() + "\n";
  text += "\n/fault?do=NAME&with=DETAIL&action=TYPE&times=COUNT switches one on, /fault?do=none all off:\n";
  for (auto [name, effect] : known) text += "  " + std::string(name) + ": " + effect + "\n";
  return text;
}

std::vector<FaultInjector::Fault> FaultInjector::Take(JsonView actions) {
  std::vector<Fault> met;
  for (Fault& fault : faults) {
    bool isMeant = fault.Action.empty();
    for (auto [none, action] : actions) isMeant |= action["type"].IsText() && action["type"].RawText() == fault.Action;
    if (!isMeant) continue;
    fault.Times--;
    met.push_back(fault);
  }
  std::erase_if(faults, [](const Fault& fault) { return fault.Times <= 0; });
  return met;
}

}  // namespace Server
