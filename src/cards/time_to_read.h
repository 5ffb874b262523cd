#pragma once

#include <functional>
#include <utility>

#include "engine/core/frame_time.h"
#include "engine/core/routine.h"

namespace App::Ui {

// The finger that opened some words has gone. Who has held it closes them by that; who only tapped has time to read.
inline void CloseOnceRead(Ref<Engine::Component> words, double openedAt, std::function<void()> close) {
  constexpr double held = 1, enough = 5;  // Seconds.
  double since = Engine::Time.Now - openedAt;
  if (since >= held) close();
  else Engine::CallLater(words, float(enough - since), std::move(close));
}

}  // namespace App::Ui
