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

// Smaller images aren't cut, because it isn't worth it. This is a hundredth of the screen.
constexpr float minArea = 0.01f * 4;
// Smaller images don't hide enough. The limit is lower because the parts of a stretched sprite may hide a lot together.
constexpr float minOccluderArea = minArea / 20;

}  // namespace

// An image that isn't rotated. Its corners are in the order lower left, lower right, upper right, upper left.
struct OcclusionCuller::Quad {
  std::array<const GpuVertex*, 4> Corners = {};
  float HalfWidth = 0, HalfHeight = 0;  // Of the render target, in pixels.

  // Returns whether these six indices form such an image. If so, `Corners` contains its vertices.
  bool Find(const uint32_t* index, const std::vector<GpuVertex>& all) {
    if (index[3] != index[0] || index[4] != index[2]) return false;
    Corners = {&all[index[0]], &all[index[1]], &all[index[2]], &all[index[5]]};
    const auto& [a, b, c, d] = Corners;
    return a->X == d->X && b->X == c->X && a->Y == b->Y && c->Y == d->Y && a->U == d->U && b->U == c->U &&
           a->V == b->V && c->V == d->V;
  }
  const GpuVertex& From() const { return *Corners[0]; }
  const GpuVertex& To() const { return *Corners[2]; }
  bool IsOpaque() const {
    return std::ranges::all_of(Corners, [](const GpuVertex* corner) { return corner->Color >> 24 == 255; });
  }

  Box Bounds() const {
    return {std::min(From().X, To().X), std::min(From().Y, To().Y), std::max(From().X, To().X),
            std::max(From().Y, To().Y)};
  }

  // Returns whether the colours can be interpolated, so that a part of the image looks the same as in the whole.
  bool HasLinearColor() const {
    for (int shift = 0; shift < 32; shift += 8) {
      if (std::abs(Channel(0, shift) + Channel(2, shift) - Channel(1, shift) - Channel(3, shift)) > 1) return false;
    }
    return true;
  }

  // Returns the radius of texture filtering: the distance, in pixels of the image, up to which other pixels affect the
  // colour of a point.
  float FilterRadius() const {
    constexpr float layerSize = TextureAtlas::LayerSize;
    float perPixel = std::max(std::abs(To().U - From().U) * layerSize / (std::abs(To().X - From().X) * HalfWidth),
                              std::abs(To().V - From().V) * layerSize / (std::abs(To().Y - From().Y) * HalfHeight));
    return perPixel < 1.01f ? 1 : std::ceil(3 * perPixel);
  }

  // Adds the part of the image that is inside `box`.
  void AddPart(const Box& box, Painter& to) const {
    auto first = uint32_t(to.Vertices.size());
    bool isOneColor =
        std::ranges::all_of(Corners, [&](const GpuVertex* corner) { return corner->Color == From().Color; });
    for (auto [x, y] :
         {std::pair(box.Left, box.Low), {box.Right, box.Low}, {box.Right, box.High}, {box.Left, box.High}}) {
      float fractionX = (x - From().X) / (To().X - From().X), fractionY = (y - From().Y) / (To().Y - From().Y);
      GpuVertex corner = From();
      corner.X = x;
      corner.Y = y;
      corner.U = std::lerp(From().U, To().U, fractionX);
      corner.V = std::lerp(From().V, To().V, fractionY);
      if (!isOneColor) corner.Color = 0;
      for (int shift = 0; shift < 32 && !isOneColor; shift += 8) {
        float mixed = Channel(0, shift) + (Channel(1, shift) - Channel(0, shift)) * fractionX +
                      (Channel(3, shift) - Channel(0, shift)) * fractionY;
        corner.Color |= uint32_t(std::clamp(mixed, 0.f, 255.f) + 0.5f) << shift;
      }
      to.Vertices.push_back(corner);
    }
    for (uint32_t index : {0u, 1u, 2u, 0u, 2u, 3u}) to.Indices.push_back(first + index);
  }

private:
  float Channel(size_t corner, int shift) const { return float(Corners[corner]->Color >> shift & 255); }
};

void OcclusionCuller::Band::Hide(Span span, uint32_t rows, uint32_t all) {
  if (rows != all) {
    auto part = std::ranges::find(Parts, span, &Part::Where);
    if (part == Parts.end()) part = Parts.insert(part, {span, 0});
    if ((part->Rows |= rows) != all) return;
  }
  for (size_t i = 0; i < Hidden.size();) {  // Merge ranges that overlap or touch.
    if (Hidden[i].To < span.From || span.To < Hidden[i].From) {
      ++i;
      continue;
    }
    span = {std::min(span.From, Hidden[i].From), std::max(span.To, Hidden[i].To)};
    Hidden[i] = Hidden.back();
    Hidden.pop_back();
  }
  Hidden.push_back(span);
}

void OcclusionCuller::BeginFrame(int newWidth, int newHeight) {
  width = newWidth;
  height = newHeight;
  bandHeight = std::clamp(height / 90, 8, 31);
  bands.resize(size_t((height + bandHeight - 1) / bandHeight));
  for (Band& band : bands) {
    band.Hidden.clear();
    band.Parts.clear();
  }
}

void OcclusionCuller::CullHidden(const Painter& whole, Painter& shown) {
  cuts.clear();
  visibleParts.clear();
  Quad quad{.HalfWidth = float(width) / 2, .HalfHeight = float(height) / 2};
  for (size_t i = whole.Batches.size(); i-- > 0;) {
    const Painter::Batch& batch = whole.Batches[i];
    if (batch.Operation != Painter::Step::Colors) continue;
    for (size_t end = batch.FirstIndex + batch.IndexCount; end >= batch.FirstIndex + 6;) {
      if (!quad.Find(&whole.Indices[end - 6], whole.Vertices)) {
        end -= 3;
        continue;
      }
      end -= 6;
      size_t first = visibleParts.size();
      if (FindVisibleParts(quad, batch)) cuts.push_back({end, first, visibleParts.size() - first});
      else visibleParts.resize(first);
    }
  }

  shown.Vertices = whole.Vertices;
  shown.Batches = whole.Batches;
  shown.ImageEffects = whole.ImageEffects;
  shown.Indices.clear();
  auto copy = [&](size_t begin, size_t end) {
    shown.Indices.insert(shown.Indices.end(), whole.Indices.begin() + std::ptrdiff_t(begin),
                         whole.Indices.begin() + std::ptrdiff_t(end));
  };
  for (Painter::Batch& batch : shown.Batches) {
    size_t begin = batch.FirstIndex, end = begin + batch.IndexCount;
    batch.FirstIndex = uint32_t(shown.Indices.size());
    for (; !cuts.empty() && cuts.back().Index < end; cuts.pop_back()) {
      const Cut& cut = cuts.back();
      copy(begin, cut.Index);
      begin = cut.Index + 6;
      quad.Find(&whole.Indices[cut.Index], whole.Vertices);
      for (size_t i = 0; i < cut.PartCount; ++i) quad.AddPart(visibleParts[cut.FirstPart + i], shown);
    }
    copy(begin, end);
    batch.IndexCount = uint32_t(shown.Indices.size()) - batch.FirstIndex;
  }
}

// Maps the width or the height of the image to that of the render target.
struct OcclusionCuller::Side {
  float First, Last;  // Position on the render target, in pixels.
  // The position in the texture at First, and how much it changes with each pixel of the render target.
  float Begin, Step;
  int Length;  // Width or height of the render target.

  Side(float from, float to, float begin, float end, int length) : Length(length) {
    if (from > to) std::swap(from, to), std::swap(begin, end);
    First = (from + 1) / 2 * float(length);
    Last = (to + 1) / 2 * float(length);
    Begin = begin;
    Step = (end - begin) / (Last - First);
  }
  int Pixel(float position) const { return int(std::clamp(position, 0.f, float(Length))); }
  // Returns the pixels of the render target that show the range from `begin` to `end` of the texture.
  Span Find(float begin, float end) const {
    constexpr float slack = 0.01f;
    if (begin >= end) return {0, 0};
    float from = First, to = Last;
    if (Step != 0) {
      auto [low, high] = std::minmax({First + (begin - Begin) / Step, First + (end - Begin) / Step});
      from = std::max(from, low);
      to = std::min(to, high);
    } else if (Begin < begin || Begin > end) {
      return {0, 0};
    }
    return {Pixel(std::ceil(from - 0.5f + slack)), Pixel(std::floor(to + 0.5f - slack))};
  }
  // Returns the range of the texture that is visible between two positions on the render target.
  std::pair<float, float> VisibleRange(float from, float to) const {
    return std::minmax({Begin + (std::max(from, First) - First) * Step, Begin + (std::min(to, Last) - First) * Step});
  }
};

// Returns the position between two pixels. Cuts there leave neither gaps nor seams.
static float PixelBoundary(int pixel, int length) { return float(pixel) * 2 / float(length) - 1; }

// Calls `callback` for each group of consecutive cells, from the left, with the first cell and the one after the last.
template <class Take>
static void ForEachRun(uint64_t cells, const Take& callback) {
  for (int cell = 0; cell < 64 && cells >> cell;) {
    int first = cell + std::countr_zero(cells >> cell);
    cell = first + std::countr_one(cells >> first);
    callback(first, cell);
  }
}

// Returns the columns whose cells are all opaque, or all transparent, between two heights of an image.
static OpacityRow CommonCells(const TextureAtlas::Page& page, int cellSize, float top, float bottom) {
  auto row = [&](float y) { return size_t(std::clamp(y, 0.f, float(page.Height - 1))) / size_t(cellSize); };
  if (row(bottom) >= page.OpacityRows.size()) return {};  // The image hasn't been loaded yet.
  OpacityRow common = page.OpacityRows[row(top)];
  for (size_t i = row(top); i <= row(bottom); ++i) {
    common.Solid &= page.OpacityRows[i].Solid;
    common.Clear &= page.OpacityRows[i].Clear;
  }
  return common;
}

// Adds the visible parts of an image to `visibleParts`, and records what the image covers. Returns false if the whole
// image should be drawn.
bool OcclusionCuller::FindVisibleParts(const Quad& quad, const Painter::Batch& batch) {
  constexpr float layerSize = TextureAtlas::LayerSize;
  constexpr int minGap = 16;
  const GpuVertex &from = quad.From(), &to = quad.To();
  const Box bounds = quad.Bounds();
  const float area = bounds.Area();
  if (!(area >= minOccluderArea) || !std::isfinite(area) || from.Page == Painter::NoPage) return false;
  auto blend = Blend(batch.Blend);
  bool canBeCut = area >= minArea && quad.HasLinearColor(),
       canSkipTransparent = blend != Blend::Opaque && blend != Blend::Darken;
  bool isSolid = blend == Blend::Alpha && !batch.LayerMode && batch.MaskDepth == 0 && !batch.IsOutside &&
                 from.Effect == 0 && quad.IsOpaque();
  if (!canBeCut && !isSolid) return false;
  const TextureAtlas::Page& page = TextureAtlas::Instance().Pages[from.Page];
  const Side horizontal(from.X, to.X, from.U * layerSize, to.U * layerSize, width);
  const Side vertical(from.Y, to.Y, from.V * layerSize, to.V * layerSize, height);
  const int cellSize = OpacityRow::CellSize(page.Width, page.Height);
  const float filterRadius = quad.FilterRadius(), pageWidth = float(page.Width), pageHeight = float(page.Height);
  const Span whole = {horizontal.Pixel(std::ceil(horizontal.First - 0.51f)),
                      horizontal.Pixel(std::floor(horizontal.Last + 0.51f))};
  const Span solidRows = vertical.Find(filterRadius, pageHeight - filterRadius);
  const uint32_t allRows = (1u << bandHeight) - 1;

  bool isCut = false;
  const size_t first = visibleParts.size();
  for (int low = vertical.Pixel(vertical.First) / bandHeight * bandHeight;
       low < vertical.Pixel(std::ceil(vertical.Last)); low += bandHeight) {
    Band& band = bands[size_t(low / bandHeight)];
    int high = low + bandHeight;
    auto [top, bottom] = vertical.VisibleRange(float(low), float(high));
    const OpacityRow cells = CommonCells(page, cellSize, top - filterRadius, bottom + filterRadius);

    skippedSpans = band.Hidden;
    if (canSkipTransparent) {
      ForEachRun(cells.Clear, [&](int first, int end) {  // The area beside the image is transparent, too.
        float right = float(end * cellSize);
        skippedSpans.push_back(horizontal.Find(first == 0 ? -pageWidth : float(first * cellSize) + filterRadius,
                                               right >= pageWidth ? 2 * pageWidth : right - filterRadius));
      });
    }
    if (isSolid) {
      int firstRow = std::max(solidRows.From - low, 0);
      int endRow = solidRows.To == height ? bandHeight : std::min(solidRows.To - low, bandHeight);
      ForEachRun(firstRow < endRow ? cells.Solid : 0, [&](int first, int end) {
        Span hidden = horizontal.Find(float(first * cellSize) + filterRadius,
                                      std::min(float(end * cellSize), pageWidth) - filterRadius);
        if (hidden.Length() > 0) band.Hide(hidden, (1u << endRow) - (1u << firstRow), allRows);
      });
    }
    if (!canBeCut) continue;

    // Merge parts with those of the band below if they have the same left and right edge.
    const size_t end = visibleParts.size(), firstRecent = std::max(first, end - std::min<size_t>(end, 10));
    int x = whole.From;
    auto addPart = [&](int to) {
      if (to <= x) return;
      Box piece{
          x == whole.From ? bounds.Left : PixelBoundary(x, width), std::max(bounds.Low, PixelBoundary(low, height)),
          to == whole.To ? bounds.Right : PixelBoundary(to, width), std::min(bounds.High, PixelBoundary(high, height))};
      for (size_t i = firstRecent; i < end; ++i) {
        Box& below = visibleParts[i];
        if (below.High == piece.Low && below.Left == piece.Left && below.Right == piece.Right) {
          below.High = piece.High;
          return;
        }
      }
      visibleParts.push_back(piece);
    };
    std::ranges::sort(skippedSpans, {}, &Span::From);
    for (const Span& gap : skippedSpans) {
      if (std::min(gap.To, whole.To) - std::max(gap.From, x) < minGap) continue;
      isCut = true;
      addPart(gap.From);
      x = gap.To;
    }
    addPart(whole.To);
  }
  return isCut;
}

}  // namespace Engine
