#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/fields.h"

namespace Server {

// Simulates server and network faults for tests. To activate a fault, send a request such as:
//
//   GET /fault?do=html&action=buy_coins&times=1
class FaultInjector {
public:
  struct Fault {
    std::string Name;    // The name of the fault. The reply to /fault lists all names.
    std::string Detail;  // A parameter whose meaning depends on the fault, such as the delay.
    std::string Action;  // The fault affects only batches with this action. Empty for all batches.
    int Times = 1;
    FIELDS(Named("Do", Name), Named("With", Detail), Action, Times)
  };

  // Activates or removes faults according to the fields of a request to /fault. Returns a page that lists the active
  // faults and explains all known ones.
  std::string ChangeFaults(const std::map<std::string, std::string>& fields);

  // Returns the faults that affect a batch with these actions. Decrements their Times, and removes faults whose Times
  // reach 0.
  std::vector<Fault> TakeFaults(JsonView actions);

private:
  std::vector<Fault> faults;
};

}  // namespace Server
