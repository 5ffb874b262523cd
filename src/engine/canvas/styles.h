#pragma once

#include <map>
#include <string>
#include <string_view>

#include "base/dictionary.h"
#include "engine/canvas/box_style.h"
#include "engine/draw/font.h"

namespace Engine {

// A kind of letters.
struct LabelStyle {
  Ref<const Engine::Font> Font;
  float Size = 32;
  float Scale = 1;  // Of all sizes that labels ask for: small phones need larger letters.
  ::Color Color;
  bool Wraps = false;  // Into lines as wide as its rectangle; else it gets smaller when there's too little room.
  FIELDS(Font, Size, Scale, Color, Named("Wrap", Wraps))
};

// The house style, from content/styles. A block is named by its shape and its paint, "button go", "card epic": each
// shape comes in each paint. So is a text, "title gold". Colours can be named everywhere in content: "ink", "gold".
class Styles final : public Asset {
public:
  static Styles& Instance();  // Read from all files in the styles folder.

  void Read(JsonView file);
  const BoxStyle& FindBoxStyle(std::string_view name);  // An Error that lists what there is.
  bool HasBoxStyle(std::string_view name);
  const LabelStyle& FindLabelStyle(std::string_view name);

private:
  const BoxStyle* Make(std::string_view name);
  Lib::DbDictionary<std::string, Json> shapes;
  Lib::DbDictionary<std::string, Json> paints;
  std::map<std::string, BoxStyle, std::less<>> boxStyles;  // Found ones, which stay where they are.
  Lib::DbDictionary<std::string, LabelStyle> letters;
  std::map<std::string, LabelStyle, std::less<>> texts;
};

}  // namespace Engine
