#pragma once

#include <functional>

#include "engine/core/component_class.h"
#include "engine/core/object.h"

namespace App {

// The game waits for somebody outside it: a store, an advertiser, a house where one signs in. They may never answer, so
// after two minutes it goes on without them, and at once when the player presses the back key.
class ServiceTimeout final : public Engine::Component {
public:
  static constexpr float MaxSeconds = 120;  // Seconds.

  // With `grace` it also ends so many seconds after the player has come back to the game from elsewhere.
  static Ref<ServiceTimeout> Begin(std::function<void()> giveUp, float grace = 0);
  void End();  // They have answered: nobody gives up any more.

  void FocusChanged(bool hasFocus) override;
  void Frame() override;

private:
  void Expire();

  std::function<void()> onTimeout;
  float grace = 0;
};

}  // namespace App
