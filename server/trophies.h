#pragma once

#include "net/battle_responses.h"
#include "server/request_context.h"

namespace Server {

// The league of these trophies, and what a match changes of them. The answer tells what it brought.
int FindLeagueIndex(const Db::Data& data, std::string_view arena, int trophies);
// A defeat costs less than a victory brings, so that people rise. In the last league it costs as much: there everybody
// comes to rest where they win half of their fights.
int DefeatPenalty(const Db::Data& data, std::string_view arena, int trophies);
void FinishMatch(RequestContext& context, const std::string& arena, bool isWon,
                 Net::Api::FinishPvpMissionResponse& answer);
void ForfeitAbandonedBattle(RequestContext& context);

// A season of the arena lasts four weeks. Then half of what somebody has won beyond the first leagues becomes gems, but
// nobody falls into a lower league.
constexpr int64_t Season = 28 * Day;
int TrophiesToConvert(const Db::Data& data, std::string_view arena, int trophies);  // So many of them.

}  // namespace Server
