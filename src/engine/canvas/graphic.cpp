#include "engine/canvas/graphic.h"

#include "engine/canvas/canvas.h"

namespace Engine {

void Graphic::SetMaterial(Mesh::Look to) {
  material = to;
  MarkDirty();
}

void Graphic::Enabled() { Canvas::MarkOrderDirty(); }
void Graphic::Disabled() { Canvas::MarkOrderDirty(); }

const Mesh& Graphic::Current(float pixelsPerUnit) {
  const Rectangle& rect = *Get<Rectangle>();
  if (isDirty || IsOld() || builtScale != pixelsPerUnit || builtFor != rect.Changes()) {
    isDirty = false;
    builtScale = pixelsPerUnit;
    builtFor = rect.Changes();
    mesh.Clear();
    Build(mesh, rect.Area(), pixelsPerUnit);
  }
  return mesh;
}

}  // namespace Engine
