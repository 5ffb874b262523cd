#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/draw/painter.h"

namespace Engine {

// Removes the invisible parts of large images from a frame: those hidden by opaque images, and those that are
// transparent. Processes the frame from front to back, camera by camera. Divides the screen into horizontal bands a few
// pixels high, and records what is already covered in each.
class OcclusionCuller {
public:
  void BeginFrame(int width, int height);  // The size is in pixels.
  // Copies `source` to `culled` without its invisible parts. Call this for each camera, starting with the frontmost.
  void CullHidden(const Painter& source, Painter& culled);

private:
  // A rectangle in normalised device coordinates (-1 to 1).
  struct Box {
    float Left, Low, Right, High;
    float Area() const { return (Right - Left) * (High - Low); }
  };
  // A range of pixel columns or rows, counted from the left or from the bottom. To is exclusive.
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
    // Columns that are covered only in some pixel rows. The bits of these rows are set in Rows. Several images, such as
    // the parts of a nine-slice, can cover the band together.
    std::vector<Part> Parts;
    void Hide(Span columns, uint32_t rows, uint32_t allRows);
  };
  struct AxisMapping;
  struct Quad;
  void FindCuts(const Painter& source);
  bool FindVisibleParts(const Quad& quad, const Painter::Batch& batch);
  void AddVisiblePart(const Box& part, size_t firstEarlier, size_t endEarlier);

  int width = 0, height = 0, bandHeight = 1;
  std::vector<Band> bands;  // The bands of the screen, from bottom to top.
  std::vector<Span> skippedSpans;
  struct Cut {
    size_t Index;  // Index of the image's first entry in Painter::Indices.
    size_t FirstPart, PartCount;
  };
  std::vector<Cut> cuts;
  std::vector<Box> visibleParts;  // The visible parts of the images in `cuts`.
};

}  // namespace Engine
