#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/fields.h"

namespace Server {

// What can go wrong on the way to a server, switched on from outside: GET /fault?do=html&action=buy_coins&times=1
class FaultInjector {
public:
  struct Fault {
    std::string Do;      // What happens; see Known.
    std::string Detail;  // Its detail, where it has one.
    std::string Action;  // Only to batches with such an action; empty for any.
    int Times = 1;
    FIELDS(Do, Named("With", Detail), Action, Times)
  };

  std::string Change(const std::map<std::string, std::string>& fields);  // Tells what is switched on after it.

  // Uses up one time of each fault that meets this batch.
  std::vector<Fault> Take(JsonView actions);

private:
  std::vector<Fault> faults;
};

}  // namespace Server
