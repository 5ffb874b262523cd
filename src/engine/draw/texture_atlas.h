#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "base/vector.h"
#include "engine/draw/opacity_row.h"
#include "engine/draw/pixels.h"

namespace Engine {

// Manages all images, including glyphs and shapes. Each has a Page: how large it is, how to load its pixels, and where
// it is stored on the graphics card. Images are stored there when they become visible, in a few layers. If these are
// full, the layer with the least visible content is emptied.
class TextureAtlas {
public:
  static TextureAtlas& Instance();

  static constexpr int LayerSize = 2048;
  static constexpr int LayerCount = 4;
  // Mipmap levels, each half as large as the one before. Images can be drawn at an eighth of their size without loss of
  // quality.
  static constexpr int Levels = 4;
  // Space around each layer, and at the right and the bottom of each image. Positions are multiples of this value.
  static constexpr int Gap = 1 << (Levels - 1);
  static constexpr int MaxImageSize = LayerSize - 2 * Gap;  // Longest side of an image.

  // Returns the image with premultiplied alpha. Called on any thread, whenever the image has to be stored.
  using Reader = std::function<Pixels()>;
  // Returns the image after halving its size `mip` times.
  using MipReader = std::function<Pixels(int mip)>;
  // Fills a strip of an image that the build has packed. `top` is its first row.
  using StripReader = std::function<void(Pixels& strip, int top)>;
  static constexpr int StripHeight = 64;

  struct Page {
    int Width = 0, Height = 0;
    Reader Read;
    MipReader ReadMip = nullptr;               // Used instead of Read if set.
    StripReader ReadStrip = nullptr;           // Used instead of both if set.
    std::vector<OpacityRow> OpacityRows = {};  // Where the image is opaque, from the top. Empty until it is loaded.
    int Layer = -1, Left = 0, Top = 0;         // Layer is -1 while the image isn't stored.
    // How many times the stored image has been halved, and how many times it may be halved without looking blurred.
    int BaseMip = 0, TargetMip = 0;
    bool IsUploaded = false;  // Whether the pixels have been uploaded to this position.
    bool IsRemoved = false;
    int64_t LastSeenFrame = -1000;

    int PaddedWidth() const { return PaddedLength(Width); }
    int PaddedHeight() const { return PaddedLength(Height); }

  private:
    int PaddedLength(int length) const { return (((length - 1) >> BaseMip) + 2 * Gap) / Gap * Gap; }
  };
  std::vector<Page> Pages;

  int Add(int width, int height, Reader read);
  void Remove(int page);

  static constexpr int MaxBaseMip = 2;

  // Finds space on the graphics card for these images (indices in Pages). Those for which there is none aren't drawn.
  void PackPages(const std::vector<int>& visiblePages);
  // True for layers that were empty until now. Graphics has to clear them, because they can still contain the pixels of
  // old images, and then resets this.
  std::array<bool, LayerCount> NeedsClear = {};
  int UnplacedCount = 0;  // Images without space in the last call of PackPages.
  int EvictionCount = 0;  // How often a layer has been emptied since the start of the program.

  void EvictAll();  // Forgets all stored images. Call this when there is a new graphics context.

private:
  // A row of images with a similar height.
  struct Shelf {
    int Layer, Top, Height, UsedWidth;
  };
  bool AllocateSpace(Page& page);
  int LeastVisibleLayer(const std::array<bool, LayerCount>& excluded) const;
  void EmptyLayer(int layer);

  std::vector<Shelf> shelves;
  std::array<int, LayerCount> usedHeights = {};  // The total height of the shelves in each layer.
  std::vector<int> freePageNumbers;              // Indices of removed pages, which can be reused.
};

}  // namespace Engine
