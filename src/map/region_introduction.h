#pragma once

#include "engine/core/coroutine.h"
#include "map/map_finish_button.h"
#include "map/region.h"
#include "progress/world_map_utils.h"

// Each region introduces itself once: its pins pop up one by one. Who has won there already knows it.
namespace App::Map::RegionIntroduction {

bool WasRegionIntroducted(const LeagueTierPair& region);
void SaveRegionAsIntroduced(int tier);
void ClearIntroductedRegions();  // The next league has tiers of the same numbers.
Engine::Coroutine Play(Ref<MapRegionController> region, LeagueTierPair at, Ref<MapFinishButton> finishButton);

}  // namespace App::Map::RegionIntroduction
