#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/core/matrix.h"
#include "engine/draw/mesh.h"

namespace Engine {

// What one camera sees, collected from back to front and joined into as few draw calls as can be.
class Painter {
public:
  void Clear();  // Keeps its memory.

  // From the space of what is drawn next to the target, whose corners are (-1, -1) and (1, 1).
  Matrix View;

  void Draw(const Mesh& mesh, const Matrix& place = {}, Color tint = {});
  // One picture, without a mesh of its own. A sliced one keeps the size of its border when it is stretched.
  void Draw(const Sprite& sprite, Rect area, const Matrix& place, Color tint = {},
            Mesh::MaterialRef material = nullptr);
  void DrawNineSlice(const Sprite& sprite, Rect area, const Matrix& place, Color tint = {},
                     Mesh::MaterialRef material = nullptr);

  // A few corners that change each frame. The part's own numbers don't matter.
  void Draw(const Mesh::Part& part, std::span<const Vertex> vertices, std::span<const uint32_t> triangles,
            const Matrix& place, Color tint = {});

  // Pictures on joints of their own that look like one thing, from back to front: the parts of a figure. A tint that is
  // brighter than white turns them white. `isOne` lets what lies behind be seen through all of them, but never through
  // one of them another; it takes a draw call, and material that goes across a picture doesn't work.
  struct SpriteInstance {
    const Sprite* Picture;
    Rect Area;
    const Matrix* WorldMatrix;
    Vector2 Shift;  // Beside that place, in the world.
    Color Tint;
  };
  void Draw(std::span<const SpriteInstance> pieces, const Mesh::MaterialRef& material, bool isOne);

  // Until EndClip only what lies inside this rectangle is drawn; clips lie within each other. Costs no draw call.
  void BeginClip(Rect inside, const Matrix& place = {});
  void EndClip();

  // What is drawn until BeginMasked is a mask and stays unseen. Until EndMask only what lies where it is more opaque
  // than `cutOffLocation` is drawn. Masks lie within each other. Costs three draw calls.
  void BeginMask(float cutOff = 0.5f);
  void BeginMasked();
  void EndMask();

  // The other way round: what is drawn until BeginOutside makes holes, in place of the holes before. Between
  // BeginOutside and EndOutside, which may come again and again, nothing is drawn where they are. Each may have a
  // cut-off of its own.
  void BeginHoles();
  void SetCutOff(float cutOff) { next.CutOff = cutOff; }
  void BeginOutside();
  void EndOutside();
  int HolesVersion = 0;  // Grows whenever the holes of before are gone.

  // For the Graphics.
  struct Corner {
    float X, Y, U, V;
    uint32_t Color;
    uint16_t Page;
    uint8_t Effect;
    uint8_t White = 0;  // How far it is on the way there.
  };
  static constexpr uint16_t NoPage = 0xffff;  // But a render target.
  struct Look {
    Material::Effect Effect;
    int Page = -1;  // Whose area it tells.
    bool operator==(const Look&) const = default;
  };
  enum class Step : uint8_t { Colors, Once, Mask, Unmask, NoHoles, Holes };  // Once: no pixel is drawn twice.
  struct Batch {
    uint32_t FirstIndex = 0, IndexCount = 0;
    uint32_t Surface = 0;
    uint32_t FirstLook = 0, LookCount = 0;
    uint8_t Blend = 0, LayerMode = 0, MaskDepth = 0;
    bool IsOutside = false;
    Material::Kind Kind = Material::Kind::Plain;
    Step Operation = Step::Colors;
    float CutOff = 0;
    bool operator==(const Batch&) const = default;
  };
  std::vector<Corner> Corners;
  std::vector<uint32_t> Indices;
  std::vector<Batch> Batches;
  std::vector<Look> Looks;

private:
  struct Edge {
    float X, Y, Limit;  // Inside where X * x + Y * y >= Limit.
  };
  using Clip = std::array<Edge, 4>;

  Batch& BatchFor(const Mesh::Part& part);
  uint8_t EffectIndex(Batch& batch, const Mesh::Part& part);
  void AddClipped(uint32_t a, uint32_t b, uint32_t c);

  std::vector<Clip> clips;
  size_t maskStart = 0;
  std::vector<Rect> maskBounds;  // Where something lies within a mask, for each one that is open.
  Batch next;                    // How what comes is drawn.
  Mesh nineSliceMesh;
  std::vector<Corner> polygon, clippedPolygon;  // A triangle on its way through the clips.
};

}  // namespace Engine
