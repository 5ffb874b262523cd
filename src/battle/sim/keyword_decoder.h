#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/dictionary.h"

namespace App::Db {
class Data;
}

namespace App::Battle {

// A sequence of cards that an AI prefers to play. Each step requires a card with certain keywords.
struct AIKeywordPattern {
  float Priority = 0;
  std::vector<int> KeywordMasks;
  bool WaitForFull = false;  // The AI only starts the sequence with full energy, except at the beginning of a battle.
  bool Opening = false;      // The AI can also start the sequence at the beginning of a battle.
};

// Assigns one bit to each unit class and each keyword in the game database.
class KeywordDecoder {
public:
  explicit KeywordDecoder(const Db::Data& data);
  // Throws if a keyword is unknown. Returns 0 if the game database defines no keywords at all.
  int DecodeKeywords(std::span<const std::string> keywords) const;
  std::vector<AIKeywordPattern> Patterns;

private:
  Lib::DbDictionary<std::string, int> masks;
};

}  // namespace App::Battle
