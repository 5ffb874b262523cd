#pragma once

#include "data/data.h"

// Adds the tutorial mission and the missions of two leagues. The first league has two regions and a camp.
inline void AddMissions(App::Db::Data& database) {
  using enum App::Db::MissionTypes;
  auto add = [&](std::string id, int league, int tier, int order, std::string previous, App::Db::MissionTypes type) {
    database.Missions.Set(
        id,
        {.Id = id, .MissionType = type, .League = league, .Tier = tier, .Order = order, .PreviousMissionId = previous});
  };
  add("l00_t00_tut1001", 0, 0, 1, "", MapMain);
  add("l01_t01_pve01", 1, 1, 1, "l00_t00_tut1001", MapMain);
  add("l01_t01_pve02", 1, 1, 2, "l01_t01_pve01", MapMain);
  add("camp1", 1, 1, 1, "l01_t01_pve02", MapCamp);
  add("l01_t01_pvp03", 1, 1, 3, "l01_t01_pve02", MapPvp);
  add("l01_t01_pvp04", 1, 1, 4, "l01_t01_pvp03", MapPvp);
  add("t2a", 1, 2, 1, "l01_t01_pvp04", MapMain);
  add("t2b", 1, 2, 2, "t2a", MapPvp);
  add("L2a", 2, 1, 1, "t2b", MapMain);
  add("L2b", 2, 1, 2, "L2a", MapPvp);
}
