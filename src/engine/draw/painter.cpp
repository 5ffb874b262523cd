#include "engine/draw/painter.h"

#include <algorithm>
#include <iterator>

namespace Engine {
namespace {

// Returns the tinted colour with premultiplied alpha and one byte per channel.
uint32_t PackColor(const Color& color, const Color& tint) {
  float alpha = std::clamp(color.a * tint.a, 0.f, 1.f) * 255;
  auto channel = [](float value) { return uint32_t(std::clamp(value, 0.f, 255.f) + 0.5f); };
  return channel(color.r * tint.r * alpha) | channel(color.g * tint.g * alpha) << 8 |
         channel(color.b * tint.b * alpha) << 16 | channel(alpha) << 24;
}

}  // namespace

void Painter::Clear() {
  Vertices.clear();
  Indices.clear();
  Batches.clear();
  ImageEffects.clear();
  clips.clear();
  nextBatch = {};
}

// Extends the last batch to include what is drawn next. Returns false if that needs a batch of its own.
bool Painter::ExtendLastBatch(bool isInAtlas) {
  // An image with a LayerMode needs a copy of everything that was drawn before it.
  if (Batches.empty() || nextBatch.LayerMode != 0) return false;
  Batch& last = Batches.back();
  Batch merged = nextBatch;
  merged.FirstIndex = last.FirstIndex;
  merged.IndexCount = last.IndexCount;
  merged.FirstEffect = last.FirstEffect;
  merged.EffectCount = last.EffectCount;
  // A render target can be bound in addition to the atlas, so images from both can share a draw call. The most complex
  // material determines the shader for all images in a draw call, which makes the others slower.
  if (isInAtlas || last.Surface == 0) merged.Surface = std::max(last.Surface, nextBatch.Surface);
  merged.Kind = std::max(last.Kind, nextBatch.Kind);

  Batch adaptedLast = last;
  adaptedLast.Surface = merged.Surface;
  adaptedLast.Kind = merged.Kind;
  bool hasSameSettings = adaptedLast == merged;  // Except for Surface and Kind, which have been adapted.
  bool hasRoom = nextBatch.Kind == Material::Kind::Plain || last.EffectCount < MaxEffects;
  if (!hasSameSettings || !hasRoom) return false;
  last = merged;
  return true;
}

Painter::Batch& Painter::BatchFor(const Mesh::Part& part) {
  // With premultiplied colours, Alpha has the same result as Add if the alpha of the vertices is 0. Draw sets it to 0
  // for Add (see colorMask), so both modes can share a draw call.
  const Material* material = part.Material.Get();
  Blend blend = material ? material->Blend : Blend::Alpha;
  nextBatch.Blend = uint8_t(blend == Blend::Add ? Blend::Alpha : blend);
  nextBatch.Kind = material ? material->EffectKind() : Material::Kind::Plain;
  nextBatch.LayerMode = uint8_t(material ? material->LayerMode() : LayerBlend::None);
  nextBatch.Surface = part.Surface;
  bool isInAtlas = part.Page >= 0;                           // Otherwise, it is a render target.
  if (!isInAtlas) nextBatch.Kind = Material::Kind::Spatial;  // Only this shader can read from render targets.

  if (ExtendLastBatch(isInAtlas)) return Batches.back();
  Batches.push_back(nextBatch);
  Batches.back().FirstIndex = uint32_t(Indices.size());
  Batches.back().FirstEffect = uint32_t(ImageEffects.size());
  return Batches.back();
}

uint8_t Painter::EffectIndex(Batch& batch, const Mesh::Part& part) {
  if (!part.Material || part.Material->EffectKind() == Material::Kind::Plain) return 0;  // No effect.
  ImageEffect effect{part.Material->CurrentEffect()};
  if (part.Material->EffectKind() == Material::Kind::Spatial) {
    float area[] = {part.Area.x, part.Area.y, part.Area.width, part.Area.height};
    std::copy(std::begin(area), std::end(area), effect.Effect.Area);
    effect.Page = part.Page;
  }
  auto firstEffect = ImageEffects.begin() + batch.FirstEffect;
  // Consecutive images often have the same effect, so reuse one of the last effects if possible.
  auto recentStart = ImageEffects.end() - std::min<std::ptrdiff_t>(8, ImageEffects.end() - firstEffect);
  auto found = std::find(recentStart, ImageEffects.end(), effect);
  if (found == ImageEffects.end()) {
    ImageEffects.push_back(effect);
    ++batch.EffectCount;
    return uint8_t(batch.EffectCount);
  }
  return uint8_t(found - firstEffect + 1);
}

void Painter::Draw(const Mesh& mesh, const Matrix& transform, Color tint) {
  for (size_t i = 0; i < mesh.Parts.size(); ++i) {
    const Mesh::Part& part = mesh.Parts[i];
    bool isLast = i + 1 == mesh.Parts.size();
    size_t vertexEnd = isLast ? mesh.Vertices.size() : mesh.Parts[i + 1].FirstVertex;
    size_t indexEnd = isLast ? mesh.Triangles.size() : mesh.Parts[i + 1].FirstIndex;
    if (indexEnd == part.FirstIndex) continue;
    Draw(part, {&mesh.Vertices[part.FirstVertex], vertexEnd - part.FirstVertex},
         {&mesh.Triangles[part.FirstIndex], indexEnd - part.FirstIndex}, transform, tint);
  }
}

void Painter::Draw(const Sprite& sprite, Rect area, const Matrix& transform, Color tint, Mesh::MaterialRef material) {
  const Texture* texture = sprite.Texture.Get();
  if (!texture) return;
  Vector2 uvMin = texture->ToUv(sprite.Area.Min()), uvMax = texture->ToUv(sprite.Area.Max());
  Vector2 min = area.Min(), max = area.Max();
  const Vertex vertices[] = {{min, {uvMin.x, uvMax.y}, {}},
                             {{max.x, min.y}, uvMax, {}},
                             {max, {uvMax.x, uvMin.y}, {}},
                             {{min.x, max.y}, uvMin, {}}};
  constexpr uint32_t triangles[] = {0, 1, 2, 0, 2, 3};
  Mesh::Part part{
      0, 0, texture->Page, texture->Surface, material, {uvMin.x, uvMin.y, uvMax.x - uvMin.x, uvMax.y - uvMin.y}};
  Draw(part, vertices, triangles, transform, tint);
}

void Painter::DrawNineSlice(const Sprite& sprite, Rect area, const Matrix& transform, Color tint,
                            Mesh::MaterialRef material) {
  nineSliceMesh.Clear();
  nineSliceMesh.AddNineSlice(area, sprite, 1 / sprite.PixelsPerUnit, {}, material);
  Draw(nineSliceMesh, transform, tint);
}

void Painter::Draw(const Mesh::Part& part, std::span<const Vertex> vertices, std::span<const uint32_t> triangles,
                   const Matrix& transform, Color tint) {
  Blend blend = part.Material ? part.Material->Blend : Blend::Alpha;
  // These modes have an effect even where the image is transparent.
  bool isAlwaysVisible = blend == Blend::Opaque || blend == Blend::Darken;
  if (!isAlwaysVisible &&
      std::ranges::all_of(vertices, [&](const Vertex& vertex) { return vertex.Color.a * tint.a <= 0; }))
    return;
  Matrix toTarget = View * transform;
  Batch& batch = BatchFor(part);
  uint8_t effect = EffectIndex(batch, part);
  // With an alpha of 0, a premultiplied colour is added to what is behind it.
  uint32_t colorMask = blend == Blend::Add ? 0x00ffffff : 0xffffffff;
  auto page = part.Page < 0 ? NoPage : uint16_t(part.Page);
  size_t firstVertex = Vertices.size();
  Vertices.resize(firstVertex + vertices.size());
  GpuVertex* gpuVertex = &Vertices[firstVertex];
  for (const Vertex& vertex : vertices) {
    Vector2 position = toTarget.Rotate(vertex.Position) + toTarget.origin.xy();
    *gpuVertex++ = {position.x, position.y, vertex.Uv.x, vertex.Uv.y, PackColor(vertex.Color, tint) & colorMask,
                    page,       effect};
  }

  uint32_t indexOffset = uint32_t(firstVertex) - part.FirstVertex;
  if (clips.empty()) {
    size_t index = Indices.size();
    Indices.resize(index + triangles.size());
    for (uint32_t triangle : triangles) Indices[index++] = triangle + indexOffset;
  } else {
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
      AddClipped(triangles[i] + indexOffset, triangles[i + 1] + indexOffset, triangles[i + 2] + indexOffset);
    }
  }
  batch.IndexCount = uint32_t(Indices.size()) - batch.FirstIndex;
}

void Painter::Draw(std::span<const SpriteInstance> instances, const Mesh::MaterialRef& material, bool isFlattened) {
  if (isFlattened) {  // Draw from front to back. Each pixel is drawn only by the first part that is opaque there.
    Batches.push_back({.Operation = Step::NoHoles});
    ++HolesVersion;
    nextBatch.Operation = Step::Once;
  }
  Batch* batch = nullptr;
  size_t nextVertex = Vertices.size(), nextIndex = 0;
  uint8_t effect = 0, white = 0;  // The effect's index, and how far the colour is faded to white.
  uint32_t color = 0;
  // The tint that `color` and `white` were computed from. Consecutive parts usually share it.
  const Color* packedTint = nullptr;
  for (size_t i = 0; i < instances.size(); ++i) {
    const SpriteInstance& instance = instances[isFlattened ? instances.size() - 1 - i : i];
    const Texture& texture = *instance.Sprite->Texture;
    if (!batch) {  // All sprites share the settings of the first one.
      Mesh::Part part{0, 0, texture.Page, texture.Surface, material, {0, 0, 1, 1}};
      batch = &BatchFor(part);
      effect = EffectIndex(*batch, part);
      Vertices.resize(nextVertex + 4 * instances.size());
      nextIndex = Indices.size();
      // AddClipped adds its indices itself, because it can change the number of triangles.
      if (clips.empty()) Indices.resize(nextIndex + 6 * instances.size());
    }
    if (!packedTint || !(instance.Tint == *packedTint)) {
      // A tint that is brighter than white is split into an ordinary one and a fraction of white, from 0 to 255.
      float brightness = std::max({instance.Tint.r, instance.Tint.g, instance.Tint.b, 1.f});
      white = uint8_t(std::min(brightness - 1, 1.f) * 255);
      color = PackColor(instance.Tint * Color{1 / brightness, 1 / brightness, 1 / brightness, 1}, {});
      packedTint = &instance.Tint;
    }

    Vector2 halfSize = instance.Area.Size() / 2;
    auto rotateToTarget = [&](Vector2 direction) { return View.Rotate(instance.WorldMatrix->Rotate(direction)); };
    Vector2 right = rotateToTarget({halfSize.x, 0}), up = rotateToTarget({0, halfSize.y});
    Vector2 center = View.Apply(instance.WorldMatrix->Apply(instance.Area.Center()) + Vector3(instance.Shift)).xy();
    Vector2 uvMin = texture.ToUv(instance.Sprite->Area.Min()), uvMax = texture.ToUv(instance.Sprite->Area.Max());
    auto page = texture.Page < 0 ? NoPage : uint16_t(texture.Page);
    GpuVertex* vertex = &Vertices[nextVertex];
    vertex[0] = {center.x - right.x - up.x, center.y - right.y - up.y, uvMin.x, uvMax.y, color, page, effect, white};
    vertex[1] = {center.x + right.x - up.x, center.y + right.y - up.y, uvMax.x, uvMax.y, color, page, effect, white};
    vertex[2] = {center.x + right.x + up.x, center.y + right.y + up.y, uvMax.x, uvMin.y, color, page, effect, white};
    vertex[3] = {center.x - right.x + up.x, center.y - right.y + up.y, uvMin.x, uvMin.y, color, page, effect, white};
    auto firstVertex = uint32_t(nextVertex);
    if (clips.empty()) {
      for (uint32_t corner : {0, 1, 2, 0, 2, 3}) Indices[nextIndex++] = firstVertex + corner;
    } else {
      AddClipped(firstVertex, firstVertex + 1, firstVertex + 2);
      AddClipped(firstVertex, firstVertex + 2, firstVertex + 3);
    }
    nextVertex += 4;
  }
  if (batch) batch->IndexCount = uint32_t(Indices.size()) - batch->FirstIndex;
  nextBatch.Operation = Step::Colors;
}

void Painter::BeginClip(Rect area, const Matrix& transform) {
  Matrix toTarget = View * transform;
  float right = area.x + area.width, top = area.y + area.height;
  Vector2 corners[] = {{area.x, area.y}, {right, area.y}, {right, top}, {area.x, top}};
  for (Vector2& corner : corners) corner = toTarget.Apply(corner).xy();
  Vector2 bottomEdge = corners[1] - corners[0], leftEdge = corners[3] - corners[0];
  // The corners of a mirrored rectangle are in the opposite order.
  float winding = bottomEdge.x * leftEdge.y - bottomEdge.y * leftEdge.x < 0 ? -1.f : 1.f;
  // A point is inside if it is to the left of all four edges.
  Clip clip;
  for (size_t i = 0; i < 4; ++i) {
    Vector2 start = corners[i], direction = corners[(i + 1) % 4] - start;
    clip[i] = {-direction.y * winding, direction.x * winding,
               (-direction.y * start.x + direction.x * start.y) * winding};
  }
  clips.push_back(clip);
}

void Painter::EndClip() { clips.pop_back(); }

// Returns the vertex at `fraction` of the distance from `start` to `end`.
static Painter::GpuVertex Interpolate(const Painter::GpuVertex& start, const Painter::GpuVertex& end, float fraction) {
  auto interpolate = [&](float a, float b) { return a + (b - a) * fraction; };
  Painter::GpuVertex vertex = start;
  vertex.X = interpolate(start.X, end.X);
  vertex.Y = interpolate(start.Y, end.Y);
  vertex.U = interpolate(start.U, end.U);
  vertex.V = interpolate(start.V, end.V);
  vertex.Color = 0;
  for (int shift = 0; shift < 32; shift += 8) {
    float channel = interpolate(float(start.Color >> shift & 255), float(end.Color >> shift & 255));
    vertex.Color |= uint32_t(channel + 0.5f) << shift;
  }
  return vertex;
}

// Removes the part of `polygon` that is outside this edge.
void Painter::ClipPolygon(const Edge& edge) {
  auto distanceInside = [&](const GpuVertex& vertex) { return edge.X * vertex.X + edge.Y * vertex.Y - edge.Limit; };
  clippedPolygon.clear();
  for (size_t i = 0; i < polygon.size(); ++i) {
    const GpuVertex &start = polygon[i], &end = polygon[(i + 1) % polygon.size()];
    float startDistance = distanceInside(start), endDistance = distanceInside(end);
    bool isStartInside = startDistance >= 0, isEndInside = endDistance >= 0;
    if (isStartInside) clippedPolygon.push_back(start);
    if (isStartInside != isEndInside)
      clippedPolygon.push_back(Interpolate(start, end, startDistance / (startDistance - endDistance)));
  }
  std::swap(polygon, clippedPolygon);
}

void Painter::AddClipped(uint32_t a, uint32_t b, uint32_t c) {
  const GpuVertex* triangle[] = {&Vertices[a], &Vertices[b], &Vertices[c]};
  bool isFullyInside = true;
  for (const Clip& clip : clips) {
    for (const Edge& edge : clip) {
      int outsideCount = 0;
      for (const GpuVertex* vertex : triangle) {
        if (edge.X * vertex->X + edge.Y * vertex->Y < edge.Limit) outsideCount++;
      }
      if (outsideCount == 3) return;
      isFullyInside &= outsideCount == 0;
    }
  }
  if (isFullyInside) {
    Indices.insert(Indices.end(), {a, b, c});
    return;
  }

  polygon.assign({*triangle[0], *triangle[1], *triangle[2]});
  for (const Clip& clip : clips) {
    for (const Edge& edge : clip) {
      ClipPolygon(edge);
      if (polygon.size() < 3) return;
    }
  }
  auto firstVertex = uint32_t(Vertices.size());
  Vertices.insert(Vertices.end(), polygon.begin(), polygon.end());
  for (uint32_t i = 2; i < polygon.size(); ++i)
    Indices.insert(Indices.end(), {firstVertex, firstVertex + i - 1, firstVertex + i});
}

void Painter::BeginMask(float cutOff) {
  nextBatch.Operation = Step::Mask;
  nextBatch.CutOff = cutOff;
  maskStart = Vertices.size();
}

void Painter::BeginMasked() {
  nextBatch.Operation = Step::Colors;
  nextBatch.CutOff = 0;
  ++nextBatch.MaskDepth;
  // Find the bounds of the mask within the render target, which extends from -1 to 1. EndMask needs them.
  Vector2 min = {1, 1}, max = {-1, -1};
  for (size_t i = maskStart; i < Vertices.size(); ++i) {
    min = {std::min(min.x, Vertices[i].X), std::min(min.y, Vertices[i].Y)};
    max = {std::max(max.x, Vertices[i].X), std::max(max.y, Vertices[i].Y)};
  }
  maskBounds.push_back(Rect::Between(min, max));
}

void Painter::EndMask() {
  // Decrement the stencil value everywhere inside the mask.
  Batch unmask = nextBatch;
  unmask.Operation = Step::Unmask;
  unmask.FirstIndex = uint32_t(Indices.size());
  unmask.IndexCount = 6;
  Batches.push_back(unmask);
  const Texture& white = Texture::White();
  Vector2 uv = white.ToUv({4, 4});  // The middle of the white image.
  auto firstVertex = uint32_t(Vertices.size());
  Vector2 min = maskBounds.back().Min(), max = maskBounds.back().Max();
  maskBounds.pop_back();
  for (auto [x, y] : {std::pair(min.x, min.y), {max.x, min.y}, {max.x, max.y}, {min.x, max.y}}) {
    Vertices.push_back({x, y, uv.x, uv.y, 0xffffffff, uint16_t(white.Page), 0});
  }
  for (uint32_t index : {0u, 1u, 2u, 0u, 2u, 3u}) Indices.push_back(firstVertex + index);
  --nextBatch.MaskDepth;
}

void Painter::BeginHoles() {
  Batches.push_back({.Operation = Step::NoHoles});  // Remove the previous holes.
  ++HolesVersion;
  nextBatch.Operation = Step::Holes;
}

void Painter::BeginOutside() {
  nextBatch.Operation = Step::Colors;
  nextBatch.CutOff = 0;
  nextBatch.IsOutside = true;
}

void Painter::EndOutside() { nextBatch.IsOutside = false; }

}  // namespace Engine
