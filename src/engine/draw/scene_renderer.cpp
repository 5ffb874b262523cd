/*
 * Turns the enabled renderers and cameras into frames. World::Draw runs DrawAll, which prepares
 * the renderers, sorts the cameras, records a View for each camera that has to be drawn, and hands
 * the views to Graphics only if they differ from those painted last. Recording also marks the
 * renderers that a camera shows, and World::AfterDraw then runs NotifyVisibility to report the
 * changes. Renderers and cameras enter static lists when they are enabled and leave them when
 * disabled. The Camera methods at the end convert between world, viewport and pixels, based on the
 * rectangle that the camera sees at a given depth.
 */
#include "engine/draw/scene_renderer.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include "engine/core/layers.h"
#include "engine/core/template_requirements.h"
#include "engine/core/world.h"
#include "engine/draw/camera.h"
#include "engine/draw/graphics.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/system/log.h"

namespace Engine {
namespace {

// The SceneRenderer that was created last, or null if there is none. While it is null,
// Camera::Render does nothing.
SceneRenderer* current = nullptr;

// Flips the sign bit of `order`, so that negative numbers come first even though the key is unsigned.
uint64_t SortKey(SortingLayer layer, int order) { return uint64_t(layer) << 32 | (uint32_t(order) ^ 0x80000000u); }

}  // namespace

std::vector<Renderer*>& SceneRenderer::Renderers() {
  static std::vector<Renderer*> all;
  return all;
}
std::vector<Camera*>& SceneRenderer::Cameras() {
  static std::vector<Camera*> all;
  return all;
}
std::vector<SpriteMask*>& SceneRenderer::Masks() {
  static std::vector<SpriteMask*> all;
  return all;
}

SceneRenderer::SceneRenderer(World& world, Engine::Graphics* graphics) : Graphics(graphics), world(world) {
  current = this;
  world.Draw.Add<&SceneRenderer::DrawAll>(this);
  world.AfterDraw.Add<&SceneRenderer::NotifyVisibility>(this);
}

SceneRenderer::~SceneRenderer() {
  world.Draw.Remove<&SceneRenderer::DrawAll>(this);
  world.AfterDraw.Remove<&SceneRenderer::NotifyVisibility>(this);
  current = nullptr;
}

SceneRenderer* SceneRenderer::Current() { return current; }

// Renderers that are created during Prepare are appended to the list, so the loop still prepares
// them in this frame.
void SceneRenderer::DrawAll() {
  DrawnCount = 0;
  for (size_t i = 0; i < Renderers().size(); ++i) {  // Not a range-based loop, because Prepare may create renderers.
    Renderer& renderer = *Renderers()[i];
    RunGuarded([&] { return renderer.Owner()->Path(); }, [&] { renderer.Prepare(); });
  }
  SortCameras();
  RecordViews();
  // The counts are compared before the views, so that std::equal can't read past the end of
  // `paintedViews`.
  HasPainted = IsStale || ShouldAlwaysRepaint || viewCount != paintedCount ||
               !std::equal(views.begin(), views.begin() + std::ptrdiff_t(viewCount), paintedViews.begin());
  if (!HasPainted) return;  // Nothing has changed, so the screen still shows the right image.
  // Swapping avoids a copy and keeps the memory of both lists. The next frame overwrites the older
  // views.
  std::swap(views, paintedViews);
  paintedCount = viewCount;
  Repaint();
}

void SceneRenderer::SortCameras() {
  sortedCameras = Cameras();
  std::sort(sortedCameras.begin(), sortedCameras.end(), [&](Camera* a, Camera* b) {
    // Cameras with a render target draw first, because the others may show the target in this frame.
    if (a->IsOnScreen() != b->IsOnScreen()) return b->IsOnScreen();
    // At equal Order, the position in the scene tree decides.
    return a->Order != b->Order ? a->Order < b->Order : world.TreeOrder(*a->Owner()) < world.TreeOrder(*b->Owner());
  });
}

void SceneRenderer::RecordViews() {
  // The last camera that clears the screen erases everything that earlier cameras drew there.
  const Camera* lastClearingCamera = nullptr;
  for (const Camera* camera : sortedCameras) {
    if (camera->IsOnScreen() && camera->Clear == Camera::Fill::Color) lastClearingCamera = camera;
  }
  // With screen cameras A (clears), B, C (clears) and D, in this order, C is the last that clears:
  // A and B are skipped, C and D are drawn. If no camera clears, nothing is skipped.
  bool isErasedLater = lastClearingCamera != nullptr;
  viewCount = 0;
  for (Camera* camera : sortedCameras) {
    if (camera == lastClearingCamera) isErasedLater = false;
    // RecordView fills the first unused view, which counts only if the result is true. Otherwise,
    // the next camera reuses it.
    if (views.size() == viewCount) views.emplace_back();
    bool shouldDraw = !camera->IsOnScreen() || !isErasedLater;
    RunGuarded([&] { return camera->Owner()->Path(); },
               [&] { viewCount += RecordView(*camera, views[viewCount], shouldDraw); });
  }
}

// Leaves out Culled, which Repaint derives from Complete. The vertices are compared last and byte
// by byte, after their numbers are known to match. Empty lists skip memcmp, whose pointers must
// not be null even for a length of 0.
bool SceneRenderer::View::operator==(const View& other) const {
  const Painter &a = Complete, &b = other.Complete;
  return Target == other.Target && IsCleared == other.IsCleared && Background == other.Background &&
         a.Vertices.size() == b.Vertices.size() && a.Indices == b.Indices && a.Batches == b.Batches &&
         a.ImageEffects == b.ImageEffects &&
         (a.Vertices.empty() ||
          std::memcmp(a.Vertices.data(), b.Vertices.data(), a.Vertices.size() * sizeof(Painter::GpuVertex)) == 0);
}

// Works in two passes: culling goes from the last view to the first, painting from the first to
// the last. It uses only `paintedViews`, so it can run again without recording anything.
void SceneRenderer::Repaint() {
  culler.BeginFrame(Screen.Width, Screen.Height);
  // Views that are drawn later can hide parts of earlier ones, so start with the last.
  for (size_t i = paintedCount; i-- > 0;) {
    // Views with a render target don't cover the screen, so they neither hide anything on it nor
    // get culled themselves.
    if (!paintedViews[i].Target) culler.CullHidden(paintedViews[i].Complete, paintedViews[i].Culled);
  }
  for (size_t i = 0; i < paintedCount; ++i)
    Paint(paintedViews[i], paintedViews[i].Target ? paintedViews[i].Complete : paintedViews[i].Culled);
  HasPainted = true;
  IsStale = false;
}

// Records into a view of its own, so that the comparison with the last frame isn't disturbed. What
// the camera shows here also counts as visible in the next NotifyVisibility.
void SceneRenderer::Draw(Camera& camera) {
  if (!RecordView(camera, offscreenView)) return;
  Paint(offscreenView, offscreenView.Complete);
  IsStale = true;  // Force the next frame to be drawn, because it may show the target.
}

// Whether any batch changes the masks or depends on them.
static bool HasMasks(const Painter& painter) {
  return std::ranges::any_of(painter.Batches, [](const Painter::Batch& batch) {
    return batch.Operation != Painter::Step::Colors || batch.MaskDepth > 0 || batch.IsOutside;
  });
}

void SceneRenderer::Paint(const View& view, const Painter& painter) {
  Graphics->BindTarget(view.Target.Get());
  // A view that doesn't clear keeps the colours beneath it, but must not inherit the masks of an
  // earlier view. If it uses none, clearing them would be wasted.
  if (view.IsCleared) Graphics->Clear(view.Background);
  else if (HasMasks(view.Complete)) Graphics->ClearMasks();
  Graphics->Draw(view.Complete, painter);
}

// Fills `drawList`, still unsorted, with what the camera shows. The bounds are tested last, after
// the simpler reasons to skip a renderer.
void SceneRenderer::CollectVisibleRenderers(const Camera& camera) {
  drawList.clear();
  uint32_t layerMask = camera.Mask();
  float cameraZ = camera.Owner()->Position().z;
  Rect flatView = camera.View();  // Without perspective, the camera sees the same area at any depth.
  for (Renderer* renderer : Renderers()) {
    const Object& object = *renderer->Owner();
    // The shift comes before the &: for render layer 5, bit 5 of the mask decides.
    if (renderer->IsDrawnByParent || object.IsDying() || !(layerMask >> renderer->RenderLayer() & 1)) continue;
    float z = object.World().origin.z;
    float distance = z - cameraZ;
    bool isTooFar = camera.Far > 0 && distance > camera.Far;  // 0 for no limit.
    if (distance < camera.Near || isTooFar) continue;
    Rect visibleArea = camera.FieldOfView > 0 ? camera.View(z) : flatView;
    if (!renderer->WorldBounds().Overlaps(visibleArea)) continue;
    // Set even if the camera turns out not to draw, so that visibility is also known in runs
    // without Graphics.
    renderer->isVisibleNow = true;
    drawList.push_back({SortKey(renderer->Layer, renderer->Order), z, world.TreeOrder(object), renderer});
  }
  DrawnCount += int(drawList.size());
}

bool SceneRenderer::RecordView(Camera& camera, View& view, bool shouldDraw) {
  CollectVisibleRenderers(camera);  // Even if nothing is drawn, renderers have to be notified of their visibility.
  if (!Graphics || !shouldDraw || (camera.IsOnScreen() && !ShouldPaintScreen)) return false;

  // At equal layer and order, what is farther away comes first: z = 10 is drawn before z = 5. The
  // address decides between renderers of the same object. Without it, std::sort could arrange them
  // differently from frame to frame, and the views would seem to have changed.
  std::sort(drawList.begin(), drawList.end(), [](const Entry& a, const Entry& b) {
    if (a.LayerAndOrder != b.LayerAndOrder) return a.LayerAndOrder < b.LayerAndOrder;
    if (a.Depth != b.Depth) return a.Depth > b.Depth;
    return a.TreeOrder != b.TreeOrder ? a.TreeOrder < b.TreeOrder : a.Renderer < b.Renderer;
  });
  Painter& painter = view.Complete;
  painter.Clear();
  // The holes of the previous view aren't in this painter, so the first masked renderer has to cut
  // its own.
  drawnMasks.clear();
  for (const Entry& entry : drawList) {
    Renderer& renderer = *entry.Renderer;
    // Set for each renderer, because with perspective the visible area depends on the depth.
    painter.View = camera.ViewProjection(entry.Depth);
    if (renderer.OutsideMasks) CutHoles(painter, renderer);
    RunGuarded([&] { return renderer.Owner()->Path(); }, [&] { renderer.Draw(painter, camera); });
    // Outside the guarded call, so that the next renderer starts without holes even if this one
    // fails.
    painter.EndOutside();
  }
  view.Target = camera.Target;
  view.IsCleared = camera.Clear == Camera::Fill::Color;
  view.Background = camera.Background;
  if (view.Target && !view.Target->Surface)
    Graphics->BindTarget(view.Target.Get());  // Creates the surface, which renderers need to show this target.
  return true;
}

void SceneRenderer::PaintScreen() {
  bool previous = std::exchange(ShouldPaintScreen, true);
  // Otherwise, DrawAll would return early when nothing has changed.
  IsStale = true;
  DrawAll();
  ShouldPaintScreen = previous;
  // NotifyVisibility has already been called for this frame. Without this reset, everything that was just drawn would
  // count as visible in the next frame.
  for (Renderer* renderer : Renderers()) renderer->isVisibleNow = false;
}

Pixels SceneRenderer::Read(Texture* target) {
  if (!Graphics) return target ? Pixels(target->Width, target->Height) : Pixels(Screen.Width, Screen.Height);
  if (!target && !HasPainted) Repaint();  // The window may no longer contain the last frame.
  Graphics->BindTarget(target);
  return Graphics->Read();
}

// Cuts holes where masks hide this renderer. Consecutive renderers with the same masks share these holes.
void SceneRenderer::CutHoles(Painter& painter, const Renderer& renderer) {
  neededMasks.clear();
  for (const SpriteMask* mask : Masks()) {
    if (mask->AppliesTo(renderer)) neededMasks.push_back(mask);
  }
  // Leaves `drawnMasks` alone, so that masked renderers can share holes even with an unmasked one
  // between them.
  if (neededMasks.empty()) return;
  // A different version means that the painter's holes are no longer those that were cut for
  // `drawnMasks`.
  if (neededMasks != drawnMasks || holesVersion != painter.HolesVersion) {
    drawnMasks = neededMasks;
    painter.BeginHoles();
    for (const SpriteMask* mask : drawnMasks) {
      painter.SetCutOff(mask->AlphaCutOff);
      mask->Draw(painter);
    }
    // Read only now, because cutting the holes may itself change the version.
    holesVersion = painter.HolesVersion;
  }
  painter.BeginOutside();
}

void SceneRenderer::NotifyVisibility() {
  // Handlers may create or destroy renderers, so collect the changes first.
  changedRenderers.clear();
  for (Renderer* renderer : Renderers()) {
    if (renderer->isVisible != renderer->isVisibleNow) changedRenderers.emplace_back(renderer);
    renderer->isVisible = renderer->isVisibleNow;
    renderer->isVisibleNow = false;
  }
  for (const Ref<Renderer>& renderer : changedRenderers) {
    // The reference is null if an earlier handler has destroyed the renderer.
    if (renderer)
      renderer->Owner()->Notify(Hook::VisibilityChanged, &Component::VisibilityChanged, renderer->isVisible);
  }
}

void Renderer::Enabled() {
  index = int(SceneRenderer::Renderers().size());
  SceneRenderer::Renderers().push_back(this);
}

// Fills the gap with the last renderer instead of moving all that follow: [A, B, C] without A
// becomes [C, B], and C gets index 0. The order of the list may change because `drawList` is
// sorted anyway.
void Renderer::Disabled() {
  auto& renderers = SceneRenderer::Renderers();
  if (index < 0) return;
  renderers[size_t(index)] = renderers.back();
  renderers[size_t(index)]->index = index;
  renderers.pop_back();
  // Has to come after the last renderer got its new index, because that may be this one.
  index = -1;
  isVisibleNow = false;
  // NotifyVisibility no longer finds this renderer in the list, so it has to be told here.
  if (std::exchange(isVisible, false)) Owner()->Notify(Hook::VisibilityChanged, &Component::VisibilityChanged, false);
}

void Camera::Enabled() {
  SceneRenderer::Cameras().push_back(this);
  World::Current().Pointer.Viewers.push_back(this);
}

void Camera::Disabled() {
  std::erase(SceneRenderer::Cameras(), this);
  std::erase(World::Current().Pointer.Viewers, static_cast<Viewer*>(this));
}

void Camera::DeclareRequirements(TemplateRequirements& needs) const {
  for (const std::string& layer : Layers) needs.Layer(layer);
}

// Computed on the first call and then kept, so later changes to Layers don't show as long as
// `mask` is set. Without Layers, all 32 bits are set and the camera shows everything. Each name is
// guarded separately, so that a bad one doesn't keep out the others.
uint32_t Camera::Mask() const {
  if (mask) return *mask;
  mask = Layers.empty() ? ~0u : 0;
  for (const std::string& layer : Layers) {
    RunGuarded([&] { return Owner()->Path(); }, [&] { *mask |= 1u << LayerIndex(layer); });
  }
  return *mask;
}

float Camera::Aspect() const { return AspectRatio > 0 ? AspectRatio : float(PixelWidth()) / float(PixelHeight()); }

// Without perspective, Size is half the height at any depth. With it, the distance is at least
// 0.01, so that the view never shrinks to nothing and ViewProjection can divide by its size.
float Camera::HalfHeight(float z) const {
  if (FieldOfView <= 0) return Size;
  float distance = std::max(z - Owner()->Position().z, 0.01f);
  // An angle of 60 degrees at distance 10 gives 10 * tan(30 degrees), about 5.77.
  return distance * std::tan(FieldOfView / 360 * std::numbers::pi_v<float>);  // Half the angle, in radians.
}

Rect Camera::View(float z) const {
  Vector2 halfSize{HalfHeight(z) * Aspect(), HalfHeight(z)}, centre = Owner()->Position().xy();
  return Rect::Between(centre - halfSize, centre + halfSize);
}

// Maps the view to -1 to 1 on both axes. With a width of 16 around x = 3, the scale is 0.125 and
// the offset -0.375, so x = 11 becomes 1 and x = -5 becomes -1.
Matrix Camera::ViewProjection(float z) const {
  Rect view = View(z);
  Vector2 scale{2 / view.width, 2 / view.height}, centre = view.Center();
  return {{scale.x, 0}, {0, scale.y}, {-centre.x * scale.x, -centre.y * scale.y, 0}};
}

// `point` runs from 0 to 1 across the view. ToViewport is the inverse at the same z.
Vector3 Camera::ViewportToWorld(Vector2 point, float z) const {
  Rect view = View(z);
  return {view.x + point.x * view.width, view.y + point.y * view.height, z};
}
Vector2 Camera::ToViewport(Vector3 world) const {
  Rect view = View(world.z);
  return {(world.x - view.x) / view.width, (world.y - view.y) / view.height};
}
Vector3 Camera::ToWorld(Vector2 pixel, float z) const {
  return ViewportToWorld({pixel.x / float(PixelWidth()), pixel.y / float(PixelHeight())}, z);
}
Vector2 Camera::ToScreen(Vector3 world) const {
  Vector2 point = ToViewport(world);
  return {point.x * float(PixelWidth()), point.y * float(PixelHeight())};
}
// With 1080 pixels and a half height of 5, a unit takes up 108 pixels.
float Camera::PixelsPerUnit(float z) const { return float(PixelHeight()) / (2 * HalfHeight(z)); }

void Camera::Render() {
  if (SceneRenderer* renderer = SceneRenderer::Current()) renderer->Draw(*this);
}

}  // namespace Engine
