#include "engine/canvas/canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/graphic.h"
#include "engine/canvas/layout.h"
#include "engine/core/world.h"

namespace Engine {
namespace {

std::vector<Canvas*> canvases;  // All enabled canvases.
uint32_t orderVersion = 0;      // Incremented by MarkOrderDirty.

Rect BoundsOf(const Rectangle& rect, float margin) {
  std::array<Vector3, 4> corners = rect.Corners();
  Vector2 min = corners[0].xy(), max = min;
  for (Vector3 corner : corners) {
    min = {std::min(min.x, corner.x), std::min(min.y, corner.y)};
    max = {std::max(max.x, corner.x), std::max(max.y, corner.y)};
  }
  return {min.x - margin, min.y - margin, max.x - min.x + 2 * margin, max.y - min.y + 2 * margin};
}

}  // namespace

void Canvas::MarkOrderDirty() { orderVersion++; }

void Canvas::Enabled() {
  Renderer::Enabled();
  canvases.push_back(this);
  MarkOrderDirty();
  FitToCamera();
}

void Canvas::Disabled() {
  Renderer::Disabled();
  std::erase(canvases, this);
  MarkOrderDirty();
}

Canvas* Canvas::ParentCanvas() const {
  Ref<Object> parent = Owner()->Parent();
  return parent ? parent->FindInParents<Canvas>().Get() : nullptr;
}

const Canvas& Canvas::OutermostCanvas() const {
  const Canvas* canvas = this;
  while (const Canvas* parent = canvas->ParentCanvas()) canvas = parent;
  return *canvas;
}

bool Canvas::IsDrawnByParent() const { return !OverridesOrder && ParentCanvas(); }

Ref<Canvas> Canvas::SortingCanvas() {
  Canvas* canvas = this;
  while (canvas->IsDrawnByParent()) canvas = canvas->ParentCanvas();
  return canvas;
}

bool Canvas::IsHidden() const {
  for (const Canvas* parent = ParentCanvas(); parent; parent = parent->ParentCanvas()) {
    if (!parent->IsEnabled()) return true;
  }
  return false;
}

int Canvas::RenderLayer() const { return OutermostCanvas().Owner()->Layer; }

Ref<Camera> Canvas::ViewCamera() const {
  for (const Canvas* canvas = this; canvas; canvas = canvas->ParentCanvas()) {
    if (canvas->Camera) return canvas->Camera;
  }
  Engine::Camera* topCamera = nullptr;
  for (Viewer* viewer : World::Current().Pointer.Viewers) {
    auto* camera = dynamic_cast<Engine::Camera*>(viewer);
    if (camera && camera->IsOnScreen() && camera->IsLayerVisible(RenderLayer()) &&
        (!topCamera || camera->Order >= topCamera->Order))
      topCamera = camera;
  }
  return topCamera;
}

void Canvas::Prepare() {
  FitToCamera();
  Layout::UpdateDirty();
}

void Canvas::FitToCamera() {
  if (!Camera) return;
  Vector2 screenSize = {float(Camera->PixelWidth()), float(Camera->PixelHeight())};
  // Use the smaller scale, so that all of ReferenceSize is visible.
  float pixelsPerUnit = std::min(screenSize.x / ReferenceSize.x, screenSize.y / ReferenceSize.y);
  Ref<Rectangle> rect = Owner()->GetOrAdd<Rectangle>();
  Rect view = Camera->View(Owner()->Position().z);
  Vector2 size = screenSize / pixelsPerUnit, pivot = rect->Pivot();
  float scale = view.height / size.y;
  Vector3 position(view.x + view.width * pivot.x, view.y + view.height * pivot.y, Owner()->Position().z);
  if (Owner()->LocalScale().x != scale) Owner()->SetLocalScale(scale);
  if (Owner()->Position() != position) Owner()->SetPosition(position);
  rect->SetSize(size);
}

Rect Canvas::WorldBounds() const {
  Ref<Rectangle> rect = Get<Rectangle>();
  // Return huge bounds, so that the canvas is never culled.
  if (!rect || ParentCanvas() || Camera) return {-1e6f, -1e6f, 2e6f, 2e6f};
  // Objects on a canvas may extend beyond its rectangle, so return larger bounds.
  float worldScale = std::abs(Owner()->World().xAxis.x);
  return BoundsOf(*rect, /*margin*/ std::max(rect->Size().x, rect->Size().y) * worldScale);
}

// Returns the number of pixels per unit of the outermost canvas. All meshes are built for this scale, so that they
// don't have to be rebuilt when objects grow or shrink.
float Canvas::RasterScale(const Engine::Camera& camera) const {
  const Canvas& outermost = OutermostCanvas();
  const Matrix& world = outermost.Owner()->World();
  float exactScale = camera.PixelsPerUnit(world.origin.z) * world.xAxis.Length();
  // A canvas with its own camera always fills the screen, so its scale doesn't change while the camera moves or zooms.
  if (outermost.Camera) return exactScale;
  // Round up in steps of 19%, so that a moving or zooming camera rarely requires new meshes.
  return exactScale > 0 ? std::exp2(std::ceil(std::log2(exactScale) * 4) / 4) : 1;
}

const std::vector<Canvas::Step>& Canvas::Steps() {
  uint64_t version = uint64_t(Owner()->ChangeCount()) << 32 | orderVersion;  // Changes whenever either counter does.
  if (version != stepsVersion) {
    steps.clear();
    stepsVersion = version;
    CollectSteps(*Owner(), {});
  }
  return steps;
}

void Canvas::CollectSteps(Object& object, Inherited inherited) {
  if (!object.IsActive() || object.IsDying()) return;
  ClipMask* mask = nullptr;
  bool hasGraphics = false;
  for (Component* component : object.Components()) {
    if (component->IsDying()) continue;
    if (Canvas* canvas = Cast<Canvas>(component)) {
      // Skip a canvas that is hidden, or that is drawn separately because it has its own order.
      if (canvas != this && (!canvas->IsEnabled() || canvas->OverridesOrder)) return;
    } else if (Raycaster* raycaster = Cast<Raycaster>(component)) {
      inherited.Priority = raycaster->Priority;
      inherited.IsTouchable = raycaster->IsEnabled();
    } else if (IgnoreTouches* ignoreTouches = Cast<IgnoreTouches>(component)) {
      inherited.IsIgnored |= ignoreTouches->IsEnabled();
    } else if (ClipMask* clipMask = Cast<ClipMask>(component)) {
      if (clipMask->IsEnabled()) mask = clipMask;
    } else {
      hasGraphics |= Cast<Graphic>(component) != nullptr;
    }
  }

  if (mask) steps.push_back({Step::BeginClip, object.GetOrAdd<Rectangle>(), nullptr, mask});
  // The image of an alpha mask isn't visible itself. It only defines the shape of the mask.
  if (hasGraphics && !(mask && mask->IsAlphaMask)) {
    Ref<Rectangle> area = object.GetOrAdd<Rectangle>();
    for (Component* component : object.Components()) {
      Graphic* graphic = component->IsDying() ? nullptr : Cast<Graphic>(component);
      if (!graphic || !graphic->IsEnabled()) continue;
      const bool isTouchable = graphic->CatchesTouches && inherited.IsTouchable && !inherited.IsIgnored;
      steps.push_back({Step::Draw, area, graphic, nullptr, isTouchable, inherited.Priority});
    }
  }
  for (size_t i = 0; i < object.RawChildren().size(); i++) CollectSteps(*object.RawChildren()[i], inherited);
  if (mask) steps.push_back({Step::EndClip, nullptr, nullptr, mask});
}

// Returns the projection for objects at this depth. With a perspective camera, nearer objects appear larger, but the
// drawing order still doesn't depend on the distance.
static Matrix ProjectionAt(const Camera& camera, float z) {
  Rect view = camera.View(z);
  Vector2 scale{2 / view.width, 2 / view.height}, centre = view.Center();
  return {{scale.x, 0}, {0, scale.y}, {-centre.x * scale.x, -centre.y * scale.y, 0}};
}

void Canvas::Draw(Painter& painter, const Engine::Camera& camera) {
  if (IsDrawnByParent() || IsHidden()) return;
  float pixelsPerUnit = RasterScale(camera);
  openMaskBounds.clear();
  for (const Step& step : Steps()) {
    if (step.Kind == Step::EndClip) {
      if (step.Mask->IsAlphaMask) painter.EndMask();
      else painter.EndClip();
      openMaskBounds.pop_back();
      continue;
    }
    const Matrix& transform = step.Area->Owner()->World();
    if (camera.FieldOfView > 0) painter.View = ProjectionAt(camera, transform.origin.z);
    if (step.Kind == Step::BeginClip) {
      BeginMask(painter, step, pixelsPerUnit);
      continue;
    }
    const Mesh& mesh = step.Graphic->CurrentMesh(pixelsPerUnit);  // Also updates Overflow.
    // Skip objects outside the mask, such as most items in a long list.
    float overflow = transform.xAxis.Length() * step.Graphic->Overflow();
    if (!openMaskBounds.empty() && !openMaskBounds.back().Overlaps(BoundsOf(*step.Area, overflow))) continue;
    painter.Draw(mesh, transform, step.Graphic->Tint());
  }
}

void Canvas::BeginMask(Painter& painter, const Step& step, float pixelsPerUnit) {
  const Matrix& transform = step.Area->Owner()->World();
  if (step.Mask->IsAlphaMask) {
    painter.BeginMask();
    if (Ref<Graphic> image = step.Mask->Get<Graphic>()) painter.Draw(image->CurrentMesh(pixelsPerUnit), transform);
    // Everything drawn from here until EndMask is visible only inside the mask.
    painter.BeginMasked();
  } else {
    painter.BeginClip(step.Area->Area(), transform);
  }
  openMaskBounds.push_back(BoundsOf(*step.Area, 0));
}

// Returns whether the rectangle contains a point in world coordinates. Always false for a rectangle scaled to 0.
static bool ContainsPoint(const Rectangle& rect, Vector3 point) {
  const Matrix& transform = rect.Owner()->World();
  return transform.Area() != 0 && rect.Area().Contains(transform.ApplyInverse(point).xy());
}

Canvas::Hit Canvas::Pick(Vector2 pixel, const std::function<bool(const Object&)>& canPick) {
  struct Candidate {
    int Priority;
    SortingLayer Layer;
    int Order;
    float Nearness;
    int TreeOrder;  // The canvas's position in the scene tree.
    Engine::Object* Object;
    Ref<Engine::Camera> ViewCamera;
  };
  std::optional<Candidate> frontMost;
  // Only objects on the same canvas can compare equal. `b` is then in front, because it is drawn later.
  auto isBehindOrEqual = [](const Candidate& a, const Candidate& b) {
    return std::tie(a.Priority, a.Layer, a.Order, a.Nearness, a.TreeOrder) <=
           std::tie(b.Priority, b.Layer, b.Order, b.Nearness, b.TreeOrder);
  };
  for (Canvas* canvas : canvases) {
    if (canvas->IsDrawnByParent() || canvas->IsHidden()) continue;
    Ref<Engine::Camera> camera = canvas->ViewCamera();
    if (!camera) continue;
    Vector3 point = camera->ToWorld(pixel, canvas->Owner()->Position().z);
    // The number of open masks that hide the point. If a mask doesn't contain the point, all masks inside it count,
    // too.
    int hidingMasks = 0;
    for (const Step& step : canvas->Steps()) {
      bool containsPoint = step.Kind != Step::EndClip && ContainsPoint(*step.Area, point);
      if (step.Kind == Step::BeginClip) {
        if (hidingMasks > 0 || !containsPoint) hidingMasks++;
      } else if (step.Kind == Step::EndClip) {
        if (hidingMasks > 0) hidingMasks--;
      } else if (containsPoint && hidingMasks == 0 && step.IsTouchable) {
        if (canPick && !canPick(*step.Area->Owner())) continue;
        Candidate candidate{.Priority = step.Priority,
                            .Layer = canvas->Layer,
                            .Order = canvas->Order,
                            .Nearness = -point.z,  // A larger z is further away.
                            .TreeOrder = World::Current().TreeOrder(*canvas->Owner()),
                            .Object = step.Area->Owner(),
                            .ViewCamera = camera};
        if (!frontMost || isBehindOrEqual(*frontMost, candidate)) frontMost = candidate;
      }
    }
  }
  return frontMost ? Hit{frontMost->Object, frontMost->ViewCamera} : Hit();
}

std::optional<Vector2> Canvas::ToLocal(const Rectangle& rect, Vector2 pixel, const Ref<Engine::Camera>& camera) {
  Ref<Engine::Camera> viewer = camera;
  if (!viewer) {
    Ref<Canvas> canvas = rect.Owner()->FindInParents<Canvas>();
    if (canvas) viewer = canvas->ViewCamera();
  }
  if (!viewer) return std::nullopt;
  return rect.Owner()->ToLocal(viewer->ToWorld(pixel, rect.Owner()->Position().z)).xy();
}

}  // namespace Engine
