#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

namespace Engine {

// Turns a template as people write it into its full form: with all that it takes over from others, children as a
// list, and arguments at the fields that they stand for.
class TemplateExpander {
public:
  using Source = std::function<const Json*(std::string_view path)>;  // The full form of another template, or null.
  using IsShorthand = std::function<bool(std::string_view word)>;  // What else than the usual words an object may say.
  using IsKindOf = std::function<bool(std::string_view component, std::string_view base)>;
  TemplateExpander(Source source, IsShorthand isWord, IsKindOf isKindOf)
      : source(std::move(source)), isShorthand(std::move(isWord)), isKindOf(std::move(isKindOf)) {}

  Json Expand(JsonView own) const { return Merge(Json::Object(), own); }

private:
  Json Merge(Json under, JsonView own) const;  // `own` over what is there already.
  void MergeChildren(Json& on, JsonView children) const;
  // Over the child at this path, the first one from `from` on, or else as a new one. Answers its place.
  size_t MergeChild(std::vector<Json>& brothers, std::string_view path, JsonView own, size_t from = 0) const;
  void MergeDescendant(Json& on, std::string_view path, JsonView own) const;
  // Where a component's fields belong: one that derives from an inherited one takes its place, with its fields, and
  // what is said of a base is for the inherited one that derives from it.
  std::string ResolveComponentName(Json& on, std::string_view component) const;
  void MergeArgument(Json& on, std::string_view field, JsonView value) const;

  Source source;
  IsShorthand isShorthand;
  IsKindOf isKindOf;
};

}  // namespace Engine
