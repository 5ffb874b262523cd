#include "server/match_relay.h"

#include "engine/system/clock.h"
#include "server/players.h"

namespace Server {

using namespace App::Net::PvpServer;
using Api::PvpServerAction;
using Api::PvpServerEvent;
using State = Data::SyncPvpBattle::BattleState;

namespace {

constexpr int64_t Ahead = 300;           // Milliseconds by which a move must come before it counts on both devices.
constexpr int64_t MostDelay = 700;       // By which uneven lines add to that.
constexpr int64_t Calm = 30'000;         // For which a line has to hold before moves wait less for it.
constexpr int64_t Patience = 5000;       // For the word of the second one about who has won.
constexpr int64_t LongestPause = 20000;  // In which who still fights plays a card: nearly all their energy comes back.
constexpr int64_t LongestLoading = 30'000;    // Of a battlefield. It takes slow phones 3 seconds.
constexpr int64_t RestAfterWaiting = 60'000;  // For who has let somebody wait so long.
constexpr int64_t RestAfterLeaving = 15'000;  // A phone may ring. But who does it each time spoils few matches.
constexpr size_t LongestMessage = 4096;       // But for the record of the whole battle.

struct Move {
  std::string CardId;
  float Position = 0;
  bool UsePosition = false;
  bool IsEffect = false;
  FIELDS(Required("cardId", CardId), Required("position", Position), Required("usePosition", UsePosition),
         Required("isEffect", IsEffect))
};

int64_t Milliseconds() { return int64_t(Engine::Clock::RealSeconds() * 1000); }

}  // namespace

struct MatchRelay::Seat {
  Player Who;
  Caller* Line = nullptr;  // None before they come and after they left.
  bool IsReady = false;
  std::optional<bool> HasWon;  // As they say.
  int64_t SpokeAt = 0;         // About that.
  int64_t PlayedAt = 0;        // Their last card.
  int64_t HeardAt = 0;
  int64_t LeftAt = 0;
  int64_t PingedAt = 0;
  int64_t Delay = 0;   // By how much their pings have missed their interval, at worst.
  int64_t LateAt = 0;  // When one last did so.
  double EnergyUsed = 0;

  // For them the battle goes on after the other one has told its end.
  bool HasFoughtOn(const Seat& other) const { return PlayedAt > other.SpokeAt; }
};

struct MatchRelay::Match {
  Data::SyncPvpBattle Battle;
  std::string Arena;
  Seat Seats[2];
  int64_t FilledAt = 0;
  int64_t StartedAt = 0;
  int64_t LastMove = 0;  // The time of the battle at which it counts.

  void Tell(const PvpServerEvent& event) {
    for (Seat& seat : Seats) {
      if (seat.Line) seat.Line->Say(event.Serialize());
    }
  }
  // Players see the other under a public key and themselves under their own.
  void Enter(State state) {
    Battle.State = state;
    for (Seat& viewer : Seats) {
      if (!viewer.Line) continue;
      Data::SyncPvpBattle seen = Battle;
      auto show = [&](const Seat& seat) {
        App::Usr::Data::UserInfo info = seat.Who.Info;
        if (&seat == &viewer) info.Key = seat.Who.Key;
        return info;
      };
      if (seen.Winner == viewer.Who.Info.Key) seen.Winner = viewer.Who.Key;
      seen.Player1 = show(Seats[0]);
      if (!Seats[1].Who.Key.empty()) seen.Player2 = show(Seats[1]);
      viewer.Line->Say(
          PvpServerEvent{PvpServerEvent::EventType::BattleUpdated, Json::Object({{"battle", Written(seen)}})}
              .Serialize());
    }
  }
  static Json Written(const Data::SyncPvpBattle& battle) {
    Json json = WriteRecord(battle);
    if (!battle.Player2) json.Remove("player2");
    return json;
  }
};

std::string MatchRelay::Invite(Player player, const std::string& arena, const Data::SyncPvpBattle::Place& place) {
  std::string ticket = NewKey();
  std::erase_if(invitations, [&](const auto& other) { return other.second.Who.Key == player.Key; });
  invitations[ticket] = {std::move(player), arena, place};
  return ticket;
}

void MatchRelay::Cancel(const std::string& playerKey) {
  std::erase_if(invitations, [&](const auto& other) { return other.second.Who.Key == playerKey; });
  std::erase_if(open, [&](const auto& match) {
    bool isTheirs = match.second->Seats[0].Who.Key == playerKey;
    if (isTheirs) match.second->Enter(State::Cancelled);
    return isTheirs;
  });
}

std::string MatchRelay::WhyResting(const std::string& playerKey) const {
  auto rest = resting.find(playerKey);
  return rest != resting.end() && Milliseconds() < rest->second.Until ? rest->second.Why : "";
}

// Nor do they wait in another arena meanwhile: a friend who comes there would end the rest.
void MatchRelay::LetRest(const std::string& playerKey, Rest rest) {
  Cancel(playerKey);
  resting[playerKey] = std::move(rest);
}

void MatchRelay::EndRest(const std::string& playerKey, const Match& match) {
  auto rest = resting.find(playerKey);
  if (rest != resting.end() && rest->second.Match == match.Battle.Key) resting.erase(rest);
}

// Who called again and again would else be everybody's opponent, and play against none of them.
void MatchRelay::EndLastMatch(const std::string& playerKey) {
  auto last = lines.find(playerKey);
  if (last == lines.end()) return;
  Caller& line = *last->second;
  line.HangUp();
  line.Heard = nullptr;
  std::exchange(line.Left, nullptr)();
}

bool MatchRelay::TakeCall(const std::string& ticket, Caller& caller) {
  auto invitation = invitations.extract(ticket);
  if (!invitation || !WhyResting(invitation.mapped().Who.Key).empty()) return false;
  Player player = std::move(invitation.mapped().Who);
  EndLastMatch(player.Key);
  if (!WhyResting(player.Key).empty()) return false;  // It hadn't begun yet.
  std::shared_ptr<Match>& waiting = open[invitation.mapped().Arena];
  bool isSecond = waiting != nullptr;
  if (!isSecond) {
    waiting = std::make_shared<Match>();
    waiting->Arena = invitation.mapped().Arena;
    waiting->Battle.Key = NewKey();
    waiting->Battle.Seed = int(random() % 1'000'000) + 1;
    waiting->Battle.EnvSetup = invitation.mapped().Where;
  }
  std::shared_ptr<Match> match = waiting;
  size_t seat = isSecond ? 1 : 0;
  lines[player.Key] = &caller;
  match->Seats[seat] = {std::move(player), &caller};
  caller.Heard = [this, match, seat](const std::string& text) { Hear(match, seat, text); };
  caller.Left = [this, match, seat] { Leave(match, seat); };
  if (isSecond) {
    open.erase(match->Arena);
    std::erase_if(resting, [&](const auto& other) { return WhyResting(other.first).empty(); });
    match->FilledAt = Milliseconds();
    for (const Seat& both : match->Seats)  // Until they say that they are ready.
      LetRest(both.Who.Key, {match->FilledAt + RestAfterWaiting, "STR_MISSED_STAMINA", match->Battle.Key});
  }
  match->Enter(isSecond ? State::Filled : State::Open);
  return true;
}

void MatchRelay::Hear(const std::shared_ptr<Match>& match, size_t place, const std::string& text) {
  Seat& seat = match->Seats[place];
  try {
    PvpServerAction action = PvpServerAction::Deserialize(text);
    if (text.size() > LongestMessage && action.Type != PvpServerAction::ActionType::SendRecord)
      throw Api::PvpServerException("This is too much for one message");
    bool isOn = match->Battle.State == State::Started;
    seat.HeardAt = Milliseconds();
    switch (action.Type) {
      case PvpServerAction::ActionType::Ping:
        Measure(seat);
        seat.PingedAt = seat.HeardAt;
        seat.Line->Say(PvpServerEvent{PvpServerEvent::EventType::Pinged}.Serialize());
        if (isOn) Judge(*match);
        if (match->Battle.State == State::Filled && seat.HeardAt > match->FilledAt + LongestLoading)
          match->Enter(State::Cancelled);
        break;
      case PvpServerAction::ActionType::Ready:
        seat.IsReady = true;
        if (match->Battle.State == State::Filled) EndRest(seat.Who.Key, *match);
        if (match->Battle.State == State::Cancelled) match->Enter(State::Cancelled);  // Nobody listened the first time.
        if (match->Battle.State != State::Filled || !match->Seats[0].IsReady || !match->Seats[1].IsReady) break;
        match->StartedAt = Milliseconds();
        match->Enter(State::Started);
        break;
      case PvpServerAction::ActionType::UseCard: {
        if (!action.Payload.IsObject()) throw Api::PvpServerException("No card was named");
        auto used = ReadRecord<Move>(action.Payload);
        if (!isOn) break;
        bool isPaid = Pay(*match, seat, used.CardId);
        if (!isPaid)
          used.CardId.clear();  // Their game takes the card back then, and the other one hears nothing of it.
        PvpServerEvent move{PvpServerEvent::EventType::UsedCard, WriteRecord(used)};
        move.Payload.Set("enemy", place == 1);  // The player on the right, for both of them.
        move.Payload.Set("time", NextMove(*match));
        move.Payload.Set("sent", Milliseconds() - match->StartedAt);
        isPaid ? match->Tell(move) : seat.Line->Say(move.Serialize());
        break;
      }
      case PvpServerAction::ActionType::Taunt:
        if (isOn)
          match->Tell({PvpServerEvent::EventType::Taunt, Json::Object({{"enemy", place == 1},
                                                                       {"taunt", action.Payload["taunt"].Text()},
                                                                       {"time", NextMove(*match)}})});
        break;
      case PvpServerAction::ActionType::Finish: {
        if (!isOn || seat.HasWon) break;
        seat.HasWon = action.Payload["winner"].Bool();
        seat.SpokeAt = Milliseconds();
        Judge(*match);
        break;
      }
      case PvpServerAction::ActionType::SendRecord: break;  // Nobody judges here.
    }
  } catch (const Error& error) {
    seat.Line->Say(Api::PvpServerException(error.what()).Serialize());
  }
}

// For how long a ping has been missing.
int64_t MatchRelay::Overdue(const Seat& seat) const {
  return seat.PingedAt > 0 ? Milliseconds() - seat.PingedAt - PingInterval : 0;
}

// One hiccup says little about the next minutes, but whoever forgets it at once is surprised by the second one.
void MatchRelay::Measure(Seat& seat) const {
  int64_t late = std::min(Overdue(seat), MostDelay);
  if (late > seat.Delay / 2) seat.LateAt = seat.HeardAt;
  if (late > seat.Delay) seat.Delay = late;
  else if (seat.HeardAt > seat.LateAt + Calm) seat.Delay -= seat.Delay / 5;
}

// When a move that comes now counts: late enough for both lines, and never before the last one.
int64_t MatchRelay::NextMove(Match& match) const {
  int64_t delay = 0;
  for (const Seat& seat : match.Seats) delay = std::max({delay, seat.Delay, Overdue(seat)});
  int64_t when = Milliseconds() - match.StartedAt + Ahead + std::min(delay, MostDelay);
  return match.LastMove = std::max(match.LastMove, when);
}

// Only cards of their team, and no more of them than they can have had the energy for.
bool MatchRelay::Pay(const Match& match, Seat& seat, const std::string& card) {
  const int* cost = seat.Who.Costs.Find(card);
  if (!cost) throw Api::PvpServerException("\"" + card + "\" isn't in the team");
  double seconds = double(Milliseconds() - match.StartedAt) / 1000;
  if (seat.EnergyUsed + *cost > EnergyAtFirst + EnergyPerSecond * seconds) return false;
  seat.EnergyUsed += *cost;
  seat.PlayedAt = Milliseconds();
  return true;
}

// Both see the same battle, so it ends for both at the same time, and they agree who has won. What one of them says alone
// counts when the other has gone, or neither speaks nor plays a card any longer: a phone may freeze just then. When one
// says that they have won and the other one something else, or fights on, one of them lies, and nobody knows who: then
// nobody has won.
void MatchRelay::Judge(Match& match) {
  int64_t now = Milliseconds();
  auto beats = [&](const Seat& seat, const Seat& other) {
    if (seat.HasWon == false) return false;
    if (other.HasWon == false) return seat.HasWon || !seat.Line || now > other.SpokeAt + Patience;
    // Nobody escapes by pulling the plug. But who isn't heard any more either has lost their line as well.
    if (!other.HasWon && !other.Line) return seat.HasWon || seat.HeardAt > other.LeftAt;
    if (!other.HasWon) return seat.HasWon && !other.HasFoughtOn(seat) && now > seat.SpokeAt + LongestPause;
    // The other one has won too early: here it went on for long, or goes on against nobody.
    return seat.Line && seat.HasFoughtOn(other) &&
           (seat.HasWon ? now > other.SpokeAt + LongestPause : !other.Line && now > other.SpokeAt + Patience);
  };
  for (size_t i : {0, 1}) {
    const Seat &winner = match.Seats[i], &loser = match.Seats[1 - i];
    if (!beats(winner, loser)) continue;
    bool isStillFighting = !winner.HasWon && loser.HasWon != false;
    if (now < match.StartedAt + ShortestBattle) {
      LetRest(loser.Who.Key, {now + RestAfterLeaving, "STR_MISSED_LEFT"});
    } else if (loser.HasWon != true) {
      match.Battle.Winner = winner.Who.Info.Key;
      if (Won) Won(winner.Who.Key, loser.Who.Key, match.Arena);
    }
    return match.Enter(isStillFighting ? State::Cancelled : State::Finished);
  }
  if (match.Seats[0].HasWon && match.Seats[1].HasWon) match.Enter(State::Finished);  // They don't agree.
}

void MatchRelay::Leave(const std::shared_ptr<Match>& match, size_t seat) {
  match->Seats[seat].LeftAt = Milliseconds();
  Caller* gone = std::exchange(match->Seats[seat].Line, nullptr);
  std::erase_if(lines, [&](const auto& line) { return line.second == gone; });
  std::erase_if(open, [&](const auto& waiting) { return waiting.second == match; });
  if (match->Battle.State == State::Started) Judge(*match);
  if (match->Battle.State != State::Filled) return;
  EndRest(match->Seats[1 - seat].Who.Key, *match);  // They aren't to blame.
  LetRest(match->Seats[seat].Who.Key, {Milliseconds() + RestAfterLeaving, "STR_MISSED_LEFT"});
  match->Enter(State::Cancelled);
}

}  // namespace Server
