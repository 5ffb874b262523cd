#include "engine/draw/packed_image.h"

#include <fmt/format.h>
#include <zstd.h>

#include <fstream>
#include <string_view>

#include "base/error.h"

namespace Engine {

// Returns all compressed strips of the image. Each thread caches the strips of the last image it read, because it often
// reads the next strip of the same image afterwards.
static const std::string& LoadStrips(const PackedImage& image, const std::string& name) {
  thread_local PackedImage lastImage;
  thread_local std::string bytes;
  if (lastImage.File == image.File && lastImage.Offset == image.Offset) return bytes;
  lastImage = {};
  bytes.resize(image.Size);
  std::ifstream file(*image.File, std::ios::binary);
  file.seekg(std::streamoff(image.Offset));
  if (!file.read(bytes.data(), std::streamsize(bytes.size())))
    throw Error(fmt::format("Can't read image \"{}\" from \"{}\".", name, *image.File));
  lastImage = image;
  return bytes;
}

void PackedImage::Read(int stripIndex, Pixels& pixels, const std::string& name) const {
  thread_local const std::unique_ptr<ZSTD_DCtx, decltype(&ZSTD_freeDCtx)> context(ZSTD_createDCtx(), ZSTD_freeDCtx);
  std::string_view compressed = LoadStrips(*this, name);
  // ZSTD's functions return either a size or an error code.
  size_t compressedSize = ZSTD_findFrameCompressedSize(compressed.data(), compressed.size());
  for (int i = 0; i < stripIndex && !ZSTD_isError(compressedSize); ++i) {  // Skip the strips before this one.
    compressed.remove_prefix(compressedSize);
    compressedSize = ZSTD_findFrameCompressedSize(compressed.data(), compressed.size());
  }
  size_t result = compressedSize;
  if (!ZSTD_isError(compressedSize)) {
    result =
        ZSTD_decompressDCtx(context.get(), pixels.Data.data(), pixels.Data.size(), compressed.data(), compressedSize);
  }
  if (result == pixels.Data.size()) return;
  throw Error(fmt::format("Can't decompress image \"{}\": {}, expected {} x {} pixels.", name,
                          ZSTD_isError(result) ? ZSTD_getErrorName(result) : "too few bytes", pixels.Width,
                          pixels.Height));
}

}  // namespace Engine
