#pragma once

#include <map>
#include <string>
#include <string_view>

#include "base/dictionary.h"
#include "engine/canvas/box_style.h"
#include "engine/draw/font.h"

namespace Engine {

struct LabelStyle {
  Ref<const Engine::Font> Font;
  float Size = 32;
  float Scale = 1;  // A factor for all labels of this style, including those that set their own size.
  ::Color Color;
  bool Wraps = false;  // Wraps lines at the edge of the label. If false, text that is too wide is shrunk.
  FIELDS(Font, Size, Scale, Color, Named("Wrap", Wraps))
};

// The game's visual styles, from content/styles. The name of a box style consists of a shape and a paint, which can be
// combined freely: "button go", "card epic". The name of a text style may be followed by a colour: "title gold". Colour
// names such as "ink" and "gold" can be used wherever content specifies a colour.
class Styles final : public Asset {
public:
  static Styles& Instance();  // Contains the styles from all files in the "styles" folder.

  void Read(JsonView file);
  // If the style doesn't exist, throws an Error that lists all styles.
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
