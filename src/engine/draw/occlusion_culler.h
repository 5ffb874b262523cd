#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/draw/painter.h"

namespace Engine {

// Removes invisible parts of large images from a frame: those behind opaque images, and those that are transparent.
// It goes through the frame from front to back, camera by camera, and divides the screen into horizontal bands of a few
// pixels.
class OcclusionCuller {
public:
  void BeginFrame(int width, int height);  // The size is in pixels.
  // Copies `source` to `culled` without its invisible parts. Call this for the front-most camera first.
  void CullHidden(const Painter& source, Painter& culled);

private:
  // A rectangle in coordinates of the render target, from (-1, -1) to (1, 1).
  struct Box {
    float Left, Low, Right, High;
    float Area() const { return (Right - Left) * (High - Low); }
  };
  // A range of pixels, counted from the left or from the bottom. To is exclusive.
  struct Span {
    int From, To;
    int Length() const { return To - From; }
    bool operator==(const Span&) const = default;
  };
  struct Band {
    std::vector<Span> Hidden;  // Columns that are already covered by something opaque.
    struct Part {
      Span Columns;
      uint32_t Rows;
    };
    // Columns that are covered only in some rows of pixels, which have a bit in Rows. Several images may cover the band
    // together, such as the nine parts of a stretched sprite.
    std::vector<Part> Parts;
    void Hide(Span columns, uint32_t rows, uint32_t allRows);
  };
  struct AxisMapping;
  struct Quad;
  void FindCuts(const Painter& source);
  bool FindVisibleParts(const Quad& quad, const Painter::Batch& batch);
  void AddVisiblePart(const Box& part, size_t firstEarlier, size_t endEarlier);

  int width = 0, height = 0, bandHeight = 1;
  std::vector<Band> bands;  // The bands of the screen, from the bottom.
  std::vector<Span> skippedSpans;
  struct Cut {
    size_t Index;  // Index of the image's first entry in Painter::Indices.
    size_t FirstPart, PartCount;
  };
  std::vector<Cut> cuts;
  std::vector<Box> visibleParts;  // The visible parts of the images in `cuts`.
};

}  // namespace Engine
