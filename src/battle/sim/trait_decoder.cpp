/*
 * Gives each known size, rarity and faction name its own bit, so that a single int can hold one of
 * each. The three name lists share one bit range, one after the other, and FindTrait turns a
 * position in a list into a bit. Unknown names throw UnknownTrait.
 */
#include "battle/sim/trait_decoder.h"

#include <fmt/format.h>

#include <algorithm>
#include <span>

namespace App::Battle::TraitDecoder {

namespace {

// The position in a list determines the bit, so inserting or reordering names changes existing
// masks. Names must be lower case, because FindTrait converts just the text it is given.
constexpr std::string_view Sizes[] = {"small", "normal", "large", "giant"};
constexpr std::string_view Rarities[] = {"common", "rare", "epic", "legendary", "ultimate"};
constexpr std::string_view Factions[] = {"villagers", "horde",   "dwarves", "elves",
                                         "robots",    "pirates", "misc",    "dragons"};
// With four sizes on the bits 1 to 8, rarities start at 16. Five rarities later, factions start at
// 512 and end at 65536.
constexpr int FirstRarity = 1 << std::size(Sizes);
constexpr int FirstFaction = FirstRarity << std::size(Rarities);

char ToLower(char character) { return character >= 'A' && character <= 'Z' ? char(character + 32) : character; }

// Returns the bit that is assigned to `name`. `firstBit` is the bit of the first name in `names`.
int FindTrait(std::span<const std::string_view> names, int firstBit, std::string_view name,
              std::string_view errorPrefix) {
  for (size_t i = 0; i < names.size(); i++) {
    if (std::ranges::equal(names[i], name, {}, {}, ToLower)) return firstBit << i;
  }
  throw UnknownTrait(fmt::format("{}{}", errorPrefix, name));
}

}  // namespace

int GetTraitForSize(std::string_view size) { return FindTrait(Sizes, 1, size, "Unknown size trait: "); }
int GetTraitForRarity(std::string_view rarity) {
  return FindTrait(Rarities, FirstRarity, rarity, "Unrecognized rarity trait: ");
}
int GetTraitForFaction(std::string_view faction) {
  return FindTrait(Factions, FirstFaction, faction, "Unrecognized faction trait: ");
}

// Other bits are ignored: 66 is normal (2) plus epic (64) and gives rank 2. If several rarity bits
// are set, the lowest wins.
int GetRarityRank(int traitMask) {
  for (int rank = 0; rank < int(std::size(Rarities)); rank++) {
    if (traitMask & (FirstRarity << rank)) return rank;
  }
  throw UnknownTrait("Unrecognized rarity");
}

}  // namespace App::Battle::TraitDecoder
