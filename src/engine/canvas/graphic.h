#pragma once

#include "base/color.h"
#include "base/fields.h"
#include "engine/canvas/rectangle.h"
#include "engine/draw/mesh.h"

namespace Engine {

// Something that the canvas shows in a rectangle: a picture, a text, a shape of one's own. What it looks like is
// worked out when it changes, not every frame.
class Graphic : public Component {
public:
  ::Color Color;               // Over all of it. It may change every frame at no cost.
  bool CatchesTouches = true;  // Also where nothing is to be seen; what lies below gets none of them.

  virtual Vector2 PreferredSize();

  const Mesh::MaterialRef& Material() const { return material; }
  void SetMaterial(Mesh::MaterialRef to);  // None is the usual one.
  void MarkDirty() { isDirty = true; }
  static inline int BuildCount = 0;  // How many were worked out so far.

  void Enabled() override;
  void Disabled() override;
  void FieldsChanged() override { MarkDirty(); }

protected:
  // Adds its shape to the mesh: `area` is the rectangle around the object's origin, and so many pixels show a unit.
  virtual void Build(Mesh& mesh, Rect area, float pixelsPerUnit) = 0;
  virtual ::Color Tint() const { return Color; }
  virtual bool IsOutdated() const { return false; }  // When more than its rectangle can outdate the shape.

  Mesh::MaterialRef material;

private:
  friend class Canvas;
  const Mesh& Current(float pixelsPerUnit);
  float Overflow() const { return reach; }  // How far it's seen beyond its rectangle.

  Mesh mesh;
  float reach = 0;
  float builtScale = 0;
  uint32_t builtFor = 0;  // The rectangle's ChangeCount().
  bool isDirty = true;
};

}  // namespace Engine
