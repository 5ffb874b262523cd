#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"

namespace App::Db {
class Data;
}

namespace App::Battle {

// Cards that an AI likes to play one after the other, each by the keywords that it must have.
struct AIKeywordPattern {
  float Priority = 0;
  std::vector<int> KeywordMasks;
  bool WaitForFull = false;
  bool Opening = false;
};

// Gives every unit class and every keyword of the game database a bit of its own.
class KeywordDecoder {
public:
  explicit KeywordDecoder(const Db::Data& data);
  int DecodeKeywords(std::span<const std::string> keywords) const;  // An unknown one is an error.
  std::vector<AIKeywordPattern> Patterns;

private:
  Lib::DbDictionary<std::string, int> masks;
};

}  // namespace App::Battle
