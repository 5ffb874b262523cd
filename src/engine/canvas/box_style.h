#pragma once

#include <memory>

#include "base/color.h"
#include "base/fields.h"
#include "engine/draw/mesh.h"
#include "engine/draw/pixels.h"

namespace Engine {

// The look of the rounded boxes that make up nearly everything in the UI: buttons, panels, bars, card frames. A box has
// an outline, a darker rim with a visible lower edge, a face, and a highlight along the top. Lengths are in canvas
// units.
struct BoxStyle {
  // The radius of the outer corners. Clamped to half the size of the box, so 999 gives circles and fully rounded ends.
  float Radius = 26;
  float Outline = 6;
  float Rim = 0;
  float EdgeHeight = 10;
  float Light = 0.35f;   // Opacity of the highlight.
  float Shadow = 0;      // How far the shadow extends below the box.
  float PressDepth = 0;  // How far the top of the box is pressed down. The bottom stays where it is.
  ::Color OutlineColor;
  ::Color Face;
  ::Color Edge;  // Colour of the rim and the lower edge.
  FIELDS(Radius, Outline, Rim, EdgeHeight, Light, Shadow, PressDepth, OutlineColor, Face, Edge)

  // Returns the style for the pressed state: the top is pressed down by EdgeHeight, the face takes on the colour of the
  // edge, and there is no highlight.
  BoxStyle Pressed() const;
  bool operator==(const BoxStyle&) const = default;

  // Adds the box to a mesh. Its image is rasterised at `scale` pixels per unit. Keep the returned texture for as long
  // as the mesh is drawn.
  std::shared_ptr<const Texture> AddTo(Mesh& mesh, Rect bounds, float scale,
                                       Mesh::MaterialRef material = nullptr) const;

  // Draws a box of `width` x `height` pixels. The image is slightly larger, because it also contains padding and the
  // shadow.
  Pixels Draw(int width, int height, float scale) const;
};

}  // namespace Engine
