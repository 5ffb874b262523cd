#pragma once

#include <map>
#include <string>

#include "base/json.h"

namespace App::Db {

// For A/B tests: maps the path of a member in the world document to the name of the member that is read instead. For
// example, {{"Missions/*/Type", "TypeB"}} reads the type of each mission from its member "TypeB". "*" matches every
// entry of a table or list.
using ABDbMapping = std::map<std::string, std::string>;

// Returns a copy of the world document with the mapping applied. Logs paths that match no record.
Json ApplyABDbMapping(JsonView worldDocument, const ABDbMapping& mapping);

}  // namespace App::Db
