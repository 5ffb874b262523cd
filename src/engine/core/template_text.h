#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/json.h"

namespace Engine {

// Turns a template as people write it into its full form: with all that it takes over from others, children as a
// list, and arguments at the fields that they stand for.
class TemplateText {
public:
  using Source = std::function<const Json*(std::string_view path)>;  // The full form of another template, or null.
  using IsWord = std::function<bool(std::string_view word)>;         // What else than the usual words an object may say.
  TemplateText(Source source, IsWord isWord) : source(std::move(source)), isWord(std::move(isWord)) {}

  Json Expand(JsonView own) const { return Lay(Json::Object(), own); }

private:
  Json Lay(Json under, JsonView own) const;  // `own` over what is there already.
  void LayChildren(Json& on, JsonView children) const;
  // Over the child at this path, the first one from `from` on, or else as a new one. Answers its place.
  size_t LayChild(Json& on, std::string_view path, JsonView own, size_t from = 0) const;
  void LayArgument(Json& on, std::string_view field, JsonView value) const;

  Source source;
  IsWord isWord;
};

}  // namespace Engine
