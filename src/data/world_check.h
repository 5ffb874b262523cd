#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace App::Db {

// Everything that is wrong with a world document, for those who write it: a line for each thing, with its place.
// That is more than the game itself complains about: ids that lead nowhere, members that nothing reads, what the
// game's code asks for by name, lists that end too early, numbers by which the game divides, and texts that a table
// lacks.
using TextTables = std::map<std::string, std::set<std::string>>;  // The ids in each, by its name.
std::vector<std::string> CheckWorld(std::string_view worldDocument, const TextTables& tables = {});

}  // namespace App::Db
