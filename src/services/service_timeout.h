#pragma once

#include <functional>

#include "engine/core/component_class.h"
#include "engine/core/object.h"

namespace App {

// A timeout for third-party services, such as stores, ads and logins, some of which never respond. Expires after two
// minutes, or when the player presses the back key.
class ServiceTimeout final : public Engine::Component {
public:
  static constexpr float MaxSeconds = 120;

  // Starts a timeout, and calls `onTimeout` when it expires. If `gracePeriod` isn't 0, it also expires that many
  // seconds after the player returns to the game.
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
