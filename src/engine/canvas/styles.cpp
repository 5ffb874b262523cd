#include "engine/canvas/styles.h"

#include <fmt/format.h>

#include "engine/core/world.h"

namespace Engine {
namespace {

template <class Table>
std::string Names(const Table& table) {
  std::string names;
  for (const auto& [name, unused] : table) names += names.empty() ? name : " " + name;
  return names;
}

}  // namespace

void Styles::Read(JsonView file) {
  for (auto [name, color] : file["colors"]) {
    Color parsed;
    if (!Color::Parse(color.RawText(), parsed))
      throw JsonError(fmt::format("colors.{}: expected #rrggbb, found {}", name, color.Write()));
    Color::Name(name, parsed);
  }
  for (auto [name, paint] : file["paints"]) paints.Set(name, Json(paint));
  for (auto [name, shape] : file["blocks"]) shapes.Set(name, Json(shape));
  for (auto [name, look] : file["texts"]) letters.Set(name, ReadRecord<TextLook>(look, {.RefuseUnknown = true}));
  blocks.clear();
  texts.clear();
}

Styles& Styles::House() {
  static Ref<Styles> house;
  if (!house) house = World::Current().Assets.Load<Styles>("styles");
  return *house;
}

const TextLook& Styles::FindText(std::string_view name) {
  if (auto known = texts.find(name); known != texts.end()) return known->second;
  size_t space = name.find(' ');
  const TextLook* found = letters.Find(name.substr(0, space));
  if (!found) throw Error(fmt::format("There is no text style \"{}\"; expected one of: {}", name, Names(letters)));
  TextLook look = *found;
  if (space != name.npos && !Color::Parse(name.substr(space + 1), look.Color)) {
    throw Error(fmt::format("The text style \"{}\" asks for a colour that there isn't.", name));
  }
  return texts.emplace(name, look).first->second;
}

const Block* Styles::Make(std::string_view name) {
  if (auto known = blocks.find(name); known != blocks.end()) return &known->second;
  size_t space = name.find(' ');
  const Json* shape = shapes.Find(name.substr(0, space));
  const Json* paint = space == name.npos ? nullptr : paints.Find(name.substr(space + 1));
  if (!shape || (space != name.npos && !paint)) return nullptr;
  // What a shape leaves out, it doesn't have.
  Block block{.Radius = 0, .Outline = 0, .Rim = 0, .Lip = 0, .Light = 0};
  Color::Parse("ink", block.Ink);
  ReadRecord(block, *shape, {.RefuseUnknown = true});
  if (paint) ReadRecord(block, *paint, {.RefuseUnknown = true});
  return &blocks.emplace(name, block).first->second;
}

bool Styles::HasBlock(std::string_view name) { return Make(name) != nullptr; }

const Block& Styles::FindBlock(std::string_view name) {
  if (const Block* block = Make(name)) return *block;
  throw Error(
      fmt::format("There is no block style \"{}\"; expected one of: {}; in: {}", name, Names(shapes), Names(paints)));
}

}  // namespace Engine
