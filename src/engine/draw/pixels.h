#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// An uncompressed RGBA image with one byte per channel, row by row from the top.
struct Pixels {
  Pixels() = default;
  Pixels(int width, int height) : Width(width), Height(height), Data(size_t(width) * size_t(height) * 4) {}

  uint8_t* At(int x, int y) { return &Data[(size_t(y) * size_t(Width) + size_t(x)) * 4]; }
  const uint8_t* At(int x, int y) const { return &Data[(size_t(y) * size_t(Width) + size_t(x)) * 4]; }

  int Width = 0;
  int Height = 0;
  std::vector<uint8_t> Data;
};

Pixels Downsample(const Pixels& pixels);  // Returns the image at half its width and height.
void MultiplyAlpha(Pixels& pixels);

// Decodes a PNG or JPEG file. Detects the format from the first few bytes. `name` is used in error messages.
Pixels DecodeImage(std::string_view file, std::string_view name);
std::string EncodePng(const Pixels& pixels);
std::string EncodeJpeg(const Pixels& pixels, int quality = 90);

}  // namespace Engine
