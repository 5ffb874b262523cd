#include "engine/draw/painter.h"

#include <algorithm>
#include <iterator>

namespace Engine {
namespace {

uint32_t Pack(const Color& color, const Color& tint) {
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
  next = {};
}

Painter::Batch& Painter::BatchFor(const Mesh::Part& part) {
  // An image with the blend mode Add is an ordinary one without alpha, so both can share a draw call.
  const Material* material = part.Material.Get();
  Blend blend = material ? material->Blend : Blend::Alpha;
  next.Blend = uint8_t(blend == Blend::Add ? Blend::Alpha : blend);
  next.Kind = material ? material->EffectKind() : Material::Kind::Plain;
  next.LayerMode = uint8_t(material ? material->LayerMode() : LayerBlend::None);
  next.Surface = part.Surface;
  if (part.Page < 0) next.Kind = Material::Kind::Spatial;

  if (!Batches.empty() && next.LayerMode == 0) {
    Batch& last = Batches.back();
    Batch joined = next;
    joined.FirstIndex = last.FirstIndex;
    joined.IndexCount = last.IndexCount;
    joined.FirstEffect = last.FirstEffect;
    joined.EffectCount = last.EffectCount;
    // A render target can be bound in addition to the atlas, so it can share the draw call. The most complex material
    // determines the shader for all images of a draw call, which makes the others slower.
    if (part.Page >= 0 || last.Surface == 0) joined.Surface = std::max(last.Surface, next.Surface);
    joined.Kind = std::max(last.Kind, next.Kind);
    Batch adapted = last;
    adapted.Surface = joined.Surface;
    adapted.Kind = joined.Kind;
    bool hasRoom = next.Kind == Material::Kind::Plain || last.EffectCount < MaxEffects;
    if (adapted == joined && hasRoom) {
      last = joined;
      return last;
    }
  }
  Batches.push_back(next);
  Batches.back().FirstIndex = uint32_t(Indices.size());
  Batches.back().FirstEffect = uint32_t(ImageEffects.size());
  return Batches.back();
}

uint8_t Painter::EffectIndex(Batch& batch, const Mesh::Part& part) {
  if (!part.Material || part.Material->EffectKind() == Material::Kind::Plain) return 0;
  ImageEffect effect{part.Material->CurrentEffect()};
  if (part.Material->EffectKind() == Material::Kind::Spatial) {
    float area[] = {part.Area.x, part.Area.y, part.Area.width, part.Area.height};
    std::copy(std::begin(area), std::end(area), effect.Effect.Area);
    effect.Page = part.Page;
  }
  auto firstEffect = ImageEffects.begin() + batch.FirstEffect;
  // Images that follow each other often look alike.
  auto recent = ImageEffects.end() - std::min<std::ptrdiff_t>(8, ImageEffects.end() - firstEffect);
  auto found = std::find(recent, ImageEffects.end(), effect);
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
  Vector2 from = texture->ToUv(sprite.Area.Min()), to = texture->ToUv(sprite.Area.Max());
  Vector2 min = area.Min(), max = area.Max();
  const Vertex vertices[] = {
      {min, {from.x, to.y}, {}}, {{max.x, min.y}, to, {}}, {max, {to.x, from.y}, {}}, {{min.x, max.y}, from, {}}};
  constexpr uint32_t triangles[] = {0, 1, 2, 0, 2, 3};
  Mesh::Part part{0, 0, texture->Page, texture->Surface, material, {from.x, from.y, to.x - from.x, to.y - from.y}};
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
  uint32_t colorMask = part.Material && part.Material->Blend == Blend::Add ? 0x00ffffff : 0xffffffff;
  auto page = part.Page < 0 ? NoPage : uint16_t(part.Page);
  size_t start = Vertices.size();
  Vertices.resize(start + vertices.size());
  GpuVertex* packed = &Vertices[start];
  for (const Vertex& vertex : vertices) {
    Vector2 position = toTarget.Rotate(vertex.Position) + toTarget.origin.xy();
    *packed++ = {position.x, position.y, vertex.Uv.x, vertex.Uv.y, Pack(vertex.Color, tint) & colorMask, page, effect};
  }

  uint32_t indexOffset = uint32_t(start) - part.FirstVertex;
  if (clips.empty()) {
    size_t index = Indices.size();
    Indices.resize(index + triangles.size());
    for (uint32_t triangle : triangles) Indices[index++] = triangle + indexOffset;
  } else {
    for (size_t t = 0; t + 2 < triangles.size(); t += 3) {
      AddClipped(triangles[t] + indexOffset, triangles[t + 1] + indexOffset, triangles[t + 2] + indexOffset);
    }
  }
  batch.IndexCount = uint32_t(Indices.size()) - batch.FirstIndex;
}

void Painter::Draw(std::span<const SpriteInstance> instances, const Mesh::MaterialRef& material, bool isFlattened) {
  if (isFlattened) {  // Draw from front to back. Each pixel is drawn only by the first part that is opaque there.
    Batches.push_back({.Operation = Step::NoHoles});
    ++HolesVersion;
    next.Operation = Step::Once;
  }
  Batch* batch = nullptr;
  size_t start = Vertices.size(), index = 0;
  uint8_t effect = 0, white = 0;
  uint32_t color = 0;
  // The tint that `color` and `white` belong to. Consecutive parts mostly have the same one.
  const Color* packedTint = nullptr;
  for (size_t i = 0; i < instances.size(); ++i) {
    const SpriteInstance& instance = instances[isFlattened ? instances.size() - 1 - i : i];
    const Texture& texture = *instance.Sprite->Texture;
    if (!batch) {
      Mesh::Part part{0, 0, texture.Page, texture.Surface, material, {0, 0, 1, 1}};
      batch = &BatchFor(part);
      effect = EffectIndex(*batch, part);
      Vertices.resize(start + 4 * instances.size());
      index = Indices.size();
      if (clips.empty()) Indices.resize(index + 6 * instances.size());
    }
    if (!packedTint || !(instance.Tint == *packedTint)) {
      float brightness = std::max({instance.Tint.r, instance.Tint.g, instance.Tint.b, 1.f});
      white = uint8_t(std::min(brightness - 1, 1.f) * 255);
      color = Pack(instance.Tint * Color{1 / brightness, 1 / brightness, 1 / brightness, 1}, {});
      packedTint = &instance.Tint;
    }

    Vector2 half = instance.Area.Size() / 2;
    auto rotated = [&](Vector2 direction) { return View.Rotate(instance.WorldMatrix->Rotate(direction)); };
    Vector2 right = rotated({half.x, 0}), up = rotated({0, half.y});
    Vector2 middle = View.Apply(instance.WorldMatrix->Apply(instance.Area.Center()) + Vector3(instance.Shift)).xy();
    Vector2 from = texture.ToUv(instance.Sprite->Area.Min()), to = texture.ToUv(instance.Sprite->Area.Max());
    auto page = texture.Page < 0 ? NoPage : uint16_t(texture.Page);
    GpuVertex* vertex = &Vertices[start];
    vertex[0] = {middle.x - right.x - up.x, middle.y - right.y - up.y, from.x, to.y, color, page, effect, white};
    vertex[1] = {middle.x + right.x - up.x, middle.y + right.y - up.y, to.x, to.y, color, page, effect, white};
    vertex[2] = {middle.x + right.x + up.x, middle.y + right.y + up.y, to.x, from.y, color, page, effect, white};
    vertex[3] = {middle.x - right.x + up.x, middle.y - right.y + up.y, from.x, from.y, color, page, effect, white};
    auto first = uint32_t(start);
    if (clips.empty()) {
      for (uint32_t next : {0, 1, 2, 0, 2, 3}) Indices[index++] = first + next;
    } else {
      AddClipped(first, first + 1, first + 2);
      AddClipped(first, first + 2, first + 3);
    }
    start += 4;
  }
  if (batch) batch->IndexCount = uint32_t(Indices.size()) - batch->FirstIndex;
  next.Operation = Step::Colors;
}

void Painter::BeginClip(Rect area, const Matrix& transform) {
  Matrix toTarget = View * transform;
  float right = area.x + area.width, top = area.y + area.height;
  Vector2 corners[] = {{area.x, area.y}, {right, area.y}, {right, top}, {area.x, top}};
  for (Vector2& corner : corners) corner = toTarget.Apply(corner).xy();
  Vector2 x = corners[1] - corners[0], y = corners[3] - corners[0];
  // The corners of a mirrored rectangle are in the opposite order.
  float winding = x.x * y.y - x.y * y.x < 0 ? -1.f : 1.f;
  Clip clip;
  for (size_t i = 0; i < 4; ++i) {
    Vector2 from = corners[i], along = corners[(i + 1) % 4] - from;
    clip[i] = {-along.y * winding, along.x * winding, (-along.y * from.x + along.x * from.y) * winding};
  }
  clips.push_back(clip);
}

void Painter::EndClip() { clips.pop_back(); }

void Painter::AddClipped(uint32_t a, uint32_t b, uint32_t c) {
  const GpuVertex* triangle[] = {&Vertices[a], &Vertices[b], &Vertices[c]};
  bool isInside = true;
  for (const Clip& clip : clips) {
    for (const Edge& edge : clip) {
      int outside = 0;
      for (const GpuVertex* vertex : triangle) {
        if (edge.X * vertex->X + edge.Y * vertex->Y < edge.Limit) outside++;
      }
      if (outside == 3) return;
      isInside &= outside == 0;
    }
  }
  if (isInside) {
    Indices.insert(Indices.end(), {a, b, c});
    return;
  }

  polygon.assign({*triangle[0], *triangle[1], *triangle[2]});
  for (const Clip& clip : clips) {
    for (const Edge& edge : clip) {
      auto distance = [&](const GpuVertex& vertex) { return edge.X * vertex.X + edge.Y * vertex.Y - edge.Limit; };
      clippedPolygon.clear();
      for (size_t i = 0; i < polygon.size(); ++i) {
        const GpuVertex &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        float fromDistance = distance(from), toDistance = distance(to);
        if (fromDistance >= 0) clippedPolygon.push_back(from);
        if ((fromDistance >= 0) == (toDistance >= 0)) continue;
        float fraction = fromDistance / (fromDistance - toDistance);
        auto between = [&](float start, float end) { return start + (end - start) * fraction; };
        GpuVertex middle = from;
        middle.X = between(from.X, to.X);
        middle.Y = between(from.Y, to.Y);
        middle.U = between(from.U, to.U);
        middle.V = between(from.V, to.V);
        middle.Color = 0;
        for (int shift = 0; shift < 32; shift += 8) {
          float channel = between(float(from.Color >> shift & 255), float(to.Color >> shift & 255));
          middle.Color |= uint32_t(channel + 0.5f) << shift;
        }
        clippedPolygon.push_back(middle);
      }
      std::swap(polygon, clippedPolygon);
      if (polygon.size() < 3) return;
    }
  }
  auto first = uint32_t(Vertices.size());
  Vertices.insert(Vertices.end(), polygon.begin(), polygon.end());
  for (uint32_t i = 2; i < polygon.size(); ++i) Indices.insert(Indices.end(), {first, first + i - 1, first + i});
}

void Painter::BeginMask(float cutOff) {
  next.Operation = Step::Mask;
  next.CutOff = cutOff;
  maskStart = Vertices.size();
}

void Painter::BeginMasked() {
  next.Operation = Step::Colors;
  next.CutOff = 0;
  ++next.MaskDepth;
  Vector2 low = {1, 1}, high = {-1, -1};
  for (size_t i = maskStart; i < Vertices.size(); ++i) {
    low = {std::min(low.x, Vertices[i].X), std::min(low.y, Vertices[i].Y)};
    high = {std::max(high.x, Vertices[i].X), std::max(high.y, Vertices[i].Y)};
  }
  maskBounds.push_back(Rect::Between(low, high));
}

void Painter::EndMask() {
  // Decrements the stencil value everywhere inside the mask.
  Batch unmask = next;
  unmask.Operation = Step::Unmask;
  unmask.FirstIndex = uint32_t(Indices.size());
  unmask.IndexCount = 6;
  Batches.push_back(unmask);
  const Texture& white = Texture::White();
  Vector2 uv = white.ToUv({4, 4});
  auto first = uint32_t(Vertices.size());
  Vector2 low = maskBounds.back().Min(), high = maskBounds.back().Max();
  maskBounds.pop_back();
  for (auto [x, y] : {std::pair(low.x, low.y), {high.x, low.y}, {high.x, high.y}, {low.x, high.y}}) {
    Vertices.push_back({x, y, uv.x, uv.y, 0xffffffff, uint16_t(white.Page), 0});
  }
  for (uint32_t index : {0u, 1u, 2u, 0u, 2u, 3u}) Indices.push_back(first + index);
  --next.MaskDepth;
}

void Painter::BeginHoles() {
  Batches.push_back({.Operation = Step::NoHoles});
  ++HolesVersion;
  next.Operation = Step::Holes;
}

void Painter::BeginOutside() {
  next.Operation = Step::Colors;
  next.CutOff = 0;
  next.IsOutside = true;
}

void Painter::EndOutside() { next.IsOutside = false; }

}  // namespace Engine
