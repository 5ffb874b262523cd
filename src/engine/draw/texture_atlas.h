#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "base/vector.h"
#include "engine/draw/opacity_row.h"
#include "engine/draw/pixels.h"

namespace Engine {

// All pictures that there are, letters and shapes too: how large each is, how to get its pixels, and where it lies on
// the graphics card. Only what is seen lies there, on a few layers. When they are full, the one with the least that is
// still seen is emptied.
class TextureAtlas {
public:
  static TextureAtlas& Instance();

  static constexpr int LayerSize = 2048;
  static constexpr int LayerCount = 4;
  static constexpr int Levels = 4;  // Each half as large as the one before; pictures shrink to an eighth unharmed.
  static constexpr int Gap = 1 << (Levels - 1);  // Around each layer, right of and below each picture. All begin on it.
  static constexpr int MaxPictureSize = LayerSize - 2 * Gap;  // Side of a picture.

  // Answers the picture with its alpha multiplied in. Called whenever it comes into view, by any thread.
  using Reader = std::function<Pixels()>;
  // Answers it halved so often already, as it will lie on the card.
  using MipReader = std::function<Pixels(int halved)>;
  // Fills a strip of one that the build has packed: the rows from `top` on.
  using StripReader = std::function<void(Pixels& strip, int top)>;
  static constexpr int StripHeight = 64;

  struct Page {
    int Width = 0, Height = 0;
    Reader Read;
    MipReader ReadMip = nullptr;               // In its place.
    StripReader ReadStrip = nullptr;           // Or this.
    std::vector<OpacityRow> OpacityRows = {};  // From the top, known once it was read.
    int Layer = -1, Left = 0, Top = 0;         // None without a place.
    int BaseMip = 0,
        TargetHalvings = 0;   // So often it lies there, or may: nobody sees more of one that is drawn small.
    bool IsUploaded = false;  // Its pixels lie at its place.
    bool IsRemoved = false;
    int64_t LastSeenFrame = -1000;  // In which frame.

    int PaddedWidth() const { return PaddedLength(Width); }
    int PaddedHeight() const { return PaddedLength(Height); }

  private:
    int PaddedLength(int length) const { return (((length - 1) >> BaseMip) + 2 * Gap) / Gap * Gap; }
  };
  std::vector<Page> Pages;

  int Add(int width, int height, Reader read);
  void Remove(int page);

  static constexpr int MaxBaseMip = 2;

  // Finds places for all of these. What finds none is left out.
  void PackPages(const std::vector<int>& seen);
  std::array<bool, LayerCount> NeedsClear = {};  // Layers that begin anew since somebody set this back.
  int UnplacedCount = 0;                         // How many found no place the last time.
  int EvictionCount = 0;                         // Layers, since the program began.

  void EvictAll();  // There is another card.

private:
  struct Shelf {
    int Layer, Top, Height, Filled;
  };
  bool Allocate(Page& page);
  int LeastSeenLayer(const std::array<bool, LayerCount>& without) const;
  void Empty(int layer);

  std::vector<Shelf> shelves;
  std::array<int, LayerCount> usedHeights = {};  // Of the shelves of each layer.
  std::vector<int> free;                         // Numbers of pictures that are gone.
};

}  // namespace Engine
