// Reads and writes anchors and margins in JSON files.

#include <algorithm>
#include <string>

#include "engine/canvas/rectangle.h"

namespace Engine {
namespace {

// Accepts words or numbers but writes four numbers, so "top left" is saved as [0, 1, 0, 1]. The
// numbers aren't limited to the range from 0 to 1.
class AnchorsType final : public ValueTypeBase<Anchors> {
public:
  void Read(void* value, JsonView json, const ReadOptions&) const override {
    // Filled in separately, so that `value` keeps its old anchors if reading fails. Words start
    // from the default, the centre.
    Anchors anchors;
    bool isValid = false;
    if (json.IsList() && json.Size() == 2) {
      // Both anchors are the same point, so the rectangle doesn't stretch with its parent.
      anchors.Min = anchors.Max = {json[0].Float(), json[1].Float()};
      isValid = true;
    } else if (json.IsList() && json.Size() == 4) {
      anchors = {{json[0].Float(), json[1].Float()}, {json[2].Float(), json[3].Float()}};
      isValid = true;
    } else if (json.IsText()) {
      isValid = ApplyWords(json.Text(), anchors);
    }
    if (!isValid) {
      throw JsonError(
          "expected words such as \"top left\", \"center\", \"fill\", \"bottom wide\", \"left tall\", or [x, y], "
          "found " +
          json.Write().substr(0, 60));
    }
    As(value) = anchors;
  }
  Json Write(const void* value, const WriteOptions&) const override {
    const Anchors& anchors = As(value);
    return Json::List({anchors.Min.x, anchors.Min.y, anchors.Max.x, anchors.Max.y});
  }

private:
  // `text` contains words separated by single spaces. Returns false if one of them is unknown.
  static bool ApplyWords(std::string_view text, Anchors& anchors) {
    // Words are applied from left to right: "top left" starts at (0.5, 0.5), moves to (0.5, 1) and
    // then to (0, 1). Empty text or a double space produces an empty word, which counts as
    // unknown.
    while (true) {
      size_t space = text.find(' ');
      if (!ApplyWord(text.substr(0, space), anchors)) return false;
      if (space == text.npos) return true;
      text.remove_prefix(space + 1);
    }
  }
  // A word changes only its own axis, or both for "fill". "center" changes nothing, so "left
  // center" remains at (0, 0.5).
  static bool ApplyWord(std::string_view word, Anchors& anchors) {
    if (word == "left") anchors.Min.x = anchors.Max.x = 0;
    else if (word == "right") anchors.Min.x = anchors.Max.x = 1;
    else if (word == "bottom") anchors.Min.y = anchors.Max.y = 0;
    else if (word == "top") anchors.Min.y = anchors.Max.y = 1;
    else if (word == "wide") anchors.Min.x = 0, anchors.Max.x = 1;
    else if (word == "tall") anchors.Min.y = 0, anchors.Max.y = 1;
    else if (word == "fill") anchors = {{0, 0}, {1, 1}};
    else return word == "center";
    return true;
  }
};

// A single number sets all four sides and is written back as a list: 8 becomes [8, 8, 8, 8].
class MarginsType final : public ValueTypeBase<Margins> {
public:
  void Read(void* value, JsonView json, const ReadOptions&) const override {
    Margins& margins = As(value);
    if (json.IsNumber()) {
      margins.Left = margins.Bottom = margins.Right = margins.Top = json.Float();
    } else if (json.IsList() && json.Size() == 4) {
      margins = {json[0].Float(), json[1].Float(), json[2].Float(), json[3].Float()};
    } else {
      throw JsonError("expected a number or a list [left, bottom, right, top], found " + json.Write().substr(0, 60));
    }
  }
  Json Write(const void* value, const WriteOptions&) const override {
    const Margins& margins = As(value);
    return Json::List({margins.Left, margins.Bottom, margins.Right, margins.Top});
  }
};

}  // namespace
}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Anchors>() {
  // Created on the first call and shared by later calls, so the returned reference stays valid
  // until the program exits.
  static const Engine::AnchorsType type;
  return type;
}
template <>
const ValueType& TypeOf<Engine::Margins>() {
  static const Engine::MarginsType type;
  return type;
}
