#include "engine/core/template_expander.h"

#include <algorithm>

#include "base/dictionary.h"

namespace Engine {

namespace {

constexpr std::string_view builtInKeys[] = {"name", "tag", "layer", "active", "at", "turn", "scale", "takes"};

bool IsBuiltInKey(std::string_view name) { return std::ranges::find(builtInKeys, name) != std::end(builtInKeys); }
bool IsComponent(std::string_view name) { return name[0] >= 'A' && name[0] <= 'Z'; }

std::string_view LastSegment(std::string_view path) { return path.substr(path.rfind('/') + 1); }

// Copies the children into a vector. SetChildren puts them back when all of them have been changed.
std::vector<Json> ChildrenOf(const Json& object) {
  std::vector<Json> children;
  children.reserve(object["children"].Size());
  for (auto [none, child] : object["children"]) children.emplace_back(child);
  return children;
}

void SetChildren(Json& object, std::vector<Json> children) {
  Json list = Json::List();
  for (Json& child : children) list.Add(std::move(child));
  object.Set("children", std::move(list));
}

}  // namespace

Json TemplateExpander::Merge(Json base, JsonView own) const {
  if (!own.IsObject()) throw JsonError("expected an object, found " + own.Write().substr(0, 60));
  const Json* baseTemplate = nullptr;
  std::string_view widget;
  auto canBeWidget = [&](std::string_view name) {
    return !name.empty() && !IsComponent(name) && name != "children" && !isShorthand(name) && !IsBuiltInKey(name) &&
           base["takes"][name].IsAbsent();
  };
  for (auto [name, value] : own) {
    if (name == "is") {
      baseTemplate = source(value.Text());
      if (!baseTemplate) throw JsonError("there is no template \"" + value.Text() + "\"");
    } else if (!baseTemplate && canBeWidget(name)) {
      if (const Json* found = source("Widgets/" + std::string(name))) {
        baseTemplate = found;
        widget = name;
      }
    }
  }
  if (baseTemplate) base = *baseTemplate;
  // Copied now: if `own` is a widget, its "takes" defines arguments for the templates that use it, not for itself.
  const Json takes(base["takes"]);
  std::vector<std::string> targetNames;  // The name under which each member of `own` is merged.
  for (auto [name, value] : own) {
    bool isComponent = !name.empty() && IsComponent(name) && !value.IsNull();
    targetNames.push_back(isComponent ? ResolveComponentName(base, name) : std::string(name));
  }

  size_t member = 0;
  for (auto [name, value] : own) {
    const std::string& targetName = targetNames[member++];
    try {
      JsonView argument = takes[name == widget ? "" : name];
      if (name == "is") continue;
      if (name == widget) {
        if (value.IsBool()) continue;
        else if (takes.Size() > 0) MergeArgument(base, (*takes.begin()).value.Text(), value);
        else throw JsonError("this widget takes no value");
      } else if (!argument.IsAbsent()) {
        MergeArgument(base, Json(argument).Text(), value);
      } else if (name == "children") {
        MergeChildren(base, value);
      } else if (name.empty()) {
        throw JsonError("a key is empty");
      } else if (IsComponent(name) && value.IsNull()) {
        base.Remove(name);
      } else if (IsComponent(name) && value.IsObject() && base[targetName].IsObject()) {
        Json merged(base[targetName]);
        for (auto [field, fieldValue] : value) merged.Set(field, Json(fieldValue));
        base.Set(targetName, std::move(merged));
      } else if (IsComponent(name) || isShorthand(name) || IsBuiltInKey(name)) {
        base.Set(name, Json(value));
      } else {
        throw JsonError("unknown key");
      }
    } catch (JsonError& error) {
      error.PrependPath(name);
      throw;
    }
  }
  return base;
}

std::string TemplateExpander::ResolveComponentName(Json& on, std::string_view component) const {
  std::string own(component);
  if (!on[component].IsAbsent()) return own;
  for (auto [name, fields] : on) {
    std::string inherited(name);
    if (!IsComponent(name)) continue;
    if (isKindOf(name, component)) return inherited;
    if (!isKindOf(component, name)) continue;
    Json inheritedFields(fields);
    on.Remove(inherited);
    on.Set(component, std::move(inheritedFields));
    break;
  }
  return own;
}

// `children` is a list of objects, or an object whose keys are names or paths: {"Icon": {...}, "Panel/Title": {...},
// "Hint": null}. If a list contains several objects with the same name, they are merged with the existing children of
// that name one by one.
void TemplateExpander::MergeChildren(Json& on, JsonView children) const {
  if (!children.IsList() && !children.IsObject())
    throw JsonError("expected a list of objects, or an object with their names as keys, found " +
                    children.Write().substr(0, 60));
  if (children.Size() == 0) return;
  std::vector<Json> all = ChildrenOf(on);
  Lib::DbDictionary<std::string, size_t> next;
  for (auto [name, child] : children) {
    std::string path(name);
    if (path.empty() && child["name"].IsText()) path = child["name"].Text();
    size_t& from = next.GetOrAdd(path);
    size_t at = 0;
    try {
      at = MergeChild(all, path, child, from);
    } catch (JsonError& error) {
      error.PrependPath(path.empty() ? "a child without name" : path);
      throw;
    }
    from = path.find('/') == path.npos && !child.IsNull() ? at + 1 : at;
  }
  SetChildren(on, std::move(all));
}

size_t TemplateExpander::MergeChild(std::vector<Json>& siblings, std::string_view path, JsonView own,
                                    size_t from) const {
  std::string_view first = path.substr(0, path.find('/'));
  size_t at = from;
  while (at < siblings.size() && (first.empty() || siblings[at]["name"].RawText() != first)) at++;

  if (first.size() < path.size()) {
    if (at == siblings.size()) throw JsonError("there is no child \"" + std::string(first) + "\"");
    MergeDescendant(siblings[at], path.substr(first.size() + 1), own);
  } else if (!own.IsNull()) {
    if (at == siblings.size()) siblings.push_back(Json::Object());
    Json child = Merge(std::move(siblings[at]), own);
    if (!first.empty()) child.Set("name", Json(first));
    else if (child["name"].IsAbsent()) child.Set("name", Json("Object"));
    siblings[at] = std::move(child);
  } else if (at < siblings.size()) {
    siblings.erase(siblings.begin() + std::ptrdiff_t(at));
  }
  return at;
}

void TemplateExpander::MergeDescendant(Json& on, std::string_view path, JsonView own) const {
  std::vector<Json> children = ChildrenOf(on);
  MergeChild(children, path, own);
  SetChildren(on, std::move(children));
}

// For example, "Panel/Label/Text.Value" is the field Value of the component Text on the child Panel/Label.
void TemplateExpander::MergeArgument(Json& on, std::string_view field, JsonView value) const {
  std::string_view last = LastSegment(field);
  size_t dot = last.find('.');
  Json overlay = dot == last.npos
                     ? Json::Object({{last, Json(value)}})
                     : Json::Object({{last.substr(0, dot), Json::Object({{last.substr(dot + 1), Json(value)}})}});
  if (last.size() == field.size()) on = Merge(std::move(on), overlay);
  else MergeDescendant(on, field.substr(0, field.size() - last.size() - 1), overlay);
}

}  // namespace Engine
