#include "engine/draw/texture_atlas.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "base/error.h"
#include "engine/core/frame_time.h"

namespace Engine {

TextureAtlas& TextureAtlas::Instance() {
  // Never destroyed, because objects in static variables still need it on exit.
  static TextureAtlas& atlas = *new TextureAtlas;
  return atlas;
}

int TextureAtlas::Add(int width, int height, Reader read) {
  constexpr size_t maxCount = std::numeric_limits<uint16_t>::max();
  if (freePageNumbers.empty() && Pages.size() == maxCount)
    throw Error("Too many images: the texture atlas can't manage more than 65,535.");
  if (freePageNumbers.empty()) {
    freePageNumbers.push_back(int(Pages.size()));
    Pages.emplace_back();
  }
  int page = freePageNumbers.back();
  freePageNumbers.pop_back();
  Pages[size_t(page)] = {.Width = width, .Height = height, .Read = std::move(read)};
  return page;
}

// While the image is stored in the texture, its index isn't reused, because the image may still be on the screen.
void TextureAtlas::Remove(int number) {
  Page& page = Pages[size_t(number)];
  page.Read = nullptr;
  page.ReadMip = nullptr;
  page.IsRemoved = true;
  if (page.Layer < 0) freePageNumbers.push_back(number);
}

void TextureAtlas::PackPages(const std::vector<int>& visiblePages) {
  for (int number : visiblePages) {
    Page& page = Pages[size_t(number)];
    page.LastSeenFrame = Time.Frame;
    // If the image is drawn larger than before, upload it again at a higher resolution.
    if (page.BaseMip > page.TargetMip && !page.IsRemoved) page.Layer = -1;
  }
  std::array<bool, LayerCount> wasEmptied = {};
  std::vector<Page*> unplacedPages;
  while (true) {  // Whenever an image doesn't fit, empty a layer and start over.
    unplacedPages.clear();
    for (int number : visiblePages) {
      Page& page = Pages[size_t(number)];
      if (page.Layer < 0 && !page.IsRemoved) unplacedPages.push_back(&page);
    }
    std::stable_sort(unplacedPages.begin(), unplacedPages.end(),
                     [](Page* a, Page* b) { return a->Height > b->Height; });
    auto firstWithoutSpace = std::ranges::find_if(unplacedPages, [this](Page* page) { return !AllocateSpace(*page); });
    if (firstWithoutSpace == unplacedPages.end()) {
      UnplacedCount = 0;
      return;
    }
    int layer = LeastVisibleLayer(wasEmptied);
    if (layer < 0) {  // All layers have been emptied, but smaller images may still fit.
      UnplacedCount = int(
          std::count_if(firstWithoutSpace, unplacedPages.end(), [this](Page* page) { return !AllocateSpace(*page); }));
      return;
    }
    EmptyLayer(layer);
    wasEmptied[size_t(layer)] = true;
  }
}

// Allocates space for an image in the texture. Each layer is divided into shelves: rows of images of similar height.
bool TextureAtlas::AllocateSpace(Page& page) {
  page.BaseMip = page.TargetMip;
  int width = page.PaddedWidth(), height = page.PaddedHeight();
  Shelf* bestShelf = nullptr;
  for (Shelf& shelf : shelves) {
    bool fits = height <= shelf.Height && shelf.UsedWidth + width <= LayerSize;
    if (fits && (!bestShelf || shelf.Height < bestShelf->Height)) bestShelf = &shelf;
  }
  // Add a shelf if the image doesn't fit on any existing one, or only on one that is much too tall.
  if (!bestShelf || bestShelf->Height > height + height / 4 + Gap) {
    for (size_t layer = 0; layer < LayerCount; ++layer) {
      int top = std::max(usedHeights[layer], Gap);
      if (top + height > LayerSize) continue;
      if (usedHeights[layer] == 0) NeedsClear[layer] = true;
      usedHeights[layer] = top + height;
      bestShelf = &shelves.emplace_back(Shelf{int(layer), top, height, Gap});
      break;
    }
  }
  if (!bestShelf) return false;
  page.Layer = bestShelf->Layer;
  page.Left = bestShelf->UsedWidth;
  page.Top = bestShelf->Top;
  page.IsUploaded = false;
  bestShelf->UsedWidth += width;
  return true;
}

// Returns the layer with the least content that was visible in this frame or the last one. Ties are broken by the
// content that was visible in the last 100 frames.
int TextureAtlas::LeastVisibleLayer(const std::array<bool, LayerCount>& excluded) const {
  using Areas = std::pair<int64_t, int64_t>;
  std::array<Areas, LayerCount> visibleAreas = {};
  for (const Page& page : Pages) {
    if (page.Layer < 0) continue;
    int64_t area = int64_t(page.PaddedWidth()) * page.PaddedHeight(), age = Time.Frame - page.LastSeenFrame;
    auto& [currentArea, recentArea] = visibleAreas[size_t(page.Layer)];
    if (age <= 1) currentArea += area;
    if (age <= 100) recentArea += area;
  }
  int leastVisible = -1;
  for (int layer = 0; layer < LayerCount; ++layer) {
    if (!excluded[size_t(layer)] &&
        (leastVisible < 0 || visibleAreas[size_t(layer)] < visibleAreas[size_t(leastVisible)]))
      leastVisible = layer;
  }
  return leastVisible;
}

void TextureAtlas::EmptyLayer(int layer) {
  ++EvictionCount;
  std::erase_if(shelves, [&](const Shelf& shelf) { return shelf.Layer == layer; });
  usedHeights[size_t(layer)] = 0;
  for (size_t i = 0; i < Pages.size(); ++i) {
    if (Pages[i].Layer != layer) continue;
    Pages[i].Layer = -1;
    if (Pages[i].IsRemoved) freePageNumbers.push_back(int(i));
  }
}

void TextureAtlas::EvictAll() {
  for (int layer = 0; layer < LayerCount; ++layer) EmptyLayer(layer);
}

}  // namespace Engine
