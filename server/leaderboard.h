#pragma once

#include "net/leaderboard_actions.h"
#include "server/request_context.h"

namespace Server {

// A leaderboard: players and bots ranked by trophies in an arena, or by points in a live event. In an event, the bots
// gain points over time. In an arena, their trophies rise and fall.
class Leaderboard {
public:
  static Leaderboard OfArena(const RequestContext& context, const std::string& arena);
  // Returns the leaderboard of one league. It contains only players who are in this league now.
  static Leaderboard OfLeague(const RequestContext& context, const std::string& arena, int league);
  static Leaderboard OfEvent(const RequestContext& context, const std::string& eventId);

  void UpdateScore(RequestContext& context, int score) const;  // Stores the player's new score.
  void FillResponse(RequestContext& context, Net::Api::GetLeaderboardResponse& response) const;
  int RankOf(RequestContext& context) const;  // 1-based, or 0 for players who aren't on the leaderboard.

private:
  struct Entry {
    std::string Key;  // Identifies the player to the viewer (see VisibleKey).
    int Score = 0;
  };
  std::vector<Entry> GenerateBotEntries(RequestContext& context) const;  // Contains only bots, unsorted.
  std::vector<Entry> ReadPlayerEntries(RequestContext& context) const;   // Contains only real players.
  int RankOf(RequestContext& context, const std::vector<Entry>& bots) const;
  int HighestShownScore() const;  // Returns the highest score that is shown. Players above it belong to another league.

  std::string name;
  std::string arena;
  int minScore = 0;           // Players with lower scores aren't shown.
  int maxScore = 0;           // The maximum score for most bots. Players can have more, unless isLeague is true.
  bool isLeague = false;      // True for all leagues except the highest one.
  float topFactor = 1;        // The best bots can score nearly this many times as much as the others.
  float elapsedRatio = 1;     // The fraction of the event that has passed. The bots' points grow in proportion to it.
  double daysSinceEpoch = 0;  // Days since 1970. Determines the bots' current form. 0 for events.
  int64_t season = 0;         // The arena season. Inactive players disappear after the next one.
};

// Updates the leaderboards with the scores that have been written since the last call. In arenas, each score also
// counts for the following season, without the trophies that the player loses at the end of the current one.
void RankScores(Store& store, const Db::Data& data, int64_t now);

}  // namespace Server
