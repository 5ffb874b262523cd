#pragma once

#include "engine/core/coroutine.h"
#include "map/map_finish_button.h"
#include "map/region.h"
#include "progress/world_map_utils.h"

// Introduces each region once: its pins pop up one by one. Skipped if the player has already won a mission in the
// region.
namespace App::Map::RegionIntroduction {

bool WasRegionIntroducted(const LeagueTierPair& region);
void SaveRegionAsIntroduced(int tier);
void ClearIntroductedRegions();  // Call this when a league ends: the next one numbers its tiers from 1 again.
Engine::Coroutine Play(Ref<MapRegionController> region, LeagueTierPair regionId, Ref<MapFinishButton> finishButton);

}  // namespace App::Map::RegionIntroduction
