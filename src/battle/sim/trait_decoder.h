#pragma once

#include <string_view>

#include "base/error.h"

// Converts the names of sizes, rarities and factions to the bits of UnitStats::TraitMask. Ignores case.
namespace App::Battle::TraitDecoder {

class UnknownTrait : public Error {
public:
  using Error::Error;
};

int GetTraitForSize(std::string_view size);
int GetTraitForRarity(std::string_view rarity);
int GetTraitForFaction(std::string_view faction);
int GetRarityRank(int traitMask);  // From 0 (common) to 4 (ultimate).

}  // namespace App::Battle::TraitDecoder
