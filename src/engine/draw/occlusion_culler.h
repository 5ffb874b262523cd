#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/draw/painter.h"

namespace Engine {

// Finds what of a frame needs no painting: what lies under something solid, and where a large picture is clear. It goes
// through the frame from the front, camera by camera, and looks at the screen in bands of some rows of pixels.
class OcclusionCuller {
public:
  void BeginFrame(int width, int height);  // A new frame of so many pixels.
  // `shown` becomes the same picture without what nobody can see of it.
  void CullHidden(const Painter& whole, Painter& shown);

private:
  struct Box {  // On the target, whose corners are (-1, -1) and (1, 1).
    float Left, Low, Right, High;
    float Area() const { return (Right - Left) * (High - Low); }
  };
  struct Span {  // Pixels from the left or from below, without the last.
    int From, To;
    int Length() const { return To - From; }
    bool operator==(const Span&) const = default;
  };
  struct Band {
    std::vector<Span> Hidden;  // So far, by something solid.
    struct Part {
      Span Where;
      uint32_t Rows;
    };
    std::vector<Part> Parts;  // Hidden in some of its rows of pixels only: a block is drawn in nine parts.
    void Hide(Span span, uint32_t rows, uint32_t all);
  };
  struct Side;
  struct Quad;
  bool FindVisibleParts(const Quad& quad, const Painter::Batch& batch);

  int width = 0, height = 0, bandHeight = 1;
  std::vector<Band> bands;  // From below.
  std::vector<Span> gaps;
  struct CutOut {
    size_t Index;  // Where the picture's triangles begin.
    size_t FirstPiece, PieceCount;
  };
  std::vector<CutOut> cuts;
  std::vector<Box> left;  // What is left of those that are cut.
};

}  // namespace Engine
