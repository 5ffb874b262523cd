#pragma once

#include <string>

#include "engine/draw/graphics.h"
#include "engine/draw/stage.h"

// What the device draws with. Empty in runs without pictures.
struct TechSpecCollector {
  enum class NpotSupport { None, Restricted, Full };  // Of pictures whose sides are no powers of two.

  static std::string graphicsDeviceName() { return HasCard() ? Engine::Graphics::DeviceName() : ""; }
  static std::string graphicsDeviceType() { return HasCard() ? Engine::Graphics::DeviceType() : ""; }
  static NpotSupport npotSupport() {
    return HasCard() ? NpotSupport::Full : NpotSupport::None;
  }  // All that the game runs on have it.

private:
  static bool HasCard() { return Engine::Stage::Current() && Engine::Stage::Current()->Card; }
};
