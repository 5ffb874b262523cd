#pragma once

#include <gtest/gtest.h>

#include "../net/game.h"

using Actions = App::Net::NetActions;

// Somebody who plays without screens, and waits for each answer: ann.Do(&Actions::JoinClan, key, "").
struct Player : Game {
  using Game::Game;

  template <class Request, auto... Fields>
  auto Do(Net::Call<Request, Fields...> Actions::*action,
          const std::type_identity_t<Net::FieldType<Fields>>&... values) {
    return Ask<typename Request::Response>([&](auto done) { (Session->Actions.*action)(values..., done); });
  }
  template <class... Params>
  auto Do(void (Actions::*action)(Params...), const auto&... values) {
    using Last = typename decltype((std::type_identity<Params>(), ...))::type;
    return Ask<Answer<Last>>([&](auto done) { (Session->Actions.*action)(values..., done); });
  }

private:
  template <class Response>
  static Response AnswerOf(const Net::Reply<Response>&);
  template <class Reply>
  using Answer = decltype(AnswerOf(std::declval<Reply>()));

  template <class Response>
  Response Ask(auto ask) {
    auto answer = std::make_shared<std::optional<Response>>();  // It may come after a box.
    ask([=](const Response& response) { *answer = response; });
    EXPECT_TRUE(Until([&] { return *answer || !Boxes.empty(); }));
    for (const Box& box : Boxes) ADD_FAILURE() << box.Message;
    Boxes.clear();
    return answer->value_or(Response());
  }
};
