#include "engine/draw/image_file.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "engine/draw/jpeg.h"
#include "engine/draw/texture_atlas.h"

namespace Engine {

// Returns whether the image has an end marker. It's missing if a download or a write was interrupted. Some programs
// append a few bytes after the marker.
static bool IsComplete(const std::string& image) {
  size_t searchStart = image.size() - std::min<size_t>(image.size(), 100);
  // The end markers of PNG and JPEG files.
  return image.find("IEND", searchStart) != image.npos || image.find("\xff\xd9", searchStart) != image.npos;
}

ImageFile::ImageFile(std::string bytes, std::string name) : Bytes(std::move(bytes)), Name(std::move(name)) {
  std::tie(Width, Height) = ImageSize(Bytes, Name);
  if (!IsComplete(Bytes)) throw Error("Image \"" + Name + "\" is incomplete: its end is missing.");
}

std::unique_ptr<Sprite> ImageFile::MakeSprite(std::string name, std::shared_ptr<const ImageFile> file, Vector2 pivot) {
  int width = file->Width, height = file->Height, halvings = 0;
  for (; std::max(width, height) > TextureAtlas::MaxImageSize; ++halvings) {
    width = (width + 1) / 2;
    height = (height + 1) / 2;
  }
  auto sprite = std::make_unique<Sprite>();
  sprite->Path = name;
  sprite->OwnTexture = Engine::Texture::Make(std::move(name), width, height, nullptr);
  TextureAtlas::Instance().Pages[size_t(sprite->OwnTexture->Page)].ReadMip =
      [file, halvings, maxSide = std::max(width, height)](int mip) {
        const std::string& bytes = file->Bytes;
        Pixels pixels = IsJpeg(bytes) ? DecodeJpeg(bytes, file->Name, halvings + mip) : DecodeImage(bytes, file->Name);
        MultiplyAlpha(pixels);
        // Halve the image until it is small enough. DecodeJpeg may have halved it fewer times than requested, and
        // DecodeImage never halves it.
        int neededSide = ((maxSide - 1) >> mip) + 1;  // Halved `mip` times, rounded up.
        while (std::max(pixels.Width, pixels.Height) > neededSide) pixels = Downsample(pixels);
        return pixels;
      };
  sprite->Texture = sprite->OwnTexture.get();
  sprite->Area = {0, 0, float(width), float(height)};
  sprite->Pivot = pivot;
  return sprite;
}

}  // namespace Engine
