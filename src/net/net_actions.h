#pragma once

#include <memory>

#include "net/action.h"

namespace App::Battle {
struct MissionRecordData;
}
namespace App::Db {
class Data;
}

namespace App::Net {

class AccountActions;
class BattleActions;
class CardActions;
class ClanActions;
class EventActions;
class LeaderboardActions;
class Session;
class ShopActions;

// Sends the player's actions to the server. When the handler of a response is called, the profile is already up to
// date.
//
// Each area has a header of its own, such as net/shop_actions.h, so that a new action recompiles only the files that
// use its area:
//
//   Player().Actions->Shop->BuyCoins(100, WithInputLock(this, [this] { Close(); }));
class NetActions {
public:
  explicit NetActions(Session& session);
  NetActions(const NetActions&) = delete;
  ~NetActions();

  const std::unique_ptr<AccountActions> Accounts;
  const std::unique_ptr<BattleActions> Battles;
  const std::unique_ptr<CardActions> Cards;
  const std::unique_ptr<ClanActions> Clans;
  const std::unique_ptr<EventActions> Events;
  const std::unique_ptr<LeaderboardActions> Leaderboards;
  const std::unique_ptr<ShopActions> Shop;

  // Sends all actions between these two calls together, or earlier if too many of them are waiting.
  void DelayActions() { isDelaying = true; }
  void FlushActions();

  // Signs the record of a battle, which proves to the server that it comes from this game and this game database.
  static std::string MushBattle(const Battle::MissionRecordData& record, const Db::Data& data);
  static std::string MushBattle(const Battle::MissionRecordData& record, const std::string& tokens);

private:
  friend class ActionGroup;

  Session& session;
  bool isDelaying = false;
};

// Base class of ShopActions and of all other groups of actions.
class ActionGroup {
public:
  explicit ActionGroup(Session& session) : session(session) {}
  ActionGroup(const ActionGroup&) = delete;

  template <class Response>
  using ResponseHandler = Net::ResponseHandler<Response>;
  using EmptyResponseHandler = ResponseHandler<Api::EmptyResponse>;

protected:
  template <class Request>
  void Send(Request request, ResponseHandler<typename Request::Response> response);

  Session& session;

private:
  template <class Request, auto... Fields>
  friend class Call;
};

template <class Record, class Type>
Type TypeOfField(Type Record::*);
template <auto Field>
using FieldType = decltype(TypeOfField(Field));

// An action that needs no code of its own. It is called like a function, with the named fields of its request, in this
// order, and a handler for the response: BuyCoins(100, [](const EmptyResponse&) {...}).
template <class Request, auto... Fields>
class Call {
public:
  using Handler = ResponseHandler<typename Request::Response>;
  explicit Call(ActionGroup* group);
  void operator()(const FieldType<Fields>&... values, Handler onResponse) const {
    send(*group, values..., std::move(onResponse));
  }

private:
  ActionGroup* group;
  void (*send)(ActionGroup& group, const FieldType<Fields>&... values, Handler onResponse);
};

}  // namespace App::Net
