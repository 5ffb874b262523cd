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

const Mesh& Graphic::Current(float pixelsPerUnit) {
  const Rectangle& rect = *Get<Rectangle>();
  if (isDirty || IsOutdated() || builtScale != pixelsPerUnit || builtFor != rect.ChangeCount()) {
    isDirty = false;
    builtScale = pixelsPerUnit;
    builtFor = rect.ChangeCount();
    mesh.Clear();
    BuildCount++;
    Rect area = rect.Area();
    RunGuarded([&] { return Owner()->Path(); }, [&] { Build(mesh, area, pixelsPerUnit); });
    reach = 0;
    for (const Vertex& vertex : mesh.Vertices) {
      Vector2 low = area.Min() - vertex.Position, high = vertex.Position - area.Max();
      reach = std::max({reach, low.x, low.y, high.x, high.y});
    }
  }
  return mesh;
}

}  // namespace Engine
