#pragma once

#include <string_view>

#include "base/error.h"

// The bits of UnitStats::TraitMask: size, rarity and faction, by their names in any case.
namespace App::Battle::TraitDecoder {

class UnknownTrait : public Error {
public:
  using Error::Error;
};

int GetTraitForSize(std::string_view size);
int GetTraitForRarity(std::string_view rarity);
int GetTraitForFaction(std::string_view faction);
int GetRarityRank(int traitMask);  // From 0 for common to 4.

}  // namespace App::Battle::TraitDecoder
