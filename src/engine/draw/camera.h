#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/collider.h"
#include "engine/core/component.h"
#include "engine/draw/texture.h"

namespace Engine {

// The size of the rendered image in pixels. Specified by HostOptions if there is no window.
struct ScreenSize {
  int Width = 1280;
  int Height = 720;
  float Aspect() const { return float(Width) / float(Height); }
  bool IsUltraWide() const { return Width >= 2 * Height; }
  // 0 on a 16:9 screen, 1 on a 2:1 screen.
  float WideFactor() const { return std::clamp((Aspect() - 16 / 9.f) / (2 - 16 / 9.f), 0.f, 1.f); }
  // 0 on a 16:9 screen, 1 on a 4:3 screen.
  float TallFactor() const { return std::clamp((16 / 9.f / Aspect() - 1) * 3, 0.f, 1.f); }
};
inline ScreenSize Screen;

// Draws all objects on its render layers. Looks along the z axis: objects with a larger z are further away.
class Camera final : public Component, public Viewer {
public:
  enum class Fill { Color, Depth };  // Depth keeps the colours drawn by earlier cameras.

  float Size = 5;         // Half the height of the view, in world units. Only used if FieldOfView is 0.
  float FieldOfView = 0;  // The vertical angle in degrees. 0 for an orthographic camera.
  float AspectRatio = 0;  // Width divided by height. 0 to use the aspect ratio of the render target.
  float Order = 0;        // Cameras with a higher order draw later. Those with a Target draw before all others.
  Fill Clear = Fill::Color;
  Color Background = {0.2f, 0.157f, 0.353f, 1};
  std::vector<std::string> Layers;  // Names of the visible render layers. Empty for all.
  Ref<Texture> Target;              // Null for the screen.
  float Near = 0;
  float Far = 0;  // Objects beyond this distance aren't drawn. 0 for no limit.

  void SetMask(uint32_t layers) { mask = layers; }  // One bit per render layer. Overrides Layers.
  void DeclareRequirements(TemplateRequirements& needs) const override;
  uint32_t Mask() const;
  float Aspect() const;
  int PixelWidth() const { return Target ? Target->Width : Screen.Width; }
  int PixelHeight() const { return Target ? Target->Height : Screen.Height; }
  Rect View(float z = 0) const;  // The part of the world that is visible at this depth.

  // Pixel positions are relative to the lower left corner. Viewport positions range from (0, 0) at the lower left to
  // (1, 1) at the upper right.
  Vector3 ToWorld(Vector2 pixel, float z) const override;
  Vector2 ToScreen(Vector3 world) const;
  Vector3 ViewportToWorld(Vector2 point, float z = 0) const;
  Vector2 ToViewport(Vector3 world) const;
  float PixelsPerUnit(float z = 0) const;

  void Render();  // Draws into the target immediately, in addition to the regular frames.

  void Enabled() override;
  void Disabled() override;
  bool IsLayerVisible(int layer) const override { return Mask() >> layer & 1; }
  float Depth() const override { return Order; }
  bool IsOnScreen() const override { return !Target; }

  FIELDS(Size, FieldOfView, AspectRatio, Named("Depth", Order), Clear, Background, Layers, Target, Near, Far)

private:
  friend class SceneRenderer;
  float HalfHeight(float z) const;
  Matrix ViewProjection(float z) const;  // Maps world coordinates to normalised device coordinates (-1 to 1).
  mutable std::optional<uint32_t> mask;
};
ENUM_NAMES(Camera::Fill, Color, Depth)

}  // namespace Engine
