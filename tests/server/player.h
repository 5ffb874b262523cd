#pragma once

#include <gtest/gtest.h>

#include "../net/all_actions.h"
#include "../net/game.h"

// Combines all classes of actions, so that tests can write &Actions::JoinClan without naming the class that declares
// the method.
struct Actions : Net::AccountActions,
                 Net::BattleActions,
                 Net::CardActions,
                 Net::ClanActions,
                 Net::EventActions,
                 Net::LeaderboardActions,
                 Net::ShopActions {};

// A player whose game has no screens. ann.Do(&Actions::JoinClan, key, "") sends an action and waits for the response.
struct Player : Game {
  using Game::Game;

  template <class Area, class Request, auto... Fields>
  auto Do(Net::Call<Request, Fields...> Area::*action, const std::type_identity_t<Net::FieldType<Fields>>&... values) {
    return Ask<typename Request::Response>([&](auto done) { (AreaOf(action).*action)(values..., done); });
  }
  template <class Area, class... Params>
  auto Do(void (Area::*action)(Params...), const auto&... values) {
    using Last = typename decltype((std::type_identity<Params>(), ...))::type;
    return Ask<Answer<Last>>([&](auto done) { (AreaOf(action).*action)(values..., done); });
  }

private:
  template <class Area, class Member>
  Area& AreaOf(Member Area::*) {
    const Net::NetActions& all = Session->Actions;
    return *std::get<const std::unique_ptr<Area>&>(
        std::tie(all.Accounts, all.Battles, all.Cards, all.Clans, all.Events, all.Leaderboards, all.Shop));
  }
  template <class Response>
  static Response AnswerOf(const Net::ResponseHandler<Response>&);
  template <class ResponseHandler>
  using Answer = decltype(AnswerOf(std::declval<ResponseHandler>()));

  template <class Response>
  Response Ask(auto ask) {
    // Shared, because the response can still arrive after a message box has ended the wait.
    auto answer = std::make_shared<std::optional<Response>>();
    ask([=](const Response& response) { *answer = response; });
    EXPECT_TRUE(Until([&] { return *answer || !MessageBoxes.empty(); }));
    for (const MessageBox& box : MessageBoxes) ADD_FAILURE() << box.Message;
    MessageBoxes.clear();
    return answer->value_or(Response());
  }
};
