/*
 * These types describe the JSON of the leaderboard requests and their answers, and
 * LeaderboardActions sends them. Both requests use the action name "get_leaderboard" but name
 * different response types, so the request type decides whether the records are read as players or
 * as clans. GetLeaderboard and GetEventLeaderboard are Call objects that fill in the request
 * themselves, while the two declared functions build theirs in net_actions.cpp.
 */
#pragma once

#include "data/user_info.h"
#include "net/net_actions.h"

namespace App::Net::Api {

enum class LeaderboardTypes { Top, Cohort, League, Clans, LiveOps };
// Keep the names in the order of the enumerators, because FindExactName turns a name's index into
// the enum value: "League" is at index 2, so it becomes League.
ENUM_NAMES(LeaderboardTypes, Top, Cohort, League, Clans, LiveOps)

struct GetLeaderboardResponse : ActionResponse {
  struct Record {
    std::string Key;
    std::string Id;
    std::string Nick;
    int Level = 0;
    Usr::Data::CustomizationConfig Customization;
    int Trophies = 0;
    int Position = 0;  // The 1-based rank according to the server. Not in FIELDS: set by AfterRead.
    bool Vip = false;
    FIELDS(Named("key", Key), Named("id", Id), Named("nick", Nick), Required("level", Level),
           Required("visual", Customization), Required("trophies", Trophies), Named("vip", Vip))
    void AfterRead(JsonView);
  };

  std::vector<Record> Records;  // Sorted by trophies.
  int PlayersPosition = 0;
  std::string CohortId;
  FIELDS(Named("records", Records), Named("position", PlayersPosition), Named("cohortId", CohortId))
  void AfterRead(JsonView json);
};
struct GetLeaderboardRequest : Action<"get_leaderboard", GetLeaderboardResponse, Transient> {
  OptionalText Arena;
  LeaderboardTypes Leaderboard = LeaderboardTypes::Top;
  int League = 0;
  OptionalText Event;
  bool PositionOnly = false;
  FIELDS(Arena, Leaderboard, League, Event, PositionOnly)
};

struct GetClansLeaderboardResponse : ActionResponse {
  struct Record {
    std::string Key;
    std::string Name;
    int Trophies = 0;
    int MemberCount = 0;
    std::string Icon;
    FIELDS(Named("key", Key), Named("name", Name), Required("trophies", Trophies), Required("members", MemberCount),
           Named("icon", Icon))
    void AfterRead(JsonView);
  };
  std::vector<Record> Records;
  FIELDS(Required("records", Records))
};
struct GetClansLeaderboardRequest : Action<"get_leaderboard", GetClansLeaderboardResponse, Transient> {
  // Sent as a number here, so moving Clans within the enum requires changing this 3 as well.
  int Leaderboard = 3;  // LeaderboardTypes::Clans.
  FIELDS(Leaderboard)
};

using LeaderboardRequests = ActionList<GetLeaderboardRequest>;

}  // namespace App::Net::Api

namespace App::Net {

// Player and clan leaderboards.
class LeaderboardActions : public ActionGroup {
public:
  using ActionGroup::ActionGroup;

  // Called as GetLeaderboard(leaderboard, arena, onResponse). The arguments follow the order of
  // these template arguments, not of the request's members. League, Event and PositionOnly keep
  // their defaults.
  Call<Api::GetLeaderboardRequest, &Api::GetLeaderboardRequest::Leaderboard, &Api::GetLeaderboardRequest::Arena>
      GetLeaderboard{this};
  void GetLeagueLeaderboard(const std::string& arena, int league,
                            ResponseHandler<Api::GetLeaderboardResponse> onResponse);
  // Takes the event, the leaderboard, the position flag and the handler, in this order. Arena
  // stays unset and League stays 0.
  Call<Api::GetLeaderboardRequest, &Api::GetLeaderboardRequest::Event, &Api::GetLeaderboardRequest::Leaderboard,
       &Api::GetLeaderboardRequest::PositionOnly>
      GetEventLeaderboard{this};
  void GetClansLeaderboard(Api::LeaderboardTypes leaderboard,
                           ResponseHandler<Api::GetClansLeaderboardResponse> onResponse);
};

}  // namespace App::Net
