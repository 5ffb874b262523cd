/*
 * Keeps a list of faults that ChangeFaults edits on request and TakeFaults uses up batch by batch.
 * Nothing here carries out a fault: TakeFaults only returns copies of the matching entries, and
 * acting on them is left to its caller. Both methods work on the same list, so a fault stays
 * active across batches until its count runs out or "none" clears it.
 */
#include "server/fault_injector.h"

#include <algorithm>

namespace Server {

namespace {

// ChangeFaults both checks names against this table and prints it as help, so a fault without an
// entry here can't be activated.
constexpr std::pair<const char*, const char*> knownFaults[] = {
    {"status", "replies with the HTTP status in `with`, such as 500, 900, 903 or 904, without handling the batch"},
    {"start", "replies with START, as if the player was out of sync, without handling the batch"},
    {"delay", "replies after `with` milliseconds"},
    {"silence", "handles the batch, but never replies"},
    {"hangup", "handles the batch, but disconnects in the middle of the reply"},
    {"html", "handles the batch, but replies with an HTML page"},
    {"cut", "handles the batch, but replies with a truncated gzip body"},
    {"strip", "removes the member `with` from the profile in the reply, such as property.soft"},
    {"missing", "removes the reaction to `action` from the reply"},
    {"refuse", "refuses `action` with the message in `with`"},
    {"world", "changes the version of the game database to `with`"},
    {"later", "not a fault: moves the server's clock forward by `with` hours"},
};

// An empty value counts as absent, so "times=" gives the fallback "1".
std::string FindField(const std::map<std::string, std::string>& fields, const char* name, const char* fallback) {
  auto found = fields.find(name);
  return found == fields.end() || found->second.empty() ? fallback : found->second;
}

}  // namespace

std::string FaultInjector::ChangeFaults(const std::map<std::string, std::string>& fields) {
  std::string name = FindField(fields, "do", "");
  if (name == "none") {
    faults.clear();
  } else if (!name.empty()) {
    // Throws before the list is touched, so an unknown name leaves the active faults as they were.
    if (std::ranges::none_of(knownFaults, [&](auto& fault) { return name == fault.first; }))
      throw Error("There is no fault \"" + name + "\"");
    // Repeating a request adds a second entry with its own count.
    faults.push_back({name, FindField(fields, "with", ""), FindField(fields, "action", ""),
                      std::atoi(FindField(fields, "times", "1").c_str())});
  }
  std::string report = "Active faults:\n";
  for (const Fault& fault : faults) report += "  " + WriteRecord(fault, {.IsCamelCase = true}).Write() + "\n";
  report += "\n/fault?do=NAME&with=DETAIL&action=TYPE&times=COUNT activates a fault, /fault?do=none removes all:\n";
  for (auto [knownName, effect] : knownFaults) report += "  " + std::string(knownName) + ": " + effect + "\n";
  return report;
}

std::vector<FaultInjector::Fault> FaultInjector::TakeFaults(JsonView actions) {
  std::vector<Fault> matchingFaults;
  for (Fault& fault : faults) {
    // One matching action is enough, and a batch that contains it twice still uses up only one of
    // the Times.
    bool matches = fault.Action.empty();
    for (auto [unusedKey, action] : actions)
      matches |= action["type"].IsText() && action["type"].RawText() == fault.Action;
    if (!matches) continue;
    // Counts down before copying: with times=2, the first copy says 1 and the second 0.
    fault.Times--;
    matchingFaults.push_back(fault);
  }
  // Erasing waits until the loop is done, because it would invalidate the loop's iterators.
  std::erase_if(faults, [](const Fault& fault) { return fault.Times <= 0; });
  return matchingFaults;
}

}  // namespace Server
