#pragma once

#include "base/color.h"
#include "base/fields.h"
#include "engine/canvas/rectangle.h"
#include "engine/draw/mesh.h"

namespace Engine {

// Anything that a canvas draws in a rectangle, such as an image, text or a custom shape. The mesh is rebuilt only when
// something has changed.
class Graphic : public Component {
public:
  // Tints the finished mesh, so it can change every frame at no cost. Labels are an exception: they have to rebuild
  // their mesh unless only the alpha changes.
  ::Color Color;
  // Whether it receives touches, even where it is transparent, and keeps them from reaching objects behind it.
  bool CatchesTouches = true;

  virtual Vector2 PreferredSize();

  const Mesh::MaterialRef& Material() const { return material; }
  void SetMaterial(Mesh::MaterialRef newMaterial);  // Null for the default material.
  void MarkDirty() { isDirty = true; }
  static inline int BuildCount = 0;  // Number of meshes built so far, for benchmarks.

  void Enabled() override;
  void Disabled() override;
  void FieldsChanged() override { MarkDirty(); }

protected:
  // Adds the shape to the mesh. `area` is the rectangle in local coordinates.
  virtual void Build(Mesh& mesh, Rect area, float pixelsPerUnit) = 0;
  virtual ::Color Tint() const { return Color; }
  // Override this if the mesh depends on more than the rectangle and the fields.
  virtual bool IsOutdated() const { return false; }

  Mesh::MaterialRef material;

private:
  friend class Canvas;
  // Rebuilds the mesh if something has changed.
  const Mesh& CurrentMesh(float pixelsPerUnit);
  float Overflow() const { return overflow; }  // How far the graphic extends beyond its rectangle.

  Mesh mesh;
  float overflow = 0;
  float builtScale = 0;
  uint32_t builtChangeCount = 0;  // Rectangle::ChangeCount when the mesh was built.
  bool isDirty = true;
};

}  // namespace Engine
