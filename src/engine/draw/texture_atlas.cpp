#include "engine/draw/texture_atlas.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "base/error.h"
#include "engine/core/frame_time.h"

namespace Engine {

TextureAtlas& TextureAtlas::Instance() {
  // Never destroyed, because objects in static variables still need it at the end of the program.
  static TextureAtlas& atlas = *new TextureAtlas;
  return atlas;
}

int TextureAtlas::Add(int width, int height, Reader read) {
  constexpr size_t maxCount = std::numeric_limits<uint16_t>::max();
  if (freeNumbers.empty() && Pages.size() == maxCount)
    throw Error("Too many images: the texture atlas can't manage more than 65,535.");
  if (freeNumbers.empty()) {
    freeNumbers.push_back(int(Pages.size()));
    Pages.emplace_back();
  }
  int page = freeNumbers.back();
  freeNumbers.pop_back();
  Pages[size_t(page)] = {.Width = width, .Height = height, .Read = std::move(read)};
  return page;
}

// A page that is still stored keeps its number until its layer is emptied, because it may still be on the screen.
void TextureAtlas::Remove(int number) {
  Page& page = Pages[size_t(number)];
  page.Read = nullptr;
  page.ReadMip = nullptr;
  page.IsRemoved = true;
  if (page.Layer < 0) freeNumbers.push_back(number);
}

void TextureAtlas::PackPages(const std::vector<int>& visiblePages) {
  for (int number : visiblePages) {
    Page& page = Pages[size_t(number)];
    page.LastSeenFrame = Time.Frame;
    // It is drawn larger than before, so store it again.
    if (page.BaseMip > page.TargetMip && !page.IsRemoved) page.Layer = -1;
  }
  std::array<bool, LayerCount> wasEmptied = {};
  std::vector<Page*> missing;
  while (true) {  // Whenever an image doesn't fit, empty a layer and start over.
    missing.clear();
    for (int number : visiblePages) {
      Page& page = Pages[size_t(number)];
      if (page.Layer < 0 && !page.IsRemoved) missing.push_back(&page);
    }
    std::stable_sort(missing.begin(), missing.end(), [](Page* a, Page* b) { return a->Height > b->Height; });
    auto first = std::ranges::find_if(missing, [this](Page* page) { return !Allocate(*page); });
    if (first == missing.end()) {
      UnplacedCount = 0;
      return;
    }
    int layer = LeastVisibleLayer(wasEmptied);
    if (layer < 0) {  // All layers have been emptied, but smaller images may still fit.
      UnplacedCount = int(std::count_if(first, missing.end(), [this](Page* page) { return !Allocate(*page); }));
      return;
    }
    Empty(layer);
    wasEmptied[size_t(layer)] = true;
  }
}

bool TextureAtlas::Allocate(Page& page) {
  page.BaseMip = page.TargetMip;
  int width = page.PaddedWidth(), height = page.PaddedHeight();
  Shelf* best = nullptr;
  for (Shelf& shelf : shelves) {
    bool fits = height <= shelf.Height && shelf.UsedWidth + width <= LayerSize;
    if (fits && (!best || shelf.Height < best->Height)) best = &shelf;
  }
  if (!best || best->Height > height + height / 4 + Gap) {
    for (size_t layer = 0; layer < LayerCount; ++layer) {
      int top = std::max(usedHeights[layer], Gap);
      if (top + height > LayerSize) continue;
      if (usedHeights[layer] == 0) NeedsClear[layer] = true;
      usedHeights[layer] = top + height;
      best = &shelves.emplace_back(Shelf{int(layer), top, height, Gap});
      break;
    }
  }
  if (!best) return false;
  page.Layer = best->Layer;
  page.Left = best->UsedWidth;
  page.Top = best->Top;
  page.IsUploaded = false;
  best->UsedWidth += width;
  return true;
}

// Returns the layer with the least content that was visible in this frame or the last one. If several are equal, the
// content of the last 100 frames decides.
int TextureAtlas::LeastVisibleLayer(const std::array<bool, LayerCount>& excluded) const {
  using Areas = std::pair<int64_t, int64_t>;
  std::array<Areas, LayerCount> visibleAreas = {};
  for (const Page& page : Pages) {
    if (page.Layer < 0) continue;
    int64_t area = int64_t(page.PaddedWidth()) * page.PaddedHeight(), age = Time.Frame - page.LastSeenFrame;
    auto& [current, recent] = visibleAreas[size_t(page.Layer)];
    if (age <= 1) current += area;
    if (age <= 100) recent += area;
  }
  int least = -1;
  for (int layer = 0; layer < LayerCount; ++layer) {
    if (!excluded[size_t(layer)] && (least < 0 || visibleAreas[size_t(layer)] < visibleAreas[size_t(least)]))
      least = layer;
  }
  return least;
}

void TextureAtlas::Empty(int layer) {
  ++EvictionCount;
  std::erase_if(shelves, [&](const Shelf& shelf) { return shelf.Layer == layer; });
  usedHeights[size_t(layer)] = 0;
  for (size_t i = 0; i < Pages.size(); ++i) {
    if (Pages[i].Layer != layer) continue;
    Pages[i].Layer = -1;
    if (Pages[i].IsRemoved) freeNumbers.push_back(int(i));
  }
}

void TextureAtlas::EvictAll() {
  for (int layer = 0; layer < LayerCount; ++layer) Empty(layer);
}

}  // namespace Engine
