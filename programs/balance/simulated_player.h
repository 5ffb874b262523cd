#pragma once

#include <map>
#include <set>

#include "battle/scenario/conditions.h"
#include "net/battle_responses.h"
#include "play.h"
#include "server/players.h"

// How a simulated player approaches the game.
struct Persona {
  const char* Name;
  // The reaction time before each card on the first day, in milliseconds. It gets shorter each day.
  int ReactionMs = 0;
  int LevelUpsPerDay = 100;  // The maximum number of level-ups on the first day. Grows by one each day.
  bool Learns = true;        // If false, ReactionMs and LevelUpsPerDay stay the same.
  bool JoinsClan = false;
  bool LovesEvents = false;  // Plays events as often as possible.
  bool IsChild = false;      // Plays like a child (see MakeChild). Keeps the default team on the first day.
  bool HidesCards = false;   // Selects a team of low-level cards to get weak opponents, but fights with the main team.
  bool ShouldLevelEvenly = true;  // Levels up the lowest cards first. If false, follows the order of the team.
  size_t LeveledCards = 8;        // How many of the team's cards are levelled up, starting with the first.
  bool IsThinking = false;        // Looks ahead before playing a card (see MakeThinker).
  bool IsBeginner() const { return ReactionMs > 0 || IsChild; }
};

// A battle that is about to start.
struct BattleSetup {
  const Db::Mission* Mission = nullptr;
  Battle::BattleConditions Conditions;
  Db::CustomSettings Rules;

  // The power of the player's team, divided by that of the opponent's team.
  double PowerRatio(const Db::Data& data) const;
};

// A new player who comes back every evening. All rewards and prices follow the server's rules.
class SimulatedPlayer {
public:
  SimulatedPlayer(const Db::Data& data, const Server::ActionHandlers& rules, const Persona& persona, int seed);

  void LimitToFirstCards();  // Restricts the team to cards that the player already owns.
  void Play(int days, int battlesADay);

  struct Attempt {
    const Db::Mission* Mission;
    int Day, Level, Seconds;
    bool IsWon;
    // The team's average card level, its power, and its power divided by the opponent's.
    double CardLevel, Power, PowerRatio;
  };
  std::vector<Attempt> Attempts;  // All attempts at missions on the map.
  int MissionsWon() const;

  struct ArenaFight {
    int Day;
    int Levels;  // The sum of the levels of the team's cards.
    bool IsWon;
  };
  std::vector<ArenaFight> ArenaFights;
  // Event battles, except those where only the score counts: the mission, and whether it was won.
  std::vector<std::pair<std::string, bool>> EventFights;
  int Trophies() const;

  // The player's results in one round of an event.
  struct EventRound {
    int PrizeCount = 0;  // How many prizes the player reached.
    int Score = 0;
    int Rank = 0;  // On the event's leaderboard, once the event is over.
  };
  std::map<std::pair<std::string, int64_t>, EventRound> EventRounds;  // By the event's ID and start time.

  // Called before the first attempt at each mission on the map.
  std::function<void(const BattleSetup&)> OnFirstAttempt;
  // Returns another opponent that the server could choose for this player in a mission on the map.
  Usr::Data::UserInfo DrawOpponent(const Db::Mission& mission, int opponentSeed);

private:
  static constexpr int64_t BattlePauseMs = 45'000;

  template <class Request>
  bool SendRequest(const Request& request, Json* response = nullptr);
  template <class Request>
  std::optional<typename Request::Response> RequestBattle(const Request& request);
  template <class Request>
  void ReportBattle(Request request, const Outcome& outcome);
  Usr::Data::UserInfo RefreshInfo();
  bool IsUnlocked(const Db::Requirement& requirement) const;
  bool IsFinished(const std::string& mission) const;
  const Db::Mission* NextMission() const;

  void ClaimFreeItems();
  void VisitClan();
  void PrepareForBattle();
  void ChooseTeam();
  void UpdateTeam(const std::vector<std::string>& cards);
  // Players who hide their cards select their weakest team before the server chooses an opponent, and their main team
  // before the battle.
  void SelectWeakestTeam();
  void SelectMainTeam();
  void LevelUpTeam();
  bool AddHunters(const Db::LiveOpsEvent& event, const Usr::Data::ActiveLiveOpsEvent& activeEvent);

  void PlayMission(const Db::Mission& mission);
  void FightInArena();
  bool FightInEvent();
  bool PlayEventMission(const std::string& eventId, const Db::LiveOpsEvent& definition);
  BattleSetup PrepareBattle(const Net::Api::MissionStart& start, const std::string& arena, const std::string& event,
                            const Usr::Data::UserInfo* opponent);
  Outcome Fight(const BattleSetup& battle);
  Usr::Data::UserInfo FindOpponent(const std::string& arena, const std::string& missionId);

  const Db::Data& data;
  const Server::ActionHandlers& rules;
  const Persona persona;
  Server::Store store{":memory:"};  // Each player has their own database, with its own clans.
  int seed;
  unsigned serverSeed;  // Seeds the server's random numbers, so that they are reproducible.
  int day = 0, lossesToday = 0, levelsToday = 0;
  int64_t now = 1'700'000'000'000;
  Server::Account account;
  std::string lastMission;
  int lostInARow = 0;                  // Consecutive defeats in lastMission.
  std::set<std::string> allowedCards;  // If not empty, ChooseTeam chooses only from these cards.
};
