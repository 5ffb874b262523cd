#include "engine/draw/packed_image.h"

#include <fmt/format.h>
#include <zstd.h>

#include <fstream>
#include <string_view>

#include "base/error.h"

namespace Engine {

// Returns all strips of the image. Keeps them for the next call, because a thread often continues with the next strip.
static const std::string& Load(const PackedImage& image, const std::string& name) {
  thread_local PackedImage last;
  thread_local std::string bytes;
  if (last.File == image.File && last.Offset == image.Offset) return bytes;
  last = {};
  bytes.resize(image.Size);
  std::ifstream in(*image.File, std::ios::binary);
  in.seekg(std::streamoff(image.Offset));
  if (!in.read(bytes.data(), std::streamsize(bytes.size())))
    throw Error(fmt::format("Can't read image \"{}\" from \"{}\".", name, *image.File));
  last = image;
  return bytes;
}

void PackedImage::Read(int strip, Pixels& into, const std::string& name) const {
  thread_local const std::unique_ptr<ZSTD_DCtx, decltype(&ZSTD_freeDCtx)> context(ZSTD_createDCtx(), ZSTD_freeDCtx);
  std::string_view compressed = Load(*this, name);
  size_t size = ZSTD_findFrameCompressedSize(compressed.data(), compressed.size());
  for (; strip > 0 && !ZSTD_isError(size); --strip) {
    compressed.remove_prefix(size);
    size = ZSTD_findFrameCompressedSize(compressed.data(), compressed.size());
  }
  if (!ZSTD_isError(size))
    size = ZSTD_decompressDCtx(context.get(), into.Data.data(), into.Data.size(), compressed.data(), size);
  if (size == into.Data.size()) return;
  throw Error(fmt::format("Can't decompress image \"{}\": {}, expected {} x {} pixels.", name,
                          ZSTD_isError(size) ? ZSTD_getErrorName(size) : "too few bytes", into.Width, into.Height));
}

}  // namespace Engine
