#pragma once

#include "net/battle_responses.h"
#include "server/request_context.h"

namespace Server {

// Returns the index of the league for this number of trophies.
int FindLeagueIndex(const Db::Data& data, std::string_view arena, int trophies);
// Returns how many trophies a defeat costs. It is less than a victory earns, so players who win half of their battles
// still rise. In the last league, both are the same, so these players stay where they are.
int DefeatPenalty(const Db::Data& data, std::string_view arena, int trophies);
void FinishMatch(RequestContext& context, const std::string& arena, bool isWon,
                 Net::Api::FinishPvpMissionResponse& response);
void ForfeitAbandonedBattle(RequestContext& context);

// An arena season lasts four weeks. At its end, half of a player's trophies above 200 turn into gems, but nobody drops
// to a lower league.
constexpr int64_t Season = 28 * Day;
// Returns how many trophies turn into gems.
int TrophiesToConvert(const Db::Data& data, std::string_view arena, int trophies);

}  // namespace Server
