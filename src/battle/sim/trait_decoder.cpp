#include "battle/sim/trait_decoder.h"

#include <fmt/format.h>

#include <algorithm>
#include <span>

namespace App::Battle::TraitDecoder {

namespace {

constexpr std::string_view Sizes[] = {"small", "normal", "large", "giant"};
constexpr std::string_view Rarities[] = {"common", "rare", "epic", "legendary", "ultimate"};
constexpr std::string_view Factions[] = {"villagers", "horde",   "dwarves", "elves",
                                         "robots",    "pirates", "misc",    "dragons"};
constexpr int FirstRarity = 1 << std::size(Sizes);
constexpr int FirstFaction = FirstRarity << std::size(Rarities);

int Find(std::span<const std::string_view> names, int first, std::string_view name, std::string_view complaint) {
  for (std::string_view known : names) {
    if (std::ranges::equal(known, name, {}, {},
                           [](char letter) { return letter >= 'A' && letter <= 'Z' ? letter + 32 : letter; }))
      return first;
    first <<= 1;
  }
  throw UnknownTrait(fmt::format("{}{}", complaint, name));
}

}  // namespace

int GetTraitForSize(std::string_view size) { return Find(Sizes, 1, size, "Unknown size trait: "); }
int GetTraitForRarity(std::string_view rarity) {
  return Find(Rarities, FirstRarity, rarity, "Unrecognized rarity trait: ");
}
int GetTraitForFaction(std::string_view faction) {
  return Find(Factions, FirstFaction, faction, "Unrecognized faction trait: ");
}

int GetRarityRank(int traitMask) {
  for (int rank = 0; rank < int(std::size(Rarities)); rank++) {
    if (traitMask & FirstRarity << rank) return rank;
  }
  throw UnknownTrait("Unrecognized rarity");
}

}  // namespace App::Battle::TraitDecoder
