#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/core/matrix.h"
#include "engine/draw/mesh.h"

namespace Engine {

// Batches images and shapes, for example everything that one camera shows, into a few draw calls. They have to be drawn
// from back to front.
class Painter {
public:
  void Clear();  // Removes everything, but keeps the allocated memory.

  // Maps the coordinates of whatever is drawn next, usually world coordinates, to normalised device coordinates.
  Matrix View;

  void Draw(const Mesh& mesh, const Matrix& transform = {}, Color tint = {});
  // Draws a single sprite without a mesh. DrawNineSlice doesn't stretch the sprite's border.
  void Draw(const Sprite& sprite, Rect area, const Matrix& transform, Color tint = {},
            Mesh::MaterialRef material = nullptr);
  void DrawNineSlice(const Sprite& sprite, Rect area, const Matrix& transform, Color tint = {},
                     Mesh::MaterialRef material = nullptr);

  // Draws a few vertices without a mesh, for shapes that change every frame. In `triangles`, the first vertex has the
  // index part.FirstVertex.
  void Draw(const Mesh::Part& part, std::span<const Vertex> vertices, std::span<const uint32_t> triangles,
            const Matrix& transform, Color tint = {});

  // A part of an object that consists of several sprites, such as a figure.
  struct SpriteInstance {
    const Engine::Sprite* Sprite;
    Rect Area;
    const Matrix* WorldMatrix;
    Vector2 Shift;  // Additional offset in world coordinates.
    Color Tint;
  };
  // Draws the sprites of one object, from back to front. A tint that is brighter than white fades them to white. With
  // `isFlattened`, the parts of a translucent object don't show through each other; only the background does. This
  // costs a draw call, and Spatial materials don't work.
  void Draw(std::span<const SpriteInstance> instances, const Mesh::MaterialRef& material, bool isFlattened);

  // Clips everything that is drawn until EndClip to this rectangle. Clips can be nested and don't cost a draw call.
  void BeginClip(Rect area, const Matrix& transform = {});
  void EndClip();

  // What is drawn between BeginMask and BeginMasked becomes a mask and isn't visible itself. What is drawn between
  // BeginMasked and EndMask is visible only where the mask's alpha is higher than `cutOff`. Masks can be nested. Each
  // costs three draw calls.
  void BeginMask(float cutOff = 0.5f);
  void BeginMasked();
  void EndMask();

  // The opposite of a mask: what is drawn between BeginHoles and BeginOutside becomes holes, which replace the previous
  // ones. Between BeginOutside and EndOutside, nothing is drawn in the holes. BeginOutside can be called again for the
  // same holes. SetCutOff applies to the holes that are drawn after it.
  void BeginHoles();
  void SetCutOff(float cutOff) { nextBatch.CutOff = cutOff; }
  void BeginOutside();
  void EndOutside();
  int HolesVersion = 0;  // Incremented whenever the previous holes are removed.

  // The result, to be drawn by Graphics.
  struct GpuVertex {
    float X, Y, U, V;
    uint32_t Color;
    uint16_t Page;
    uint8_t Effect;
    uint8_t White = 0;  // How far the colour is faded to white.
  };
  static constexpr uint16_t NoPage = 0xffff;  // Used for render targets.
  static constexpr size_t MaxEffects = 100;   // Per draw call. More may not fit into a uniform block.
  struct ImageEffect {
    Material::Effect Effect;
    int Page = -1;  // The image that Effect.Area refers to: an index in TextureAtlas::Pages.
    bool operator==(const ImageEffect&) const = default;
  };
  // How a batch is used:
  // - Colors draws it as usual. Once draws each pixel at most once.
  // - Mask and Unmask begin and end a mask.
  // - Holes marks areas where nothing is drawn later (see BeginHoles). NoHoles removes all of these marks.
  enum class Step : uint8_t { Colors, Once, Mask, Unmask, NoHoles, Holes };
  struct Batch {
    uint32_t FirstIndex = 0, IndexCount = 0;
    uint32_t Surface = 0;
    uint32_t FirstEffect = 0, EffectCount = 0;
    uint8_t Blend = 0, LayerMode = 0, MaskDepth = 0;
    bool IsOutside = false;
    Material::Kind Kind = Material::Kind::Plain;
    Step Operation = Step::Colors;
    float CutOff = 0;
    bool operator==(const Batch&) const = default;
  };
  std::vector<GpuVertex> Vertices;
  std::vector<uint32_t> Indices;
  std::vector<Batch> Batches;
  std::vector<ImageEffect> ImageEffects;

private:
  struct Edge {
    float X, Y, Limit;  // Points are inside if X * x + Y * y >= Limit.
  };
  using Clip = std::array<Edge, 4>;

  Batch& BatchFor(const Mesh::Part& part);
  bool ExtendLastBatch(bool isInAtlas);
  uint8_t EffectIndex(Batch& batch, const Mesh::Part& part);
  // Adds the part of a triangle that is inside all clips.
  void AddClipped(uint32_t a, uint32_t b, uint32_t c);
  void ClipPolygon(const Edge& edge);

  std::vector<Clip> clips;
  size_t maskStart = 0;
  std::vector<Rect> maskBounds;  // The bounding box of each open mask.
  Batch nextBatch;               // The settings for what is drawn next.
  Mesh nineSliceMesh;
  std::vector<GpuVertex> polygon, clippedPolygon;  // Buffers for clipping a triangle.
};

}  // namespace Engine
