#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace App::Db {

using TextTables = std::map<std::string, std::map<std::string, std::string>>;  // The texts of each language, by key.

// Finds the errors in a world document and in the translations, and returns one line for each. Also finds errors that
// the game doesn't detect when it reads the document, for example:
// - references to ids that don't exist
// - members that nothing reads
// - missing entries that the game's code requires
// - lists that are too short
// - zeros in settings that the game divides by
// - texts that are missing in a language, or whose placeholders differ between languages
//
// Missing texts aren't reported for unfinished languages, which have fewer than half of the texts.
std::vector<std::string> CheckWorld(std::string_view worldDocument, const TextTables& tables = {});

}  // namespace App::Db
