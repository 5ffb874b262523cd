#include "server/fault_injector.h"

#include <algorithm>

namespace Server {

namespace {

constexpr std::pair<const char*, const char*> knownFaults[] = {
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

std::string Field(const std::map<std::string, std::string>& fields, const char* name, const char* fallback) {
  auto found = fields.find(name);
  return found == fields.end() || found->second.empty() ? fallback : found->second;
}

}  // namespace

std::string FaultInjector::Change(const std::map<std::string, std::string>& fields) {
  std::string name = Field(fields, "do", "");
  if (name == "none") {
    faults.clear();
  } else if (!name.empty()) {
    if (std::ranges::none_of(knownFaults, [&](auto& fault) { return name == fault.first; }))
      throw Error("There is no fault \"" + name + "\"");
    faults.push_back(
        {name, Field(fields, "with", ""), Field(fields, "action", ""), std::atoi(Field(fields, "times", "1").c_str())});
  }
  std::string text = "Switched on:\n";
  for (const Fault& fault : faults) text += "  " + WriteRecord(fault, {.IsCamelCase = true}).Write() + "\n";
  text += "\n/fault?do=NAME&with=DETAIL&action=TYPE&times=COUNT switches one on, /fault?do=none all off:\n";
  for (auto [known, effect] : knownFaults) text += "  " + std::string(known) + ": " + effect + "\n";
  return text;
}

std::vector<FaultInjector::Fault> FaultInjector::Take(JsonView actions) {
  std::vector<Fault> active;
  for (Fault& fault : faults) {
    bool matches = fault.Action.empty();
    for (auto [none, action] : actions) matches |= action["type"].IsText() && action["type"].RawText() == fault.Action;
    if (!matches) continue;
    fault.Times--;
    active.push_back(fault);
  }
  std::erase_if(faults, [](const Fault& fault) { return fault.Times <= 0; });
  return active;
}

}  // namespace Server
