#pragma once

#include <map>
#include <string>

#include "base/json.h"

namespace App::Db {

// For A/B tests: maps members of the world document to the members that are read in their place. For example,
// {{"Missions/*/Type", "TypeB"}} reads the type of each mission from its member "TypeB". "*" stands for every entry of
// a table or list.
using ABDbMapping = std::map<std::string, std::string>;

// Returns a copy of the world document with the mapping applied. Logs paths that match no record.
Json ApplyABDbMapping(JsonView worldDocument, const ABDbMapping& mapping);

}  // namespace App::Db
