#pragma once

#include <vector>

#include "engine/core/component_class.h"
#include "engine/core/coroutine.h"

namespace App {

// Moves the loading bar through the start of the game: every step that is done jumps to its place in the table and
// glides on towards the next one, so that the bar never stands still.
class BootLoadingProgress final : public Engine::Component {
public:
  struct Progress {
    int Normal = 0;   // Percent.
    int Special = 0;  // The same for players who haven't finished their first lessons.
    FIELDS(Normal, Special)
  };
  std::vector<Progress> LoadProgress;
  float ExpectedTime = 20;  // Seconds that the whole bar would take to glide.
  FIELDS(Required(LoadProgress), ExpectedTime)

  void TickLoading();

private:
  Engine::Coroutine Glide(Progress from, Progress to);

  size_t tickCounter = 0;
  Engine::CoroutineHandle glide;
};

}  // namespace App
