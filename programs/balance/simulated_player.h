#pragma once

#include <map>
#include <set>

#include "net/battle_responses.h"
#include "play.h"
#include "server/players.h"

// How somebody takes the game.
struct Persona {
  const char* Name;
  int ReactionMs = 0;        // Milliseconds that they look around before each card on their first day. They get faster.
  int LevelUpsPerDay = 100;  // That they think of on their first day. It becomes one more each day.
  bool Learns = true;        // Or all that stays as it is.
  bool JoinsClan = false;
  bool LovesEvents = false;       // Plays each event as often as it lets them.
  bool OnlyTaps = false;          // A child. On the first evening the game fills their team.
  bool HidesCards = false;        // Looks for opponents with a second team of low cards, and fights with the first.
  bool ShouldLevelEvenly = true;  // Or whatever has a red mark, the first of the team before the last.
  size_t LeveledCards = 8;        // The first so many of the team. They raise no others.
  bool IsBeginner() const { return ReactionMs > 0 || OnlyTaps; }
};

// Somebody who has just found the game, and comes back every evening. All that they get and pay goes by the server's
// rules.
class SimulatedPlayer {
public:
  SimulatedPlayer(const Db::Data& data, const Server::ActionHandlers& rules, const Persona& persona, int seed);

  void LimitToFirstCards();  // Never tries a card that is won on the way.
  void Play(int days, int battlesADay);

  struct Attempt {
    const Db::Mission* Mission;
    int Day, Level, Seconds;
    bool IsWon;
    double CardLevel, Power, PowerRatio;  // Of the team; the needle compares its power with the opponents'.
  };
  std::vector<Attempt> Attempts;  // On the map.
  int MissionsWon() const;

  struct ArenaFight {
    int Day;
    int Levels;  // Of all cards together.
    bool IsWon;
  };
  std::vector<ArenaFight> ArenaFights;
  std::vector<std::pair<std::string, bool>> EventFights;  // Those that can be won: the mission, and whether it was.
  int Trophies() const;

  // Each time that an event was on, and they fought in it.
  struct EventRound {
    int PrizeCount = 0;  // That they reached.
    int Score = 0;
    int Rank = 0;  // On its ladder, once it's over.
  };
  std::map<std::pair<std::string, int64_t>, EventRound> EventRounds;  // By the event and when it began.

private:
  static constexpr int64_t BattlePauseMs = 45'000;

  template <class Request>
  bool SendRequest(const Request& request, Json* answer = nullptr);
  template <class Request>
  std::optional<typename Request::Response> Start(const Request& request);
  Usr::Data::UserInfo OwnInfo();
  bool IsOpen(const Db::Requirement& requirement) const;
  bool IsFinished(const std::string& mission) const;
  const Db::Mission* NextMission() const;

  void ClaimFreeItems();
  void VisitClan();
  void PrepareForBattle();
  void ChooseTeam();
  void UpdateTeam(const std::vector<std::string>& cards);
  void HideCards();
  void ShowCards();
  void LevelUpTeam();
  bool AddHunters(const Db::LiveOpsEvent& event, const Usr::Data::ActiveLiveOpsEvent& now);

  void PlayMission(const Db::Mission& mission);
  void FightInArena();
  bool FightInEvent();
  Outcome Fight(const Net::Api::MissionStart& where, const std::string& arena, const std::string& event,
                const Usr::Data::UserInfo* opponent);
  Usr::Data::UserInfo FindOpponent(const std::string& arena, const std::string& missionId);

  const Db::Data& data;
  const Server::ActionHandlers& rules;
  const Persona persona;
  Server::Store store{":memory:"};  // A world of their own, with its clans.
  int seed;
  unsigned serverSeed;  // By which the server rolls: it's the same for the same seed.
  int day = 0, lossesToday = 0, levelsToday = 0;
  int64_t now = 1'700'000'000'000;
  Server::Account account;
  std::string lastMission;
  int lostInARow = 0;                  // At that mission.
  std::set<std::string> allowedCards;  // The only cards in the team, if there are any.
};
