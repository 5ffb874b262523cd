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

// Sends the player's actions to the server. When a response handler is called, the profile is already up to date.
//
// Each group of actions has its own header, such as net/shop_actions.h, so that adding an action recompiles only the
// files that use its group:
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

  // All actions between these two calls are sent together, or earlier if too many of them are waiting.
  void DelayActions() { isDelaying = true; }
  void FlushActions();

  // Returns the signature of a battle record. It proves to the server that the record was created by this game, using
  // this game database.
  static std::string MushBattle(const Battle::MissionRecordData& record, const Db::Data& data);
  static std::string MushBattle(const Battle::MissionRecordData& record, const std::string& tokens);

private:
  friend class ActionGroup;

  Session& session;
  bool isDelaying = false;
};

// Base class of ShopActions and all other action groups.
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

// A function object that sends an action, for actions that don't need a function of their own. Takes the values of
// `Fields`, in order, and a response handler: BuyCoins(100, [](const EmptyResponse&) {...}).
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
