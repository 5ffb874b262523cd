/*
 * Removes hidden and clear parts of upright pictures from a painter's triangles. Cut first walks
 * the triangles from last to first, so that whatever is painted later has already left its solid
 * boxes when an earlier picture is compared with them. FindPieces subtracts these boxes and the
 * clear areas of the picture itself, and AddSolid then records what the picture hides. A second
 * walk, forwards, writes the new indices. The solid boxes outlive a call of Cut, so Begin has to
 * start each frame and the painters must come from front to back.
 */
#include "engine/draw/covers.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "engine/draw/stack.h"

namespace Engine {
namespace {

using Corner = Painter::Corner;

// The target is 2 by 2 in the units of Box, so its area is 4.
constexpr float least = 0.01f * 4;  // A hundredth of the screen: what is smaller isn't worth a cut.

}  // namespace

// A picture that stands upright: its corners from the lower left of the picture, round it.
struct Covers::Quad {
  // These point into the list given to Find, and are valid only until that list grows.
  std::array<const Corner*, 4> Corners = {};
  float HalfWidth = 0, HalfHeight = 0;  // Of the target, in pixels.

  // Whether these six indices are one.
  bool Find(const uint32_t* index, const std::vector<Corner>& all) {
    // Expects the order 0, 1, 2, 0, 2, 3. The picture may be mirrored, which is why All sorts the
    // edges.
    if (index[3] != index[0] || index[4] != index[2]) return false;
    Corners = {&all[index[0]], &all[index[1]], &all[index[2]], &all[index[5]]};
    const auto& [a, b, c, d] = Corners;
    return a->X == d->X && b->X == c->X && a->Y == b->Y && c->Y == d->Y && a->U == d->U && b->U == c->U &&
           a->V == b->V && c->V == d->V;
  }
  const Corner& From() const { return *Corners[0]; }
  const Corner& To() const { return *Corners[2]; }
  bool IsOpaque() const {
    return std::ranges::all_of(Corners, [](const Corner* corner) { return corner->Color >> 24 == 255; });
  }

  Box All() const {
    return {std::min(From().X, To().X), std::min(From().Y, To().Y), std::max(From().X, To().X),
            std::max(From().Y, To().Y)};
  }

  // Its colours change steadily, if at all: a piece shows them as the whole does.
  bool IsEven() const {
    // On an even picture, opposite corners have the same sum in each channel. 0, 100, 200, 100
    // passes; 0, 0, 255, 0 doesn't, because its two triangles shade differently and new ones would
    // show it.
    for (int shift = 0; shift < 32; shift += 8) {
      if (std::abs(Channel(0, shift) + Channel(2, shift) - Channel(1, shift) - Channel(3, shift)) > 1) return false;
    }
    return true;
  }

  // Where a part of its page lies, as far as the picture shows it. Its edges mix with what is beside them.
  Box Place(const Rect& part) const {
    constexpr float layer = Stack::LayerSize;
    // Pixels of the page per pixel of the target. A picture drawn at half its size has 2, so 6
    // pixels of the page are left out on each side. The picture must not be empty, or this divides
    // by zero.
    float perPixel = std::max(std::abs(To().U - From().U) * layer / (std::abs(To().X - From().X) * HalfWidth),
                              std::abs(To().V - From().V) * layer / (std::abs(To().Y - From().Y) * HalfHeight));
    float edge = perPixel < 1.01f ? 1 : std::ceil(3 * perPixel);
    auto [left, right] =
        Along(From().X, To().X, From().U * layer, To().U * layer, part.x + edge, part.x + part.width - edge);
    auto [low, high] =
        Along(From().Y, To().Y, From().V * layer, To().V * layer, part.y + edge, part.y + part.height - edge);
    return {left, low, right, high};
  }

  // The part of it that lies in this box.
  void AddPart(const Box& box, Painter& to) const {
    auto first = uint32_t(to.Corners.size());
    for (auto [x, y] :
         {std::pair(box.Left, box.Low), {box.Right, box.Low}, {box.Right, box.High}, {box.Left, box.High}}) {
      float across = (x - From().X) / (To().X - From().X), up = (y - From().Y) / (To().Y - From().Y);
      // Everything but place and colour is taken from the first corner.
      Corner corner = From();
      corner.X = x;
      corner.Y = y;
      corner.U = std::lerp(From().U, To().U, across);
      corner.V = std::lerp(From().V, To().V, up);
      corner.Color = 0;
      for (int shift = 0; shift < 32; shift += 8) {
        // Two differences are enough, as IsEven has made sure that the corner opposite the first
        // follows from them. It may be off by one, hence the clamp.
        float mixed = Channel(0, shift) + (Channel(1, shift) - Channel(0, shift)) * across +
                      (Channel(3, shift) - Channel(0, shift)) * up;
        corner.Color |= uint32_t(std::clamp(mixed, 0.f, 255.f) + 0.5f) << shift;
      }
      to.Corners.push_back(corner);
    }
    for (uint32_t index : {0u, 1u, 2u, 0u, 2u, 3u}) to.Indices.push_back(first + index);
  }

private:
  float Channel(size_t corner, int shift) const { return float(Corners[corner]->Color >> shift & 255); }

  // Where the pixels from `begin` to `end` lie between two places that show the pixels `a` and `b`.
  static std::pair<float, float> Along(float from, float to, float a, float b, float begin, float end) {
    // If a picture from -1 to 0 shows the pixels 100 to 300, those from 150 to 250 lie between
    // -0.75 and -0.25. Without an overlap the result is empty, which Subtract and AddSolid ignore.
    // Both divisions are reached only if b is greater than a.
    if (a > b) std::swap(a, b), std::swap(from, to);
    if (begin >= end || begin > b || end < a) return {0, 0};
    float first = begin <= a ? from : from + (to - from) * (begin - a) / (b - a);
    float last = end >= b ? to : from + (to - from) * (end - a) / (b - a);
    return std::minmax(first, last);
  }
};

// Keeps half the size, because the target reaches from -1 to 1. Subtract divides by it.
void Covers::Begin(int newWidth, int newHeight) {
  width = float(newWidth) / 2;
  height = float(newHeight) / 2;
  solid.clear();
  recent.clear();
}

void Covers::Cut(const Painter& whole, Painter& shown) {
  const std::vector<Stack::Page>& pages = Stack::Instance().Pages;
  cuts.clear();
  left.clear();
  Quad quad{.HalfWidth = width, .HalfHeight = height};
  for (size_t i = whole.Batches.size(); i-- > 0;) {
    const Painter::Batch& batch = whole.Batches[i];
    if (batch.What != Painter::Step::Colors) continue;
    bool isPlain = Blend(batch.Blend) == Blend::Alpha && !batch.Layered && batch.MaskDepth == 0 && !batch.IsOutside;
    for (size_t end = batch.FirstIndex + batch.IndexCount; end >= batch.FirstIndex + 6;) {
      if (!quad.Find(&whole.Indices[end - 6], whole.Corners)) {
        // Not a picture: skip one triangle, so that the next six indices still begin with a whole
        // one.
        end -= 3;
        continue;
      }
      end -= 6;
      float area = quad.All().Area();
      if (!(area > 0)) continue;  // An empty bar.
      if (area >= least) {
        FindPieces(quad, batch);
        // An untouched picture keeps its own triangles. One without any pieces is entirely hidden
        // and is cut without a replacement.
        if (pieces.size() != 1 || pieces[0].Area() != area) {
          cuts.push_back({end, left.size(), pieces.size()});
          left.insert(left.end(), pieces.begin(), pieces.end());
        }
      }
      const Corner& look = quad.From();
      if (!isPlain || look.Page == Painter::NoPage || look.Effect != 0 || !quad.IsOpaque()) continue;
      // Only after FindPieces, or the picture would hide itself.
      for (const Rect& part : pages[look.Page].Areas.Solid) AddSolid(quad.Place(part));
    }
  }

  // New corners are added behind the old ones, so the copied indices remain valid. `shown` must be
  // another painter than `whole`, whose indices are still read below.
  shown.Corners = whole.Corners;
  shown.Batches = whole.Batches;
  shown.Looks = whole.Looks;
  shown.Indices.clear();
  auto copy = [&](size_t begin, size_t end) {
    shown.Indices.insert(shown.Indices.end(), whole.Indices.begin() + std::ptrdiff_t(begin),
                         whole.Indices.begin() + std::ptrdiff_t(end));
  };
  for (Painter::Batch& batch : shown.Batches) {
    size_t begin = batch.FirstIndex, end = begin + batch.IndexCount;
    batch.FirstIndex = uint32_t(shown.Indices.size());
    // The first walk went backwards, so the last cut has the lowest index. This relies on batches
    // that follow one another in the index list.
    for (; !cuts.empty() && cuts.back().Index < end; cuts.pop_back()) {
      const CutOut& cut = cuts.back();
      copy(begin, cut.Index);
      begin = cut.Index + 6;
      quad.Find(&whole.Indices[cut.Index], whole.Corners);
      for (size_t i = 0; i < cut.PieceCount; ++i) quad.AddPart(left[cut.FirstPiece + i], shown);
    }
    copy(begin, end);
    batch.IndexCount = uint32_t(shown.Indices.size()) - batch.FirstIndex;
  }
}

void Covers::FindPieces(const Quad& quad, const Painter::Batch& batch) {
  pieces.assign({quad.All()});
  if (!quad.IsEven()) return;
  for (const Box& box : solid) Subtract(box);
  for (const Box& box : recent) Subtract(box);
  auto blend = Blend(batch.Blend);
  // These lose only what is hidden by others; their own clear areas stay.
  if (quad.From().Page == Painter::NoPage || blend == Blend::Opaque || blend == Blend::Darken) return;
  for (const Rect& part : Stack::Instance().Pages[quad.From().Page].Areas.Clear) Subtract(quad.Place(part));
}

// Lines between pixels are exact: whatever is cut there has neither a gap nor a seam.
void Covers::Subtract(Box box) {
  // Shrinks the box to whole pixels, but forgives a tenth of one: a left edge at 10.05 becomes 10,
  // one at 10.3 becomes 11.
  auto line = [](float at, float half, float (*round)(float), float slack) {
    return round((at + 1) * half + slack) / half - 1;
  };
  constexpr float slack = 0.1f;
  box = {line(box.Left, width, std::ceil, -slack), line(box.Low, height, std::ceil, -slack),
         line(box.Right, width, std::floor, slack), line(box.High, height, std::floor, slack)};
  rest.clear();
  for (const Box& piece : pieces) {
    Box both{std::max(piece.Left, box.Left), std::max(piece.Low, box.Low), std::min(piece.Right, box.Right),
             std::min(piece.High, box.High)};
    // Small overlaps stay, as they would cost more triangles than they save in painting.
    if (both.Left >= both.Right || both.Low >= both.High || both.Area() < least / 8) {
      rest.push_back(piece);
      continue;
    }
    // The strips above and below take the full width, those at the sides only the height between
    // them. So the pieces never overlap, which would paint a translucent picture twice.
    if (piece.High > both.High) rest.push_back({piece.Left, both.High, piece.Right, piece.High});
    if (piece.Left < both.Left) rest.push_back({piece.Left, both.Low, both.Left, both.High});
    if (piece.Right > both.Right) rest.push_back({both.Right, both.Low, piece.Right, both.High});
    if (piece.Low < both.Low) rest.push_back({piece.Left, piece.Low, piece.Right, both.Low});
  }
  std::swap(pieces, rest);
}

void Covers::AddSolid(Box box) {
  if (box.Left >= box.Right || box.Low >= box.High) return;
  auto isSame = [](float a, float b) { return std::abs(a - b) < 1e-5f; };
  // Joins boxes that share a whole edge. They aren't rounded to pixels yet, since neighbours
  // shrunk one by one might no longer touch.
  for (size_t i = 0; i < recent.size();) {
    const Box& other = recent[i];
    bool isBeside = isSame(other.Low, box.Low) && isSame(other.High, box.High) &&
                    (isSame(other.Left, box.Right) || isSame(other.Right, box.Left));
    bool isAbove = isSame(other.Left, box.Left) && isSame(other.Right, box.Right) &&
                   (isSame(other.Low, box.High) || isSame(other.High, box.Low));
    if (!isBeside && !isAbove) {
      ++i;
      continue;
    }
    box = {std::min(box.Left, other.Left), std::min(box.Low, other.Low), std::max(box.Right, other.Right),
           std::max(box.High, other.High)};
    recent.erase(recent.begin() + std::ptrdiff_t(i));
    // The larger box may now fit one that was passed before: a finished row of a block joins the
    // row above it.
    i = 0;
  }
  recent.push_back(box);
  if (recent.size() <= 12) return;
  // The oldest box can no longer grow. If it is still small, it is dropped and hides nothing.
  if (recent.front().Area() >= least) solid.push_back(recent.front());
  recent.erase(recent.begin());
}

}  // namespace Engine
