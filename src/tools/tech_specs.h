#pragma once

#include <string>

#include "engine/draw/graphics.h"
#include "engine/draw/scene_renderer.h"

// What the device draws with. Empty in runs without pictures.
struct TechSpecCollector {
  enum class NpotSupport { None, Restricted, Full };  // Of pictures whose sides are no powers of two.

  static std::string graphicsDeviceName() { return HasGraphics() ? Engine::Graphics::DeviceName() : ""; }
  static std::string graphicsDeviceType() { return HasGraphics() ? Engine::Graphics::ApiVersion() : ""; }
  static NpotSupport npotSupport() {
    return HasGraphics() ? NpotSupport::Full : NpotSupport::None;
  }  // All that the game runs on have it.

private:
  static bool HasGraphics() { return Engine::SceneRenderer::Current() && Engine::SceneRenderer::Current()->Graphics; }
};
