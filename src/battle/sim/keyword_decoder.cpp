#include "battle/sim/keyword_decoder.h"

#include "data/data.h"

namespace App::Battle {

KeywordDecoder::KeywordDecoder(const Db::Data& data) {
  if (data.Keywords.Empty()) return;
  uint32_t nextBit = 1;
  auto assignBit = [&](const std::string& name) {
    if (masks.Contains(name)) return;
    masks.Set(name, int(nextBit));
    nextBit <<= 1;  // After 32 names, no bits are left. All further names get the mask 0, which matches every card.
  };
  for (const char* unitClass : {"Tank", "Ranger", "Fighter", "Wildcard", "Spell"}) assignBit(unitClass);
  for (const auto& [keyword, units] : data.Keywords) assignBit(keyword);

  for (const Db::KeywordSequence& sequence : data.KeywordSequences) {
    AIKeywordPattern& pattern = Patterns.emplace_back();
    pattern.Priority = sequence.Priority;
    pattern.WaitForFull = sequence.WaitForFull;
    pattern.Opening = sequence.Opening;
    for (const std::string& keyword : sequence.Keywords) pattern.KeywordMasks.push_back(masks[keyword]);
  }
}

int KeywordDecoder::DecodeKeywords(std::span<const std::string> keywords) const {
  if (masks.Empty()) return 0;  // The game database doesn't use keywords.
  int mask = 0;
  for (const std::string& keyword : keywords) mask |= masks[keyword];
  return mask;
}

}  // namespace App::Battle
