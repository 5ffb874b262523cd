#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/draw/painter.h"

namespace Engine {

// Finds what of a frame needs no painting: what lies under something solid, and where a large picture is clear. It goes
// through the frame from the front, camera by camera.
class Covers {
public:
  void Begin(int width, int height);  // A new frame of so many pixels.
  // `shown` becomes the same picture without what nobody can see of it.
  void Cut(const Painter& whole, Painter& shown);

private:
  struct Box {  // On the target, whose corners are (-1, -1) and (1, 1).
    float Left, Low, Right, High;
    float Area() const { return (Right - Left) * (High - Low); }
  };
  struct Quad;
  void FindPieces(const Quad& quad, const Painter::Batch& batch);
  void Subtract(Box box);
  void AddSolid(Box box);

  float width = 0, height = 0;
  std::vector<Box> solid;   // So far, from the front.
  std::vector<Box> recent;  // What others may still join: a block is drawn in nine parts.
  std::vector<Box> pieces, rest;
  struct CutOut {
    size_t Index;  // Where the picture's triangles begin.
    size_t FirstPiece, PieceCount;
  };
  std::vector<CutOut> cuts;
  std::vector<Box> left;  // What is left of those that are cut.
};

}  // namespace Engine
