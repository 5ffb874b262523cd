#pragma once

#include "net/leaderboard_actions.h"
#include "server/request_context.h"

namespace Server {

// Who stands where: by trophies in an arena, by points in a live event. Made-up players keep the real ones company: in
// an event they play on as the days go by, in an arena they climb and fall.
class Leaderboard {
public:
  static Leaderboard OfArena(const RequestContext& context, const std::string& arena);
  static Leaderboard OfLeague(const RequestContext& context, const std::string& arena,
                              int league);  // Only those who are in it now.
  static Leaderboard OfEvent(const RequestContext& context, const std::string& eventId);

  void UpdateScore(RequestContext& context, int score) const;  // The player has so much now.
  void Show(RequestContext& context, Net::Api::GetLeaderboardResponse& answer) const;
  int RankOf(RequestContext& context) const;  // From 1; 0 for players without a score.

private:
  struct Entry {
    std::string Key;  // As players are known to each other.
    int Score = 0;
  };
  std::vector<Entry> MadeUpPlaces(RequestContext& context) const;  // In any order.
  std::vector<Entry> BestPlaces(RequestContext& context) const;    // Of the real players.
  int RankOf(RequestContext& context, const std::vector<Entry>& madeUp) const;
  int MostShown() const;  // Higher scores belong to another league.

  std::string name;
  std::string arena;
  int minScore = 0;           // Lower scores aren't shown.
  int maxScore = 0;           // Of the made-up players. The real ones can be better,
  bool isLeague = false;      // unless they are in the next league then.
  float topFactor = 1;        // So many times that much the best few of the made-up ones reach, or nearly.
  float elapsedRatio = 1;     // How much of their time the made-up players have had.
  double daysSinceEpoch = 0;  // Since 1970, where they have good and bad ones.
  int64_t season = 0;         // Of an arena. Who doesn't come back is forgotten after the next one.
};

// Sorts scores that were written since the last call into the leaderboards. After a season's end each counts for one more
// season, as if that end had come to the player.
void RankScores(Store& store, const Db::Data& data, int64_t now);

}  // namespace Server
