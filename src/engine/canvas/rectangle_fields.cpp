// Reads and writes anchors and margins in JSON files.

#include <algorithm>
#include <string>

#include "engine/canvas/rectangle.h"

namespace Engine {
namespace {

class AnchorsType final : public ValueTypeBase<Anchors> {
public:
  void Read(void* value, JsonView from, const ReadOptions&) const override {
    Anchors read;
    if (from.IsList() && (from.Size() == 2 || from.Size() == 4)) {
      read.Min = {from[0].Float(), from[1].Float()};
      read.Max = from.Size() == 2 ? read.Min : Vector2(from[2].Float(), from[3].Float());
    } else {
      std::string words = from.IsText() ? from.Text() + " " : "";
      bool isValid = from.IsText();
      for (size_t start = 0, end; isValid && (end = words.find(' ', start)) != words.npos; start = end + 1) {
        isValid = Apply(std::string_view(words).substr(start, end - start), read);
      }
      if (!isValid) {
        throw JsonError(
            "expected words such as \"top left\", \"center\", \"fill\", \"bottom wide\", \"left tall\", or [x, y], "
            "found " +
            from.Write().substr(0, 60));
      }
    }
    As(value) = read;
  }
  Json Write(const void* value, const WriteOptions&) const override {
    const Anchors& written = As(value);
    return Json::List({written.Min.x, written.Min.y, written.Max.x, written.Max.y});
  }

private:
  static bool Apply(std::string_view word, Anchors& to) {
    if (word == "left") to.Min.x = to.Max.x = 0;
    else if (word == "right") to.Min.x = to.Max.x = 1;
    else if (word == "bottom") to.Min.y = to.Max.y = 0;
    else if (word == "top") to.Min.y = to.Max.y = 1;
    else if (word == "wide") to.Min.x = 0, to.Max.x = 1;
    else if (word == "tall") to.Min.y = 0, to.Max.y = 1;
    else if (word == "fill") to = {{0, 0}, {1, 1}};
    else return word == "center";
    return true;
  }
};

class MarginsType final : public ValueTypeBase<Margins> {
public:
  void Read(void* value, JsonView from, const ReadOptions&) const override {
    Margins& to = As(value);
    if (from.IsNumber()) {
      to.Left = to.Bottom = to.Right = to.Top = from.Float();
    } else if (from.IsList() && from.Size() == 4) {
      to = {from[0].Float(), from[1].Float(), from[2].Float(), from[3].Float()};
    } else {
      throw JsonError("expected a number or a list [left, bottom, right, top], found " + from.Write().substr(0, 60));
    }
  }
  Json Write(const void* value, const WriteOptions&) const override {
    const Margins& written = As(value);
    return Json::List({written.Left, written.Bottom, written.Right, written.Top});
  }
};

}  // namespace
}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Anchors>() {
  static const Engine::AnchorsType type;
  return type;
}
template <>
const ValueType& TypeOf<Engine::Margins>() {
  static const Engine::MarginsType type;
  return type;
}
