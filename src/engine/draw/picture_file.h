#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "engine/draw/texture.h"

namespace Engine {

std::pair<int, int> PictureSize(std::string_view file, std::string_view name);  // Width and height, without decoding.

// A picture as it came from the web, PNG or JPEG. It is unpacked only while somebody sees it.
class PictureFile {
public:
  PictureFile(std::string bytes, std::string name);  // An Error that names it if this is no picture.

  std::string Bytes, Name;
  int Width = 0, Height = 0;

  static std::unique_ptr<Sprite> Show(std::string name, std::shared_ptr<const PictureFile> file,
                                      Vector2 pivot = {0.5f, 0.5f});
};

}  // namespace Engine
