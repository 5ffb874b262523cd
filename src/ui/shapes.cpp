/*
 * Draws polygons and triangles, moves a highlight across an image or sprite, and cross-fades two
 * groups of images. The shapes store their vertices or texture and call MarkDirty when these
 * change; Build then turns them into mesh data. The highlight and the cross-fade are coroutines
 * that advance once per frame. The highlight repeats without end, while the cross-fade ends when
 * its time has run out, and a new one replaces one that is still running.
 */
#include "ui/shapes.h"

#include <algorithm>
#include <limits>

#include "base/vector_extensions.h"
#include "engine/core/frame_time.h"
#include "engine/core/object.h"
#include "engine/draw/sprite_renderer.h"

namespace Lib::Ui {

// Compares the edges between consecutive vertices, but not the one from the last vertex back to
// the first. If edge 1-2 is nearest, the new vertex becomes number 2 and the old number 2 becomes
// 3. With fewer than two vertices there is no edge, and the new vertex goes to the front.
void UIMesh::AddVertexBetweenClosest(Vector2 position) {
  size_t edgeEnd = 0;  // The index of the nearest edge's second vertex.
  float nearestDistance = std::numeric_limits<float>::max();
  for (size_t i = 1; i < Vertices.size(); i++) {
    float distance = DistanceToLine(position, Vertices[i - 1], Vertices[i] - Vertices[i - 1]);
    if (distance < nearestDistance) {
      nearestDistance = distance;
      edgeEnd = i;
    }
  }
  Vertices.insert(Vertices.begin() + std::ptrdiff_t(edgeEnd), position);
  MarkDirty();
}

void UIMesh::RemoveVertexAroundPosition(Vector2 position, float maxDistance) {
  auto distanceTo = [&](Vector2 vertex) { return (vertex - position).Length(); };
  auto nearestVertex = std::ranges::min_element(Vertices, {}, distanceTo);
  // The check for the end comes first, because an empty polygon has no vertex to measure. A vertex
  // at exactly maxDistance stays.
  if (nearestVertex == Vertices.end() || distanceTo(*nearestVertex) >= maxDistance) return;
  Vertices.erase(nearestVertex);
  MarkDirty();
}

std::vector<std::array<int, 3>> UIMesh::Triangles() const {
  std::vector<std::array<int, 3>> triangles;
  int vertexCount = int(Vertices.size());
  // Five vertices give {0, 1, 2}, {0, 2, 3} and {0, 3, 4}; Close adds {4, 0, 1}. Fewer than three
  // give no triangles. The fan fills the outline correctly only if straight lines from the first
  // vertex to all others stay inside it.
  for (int i = 2; i < vertexCount; i++) triangles.push_back({0, i - 1, i});  // A fan around the first vertex.
  // If the first vertex is the centre of a ring, this closes the ring.
  if (Close && vertexCount > 3) triangles.push_back({vertexCount - 1, 0, 1});
  return triangles;
}

void UIMesh::Build(Engine::Mesh& mesh, Rect area, float) {
  const Engine::Texture& white = Engine::Texture::White();
  // All vertices share one point in the middle of the white texture, so the texture adds no
  // pattern or edge.
  Vector2 centerUv = white.ToUv({float(white.Width) / 2, float(white.Height) / 2});
  std::vector<Engine::Vertex> vertices;
  for (Vector2 vertex : Vertices) vertices.push_back({{vertex.x * area.width, vertex.y * area.height}, centerUv});
  // Indices have 16 bits, so a polygon can't have more than 65536 vertices.
  std::vector<uint16_t> indices;
  for (const auto& triangle : Triangles()) indices.insert(indices.end(), triangle.begin(), triangle.end());
  mesh.Add(vertices, indices, white, material);
}

// Moves each vertex to the position of the corresponding child, which clips can animate.
void UIMesh::LateFrame() {
  // Children and vertices are paired by index, so if the counts differ, the vertices stay as they
  // are.
  if (!UseAnimations || Owner()->ChildCount() != int(Vertices.size())) return;
  Vector2 size = Get<Engine::Rectangle>()->Size();
  for (size_t i = 0; i < Vertices.size(); i++) {
    Vector2 position = Owner()->Child(int(i))->LocalPosition().xy();
    // The reverse of the scaling in Build: in a rectangle 200 wide, a child at x = 50 gives 0.25,
    // which is drawn at 50 again.
    Vector2 vertex = {position.x / size.x, position.y / size.y};
    // Skipping unchanged vertices avoids marking the mesh as dirty while nothing moves.
    if (vertex == Vertices[i]) continue;
    Vertices[i] = vertex;
    MarkDirty();
  }
}

void UITriangle::SetTexture(Ref<const Engine::Texture> newTexture) {
  if (texture == newTexture) return;
  texture = newTexture;
  MarkDirty();
}

void UITriangle::Build(Engine::Mesh& mesh, Rect area, float) {
  const Engine::Texture& usedTexture = texture ? *texture : Engine::Texture::White();
  auto toUv = [&](float x, float y) {
    // Here y counts upwards from the bottom of the texture, while ToUv gets it counted from the
    // top.
    return usedTexture.ToUv({x * float(usedTexture.Width), (1 - y) * float(usedTexture.Height)});
  };
  Vector2 min = area.Min(), max = area.Max();
  // The triangle shows the upper left half of the texture.
  Engine::Vertex vertices[] = {{min, toUv(0, 0)}, {{max.x, min.y}, toUv(0, 1)}, {{area.Center().x, max.y}, toUv(1, 1)}};
  constexpr uint16_t indices[] = {0, 1, 2};
  mesh.Add(vertices, indices, usedTexture, material);
}

void ShineShaderEffect::Started() {
  // The sweep changes the material all the time, so it works on a copy. Otherwise everything that
  // uses ShineMaterial would change too.
  ownMaterial = ShineMaterial->Copy();
  ownMaterial->SetFloat("_ShineWidth", Width);
  if (Ref<Engine::Image> image = Get<Engine::Image>()) image->SetMaterial(ownMaterial.get());
  if (Ref<Engine::SpriteRenderer> sprite = Get<Engine::SpriteRenderer>()) sprite->Material = ownMaterial.get();
  Engine::Run(this, Sweep());
}

Engine::Coroutine ShineShaderEffect::Sweep() {
  while (true) {
    // Sets the location from 0 up to at most 1. With a duration of 1 s and steps of 0.4 s, it is
    // set to 0, 0.4 and 0.8, and stays at 0.8 during the pause.
    for (float elapsed = 0; elapsed <= Duration; elapsed += Engine::Time.Step) {
      ownMaterial->SetFloat("_ShineLocation", elapsed / Duration);
      co_await Engine::NextFrame();
    }
    co_await Engine::Seconds(Pause);
  }
}

ImageBlend::Images ImageBlend::ImagesOf(const Group& group) {
  Images images;
  for (const Ref<Engine::Object>& object : group.GameObjects) {
    if (!object) continue;
    for (const Ref<Engine::Image>& image : object->FindAllInChildren<Engine::Image>()) images.push_back(image);
  }
  return images;
}

// Shows the group called `name` if `active` is true, otherwise the other group.
void ImageBlend::SetGroup(std::string_view name, bool active, bool useAnim) {
  // Any name other than the first group's counts as the second group.
  bool isFirst = First.Name == name;
  bool shouldShowFirst = active ? isFirst : !isFirst;
  Images toActivate = ImagesOf(shouldShowFirst ? First : Second);
  Images toDeactivate = ImagesOf(shouldShowFirst ? Second : First);
  // Two running fades would overwrite each other's alpha values, so the old one has to stop first.
  crossFade.Stop();
  crossFade = Engine::Run(this, CrossFade(std::move(toActivate), std::move(toDeactivate), useAnim ? Duration : 0));
}

// Takes the lists by value, because it goes on running after SetGroup has returned. With a
// duration of 0.3 s, 0.15 s left gives both groups an alpha of 0.5. Starting with no time left
// sets the final values at once.
Engine::Coroutine ImageBlend::CrossFade(Images toActivate, Images toDeactivate, float timeLeft) {
  while (true) {
    float remainingAlpha = Duration > 0 ? timeLeft / Duration : 0;
    for (const Ref<Engine::Image>& image : toActivate) {
      if (image) image->Color.a = 1 - remainingAlpha;
    }
    for (const Ref<Engine::Image>& image : toDeactivate) {
      if (image) image->Color.a = remainingAlpha;
    }
    if (timeLeft <= 0) co_return;
    co_await Engine::NextFrame();
    // Stopping at exactly 0 makes the last pass set alphas of exactly 1 and 0.
    timeLeft = std::max(0.f, timeLeft - Engine::Time.Step);
  }
}

}  // namespace Lib::Ui
