#pragma once

#include <map>
#include <string>
#include <string_view>

#include "base/dictionary.h"
#include "engine/canvas/box_style.h"
#include "engine/draw/font.h"

namespace Engine {

// Font, size and colour of a text.
struct LabelStyle {
  Ref<const Engine::Font> Font;
  float Size = 32;
  float Scale = 1;  // A factor for all labels of this style, including those that set their own size.
  ::Color Color;
  bool Wraps = false;  // Breaks lines at the edge of the label. If false, text that is too wide becomes smaller.
  FIELDS(Font, Size, Scale, Color, Named("Wrap", Wraps))
};

// The game's visual style, from content/styles. The name of a box style consists of a shape and a paint, which can be
// combined freely: "button go", "card epic". Text styles may be followed by a colour: "title gold". The names of
// colours, such as "ink" and "gold", are valid everywhere in content.
class Styles final : public Asset {
public:
  static Styles& Instance();  // Contains all files of the folder "styles".

  void Read(JsonView file);
  // Throws an Error that lists all styles if this one doesn't exist.
  const BoxStyle& FindBoxStyle(std::string_view name);
  bool HasBoxStyle(std::string_view name);
  const LabelStyle& FindLabelStyle(std::string_view name);

private:
  const BoxStyle* FindOrCreate(std::string_view name);
  Lib::DbDictionary<std::string, Json> shapes;
  Lib::DbDictionary<std::string, Json> paints;
  // All styles that have been used. References to them stay valid until Read is called.
  std::map<std::string, BoxStyle, std::less<>> cachedBoxStyles;
  Lib::DbDictionary<std::string, LabelStyle> labelStyles;
  std::map<std::string, LabelStyle, std::less<>> cachedLabelStyles;
};

}  // namespace Engine
