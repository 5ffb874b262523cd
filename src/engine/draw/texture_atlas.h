#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "base/vector.h"
#include "engine/draw/opacity_row.h"
#include "engine/draw/pixels.h"

namespace Engine {

// Manages all images, including glyphs and shapes. Each has a Page with its size, the function that loads its pixels,
// and its position in the OpenGL texture that all images share. Images are uploaded when they become visible. If all
// layers of the texture are full, the layer with the least visible content is emptied.
class TextureAtlas {
public:
  static TextureAtlas& Instance();

  static constexpr int LayerSize = 2048;
  static constexpr int LayerCount = 4;
  // Number of mipmap levels, each half the size of the previous one. With 4 levels, images can be scaled down to an
  // eighth of their size without loss of quality.
  static constexpr int Levels = 4;
  // Empty space at the edges of each layer, and to the right of and below each image. Image positions are multiples of
  // this value.
  static constexpr int Gap = 1 << (Levels - 1);
  static constexpr int MaxImageSize = LayerSize - 2 * Gap;  // The maximum width and height of an image.

  // Returns the image with premultiplied alpha. Can be called on any thread, whenever the image has to be uploaded.
  using Reader = std::function<Pixels()>;
  // Returns the image after halving its size `mip` times.
  using MipReader = std::function<Pixels(int mip)>;
  // Fills in a strip of an image that was packed by the build. `top` is the first row of the strip.
  using StripReader = std::function<void(Pixels& strip, int top)>;
  static constexpr int StripHeight = 64;

  struct Page {
    int Width = 0, Height = 0;
    Reader Read;
    MipReader ReadMip = nullptr;               // Used instead of Read if set.
    StripReader ReadStrip = nullptr;           // Used instead of both if set.
    std::vector<OpacityRow> OpacityRows = {};  // From top to bottom. Empty until the image is loaded.
    int Layer = -1, Left = 0, Top = 0;         // The position in the texture. Layer is -1 if the image has none.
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

  // Allocates space in the texture for these images (indices in Pages). Images that don't fit aren't drawn.
  void PackPages(const std::vector<int>& visiblePages);
  // Set when an empty layer receives its first image. The layer may still contain the pixels of old images, so Graphics
  // clears it and resets the flag.
  std::array<bool, LayerCount> NeedsClear = {};
  int UnplacedCount = 0;  // Number of images that didn't fit in the last call to PackPages.
  int EvictionCount = 0;  // How many times a layer has been emptied since the program started.

  void EvictAll();  // Empties all layers. Call this when there is a new graphics context.

private:
  // A row of images of similar height.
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
