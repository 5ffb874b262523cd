#pragma once

#include "net/leaderboard_actions.h"
#include "server/turn.h"

namespace Server {

// Who stands where: by trophies in an arena, by points in a live event. Made-up players keep the real ones company: in
// an event they play on as the days go by, in an arena they climb and fall.
class Ladder {
public:
  static Ladder OfArena(const Turn& turn, const std::string& arena);
  static Ladder OfLeague(const Turn& turn, const std::string& arena, int league);  // Only those who are in it now.
  static Ladder OfEvent(const Turn& turn, const std::string& eventId);

  void Report(Turn& turn, int score) const;  // The player has so much now.
  void Show(Turn& turn, Net::Api::GetLeaderboardResponse& answer) const;
  int PlaceOf(Turn& turn) const;  // From 1; 0 for players without a score.

private:
  struct Place {
    std::string Key;  // As players are known to each other.
    int Score = 0;
  };
  std::vector<Place> MadeUpPlaces(Turn& turn) const;  // In any order.
  std::vector<Place> BestPlaces(Turn& turn) const;    // Of the real players.
  int PlaceOf(Turn& turn, const std::vector<Place>& madeUp) const;
  int MostShown() const;  // Higher scores belong to another league.

  std::string name;
  std::string arena;
  int least = 0;          // Lower scores aren't shown.
  int most = 0;           // Of the made-up players. The real ones can be better,
  bool isLeague = false;  // unless they are in the next league then.
  float beyond = 1;       // So many times that much the best few of the made-up ones reach, or nearly.
  float played = 1;       // How much of their time the made-up players have had.
  double days = 0;        // Since 1970, where they have good and bad ones.
  int64_t season = 0;     // Of an arena. Who doesn't come back is forgotten after the next one.
};

// Sorts scores that were written since the last call into the leaderboards. After a season's end each counts for one more
// season, as if that end had come to the player.
void RankScores(Store& store, const Db::Data& data, int64_t now);

}  // namespace Server
