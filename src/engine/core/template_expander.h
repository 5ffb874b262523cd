#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

namespace Engine {

// Converts a JSON template from the short form it is written in to its full form: adds everything it inherits from
// other templates and widgets, turns its children into a list, and moves arguments to the fields they set.
class TemplateExpander {
public:
  // Returns the full form of another template, or null.
  using Source = std::function<const Json*(std::string_view path)>;
  // Whether a word is a shorthand for a component's field.
  using IsShorthand = std::function<bool(std::string_view word)>;
  using IsKindOf = std::function<bool(std::string_view component, std::string_view base)>;
  TemplateExpander(Source source, IsShorthand isShorthand, IsKindOf isKindOf)
      : source(std::move(source)), isShorthand(std::move(isShorthand)), isKindOf(std::move(isKindOf)) {}

  Json Expand(JsonView text) const { return Merge(Json::Object(), text); }

private:
  Json Merge(Json base, JsonView overlay) const;  // Applies `overlay` on top of `base`.
  void MergeWidgetValue(Json& widget, const Json& takes, JsonView value) const;
  // Merges one member of an overlay. `argument` is the entry for `name` in the object's "takes", if there is one.
  // `targetName` is the name the member is merged under. For some components, it differs from `name`: see
  // ResolveComponentName.
  void MergeMember(Json& object, JsonView argument, std::string_view name, const std::string& targetName,
                   JsonView value) const;
  void MergeChildren(Json& object, JsonView children) const;
  // Merges `overlay` into the child at this path, or adds a new child. If several children have this name, uses the
  // first one at or after `startIndex`. If `overlay` is null, removes the child. Returns the child's index.
  size_t MergeChild(std::vector<Json>& siblings, std::string_view path, JsonView overlay, size_t startIndex = 0) const;
  void MergeDescendant(Json& object, std::string_view path, JsonView overlay) const;
  // Returns the name of the component in `object` that the fields of `component` belong to:
  // - If the object has inherited a component of a derived class, they belong to that component.
  // - Otherwise, they belong to `component`. If the object has inherited a component of a base class, that component's
  //   class is changed to `component`, and its fields are kept.
  std::string ResolveComponentName(Json& object, std::string_view component) const;
  void MergeArgument(Json& object, std::string_view field, JsonView value) const;

  Source source;
  IsShorthand isShorthand;
  IsKindOf isKindOf;
};

}  // namespace Engine
