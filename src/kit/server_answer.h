#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "engine/core/frame_time.h"
#include "engine/core/routine.h"
#include "ui/game.h"
#include "ui/ui_manager.h"

namespace App::Ui {

// What the server answers to a routine that waits for it. No finger counts until the routine goes on or ends, whatever
// ends it; an answer that comes later is dropped.
//
//   ServerAnswer<Net::Api::DoubleRewardResponse> answer;
//   Player().Actions->DoubleReward("shop", answer.Taker());
//   co_await answer.Arrival();
//   if (answer->Reward) ShowMore(answer->Reward->Soft);
template <class Response>
class ServerAnswer {
public:
  explicit ServerAnswer(std::string owner = "") : owner(std::move(owner)) {
    Lib::Ui::UiManager::Current()->ShowNetActionLoading(false, this->owner);
  }
  ServerAnswer(const ServerAnswer&) = delete;
  ~ServerAnswer() {
    if (Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current()) ui->HideNetActionLoading(owner);
  }

  std::function<void(const Response&)> Taker() const {
    return [into = answer](const Response& response) { *into = response; };
  }
  Engine::Wait Arrival() const {
    return Engine::Until([into = answer.get()] { return into->has_value(); });
  }
  const Response* operator->() const { return &**answer; }

private:
  std::string owner;  // Of the wheel that turns meanwhile.
  std::shared_ptr<std::optional<Response>> answer = std::make_shared<std::optional<Response>>();
};

// For a screen that is drawn anew with each of the server's words: it asks once, and again when the answer is old.
class AsksSeldom {
public:
  bool IsTime() {
    constexpr double fresh = 30;  // Seconds.
    bool isTime = Engine::Time.UnscaledNow >= next;
    if (isTime) next = Engine::Time.UnscaledNow + fresh;
    return isTime;
  }

private:
  double next = 0;
};

}  // namespace App::Ui
