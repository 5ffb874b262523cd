/*
 * Caches the mesh of a graphic: changes only mark it as dirty, and CurrentMesh calls the
 * subclass's Build when that mark, the scale or the rectangle requires it.
 */
#include "engine/canvas/graphic.h"

#include <algorithm>

#include "engine/canvas/canvas.h"
#include "engine/system/log.h"

namespace Engine {

Vector2 Graphic::PreferredSize() { return Get<Rectangle>()->Size(); }

void Graphic::SetMaterial(Mesh::MaterialRef newMaterial) {
  material = newMaterial;
  MarkDirty();
}

void Graphic::Enabled() { Canvas::MarkOrderDirty(); }
void Graphic::Disabled() { Canvas::MarkOrderDirty(); }

const Mesh& Graphic::CurrentMesh(float pixelsPerUnit) {
  const Rectangle& rect = *Get<Rectangle>();
  if (isDirty || IsOutdated() || builtScale != pixelsPerUnit || builtChangeCount != rect.ChangeCount()) {
    // Cleared before Build, so that a MarkDirty call during Build causes another rebuild next
    // time.
    isDirty = false;
    builtScale = pixelsPerUnit;
    builtChangeCount = rect.ChangeCount();
    mesh.Clear();
    BuildCount++;
    Rect area = rect.Area();
    RunGuarded([&] { return Owner()->Path(); }, [&] { Build(mesh, area, pixelsPerUnit); });
    // Stays 0 if all vertices are inside. In an area from 0 to 100, vertices at x = -3 and y = 104
    // give 4.
    overflow = 0;
    for (const Vertex& vertex : mesh.Vertices) {
      Vector2 belowMin = area.Min() - vertex.Position, aboveMax = vertex.Position - area.Max();
      overflow = std::max({overflow, belowMin.x, belowMin.y, aboveMax.x, aboveMax.y});
    }
  }
  return mesh;
}

}  // namespace Engine
