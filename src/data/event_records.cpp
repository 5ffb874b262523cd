/*
 * Splits `HunterId` at each comma, keeping empty parts, so the list is never empty.
 */
#include "data/event_records.h"

namespace App::Db {

std::vector<std::string> LiveOpsEventTier::GetHunterIds() const {
  std::vector<std::string> ids(1);
  for (char c : HunterId) {
    if (c == ',') ids.emplace_back();
    else ids.back() += c;
  }
  return ids;
}

}  // namespace App::Db
