#include "engine/draw/occlusion_culler.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <utility>

#include "engine/draw/texture_atlas.h"

namespace Engine {
namespace {

using GpuVertex = Painter::GpuVertex;

constexpr size_t indicesPerTriangle = 3, indicesPerQuad = 6;

// Images that are smaller than a hundredth of the screen aren't worth cutting. The screen has an area of 2 x 2 units.
constexpr float minArea = 0.01f * 4;
// Images smaller than this are ignored, because they don't hide enough. The limit is lower than minArea, because
// together the parts of a nine-slice can hide a lot.
constexpr float minOccluderArea = minArea / 20;

}  // namespace

// An image that isn't rotated. Before any mirroring, its corners are in the order lower left, lower right, upper right,
// upper left.
struct OcclusionCuller::Quad {
  std::array<const GpuVertex*, 4> Corners = {};
  float HalfWidth = 0, HalfHeight = 0;  // Of the render target, in pixels.

  // Returns whether these six indices form an image that isn't rotated. If so, sets `Corners` to its vertices.
  bool TryLoad(const uint32_t* indices, const std::vector<GpuVertex>& vertices) {
    // The triangles have to be 0 1 2 and 0 2 3.
    if (indices[3] != indices[0] || indices[4] != indices[2]) return false;
    Corners = {&vertices[indices[0]], &vertices[indices[1]], &vertices[indices[2]], &vertices[indices[5]]};
    const auto& [a, b, c, d] = Corners;
    return a->X == d->X && b->X == c->X && a->Y == b->Y && c->Y == d->Y && a->U == d->U && b->U == c->U &&
           a->V == b->V && c->V == d->V;
  }
  const GpuVertex& LowerLeft() const { return *Corners[0]; }
  const GpuVertex& UpperRight() const { return *Corners[2]; }
  bool IsOpaque() const {
    return std::ranges::all_of(Corners, [](const GpuVertex* corner) { return corner->Color >> 24 == 255; });
  }

  Box Bounds() const {
    return {std::min(LowerLeft().X, UpperRight().X), std::min(LowerLeft().Y, UpperRight().Y),
            std::max(LowerLeft().X, UpperRight().X), std::max(LowerLeft().Y, UpperRight().Y)};
  }

  // Returns whether the colour changes linearly across the image. Only then does a part look the same on its own as in
  // the whole image.
  bool HasLinearColor() const {
    for (int shift = 0; shift < 32; shift += 8) {
      if (std::abs(Channel(0, shift) + Channel(2, shift) - Channel(1, shift) - Channel(3, shift)) > 1) return false;
    }
    return true;
  }

  // Returns the radius of the texture filter, in texels: the colour at a point depends only on texels within this
  // distance.
  float FilterRadius() const {
    constexpr float layerSize = TextureAtlas::LayerSize;
    float texelsPerPixel = std::max(
        std::abs(UpperRight().U - LowerLeft().U) * layerSize / (std::abs(UpperRight().X - LowerLeft().X) * HalfWidth),
        std::abs(UpperRight().V - LowerLeft().V) * layerSize / (std::abs(UpperRight().Y - LowerLeft().Y) * HalfHeight));
    // An image that is scaled down may be sampled from its mipmaps, whose texels are averages of many original ones.
    return texelsPerPixel < 1.01f ? 1 : std::ceil(3 * texelsPerPixel);
  }

  // Adds the part of the image that is inside `box`.
  void AddPart(const Box& box, Painter& painter) const {
    auto firstVertex = uint32_t(painter.Vertices.size());
    bool isOneColor =
        std::ranges::all_of(Corners, [&](const GpuVertex* corner) { return corner->Color == LowerLeft().Color; });
    for (auto [x, y] :
         {std::pair(box.Left, box.Low), {box.Right, box.Low}, {box.Right, box.High}, {box.Left, box.High}}) {
      float fractionX = (x - LowerLeft().X) / (UpperRight().X - LowerLeft().X),
            fractionY = (y - LowerLeft().Y) / (UpperRight().Y - LowerLeft().Y);
      GpuVertex corner = LowerLeft();
      corner.X = x;
      corner.Y = y;
      corner.U = std::lerp(LowerLeft().U, UpperRight().U, fractionX);
      corner.V = std::lerp(LowerLeft().V, UpperRight().V, fractionY);
      if (!isOneColor) corner.Color = 0;
      for (int shift = 0; shift < 32 && !isOneColor; shift += 8) {
        float channel = Channel(0, shift) + (Channel(1, shift) - Channel(0, shift)) * fractionX +
                        (Channel(3, shift) - Channel(0, shift)) * fractionY;
        corner.Color |= uint32_t(std::clamp(channel, 0.f, 255.f) + 0.5f) << shift;
      }
      painter.Vertices.push_back(corner);
    }
    for (uint32_t index : {0u, 1u, 2u, 0u, 2u, 3u}) painter.Indices.push_back(firstVertex + index);
  }

private:
  float Channel(size_t corner, int shift) const { return float(Corners[corner]->Color >> shift & 255); }
};

// Records that opaque pixels cover these columns, in the rows whose bits are set in `rows`. The columns are hidden once
// all rows are covered.
void OcclusionCuller::Band::Hide(Span columns, uint32_t rows, uint32_t allRows) {
  if (rows != allRows) {
    auto part = std::ranges::find(Parts, columns, &Part::Columns);
    if (part == Parts.end()) part = Parts.insert(part, {columns, 0});
    part->Rows |= rows;
    if (part->Rows != allRows) return;
  }
  for (size_t i = 0; i < Hidden.size();) {  // Merge ranges that overlap or touch.
    if (Hidden[i].To < columns.From || columns.To < Hidden[i].From) {
      ++i;
      continue;
    }
    columns = {std::min(columns.From, Hidden[i].From), std::max(columns.To, Hidden[i].To)};
    Hidden[i] = Hidden.back();
    Hidden.pop_back();
  }
  Hidden.push_back(columns);
}

void OcclusionCuller::BeginFrame(int newWidth, int newHeight) {
  width = newWidth;
  height = newHeight;
  bandHeight = std::clamp(height / 90, 8, 31);  // Below 32, so that `1u << bandHeight` works.
  bands.resize(size_t((height + bandHeight - 1) / bandHeight));
  for (Band& band : bands) {
    band.Hidden.clear();
    band.Parts.clear();
  }
}

// Goes through the triangles from front to back to find the images (pairs of triangles) that don't have to be drawn in
// full.
void OcclusionCuller::FindCuts(const Painter& source) {
  cuts.clear();
  visibleParts.clear();
  Quad quad{.HalfWidth = float(width) / 2, .HalfHeight = float(height) / 2};
  for (size_t i = source.Batches.size(); i-- > 0;) {
    const Painter::Batch& batch = source.Batches[i];
    if (batch.Operation != Painter::Step::Colors) continue;
    size_t indexEnd = batch.FirstIndex + batch.IndexCount;
    while (indexEnd >= batch.FirstIndex + indicesPerQuad) {
      size_t quadStart = indexEnd - indicesPerQuad;
      if (!quad.TryLoad(&source.Indices[quadStart], source.Vertices)) {
        indexEnd -= indicesPerTriangle;
        continue;
      }
      indexEnd = quadStart;
      size_t firstPart = visibleParts.size();
      if (FindVisibleParts(quad, batch)) cuts.push_back({quadStart, firstPart, visibleParts.size() - firstPart});
      else visibleParts.resize(firstPart);
    }
  }
}

void OcclusionCuller::CullHidden(const Painter& source, Painter& culled) {
  FindCuts(source);
  culled.Vertices = source.Vertices;
  culled.Batches = source.Batches;
  culled.ImageEffects = source.ImageEffects;
  culled.Indices.clear();
  auto copyIndices = [&](size_t start, size_t end) {
    culled.Indices.insert(culled.Indices.end(), source.Indices.begin() + std::ptrdiff_t(start),
                          source.Indices.begin() + std::ptrdiff_t(end));
  };
  for (Painter::Batch& batch : culled.Batches) {
    size_t copyStart = batch.FirstIndex, indexEnd = copyStart + batch.IndexCount;
    batch.FirstIndex = uint32_t(culled.Indices.size());
    // FindCuts goes through the triangles backwards, so the next cut is at the end of the list.
    for (; !cuts.empty() && cuts.back().Index < indexEnd; cuts.pop_back()) {
      const Cut& cut = cuts.back();
      copyIndices(copyStart, cut.Index);
      copyStart = cut.Index + indicesPerQuad;
      Quad quad;
      quad.TryLoad(&source.Indices[cut.Index], source.Vertices);  // Succeeds, as it did in FindCuts.
      for (size_t i = 0; i < cut.PartCount; ++i) quad.AddPart(visibleParts[cut.FirstPart + i], culled);
    }
    copyIndices(copyStart, indexEnd);
    batch.IndexCount = uint32_t(culled.Indices.size()) - batch.FirstIndex;
  }
}

// Maps positions on the render target to positions in the image and back, along one axis.
struct OcclusionCuller::AxisMapping {
  float TargetStart, TargetEnd;  // Position on the render target, in pixels.
  // The position in the texture at TargetStart, and how much it changes with each pixel of the render target.
  float TextureStart, TextureStep;
  int TargetLength;  // Width or height of the render target.

  AxisMapping(float start, float end, float textureStart, float textureEnd, int targetLength)
      : TargetLength(targetLength) {
    if (start > end) std::swap(start, end), std::swap(textureStart, textureEnd);
    TargetStart = (start + 1) / 2 * float(targetLength);
    TargetEnd = (end + 1) / 2 * float(targetLength);
    TextureStart = textureStart;
    TextureStep = (textureEnd - textureStart) / (TargetEnd - TargetStart);
  }
  int ToPixel(float position) const { return int(std::clamp(position, 0.f, float(TargetLength))); }
  // Returns the pixels of the render target that show this range of the texture.
  Span FindPixels(float rangeStart, float rangeEnd) const {
    constexpr float slack = 0.01f;
    if (rangeStart >= rangeEnd) return {0, 0};
    float start = TargetStart, end = TargetEnd;
    if (TextureStep != 0) {
      auto [low, high] = std::minmax({TargetStart + (rangeStart - TextureStart) / TextureStep,
                                      TargetStart + (rangeEnd - TextureStart) / TextureStep});
      start = std::max(start, low);
      end = std::min(end, high);
    } else if (TextureStart < rangeStart || TextureStart > rangeEnd) {
      return {0, 0};
    }
    // A pixel shows the colour at its centre, so include only pixels whose centre is between `start` and `end`.
    return {ToPixel(std::ceil(start - 0.5f + slack)), ToPixel(std::floor(end + 0.5f - slack))};
  }
  // Returns the range of the texture that is visible between two positions on the render target.
  std::pair<float, float> VisibleRange(float start, float end) const {
    return std::minmax({TextureStart + (std::max(start, TargetStart) - TargetStart) * TextureStep,
                        TextureStart + (std::min(end, TargetEnd) - TargetStart) * TextureStep});
  }
};

// Returns the position of a pixel's left or lower edge, from -1 to 1. Cuts at pixel edges leave neither gaps nor seams.
static float PixelBoundary(int pixel, int length) { return float(pixel) * 2 / float(length) - 1; }

// Calls `callback(first, end)` for each run of set bits, from left to right. `end` is exclusive.
template <class Callback>
static void ForEachRun(uint64_t cells, const Callback& callback) {
  for (int cell = 0; cell < 64 && cells >> cell;) {
    int first = cell + std::countr_zero(cells >> cell);
    cell = first + std::countr_one(cells >> first);
    callback(first, cell);
  }
}

// Returns the columns whose cells are all opaque, or all transparent, from `top` to `bottom`.
static OpacityRow CommonCells(const TextureAtlas::Page& page, int cellSize, float top, float bottom) {
  auto rowIndex = [&](float y) { return size_t(std::clamp(y, 0.f, float(page.Height - 1))) / size_t(cellSize); };
  if (rowIndex(bottom) >= page.OpacityRows.size()) return {};  // The image hasn't been loaded yet.
  OpacityRow common = page.OpacityRows[rowIndex(top)];
  for (size_t i = rowIndex(top); i <= rowIndex(bottom); ++i) {
    common.Solid &= page.OpacityRows[i].Solid;
    common.Clear &= page.OpacityRows[i].Clear;
  }
  return common;
}

// Adds a part to `visibleParts`. If one of the given earlier parts is directly below it and has the same left and right
// edges, extends that part instead.
void OcclusionCuller::AddVisiblePart(const Box& part, size_t firstEarlier, size_t endEarlier) {
  for (size_t i = firstEarlier; i < endEarlier; ++i) {
    Box& partBelow = visibleParts[i];
    if (partBelow.High == part.Low && partBelow.Left == part.Left && partBelow.Right == part.Right) {
      partBelow.High = part.High;
      return;
    }
  }
  visibleParts.push_back(part);
}

// Adds the visible parts of an image to `visibleParts`, and records what the image covers. Returns false if the whole
// image should be drawn.
bool OcclusionCuller::FindVisibleParts(const Quad& quad, const Painter::Batch& batch) {
  constexpr float layerSize = TextureAtlas::LayerSize;
  constexpr int minGap = 16;  // In pixels. Smaller hidden parts are drawn, because cutting them out isn't worth it.
  const GpuVertex &lowerLeft = quad.LowerLeft(), &upperRight = quad.UpperRight();
  const Box bounds = quad.Bounds();
  const float area = bounds.Area();
  if (!(area >= minOccluderArea) || !std::isfinite(area) || lowerLeft.Page == Painter::NoPage) return false;
  auto blend = Blend(batch.Blend);
  bool canBeCut = area >= minArea && quad.HasLinearColor();
  // The modes Opaque and Darken have an effect even where the image is transparent.
  bool canSkipTransparent = blend != Blend::Opaque && blend != Blend::Darken;
  bool isSolid = blend == Blend::Alpha && !batch.LayerMode && batch.MaskDepth == 0 && !batch.IsOutside &&
                 lowerLeft.Effect == 0 && quad.IsOpaque();
  if (!canBeCut && !isSolid) return false;
  const TextureAtlas::Page& page = TextureAtlas::Instance().Pages[lowerLeft.Page];
  const AxisMapping horizontal(lowerLeft.X, upperRight.X, lowerLeft.U * layerSize, upperRight.U * layerSize, width);
  const AxisMapping vertical(lowerLeft.Y, upperRight.Y, lowerLeft.V * layerSize, upperRight.V * layerSize, height);
  const int cellSize = OpacityRow::CellSize(page.Width, page.Height);
  const float filterRadius = quad.FilterRadius(), pageWidth = float(page.Width), pageHeight = float(page.Height);
  // The pixels whose centre is inside the image. 0.51 instead of 0.5 tolerates rounding errors.
  const Span imageColumns = {horizontal.ToPixel(std::ceil(horizontal.TargetStart - 0.51f)),
                             horizontal.ToPixel(std::floor(horizontal.TargetEnd + 0.51f))};
  const Span solidRows = vertical.FindPixels(filterRadius, pageHeight - filterRadius);
  const uint32_t allRows = (1u << bandHeight) - 1;

  bool isCut = false;
  const size_t first = visibleParts.size();
  for (int bandBottom = vertical.ToPixel(vertical.TargetStart) / bandHeight * bandHeight;
       bandBottom < vertical.ToPixel(std::ceil(vertical.TargetEnd)); bandBottom += bandHeight) {
    Band& band = bands[size_t(bandBottom / bandHeight)];
    int bandTop = bandBottom + bandHeight;
    auto [top, bottom] = vertical.VisibleRange(float(bandBottom), float(bandTop));
    const OpacityRow cells = CommonCells(page, cellSize, top - filterRadius, bottom + filterRadius);

    skippedSpans = band.Hidden;
    if (canSkipTransparent) {
      ForEachRun(cells.Clear, [&](int first, int end) {  // The area beside the image is transparent, too.
        float right = float(end * cellSize);
        skippedSpans.push_back(horizontal.FindPixels(first == 0 ? -pageWidth : float(first * cellSize) + filterRadius,
                                                     right >= pageWidth ? 2 * pageWidth : right - filterRadius));
      });
    }
    if (isSolid) {
      int firstRow = std::max(solidRows.From - bandBottom, 0);
      // The topmost band may extend beyond the screen. Its rows above the screen count as covered.
      int endRow = solidRows.To == height ? bandHeight : std::min(solidRows.To - bandBottom, bandHeight);
      ForEachRun(firstRow < endRow ? cells.Solid : 0, [&](int first, int end) {
        Span hidden = horizontal.FindPixels(float(first * cellSize) + filterRadius,
                                            std::min(float(end * cellSize), pageWidth) - filterRadius);
        if (hidden.Length() > 0) band.Hide(hidden, (1u << endRow) - (1u << firstRow), allRows);
      });
    }
    if (!canBeCut) continue;

    // The latest parts may belong to the band below, in which case parts of this band can be merged with them.
    const size_t end = visibleParts.size(), firstRecent = std::max(first, end - std::min<size_t>(end, 10));
    int nextColumn = imageColumns.From;
    auto addPart = [&](int endColumn) {
      if (endColumn <= nextColumn) return;
      Box part{nextColumn == imageColumns.From ? bounds.Left : PixelBoundary(nextColumn, width),
               std::max(bounds.Low, PixelBoundary(bandBottom, height)),
               endColumn == imageColumns.To ? bounds.Right : PixelBoundary(endColumn, width),
               std::min(bounds.High, PixelBoundary(bandTop, height))};
      AddVisiblePart(part, firstRecent, end);
    };
    std::ranges::sort(skippedSpans, {}, &Span::From);
    for (const Span& skipped : skippedSpans) {
      if (std::min(skipped.To, imageColumns.To) - std::max(skipped.From, nextColumn) < minGap) continue;
      isCut = true;
      addPart(skipped.From);
      nextColumn = skipped.To;
    }
    addPart(imageColumns.To);
  }
  return isCut;
}

}  // namespace Engine
