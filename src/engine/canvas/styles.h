#pragma once

#include <map>
#include <string>
#include <string_view>

#include "base/dictionary.h"
#include "engine/canvas/block.h"
#include "engine/draw/font.h"

namespace Engine {

// A kind of letters.
struct TextLook {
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
  static Styles& House();  // Read from all files in the styles folder.

  void Read(JsonView file);
  const Block& FindBlock(std::string_view name);  // An Error that lists what there is.
  bool HasBlock(std::string_view name);
  const TextLook& FindText(std::string_view name);

private:
  const Block* Make(std::string_view name);
  Lib::DbDictionary<std::string, Json> shapes;
  Lib::DbDictionary<std::string, Json> paints;
  std::map<std::string, Block, std::less<>> blocks;  // Found ones, which stay where they are.
  Lib::DbDictionary<std::string, TextLook> letters;
  std::map<std::string, TextLook, std::less<>> texts;
};

}  // namespace Engine
