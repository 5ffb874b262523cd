/*
 * Reads colours, paints, shapes and text styles from JSON and turns names such as "button blue"
 * into finished styles. The first lookup of a name splits it at the space, combines the two parts
 * and caches the result under the full name, and later lookups return that entry. Colours go into
 * the palette of Color instead of this object. Reading another file empties both caches, so that
 * new definitions take effect.
 */
#include "engine/canvas/styles.h"

#include <fmt/format.h>

#include "engine/core/world.h"

namespace Engine {
namespace {

template <class Table>
std::string JoinNames(const Table& table) {
  std::string names;
  for (const auto& [name, unused] : table) names += names.empty() ? name : " " + name;
  return names;
}

}  // namespace

void Styles::Read(JsonView file) {
  // Colours come first, because the text styles below are converted at once and may name them.
  // Shapes and paints stay JSON until a lookup combines them.
  for (auto [name, color] : file["colors"]) {
    Color parsed;
    if (!Color::Parse(color.RawText(), parsed))
      throw JsonError(fmt::format("colors.{}: expected #rrggbb, found {}", name, color.Write()));
    Color::AddToPalette(name, parsed);
  }
  for (auto [name, paint] : file["paints"]) paints.Set(name, Json(paint));
  for (auto [name, shape] : file["blocks"]) shapes.Set(name, Json(shape));
  for (auto [name, labelStyle] : file["texts"])
    labelStyles.Set(name, ReadRecord<LabelStyle>(labelStyle, {.ShouldRejectUnknown = true}));
  cachedBoxStyles.clear();
  cachedLabelStyles.clear();
}

Styles& Styles::Instance() {
  static Ref<Styles> styles;
  if (!styles) styles = World::Current().Assets.Load<Styles>("styles");
  return *styles;
}

const LabelStyle& Styles::FindLabelStyle(std::string_view name) {
  if (auto cached = cachedLabelStyles.find(name); cached != cachedLabelStyles.end()) return cached->second;
  // Without a space this is npos, and substr then takes the whole name.
  size_t space = name.find(' ');
  // The name can end with a colour, as in "line ink".
  const LabelStyle* baseStyle = labelStyles.Find(name.substr(0, space));
  if (!baseStyle)
    throw Error(fmt::format("There is no text style \"{}\"; expected one of: {}", name, JoinNames(labelStyles)));
  LabelStyle labelStyle = *baseStyle;
  // The colour is written to a copy, so "title gold" leaves "title" unchanged.
  if (space != name.npos && !Color::Parse(name.substr(space + 1), labelStyle.Color)) {
    throw Error(fmt::format("Text style \"{}\": unknown colour.", name));
  }
  // A std::map doesn't move its elements, so this reference survives later insertions.
  return cachedLabelStyles.emplace(name, labelStyle).first->second;
}

const BoxStyle* Styles::FindOrCreate(std::string_view name) {
  if (auto cached = cachedBoxStyles.find(name); cached != cachedBoxStyles.end()) return &cached->second;
  size_t space = name.find(' ');
  // The name is a shape, or a shape and a paint, such as "button blue".
  const Json* shape = shapes.Find(name.substr(0, space));
  const Json* paint = space == name.npos ? nullptr : paints.Find(name.substr(space + 1));
  // Returns null instead of throwing, so that HasBoxStyle can ask without an error. Failures
  // aren't cached.
  if (!shape || (space != name.npos && !paint)) return nullptr;
  // Override BoxStyle's defaults, because a shape only has an outline, a rim or a highlight if it specifies one.
  BoxStyle boxStyle{.Radius = 0, .Outline = 0, .Rim = 0, .EdgeHeight = 0, .Light = 0};
  // Set before the shape and the paint are read, so that either can replace it.
  Color::Parse("ink", boxStyle.OutlineColor);
  ReadRecord(boxStyle, *shape, {.ShouldRejectUnknown = true});
  // Read last, so the paint wins where both set a field: a Rim of 2 from the shape and 4 from the
  // paint ends as 4.
  if (paint) ReadRecord(boxStyle, *paint, {.ShouldRejectUnknown = true});
  return &cachedBoxStyles.emplace(name, boxStyle).first->second;
}

bool Styles::HasBoxStyle(std::string_view name) { return FindOrCreate(name) != nullptr; }

const BoxStyle& Styles::FindBoxStyle(std::string_view name) {
  if (const BoxStyle* boxStyle = FindOrCreate(name)) return *boxStyle;
  throw Error(fmt::format("There is no block style \"{}\"; expected one of the shapes {}; and one of the paints {}",
                          name, JoinNames(shapes), JoinNames(paints)));
}

}  // namespace Engine
