#pragma once

#include <functional>

#include "engine/core/component_class.h"
#include "engine/core/object.h"

namespace App {

// Limits how long the game waits for a third-party service, such as a store, an ad or a login, because some never
// respond. The game continues after two minutes, or when the player presses the back key.
class ServiceTimeout final : public Engine::Component {
public:
  static constexpr float MaxSeconds = 120;

  // Starts waiting, and calls `onTimeout` if the service doesn't respond in time. If `gracePeriod` isn't 0, the wait
  // also ends that many seconds after the player has returned to the game.
  static Ref<ServiceTimeout> Begin(std::function<void()> onTimeout, float gracePeriod = 0);
  void End();  // Cancels the timeout. Call this when the service has responded.

  void FocusChanged(bool hasFocus) override;
  void Frame() override;

private:
  void Expire();

  std::function<void()> onTimeout;
  float gracePeriod = 0;
};

}  // namespace App
