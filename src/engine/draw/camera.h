#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/collider.h"
#include "engine/core/component.h"
#include "engine/draw/texture.h"

namespace Engine {

// The picture's size in pixels. Without a window it is what the program was told.
struct ScreenSize {
  int Width = 1280;
  int Height = 720;
  float Aspect() const { return float(Width) / float(Height); }
  bool IsUltraWide() const { return Width >= 2 * Height; }
  float WideFactor() const {
    return std::clamp((Aspect() - 16 / 9.f) / (2 - 16 / 9.f), 0.f, 1.f);
  }                                                                                         // 0 is 16:9, 1 is 2:1.
  float TallFactor() const { return std::clamp((16 / 9.f / Aspect() - 1) * 3, 0.f, 1.f); }  // 0 is 16:9, 1 is 4:3.
};
inline ScreenSize Screen;

// An eye on the scene. It looks along the z axis at all objects whose render layer it sees; those with a larger z are
// further away.
class Camera final : public Component, public Viewer {
public:
  enum class Fill { Color, Depth };  // Depth alone keeps what cameras before it have drawn.

  float Size = 5;         // Half the height of the view, in units.
  float FieldOfView = 0;  // Above 0: a camera with perspective, and this its angle in degrees.
  float AspectRatio = 0;  // Width by height; 0 is that of the target.
  float Order = 0;        // Cameras with more draw later.
  Fill Clear = Fill::Color;
  Color Background = {0.2f, 0.157f, 0.353f, 1};
  std::vector<std::string> Layers;  // Names of what it sees; empty means all.
  Ref<Texture> Target;              // None is the screen.
  float Near = 0;
  float Far = 0;  // From here on it sees nothing; 0 is no end.

  void SetMask(uint32_t layers) { mask = layers; }  // One bit each.
  void DeclareRequirements(TemplateRequirements& needs) const override;
  uint32_t Mask() const;
  float Aspect() const;
  int PixelWidth() const { return Target ? Target->Width : Screen.Width; }
  int PixelHeight() const { return Target ? Target->Height : Screen.Height; }
  Rect View(float z = 0) const;  // The part of the world that it shows at this depth.

  // Pixels count from the lower left; on the viewport (0, 0) is the lower left and (1, 1) the upper right.
  Vector3 ToWorld(Vector2 pixel, float z) const override;
  Vector2 ToScreen(Vector3 world) const;
  Vector3 ViewportToWorld(Vector2 point, float z = 0) const;
  Vector2 ToViewport(Vector3 world) const;
  float PixelsPerUnit(float z = 0) const;

  void Render();  // Once more, now, into its target.

  void Enabled() override;
  void Disabled() override;
  bool Sees(int layer) const override { return Mask() >> layer & 1; }
  float Depth() const override { return Order; }
  bool IsOnScreen() const override { return !Target; }

  FIELDS(Size, FieldOfView, AspectRatio, Named("Depth", Order), Clear, Background, Layers, Target, Near, Far)

private:
  friend class SceneRenderer;
  float HalfHeight(float z) const;
  Matrix ViewProjection(float z) const;  // From the world to (-1, -1) .. (1, 1).
  mutable std::optional<uint32_t> mask;
};
ENUM_NAMES(Camera::Fill, Color, Depth)

}  // namespace Engine
