#pragma once

#include <memory>

#include "base/color.h"
#include "base/fields.h"
#include "engine/draw/mesh.h"
#include "engine/draw/pixels.h"

namespace Engine {

// The rounded block that nearly everything on the screen is made of: buttons, panels, pills, bars, cards' frames. An
// ink outline, a darker rim with a lip below it, the face, and a band of light along its upper edge. Lengths are in
// units of the canvas.
struct BoxStyle {
  float Radius = 26;  // Of the outer corners. Never more than half the block, so that 999 makes pills and circles.
  float Outline = 6;
  float Rim = 0;
  float EdgeHeight = 10;
  float Light = 0.35f;   // How strong the band of light is.
  float Shadow = 0;      // How far the shadow reaches out below.
  float PressDepth = 0;  // How far the upper edge is pushed down, within the same rectangle.
  ::Color OutlineColor;
  ::Color Face;
  ::Color Edge;  // The rim and the lip.
  FIELDS(Radius, Outline, Rim, EdgeHeight, Light, Shadow, PressDepth, OutlineColor, Face, Edge)

  BoxStyle Pressed() const;  // It sinks by its lip, and the light goes.
  bool operator==(const BoxStyle&) const = default;

  // Adds it to a mesh, crisp at `scale` pixels a unit. The mesh needs the texture for as long as it is drawn.
  std::shared_ptr<const Texture> AddTo(Mesh& mesh, Rect place, float scale, Mesh::MaterialRef material = nullptr) const;

  // The block as a picture of this size in pixels, its shadow below it.
  Pixels Draw(int width, int height, float scale) const;
};

}  // namespace Engine
