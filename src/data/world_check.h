#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace App::Db {

// Everything that is wrong with a world document, for those who write it: a line for each thing, with its place.
// That is more than the game itself complains about: ids that lead nowhere, members that nothing reads, what the
// game's code asks for by name, lists that end too early, numbers by which the game divides, and texts that a language
// lacks or in which it fills in something else than the others do. A language may lack texts while it has less than half
// of them.
using TextTables = std::map<std::string, std::map<std::string, std::string>>;  // Texts by id, of each language.
std::vector<std::string> CheckWorld(std::string_view worldDocument, const TextTables& tables = {});

}  // namespace App::Db
