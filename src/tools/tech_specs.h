#pragma once

#include <string>

#include "engine/draw/graphics.h"
#include "engine/draw/scene_renderer.h"

// Describes the graphics device. The strings are empty if the game runs without rendering.
struct TechSpecCollector {
  enum class NpotSupport { None, Restricted, Full };  // For textures whose dimensions aren't powers of two.

  static std::string graphicsDeviceName() { return HasGraphics() ? Engine::Graphics::DeviceName() : ""; }
  static std::string graphicsDeviceType() { return HasGraphics() ? Engine::Graphics::ApiVersion() : ""; }
  // Every graphics device that the game supports has full NPOT support.
  static NpotSupport npotSupport() { return HasGraphics() ? NpotSupport::Full : NpotSupport::None; }

private:
  static bool HasGraphics() { return Engine::SceneRenderer::Current() && Engine::SceneRenderer::Current()->Graphics; }
};
