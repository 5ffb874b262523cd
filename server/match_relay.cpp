#include "server/match_relay.h"

#include "engine/system/clock.h"
#include "server/players.h"

namespace Server {

using namespace App::Net::PvpServer;
using Api::PvpServerAction;
using Api::PvpServerEvent;
using App::Battle::MatchResult;
using State = Data::SyncPvpBattle::BattleState;

namespace {

// All times are in milliseconds. A move takes effect after MoveDelay, so that it arrives on both devices in time.
constexpr int64_t MoveDelay = 300;
constexpr int64_t MaxDelay = 700;  // The maximum that is added to MoveDelay for unreliable connections.
// How long a connection has to be stable before its additional delay is reduced.
constexpr int64_t StableTime = 30'000;
constexpr int64_t ResultTimeout = 5000;  // How long to wait for the second player's result.
// Players who are still fighting play a card within this time, because nearly all their energy has recharged by then.
constexpr int64_t MaxPause = 20000;
constexpr int64_t MaxLoadingTime = 30'000;    // For loading the battlefield. Slow phones take 3 seconds.
constexpr int64_t SlowLoadCooldown = 60'000;  // Starts when a match begins to load. Ends when the player is ready.
// For players who leave a match. Short, because they may have a good reason, such as a phone call, but long enough that
// nobody can spoil many matches by leaving one after another.
constexpr int64_t LeaveCooldown = 15'000;
constexpr int64_t ReplayInterval = 5000;  // How often a match is replayed while a claimed victory is disputed.
constexpr size_t MaxActionSize = 4096;    // In bytes. The record of the whole battle can be longer.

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
  Player User;
  Connection* Socket = nullptr;  // Null before the player has connected, and after they have left.
  bool IsReady = false;
  std::optional<bool> HasWon;  // The result reported by the player's device.
  int64_t ReportedAt = 0;      // When the device reported the result.
  int64_t LastCardAt = 0;      // When the player last played a card.
  int64_t LastMessageAt = 0;
  int64_t LeftAt = 0;
  int64_t LastPingAt = 0;
  int64_t Delay = 0;           // The greatest delay of the player's recent pings.
  int64_t LastLatePingAt = 0;  // When a ping was last late.
  double EnergyUsed = 0;

  // Returns whether the player has played a card since the other player reported the end of the battle.
  bool HasPlayedAfter(const Seat& other) const { return LastCardAt > other.ReportedAt; }
};

struct MatchRelay::Match {
  Data::SyncPvpBattle Battle;
  std::string Arena;
  Seat Seats[2];
  int64_t FilledAt = 0;
  int64_t StartedAt = 0;
  int64_t LastMove = 0;  // The time in the battle at which the last move takes effect.
  int64_t NextReplayAt = 0;
  std::vector<Json> Uses;  // The messages about all cards that were used.

  void Broadcast(const PvpServerEvent& event) {
    for (Seat& seat : Seats) {
      if (seat.Socket) seat.Socket->SendText(event.Serialize());
    }
  }
  // Changes the state and sends it to both players. Players see their own secret key, but only the other player's
  // public key.
  void ChangeState(State state) {
    Battle.State = state;
    for (Seat& viewer : Seats) {
      if (!viewer.Socket) continue;
      Data::SyncPvpBattle battle = Battle;
      auto visibleInfo = [&](const Seat& seat) {
        App::Usr::Data::UserInfo info = seat.User.Info;
        if (&seat == &viewer) info.Key = seat.User.Key;
        return info;
      };
      if (battle.Winner == viewer.User.Info.Key) battle.Winner = viewer.User.Key;
      battle.Player1 = visibleInfo(Seats[0]);
      if (!Seats[1].User.Key.empty()) battle.Player2 = visibleInfo(Seats[1]);
      viewer.Socket->SendText(
          PvpServerEvent{PvpServerEvent::EventType::BattleUpdated, Json::Object({{"battle", ToJson(battle)}})}
              .Serialize());
    }
  }
  static Json ToJson(const Data::SyncPvpBattle& battle) {
    Json json = WriteRecord(battle);
    if (!battle.Player2) json.Remove("player2");
    return json;
  }
};

std::string MatchRelay::Invite(Player player, const std::string& arena,
                               const Data::SyncPvpBattle::MissionSetup& battlefield) {
  std::string ticket = NewKey();
  std::erase_if(invitations, [&](const auto& other) { return other.second.User.Key == player.Key; });
  invitations[ticket] = {std::move(player), arena, battlefield};
  return ticket;
}

void MatchRelay::Cancel(const std::string& playerKey) {
  std::erase_if(invitations, [&](const auto& other) { return other.second.User.Key == playerKey; });
  std::erase_if(waitingMatches, [&](const auto& match) {
    bool isPlayersMatch = match.second->Seats[0].User.Key == playerKey;
    if (isPlayersMatch) match.second->ChangeState(State::Cancelled);
    return isPlayersMatch;
  });
}

std::string MatchRelay::CooldownReason(const std::string& playerKey) const {
  auto cooldown = cooldowns.find(playerKey);
  return cooldown != cooldowns.end() && Milliseconds() < cooldown->second.Until ? cooldown->second.Reason : "";
}

// Prevents the player from looking for a new match until the cooldown is over. Also cancels their unused ticket for
// another match, if there is one.
void MatchRelay::StartCooldown(const std::string& playerKey, Cooldown cooldown) {
  Cancel(playerKey);
  cooldowns[playerKey] = std::move(cooldown);
}

void MatchRelay::EndCooldown(const std::string& playerKey, const Match& match) {
  auto cooldown = cooldowns.find(playerKey);
  if (cooldown != cooldowns.end() && cooldown->second.Match == match.Battle.Key) cooldowns.erase(cooldown);
}

// Closes the player's earlier connection. Otherwise, somebody who reconnects again and again would be matched with many
// players without fighting any of them.
void MatchRelay::CloseEarlierConnection(const std::string& playerKey) {
  auto found = connections.find(playerKey);
  if (found == connections.end()) return;
  Connection& connection = *found->second;
  connection.Close();
  // Remove the player from their earlier match now. The connection would only do so later, when it is actually closed.
  connection.OnMessage = nullptr;
  std::exchange(connection.OnDisconnect, nullptr)();
}

bool MatchRelay::AcceptConnection(const std::string& ticket, Connection& connection) {
  auto invitation = invitations.extract(ticket);
  if (!invitation || !CooldownReason(invitation.mapped().User.Key).empty()) return false;
  Player player = std::move(invitation.mapped().User);
  CloseEarlierConnection(player.Key);
  // Closing the earlier connection may have started a cooldown, for example if its match was still loading.
  if (!CooldownReason(player.Key).empty()) return false;
  std::shared_ptr<Match>& waitingMatch = waitingMatches[invitation.mapped().Arena];
  bool isSecondPlayer = waitingMatch != nullptr;
  if (!isSecondPlayer) {
    waitingMatch = std::make_shared<Match>();
    waitingMatch->Arena = invitation.mapped().Arena;
    waitingMatch->Battle.Key = NewKey();
    waitingMatch->Battle.Seed = int(random() % 1'000'000) + 1;
    waitingMatch->Battle.EnvSetup = invitation.mapped().Battlefield;
  }
  std::shared_ptr<Match> match = waitingMatch;  // A copy, because `waitingMatch` is deleted below.
  size_t seat = isSecondPlayer ? 1 : 0;
  connections[player.Key] = &connection;
  match->Seats[seat] = {std::move(player), &connection};
  connection.OnMessage = [this, match, seat](const std::string& text) { HandleMessage(match, seat, text); };
  connection.OnDisconnect = [this, match, seat] { HandleDisconnect(match, seat); };
  if (isSecondPlayer) {
    waitingMatches.erase(match->Arena);
    std::erase_if(cooldowns, [&](const auto& other) { return CooldownReason(other.first).empty(); });
    match->FilledAt = Milliseconds();
    for (const Seat& joined : match->Seats)  // This cooldown ends as soon as the player is ready.
      StartCooldown(joined.User.Key, {match->FilledAt + SlowLoadCooldown, "STR_MISSED_STAMINA", match->Battle.Key});
  }
  match->ChangeState(isSecondPlayer ? State::Filled : State::Open);
  return true;
}

// Broadcasts a card that a player has played.
void MatchRelay::PlayCard(Match& match, size_t seatIndex, JsonView payload) {
  Seat& seat = match.Seats[seatIndex];
  auto move = ReadRecord<Move>(payload);
  if (match.Battle.State != State::Started) return;
  bool isPaid = PayForCard(match, seat, move.CardId);
  // Without an ID, the player's game rejects the card. The opponent isn't notified.
  if (!isPaid) move.CardId.clear();
  PvpServerEvent event{PvpServerEvent::EventType::UsedCard, WriteRecord(move)};
  event.Payload.Set("enemy", seatIndex == 1);  // True for the player on the right, on both devices.
  event.Payload.Set("time", NextMoveTime(match));
  event.Payload.Set("sent", Milliseconds() - match.StartedAt);
  if (!isPaid) return seat.Socket->SendText(event.Serialize());
  match.Broadcast(event);
  match.Uses.push_back(std::move(event.Payload));
}

void MatchRelay::HandleMessage(const std::shared_ptr<Match>& match, size_t seatIndex, const std::string& text) {
  Seat& seat = match->Seats[seatIndex];
  try {
    PvpServerAction action = PvpServerAction::Deserialize(text);
    if (text.size() > MaxActionSize && action.Type != PvpServerAction::ActionType::SendRecord)
      throw Api::PvpServerException("The message is too long: " + std::to_string(text.size()) + " bytes");
    bool hasStarted = match->Battle.State == State::Started;
    seat.LastMessageAt = Milliseconds();
    switch (action.Type) {
      case PvpServerAction::ActionType::Ping:
        UpdateDelay(seat);
        seat.LastPingAt = seat.LastMessageAt;
        seat.Socket->SendText(PvpServerEvent{PvpServerEvent::EventType::Pinged}.Serialize());
        if (hasStarted) ResolveMatch(*match);
        // One of the players hasn't loaded the battlefield in time.
        if (match->Battle.State == State::Filled && seat.LastMessageAt > match->FilledAt + MaxLoadingTime)
          match->ChangeState(State::Cancelled);
        break;
      case PvpServerAction::ActionType::Ready:
        seat.IsReady = true;
        if (match->Battle.State == State::Filled) EndCooldown(seat.User.Key, *match);
        // Send this state again, because the game wasn't listening yet the first time.
        if (match->Battle.State == State::Cancelled) match->ChangeState(State::Cancelled);
        if (match->Battle.State != State::Filled || !match->Seats[0].IsReady || !match->Seats[1].IsReady) break;
        match->StartedAt = Milliseconds();
        match->ChangeState(State::Started);
        break;
      case PvpServerAction::ActionType::UseCard:
        if (!action.Payload.IsObject()) throw Api::PvpServerException("The action UseCard has no payload");
        PlayCard(*match, seatIndex, action.Payload);
        break;
      case PvpServerAction::ActionType::Taunt:
        if (hasStarted)
          match->Broadcast({PvpServerEvent::EventType::Taunt, Json::Object({{"enemy", seatIndex == 1},
                                                                            {"taunt", action.Payload["taunt"].Text()},
                                                                            {"time", NextMoveTime(*match)}})});
        break;
      case PvpServerAction::ActionType::Finish: {
        if (!hasStarted || seat.HasWon) break;
        seat.HasWon = action.Payload["winner"].Bool();
        seat.ReportedAt = Milliseconds();
        ResolveMatch(*match);
        break;
      }
      case PvpServerAction::ActionType::SendRecord: break;  // Not needed: replays use the relayed moves.
    }
  } catch (const Error& error) {
    seat.Socket->SendText(Api::PvpServerException(error.what()).Serialize());
  }
}

// Returns how late the next ping is. Negative if it isn't due yet.
int64_t MatchRelay::PingDelay(const Seat& seat) const {
  return seat.LastPingAt > 0 ? Milliseconds() - seat.LastPingAt - PingInterval : 0;
}

// Adapts the player's delay to the latest ping. Increases it immediately, but reduces it slowly, because a late ping
// may soon be followed by another.
void MatchRelay::UpdateDelay(Seat& seat) const {
  int64_t lateness = std::min(PingDelay(seat), MaxDelay);
  // If a ping is late by more than half of the delay, the delay is still needed. So it isn't reduced for a while.
  if (lateness > seat.Delay / 2) seat.LastLatePingAt = seat.LastMessageAt;
  if (lateness > seat.Delay) seat.Delay = lateness;
  else if (seat.LastMessageAt > seat.LastLatePingAt + StableTime) seat.Delay -= seat.Delay / 5;
}

// Returns the time in the battle at which a move that arrives now takes effect. It is late enough for both connections,
// and never before the last move.
int64_t MatchRelay::NextMoveTime(Match& match) const {
  int64_t delay = 0;
  for (const Seat& seat : match.Seats) delay = std::max({delay, seat.Delay, PingDelay(seat)});
  int64_t time = Milliseconds() - match.StartedAt + MoveDelay + std::min(delay, MaxDelay);
  match.LastMove = std::max(match.LastMove, time);
  return match.LastMove;
}

// Charges the player for a card. Returns false if they can't have enough energy for it. Throws an error if the card
// isn't in their team.
bool MatchRelay::PayForCard(const Match& match, Seat& seat, const std::string& card) {
  const int* cost = seat.User.Costs.Find(card);
  if (!cost) throw Api::PvpServerException("\"" + card + "\" isn't in the team");
  double elapsedSeconds = double(Milliseconds() - match.StartedAt) / 1000;
  if (seat.EnergyUsed + *cost > InitialEnergy + EnergyPerSecond * elapsedSeconds) return false;
  seat.EnergyUsed += *cost;
  seat.LastCardAt = Milliseconds();
  return true;
}

// If a player claims a victory that the other one hasn't conceded, replays the match to decide it. Returns false if the
// devices' results have to decide instead: because there is no such claim, because a player left before the end, or
// because the match can't be replayed.
bool MatchRelay::ResolveByReplay(Match& match) {
  auto isDisputed = [&](size_t seat) {
    return match.Seats[seat].HasWon == true && match.Seats[1 - seat].HasWon != false;
  };
  if (!Replay || (!isDisputed(0) && !isDisputed(1))) return false;
  bool hasPlayerLeft = !match.Seats[0].Socket || !match.Seats[1].Socket;
  if (!hasPlayerLeft && Milliseconds() < match.NextReplayAt) return true;
  match.NextReplayAt = Milliseconds() + ReplayInterval;
  // Cards that are played from now on take effect at least MoveDelay later, so they can't change this part of the
  // battle.
  auto duration = int(Milliseconds() - match.StartedAt + MoveDelay);
  std::optional<MatchResult> result =
      Replay({match.Seats[0].User, match.Seats[1].User, match.Battle, match.Uses, duration});
  if (!result) return false;
  if (*result == MatchResult::Undecided) {  // The claim is false, so the match continues until its real end.
    if (!hasPlayerLeft) return true;
    for (Seat& seat : match.Seats) seat.HasWon.reset();
    return false;
  }
  if (*result == MatchResult::Draw) match.ChangeState(State::Finished);
  else EndWithWinner(match, *result == MatchResult::LeftWon ? 0 : 1, State::Finished);
  return true;
}

void MatchRelay::EndWithWinner(Match& match, size_t winner, State state) {
  const Player &winningPlayer = match.Seats[winner].User, &losingPlayer = match.Seats[1 - winner].User;
  match.Battle.Winner = winningPlayer.Info.Key;
  if (OnWon) OnWon(winningPlayer.Key, losingPlayer.Key, match.Arena);
  match.ChangeState(state);
}

// Ends the match if the result is clear. Both devices compute the same battle, so they should report the end at the
// same time and agree on the winner.
//
// If only one player has reported a result, it counts if the other one has left, or hasn't reported anything or played
// a card for a while: their phone may have frozen at that moment. If one player claims to have won and the other one
// contradicts this or continues to fight, one of them is cheating. If the match can't be replayed, the server can't
// know which one, so nobody wins.
void MatchRelay::ResolveMatch(Match& match) {
  if (ResolveByReplay(match)) return;
  int64_t now = Milliseconds();
  // HasWon is the result reported by the player's device, and unset until then.
  auto beats = [&](const Seat& seat, const Seat& other) {
    if (seat.HasWon == false) return false;
    bool claimsVictory = seat.HasWon.has_value();
    if (other.HasWon == false) return claimsVictory || !seat.Socket || now > other.ReportedAt + ResultTimeout;

    if (!other.HasWon) {
      // Players can't avoid a defeat by disconnecting. But if the server hasn't received anything from the opponent
      // since then, either, both have lost their connection.
      if (!other.Socket) return claimsVictory || seat.LastMessageAt > other.LeftAt;
      return claimsVictory && !other.HasPlayedAfter(seat) && now > seat.ReportedAt + MaxPause;
    }

    // The other player claims to have won. This claim was too early if the player in `seat` has played a card since
    // then, and either reports a victory long after the claim, or is still fighting after the other one has left.
    if (!seat.Socket || !seat.HasPlayedAfter(other)) return false;
    if (claimsVictory) return now > other.ReportedAt + MaxPause;
    return !other.Socket && now > other.ReportedAt + ResultTimeout;
  };
  for (size_t i : {0, 1}) {
    const Seat &winner = match.Seats[i], &loser = match.Seats[1 - i];
    if (!beats(winner, loser)) continue;
    bool isStillFighting = !winner.HasWon && loser.HasWon != false;
    State state = isStillFighting ? State::Cancelled : State::Finished;
    bool isTooShort = now < match.StartedAt + MinBattleTime;
    if (isTooShort) StartCooldown(loser.User.Key, {now + LeaveCooldown, "STR_MISSED_LEFT"});
    if (isTooShort || loser.HasWon == true) return match.ChangeState(state);
    return EndWithWinner(match, i, state);
  }
  if (match.Seats[0].HasWon && match.Seats[1].HasWon)
    match.ChangeState(State::Finished);  // The players contradict each other, so nobody wins.
}

void MatchRelay::HandleDisconnect(const std::shared_ptr<Match>& match, size_t seat) {
  match->Seats[seat].LeftAt = Milliseconds();
  Connection* connection = std::exchange(match->Seats[seat].Socket, nullptr);
  std::erase_if(connections, [&](const auto& other) { return other.second == connection; });
  std::erase_if(waitingMatches, [&](const auto& waiting) { return waiting.second == match; });
  if (match->Battle.State == State::Started) ResolveMatch(*match);
  if (match->Battle.State != State::Filled) return;
  EndCooldown(match->Seats[1 - seat].User.Key, *match);  // The other player isn't to blame.
  StartCooldown(match->Seats[seat].User.Key, {Milliseconds() + LeaveCooldown, "STR_MISSED_LEFT"});
  match->ChangeState(State::Cancelled);
}

}  // namespace Server
