#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/fields.h"

namespace Server {

// Simulates faults of the server and the network, for tests. Requests such as this one switch them on:
//
//   GET /fault?do=html&action=buy_coins&times=1
class FaultInjector {
public:
  struct Fault {
    std::string Do;      // The name of the fault. The reply to /fault lists all names.
    std::string Detail;  // Depends on the fault.
    std::string Action;  // The fault affects only batches with this action. Empty for all batches.
    int Times = 1;
    FIELDS(Do, Named("With", Detail), Action, Times)
  };

  // Switches faults on or off. Returns a text that lists the active ones.
  std::string Change(const std::map<std::string, std::string>& fields);

  // Returns the faults for this batch, and counts them down.
  std::vector<Fault> Take(JsonView actions);

private:
  std::vector<Fault> faults;
};

}  // namespace Server
