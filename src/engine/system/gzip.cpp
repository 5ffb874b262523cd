/*
 * Compresses and decompresses whole strings in the gzip format with zlib. Both directions set up a
 * stream and pass their zlib call to one loop, which extends the output until the stream ends and
 * throws on any other outcome.
 */
#include "engine/system/gzip.h"

#include <zlib.h>

#include "base/error.h"

namespace Engine {

namespace {

constexpr size_t MaxDecompressedSize = 256 << 20;
constexpr int GzipWindowBits = 15 + 16;  // The largest window, plus 16 for the gzip format.

// Compresses or decompresses: calls `step` until the library reports the end of the stream.
template <class Step>
std::string RunStream(z_stream& stream, std::string_view input, const char* failure, Step step) {
  std::string output;
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(input.data()));
  stream.avail_in = static_cast<uInt>(input.size());
  int result = Z_OK;
  while (result == Z_OK) {
    size_t usedSize = output.size();
    output.resize(usedSize + std::max<size_t>(usedSize, 16 << 10));  // Double the size, starting at 16 kB.
    stream.next_out = reinterpret_cast<Bytef*>(output.data() + usedSize);
    stream.avail_out = static_cast<uInt>(output.size() - usedSize);
    result = step(&stream);
    // Drops the part of the buffer that zlib didn't fill, because the next round continues at the
    // end of the output.
    output.erase(output.size() - stream.avail_out);
    // Replaces even a successful end of the stream, so that output over the limit always throws.
    if (output.size() > MaxDecompressedSize) result = Z_MEM_ERROR;
  }
  // Truncated input ends up here: with nothing left to read, inflate returns Z_BUF_ERROR, which
  // stops the loop.
  if (result != Z_STREAM_END) throw Error(failure);
  return output;
}

}  // namespace

bool IsCompressed(std::string_view bytes) { return bytes.size() >= 3 && bytes.substr(0, 2) == "\x1F\x8B"; }

std::string Decompress(std::string_view gzip) {
  z_stream stream{};
  inflateInit2(&stream, GzipWindowBits);
  // The destructor frees zlib's memory even if RunStream throws.
  struct Cleanup {
    z_stream& stream;
    ~Cleanup() { inflateEnd(&stream); }
  } cleanup{stream};
  return RunStream(stream, gzip, "The gzip data is truncated or damaged",
                   [](z_stream* zStream) { return inflate(zStream, Z_NO_FLUSH); });
}

std::string Compress(std::string_view text) {
  z_stream stream{};
  deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, GzipWindowBits, /*memLevel*/ 8, Z_DEFAULT_STRATEGY);
  struct Cleanup {
    z_stream& stream;
    ~Cleanup() { deflateEnd(&stream); }
  } cleanup{stream};
  // All the input is already in memory, so each call can ask to finish. Z_OK then means that zlib
  // needs more room for output.
  return RunStream(stream, text, "Can't compress the text",
                   [](z_stream* zStream) { return deflate(zStream, Z_FINISH); });
}

}  // namespace Engine
