#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "engine/draw/texture.h"

namespace Engine {

// Returns the width and height without decoding the image.
std::pair<int, int> ImageSize(std::string_view file, std::string_view name);

// A downloaded image in PNG or JPEG format. It stays compressed in memory and is decoded when it becomes visible.
class ImageFile {
public:
  ImageFile(std::string bytes, std::string name);  // Throws an Error with `name` if `bytes` isn't a complete image.

  std::string Bytes, Name;
  int Width = 0, Height = 0;

  static std::unique_ptr<Sprite> MakeSprite(std::string name, std::shared_ptr<const ImageFile> file,
                                            Vector2 pivot = {0.5f, 0.5f});
};

}  // namespace Engine
