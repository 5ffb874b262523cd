/*
 * Turns what the cameras see into pictures and paints them only when something has changed.
 * Components enter and leave the shared lists of renderers, cameras and masks as they are enabled
 * and disabled. When the world draws, DrawAll prepares the renderers, lets Look record a view for
 * each camera, and calls Repaint if the views differ from those painted last. Look also marks the
 * renderers it finds, and ReportSeen later tells their objects what has come into sight or left
 * it. The camera methods at the end convert between world, viewport and pixel coordinates.
 */
#include "engine/draw/stage.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include "engine/core/layers.h"
#include "engine/core/needs.h"
#include "engine/core/world.h"
#include "engine/draw/camera.h"
#include "engine/draw/graphics.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/system/log.h"

namespace Engine {
namespace {

Stage* current = nullptr;

// The layer fills the upper half, so it outweighs any order. Flipping the sign bit sorts negative
// orders first: -1 becomes 0x7FFFFFFF and 0 becomes 0x80000000.
uint64_t SortKey(SortingLayer layer, int order) { return uint64_t(layer) << 32 | (uint32_t(order) ^ 0x80000000u); }

}  // namespace

std::vector<Renderer*>& Stage::Renderers() {
  // Created on first use, so components can register before there is a Stage.
  static std::vector<Renderer*> all;
  return all;
}
std::vector<Camera*>& Stage::Cameras() {
  static std::vector<Camera*> all;
  return all;
}
std::vector<SpriteMask*>& Stage::Masks() {
  static std::vector<SpriteMask*> all;
  return all;
}

Stage::Stage(World& world, Graphics* graphics) : Card(graphics), world(world) {
  current = this;
  world.Draw.Add<&Stage::DrawAll>(this);
  world.Shown.Add<&Stage::ReportSeen>(this);
}

Stage::~Stage() {
  // The world must outlive the stage, and would call a destroyed object if these stayed
  // registered.
  world.Draw.Remove<&Stage::DrawAll>(this);
  world.Shown.Remove<&Stage::ReportSeen>(this);
  current = nullptr;
}

Stage* Stage::Current() { return current; }

void Stage::DrawAll() {
  Drawn = 0;
  for (size_t i = 0; i < Renderers().size(); ++i) {  // It may bring on others.
    Renderer& renderer = *Renderers()[i];
    Guard([&] { return renderer.Owner()->Path(); }, [&] { renderer.Prepare(); });
  }
  order = Cameras();
  std::sort(order.begin(), order.end(), [&](Camera* a, Camera* b) {
    if (a->IsOnScreen() != b->IsOnScreen()) return b->IsOnScreen();  // Render targets are seen this frame.
    // Rank settles equal orders, so the result doesn't depend on which camera was enabled first.
    return a->Order != b->Order ? a->Order < b->Order : world.Rank(*a->Owner()) < world.Rank(*b->Owner());
  });
  auto clearing = std::find_if(order.rbegin(), order.rend(), [](const Camera* camera) {
    return camera->IsOnScreen() && camera->Clear == Camera::Fill::Color;
  });
  const Camera* first = clearing == order.rend() ? nullptr : *clearing;  // Nobody sees what others showed before it.
  viewCount = 0;
  for (Camera* camera : order) {
    // Until the last clearing camera is reached, cameras on the screen are unwanted. If A and B
    // clear and C doesn't, only B and C are painted. Look still runs for A, because it also marks
    // what is seen.
    if (camera == first) first = nullptr;
    if (views.size() == viewCount) views.emplace_back();
    bool isWanted = !first || !camera->IsOnScreen();
    Guard([&] { return camera->Owner()->Path(); }, [&] { viewCount += Look(*camera, views[viewCount], isWanted); });
  }
  // The counts are compared before the views, so `painted` has enough elements for std::equal.
  // Elements beyond the counts are left over from earlier frames and are kept for reuse.
  HasPainted = IsStale || RepaintsAlways || viewCount != paintedCount ||
               !std::equal(views.begin(), views.begin() + std::ptrdiff_t(viewCount), painted.begin());
  if (!HasPainted) return;
  std::swap(views, painted);
  paintedCount = viewCount;
  Repaint();
}

bool Stage::View::operator==(const View& other) const {
  const Painter &a = Picture, &b = other.Picture;
  // Shown is left out because Repaint derives it from the pictures. The sizes must match before
  // memcmp reads both arrays.
  return Target == other.Target && IsCleared == other.IsCleared && Background == other.Background &&
         a.Corners.size() == b.Corners.size() && a.Indices == b.Indices && a.Batches == b.Batches &&
         a.Looks == b.Looks &&
         (a.Corners.empty() ||
          std::memcmp(a.Corners.data(), b.Corners.data(), a.Corners.size() * sizeof(Painter::Corner)) == 0);
}

void Stage::Repaint() {
  covers.Begin(Screen.Width, Screen.Height);
  // Goes from the front view to the back one, whereas painting below goes from back to front.
  // Views with a target of their own don't cover the screen and are painted whole.
  for (size_t i = paintedCount; i-- > 0;) {
    if (!painted[i].Target) covers.Cut(painted[i].Picture, painted[i].Shown);
  }
  for (size_t i = 0; i < paintedCount; ++i)
    Paint(painted[i], painted[i].Target ? painted[i].Picture : painted[i].Shown);
  HasPainted = true;
  IsStale = false;
}

void Stage::Draw(Camera& camera) {
  // `single` keeps this picture apart from the views that DrawAll compares.
  if (!Look(camera, single)) return;
  Paint(single, single.Picture);
  IsStale = true;  // Somebody may show its target.
}

static bool HasMasks(const Painter& painter) {
  return std::ranges::any_of(painter.Batches, [](const Painter::Batch& batch) {
    return batch.What != Painter::Step::Colors || batch.MaskDepth > 0 || batch.IsOutside;
  });
}

void Stage::Paint(const View& view, const Painter& shown) {
  Card->Begin(view.Target.Get());
  if (view.IsCleared) Card->Clear(view.Background);
  else if (HasMasks(view.Picture)) Card->ClearMasks();
  Card->Draw(view.Picture, shown);
}

bool Stage::Look(Camera& camera, View& view, bool isWanted) {
  entries.clear();
  uint32_t mask = camera.Mask();
  float cameraZ = camera.Owner()->Position().z;
  Rect flatView = camera.View();
  for (Renderer* renderer : Renderers()) {
    const Object& object = *renderer->Owner();
    // Bit n of the mask stands for layer n: a mask of 9 shows layers 0 and 3.
    if (renderer->IsPart || object.IsDying() || !(mask >> renderer->SeenLayer() & 1)) continue;
    float z = object.World().origin.z;
    if (z - cameraZ < camera.Near || (camera.Far > 0 && z - cameraZ > camera.Far)) continue;
    // With a field of view, the visible rectangle grows with the distance, so each depth needs its
    // own. This `view` hides the parameter until the end of the loop body.
    Rect view = camera.FieldOfView > 0 ? camera.View(z) : flatView;
    if (!renderer->WorldBounds().Overlaps(view)) continue;
    renderer->isSeenNow = true;
    entries.push_back({SortKey(renderer->Layer, renderer->Order), z, world.Rank(object), renderer});
  }
  Drawn += int(entries.size());
  // Returns only now, because isSeenNow and Drawn must be right even if nothing is painted.
  if (!Card || !isWanted || (camera.IsOnScreen() && !PaintsScreen)) return false;

  std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) {
    if (a.LayerAndOrder != b.LayerAndOrder) return a.LayerAndOrder < b.LayerAndOrder;
    // Within the same layer and order, the greatest z is drawn first. The comparison of pointers
    // separates renderers of one object, whose rank is equal. Without a fixed order, unchanged
    // views could look different and be painted again.
    if (a.Depth != b.Depth) return a.Depth > b.Depth;
    return a.Rank != b.Rank ? a.Rank < b.Rank : a.What < b.What;
  });
  Painter& painter = view.Picture;
  painter.Begin();
  // A new picture has no holes yet, so the first masked renderer must cut them.
  holes.clear();
  for (const Entry& entry : entries) {
    Renderer& renderer = *entry.What;
    painter.View = camera.ToPicture(entry.Depth);
    if (renderer.OutsideMasks) CutHoles(painter, renderer);
    Guard([&] { return renderer.Owner()->Path(); }, [&] { renderer.Draw(painter, camera); });
    painter.EndOutside();
  }
  view.Target = camera.Target;
  view.IsCleared = camera.Clear == Camera::Fill::Color;
  view.Background = camera.Background;
  if (view.Target && !view.Target->Surface) Card->Begin(view.Target.Get());  // Who shows it wants to know its surface.
  return true;
}

void Stage::PaintScreen() {
  bool usually = std::exchange(PaintsScreen, true);
  // Without this, DrawAll would skip painting when the views are unchanged.
  IsStale = true;
  DrawAll();
  PaintsScreen = usually;
  for (Renderer* renderer : Renderers()) renderer->isSeenNow = false;  // The frame has told already.
}

Pixels Stage::Read(Texture* target) {
  if (!Card) return target ? Pixels(target->Width, target->Height) : Pixels(Screen.Width, Screen.Height);
  // Paints the last views again. Repaint sets HasPainted, so another call before the next DrawAll
  // doesn't repeat the work.
  if (!target && !HasPainted) Repaint();  // A window has forgotten it.
  Card->Begin(target);
  return Card->Read();
}

// The holes stay as long as the next renderers are behind the same masks.
void Stage::CutHoles(Painter& painter, const Renderer& renderer) {
  wanted.clear();
  for (const SpriteMask* mask : Masks()) {
    if (mask->Covers(renderer)) wanted.push_back(mask);
  }
  if (wanted.empty()) return;
  // HoleCuts differs from `cut` if holes have been cut elsewhere since, for example while a
  // renderer was drawing. Then the same masks must be drawn again.
  if (wanted != holes || cut != painter.HoleCuts) {
    holes = wanted;
    painter.BeginHoles();
    for (const SpriteMask* mask : holes) {
      painter.SetCutOff(mask->AlphaCutOff);
      mask->Draw(painter);
    }
    cut = painter.HoleCuts;
  }
  painter.BeginOutside();
}

void Stage::ReportSeen() {
  // A listener may destroy or add others.
  changed.clear();
  for (Renderer* renderer : Renderers()) {
    if (renderer->isSeen != renderer->isSeenNow) changed.emplace_back(renderer);
    // All flags are updated before anyone is told, so listeners can't disturb this loop.
    renderer->isSeen = renderer->isSeenNow;
    renderer->isSeenNow = false;
  }
  for (const Ref<Renderer>& renderer : changed) {
    if (renderer) renderer->Owner()->Tell(Hook::Seen, &Component::Seen, renderer->isSeen);
  }
}

void Renderer::Enabled() {
  place = int(Stage::Renderers().size());
  Stage::Renderers().push_back(this);
}

void Renderer::Disabled() {
  auto& all = Stage::Renderers();
  if (place < 0) return;
  // Fills the gap with the last renderer, which avoids a search: removing B from A, B, C, D leaves
  // A, D, C. The order may change because Look sorts what it finds.
  all[size_t(place)] = all.back();
  all[size_t(place)]->place = place;
  all.pop_back();
  place = -1;
  isSeenNow = false;
  if (std::exchange(isSeen, false)) Owner()->Tell(Hook::Seen, &Component::Seen, false);
}

void Camera::Enabled() {
  Stage::Cameras().push_back(this);
  World::Current().Pointer.Viewers.push_back(this);
}

void Camera::Disabled() {
  std::erase(Stage::Cameras(), this);
  std::erase(World::Current().Pointer.Viewers, static_cast<Viewer*>(this));
}

void Camera::Declare(Needs& needs) const {
  for (const std::string& layer : Layers) needs.Layer(layer);
}

uint32_t Camera::Mask() const {
  if (mask) return *mask;
  // A camera without layers sees all of them. The result is kept for later calls.
  mask = Layers.empty() ? ~0u : 0;
  for (const std::string& layer : Layers) {
    Guard([&] { return Owner()->Path(); }, [&] { *mask |= 1u << LayerNamed(layer); });
  }
  return *mask;
}

float Camera::Aspect() const { return AspectRatio > 0 ? AspectRatio : float(PixelWidth()) / float(PixelHeight()); }

float Camera::HalfHeight(float z) const {
  if (FieldOfView <= 0) return Size;
  // The minimum keeps the view from becoming empty at or behind the camera, as ToPicture divides
  // by its size.
  float distance = std::max(z - Owner()->Position().z, 0.01f);
  // FieldOfView is the full vertical angle in degrees, so dividing by 360 gives half of it in
  // radians. At 90 degrees and a distance of 10, the result is 10.
  return distance * std::tan(FieldOfView / 360 * std::numbers::pi_v<float>);
}

Rect Camera::View(float z) const {
  Vector2 half{HalfHeight(z) * Aspect(), HalfHeight(z)}, centre = Owner()->Position().xy();
  return Rect::Between(centre - half, centre + half);
}

Matrix Camera::ToPicture(float z) const {
  Rect view = View(z);
  Vector2 scale{2 / view.width, 2 / view.height}, centre = view.Center();
  // Maps the view to -1 to 1 on both axes. If x runs from 2 to 6, the scale is 0.5 and the offset
  // -2, so 2 becomes -1 and 6 becomes 1.
  return {{scale.x, 0}, {0, scale.y}, {-centre.x * scale.x, -centre.y * scale.y, 0}};
}

Vector3 Camera::ViewportToWorld(Vector2 point, float z) const {
  Rect view = View(z);
  // Viewport coordinates run from (0, 0) at the lower left to (1, 1) at the upper right.
  // ToViewport is the inverse for the same z.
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
// A picture 1080 pixels high with a half height of 5 has 108 pixels per unit.
float Camera::PixelsPerUnit(float z) const { return float(PixelHeight()) / (2 * HalfHeight(z)); }

void Camera::Render() {
  if (Stage* stage = Stage::Current()) stage->Draw(*this);
}

}  // namespace Engine
