#pragma once

#include <string>
#include <string_view>

namespace Engine {

bool IsCompressed(std::string_view bytes);  // Checks whether the data begins with the gzip signature.
// Throws if the data is truncated, damaged or larger than 256 MB after decompression.
std::string Decompress(std::string_view gzip);
std::string Compress(std::string_view text);

}  // namespace Engine
