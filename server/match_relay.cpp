#include "server/match_relay.h"

#include "engine/system/clock.h"
#include "server/players.h"

namespace Server {

using namespace App::Net::PvpServer;
using Api::PvpServerAction;
using Api::PvpServerEvent;
using State = Data::SyncPvpBattle::BattleState;

namespace {

constexpr int64_t Ahead = 300;  // Milliseconds by which a move must come before it counts on both devices.

struct Move {
  std::string CardId;
  float Position = 0;
  bool UsePosition = false;
  bool IsEffect = false;
  FIELDS(Required("cardId", CardId), Required("position", Position), Required("usePosition", UsePosition),
         Required("isEffect", IsEffect))
};

int64_t Milliseconds() { return static_cast<int64_t>(Engine::Clock::RealSeconds() * 1000); }

}  // namespace

struct MatchRelay::Seat {
  Player Who;
  Caller* Line = nullptr;  // None before they come and after they left.
  bool IsReady = false;
  std::optional<bool> HasWon;  // As they say.
};

struct MatchRelay::Match {
  Data::SyncPvpBattle Battle;
  std::string Arena;
  Seat Seats[2];
  int64_t StartedAt = 0;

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

bool MatchRelay::TakeCall(const std::string& ticket, Caller& caller) {
  auto invitation = invitations.extract(ticket);
  if (!invitation) return false;
  Player player = std::move(invitation.mapped().Who);
  std::shared_ptr<Match>& waiting = open[invitation.mapped().Arena];
  bool isSecond = waiting && waiting->Seats[0].Who.Key != player.Key;
  if (!isSecond) {
    if (waiting && waiting->Seats[0].Line) waiting->Seats[0].Line->HangUp();
    waiting = std::make_shared<Match>();
    waiting->Arena = invitation.mapped().Arena;
    waiting->Battle.Key = NewKey();
    waiting->Battle.Seed = static_cast<int>(random() % 1'000'000) + 1;
    waiting->Battle.EnvSetup = invitation.mapped().Where;
  }
  std::shared_ptr<Match> match = waiting;
  size_t seat = isSecond ? 1 : 0;
  match->Seats[seat] = {std::move(player), &caller};
  caller.Heard = [this, match, seat](const std::string& text) { Hear(match, seat, text); };
  caller.Left = [this, match, seat] { Leave(match, seat); };
  if (isSecond) open.erase(match->Arena);
  match->Enter(isSecond ? State::Filled : State::Open);
  return true;
}

void MatchRelay::Hear(const std::shared_ptr<Match>& match, size_t place, const std::string& text) {
  Seat& seat = match->Seats[place];
  try {
    PvpServerAction action = PvpServerAction::Deserialize(text);
    bool isOn = match->Battle.State == State::Started;
    int64_t when = Milliseconds() - match->StartedAt + Ahead;
    switch (action.Type) {
      case PvpServerAction::ActionType::Ping:
        seat.Line->Say(PvpServerEvent{PvpServerEvent::EventType::Pinged}.Serialize());
        break;
      case PvpServerAction::ActionType::Ready:
        seat.IsReady = true;
        if (match->Battle.State != State::Filled || !match->Seats[0].IsReady || !match->Seats[1].IsReady) break;
        match->StartedAt = Milliseconds();
        match->Enter(State::Started);
        break;
      case PvpServerAction::ActionType::UseCard: {
        Json move = WriteRecord(ReadRecord<Move>(action.Payload));
        if (!action.Payload.IsObject()) throw Api::PvpServerException("No card was named");
        move.Set("enemy", place == 1);  // The player on the right, for both of them.
        move.Set("time", when);
        if (isOn) match->Tell({PvpServerEvent::EventType::UsedCard, std::move(move)});
        break;
      }
      case PvpServerAction::ActionType::Taunt:
        if (isOn)
          match->Tell(
              {PvpServerEvent::EventType::Taunt,
               Json::Object({{"enemy", place == 1}, {"taunt", action.Payload["taunt"].Text()}, {"time", when}})});
        break;
      case PvpServerAction::ActionType::Finish: {
        const auto& [first, second] = match->Seats;
        seat.HasWon = action.Payload["winner"].Bool();
        if (!isOn || !first.HasWon || !second.HasWon) break;
        if (*first.HasWon != *second.HasWon) {  // Else nobody has won, or they don't agree who.
          const Seat& winner = *first.HasWon ? first : second;
          match->Battle.Winner = winner.Who.Info.Key;
          if (Won) Won(winner.Who.Key, (&winner == &first ? second : first).Who.Key, match->Arena);
        }
        match->Enter(State::Finished);
        break;
      }
      case PvpServerAction::ActionType::SendRecord: break;  // Nobody judges here.
    }
  } catch (const Error& error) {
    seat.Line->Say(Api::PvpServerException(error.what()).Serialize());
  }
}

void MatchRelay::Leave(const std::shared_ptr<Match>& match, size_t seat) {
  match->Seats[seat].Line = nullptr;
  std::erase_if(open, [&](const auto& waiting) { return waiting.second == match; });
  bool isUnderWay = match->Battle.State == State::Filled || match->Battle.State == State::Started;
  if (!isUnderWay || match->Seats[seat].HasWon) return;
  const Seat& other = match->Seats[1 - seat];
  if (match->Battle.State == State::Started && other.Line) {  // Nobody escapes a defeat by pulling the plug.
    match->Battle.Winner = other.Who.Info.Key;
    if (Won) Won(other.Who.Key, match->Seats[seat].Who.Key, match->Arena);
  }
  match->Enter(State::Cancelled);
}

}  // namespace Server
