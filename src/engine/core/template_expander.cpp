#include "engine/core/template_expander.h"

#include <algorithm>

#include "base/dictionary.h"

namespace Engine {

namespace {

constexpr std::string_view builtInKeys[] = {"name", "tag", "layer", "active", "at", "turn", "scale", "takes"};

bool IsBuiltInKey(std::string_view name) { return std::ranges::find(builtInKeys, name) != std::end(builtInKeys); }
bool IsComponent(std::string_view name) { return name[0] >= 'A' && name[0] <= 'Z'; }

std::string_view LastSegment(std::string_view path) { return path.substr(path.rfind('/') + 1); }

// Copies the children into a vector, where they can be changed. SetChildren writes them back.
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

Json TemplateExpander::Merge(Json base, JsonView overlay) const {
  if (!overlay.IsObject()) throw JsonError("expected an object, found " + overlay.Write().substr(0, 60));
  // Find the template the object inherits from: the one in "is", or otherwise a widget. For example, the member
  // "button" selects the template Widgets/button, unless this name already has another meaning.
  const Json* baseTemplate = nullptr;
  std::string_view widget;
  auto canBeWidget = [&](std::string_view name) {
    return !name.empty() && !IsComponent(name) && name != "children" && !isShorthand(name) && !IsBuiltInKey(name) &&
           base["takes"][name].IsAbsent();
  };
  for (auto [name, value] : overlay) {
    if (name == "is") {
      baseTemplate = source(value.Text());
      if (!baseTemplate) throw JsonError("there is no template \"" + value.Text() + "\"");
    } else if (!baseTemplate && canBeWidget(name)) {
      if (const Json* widgetTemplate = source("Widgets/" + std::string(name))) {
        baseTemplate = widgetTemplate;
        widget = name;
      }
    }
  }
  if (baseTemplate) base = *baseTemplate;
  // The arguments that `overlay` can use. Copied now, because the loop below replaces them if `overlay` is a widget
  // that defines its own arguments.
  const Json takes(base["takes"]);
  std::vector<std::string> targetNames;  // The name each member of `overlay` is merged under.
  for (auto [name, value] : overlay) {
    bool isComponent = !name.empty() && IsComponent(name) && !value.IsNull();
    targetNames.push_back(isComponent ? ResolveComponentName(base, name) : std::string(name));
  }

  size_t memberIndex = 0;
  for (auto [name, value] : overlay) {
    const std::string& targetName = targetNames[memberIndex++];
    if (name == "is") continue;
    try {
      if (name != widget) MergeMember(base, takes[name], name, targetName, value);
      else if (!value.IsBool()) MergeWidgetValue(base, takes, value);  // "button": true only selects the widget.
    } catch (JsonError& error) {
      error.PrependPath(name);
      throw;
    }
  }
  return base;
}

// Handles the value after a widget's name: "button": "Play" passes "Play" as the widget's first argument.
void TemplateExpander::MergeWidgetValue(Json& widget, const Json& takes, JsonView value) const {
  if (takes.Size() == 0) throw JsonError("this widget takes no value");
  MergeArgument(widget, (*takes.begin()).value.Text(), value);
}

void TemplateExpander::MergeMember(Json& object, JsonView argument, std::string_view name,
                                   const std::string& targetName, JsonView value) const {
  if (!argument.IsAbsent()) {
    MergeArgument(object, Json(argument).Text(), value);
  } else if (name == "children") {
    MergeChildren(object, value);
  } else if (name.empty()) {
    throw JsonError("a key is empty");
  } else if (IsComponent(name) && value.IsNull()) {
    object.Remove(name);
  } else if (IsComponent(name) && value.IsObject() && object[targetName].IsObject()) {
    Json merged(object[targetName]);
    for (auto [field, fieldValue] : value) merged.Set(field, Json(fieldValue));
    object.Set(targetName, std::move(merged));
  } else if (IsComponent(name) || isShorthand(name) || IsBuiltInKey(name)) {
    object.Set(name, Json(value));
  } else {
    throw JsonError("unknown key");
  }
}

std::string TemplateExpander::ResolveComponentName(Json& object, std::string_view component) const {
  std::string requestedName(component);
  if (!object[component].IsAbsent()) return requestedName;
  for (auto [name, fields] : object) {
    std::string inheritedName(name);
    if (!IsComponent(name)) continue;
    // The requested class is a base class of the inherited component, so the fields belong to that component.
    if (isKindOf(name, component)) return inheritedName;
    // The requested class is derived from the inherited component's class. Replace the inherited component, but keep
    // its fields.
    if (!isKindOf(component, name)) continue;
    Json inheritedFields(fields);
    object.Remove(inheritedName);
    object.Set(component, std::move(inheritedFields));
    break;
  }
  return requestedName;
}

// `children` is a list of objects, or an object whose keys are names or paths: {"Icon": {...}, "Panel/Title": {...},
// "Hint": null}. If a list contains several objects with the same name, they are merged with the existing children of
// that name in order.
void TemplateExpander::MergeChildren(Json& object, JsonView children) const {
  if (!children.IsList() && !children.IsObject())
    throw JsonError("expected a list of objects, or an object with their names as keys, found " +
                    children.Write().substr(0, 60));
  if (children.Size() == 0) return;
  std::vector<Json> siblings = ChildrenOf(object);
  Lib::DbDictionary<std::string, size_t> nextIndices;
  for (auto [name, child] : children) {
    std::string path(name);
    if (path.empty() && child["name"].IsText()) path = child["name"].Text();
    size_t& startIndex = nextIndices.GetOrAdd(path);
    size_t mergedIndex = 0;
    try {
      mergedIndex = MergeChild(siblings, path, child, startIndex);
    } catch (JsonError& error) {
      error.PrependPath(path.empty() ? "a child without name" : path);
      throw;
    }
    // The next overlay with this name belongs to the next existing child. If this child has been removed, the next one
    // now has its index. A repeated path, such as "Panel/Title", refers to the same child again.
    bool isRemoved = child.IsNull(), isPath = path.find('/') != path.npos;
    startIndex = isRemoved || isPath ? mergedIndex : mergedIndex + 1;
  }
  SetChildren(object, std::move(siblings));
}

size_t TemplateExpander::MergeChild(std::vector<Json>& siblings, std::string_view path, JsonView overlay,
                                    size_t startIndex) const {
  std::string_view childName = path.substr(0, path.find('/'));
  // Find the child. An overlay without a name changes the next child, whatever its name is.
  size_t index = startIndex;
  while (index < siblings.size() && (childName.empty() || siblings[index]["name"].RawText() != childName)) index++;

  if (childName.size() < path.size()) {
    if (index == siblings.size()) throw JsonError("there is no child \"" + std::string(childName) + "\"");
    MergeDescendant(siblings[index], path.substr(childName.size() + 1), overlay);
  } else if (!overlay.IsNull()) {
    if (index == siblings.size()) siblings.push_back(Json::Object());
    Json child = Merge(std::move(siblings[index]), overlay);
    if (!childName.empty()) child.Set("name", Json(childName));
    else if (child["name"].IsAbsent()) child.Set("name", Json("Object"));
    siblings[index] = std::move(child);
  } else if (index < siblings.size()) {
    siblings.erase(siblings.begin() + std::ptrdiff_t(index));
  }
  return index;
}

void TemplateExpander::MergeDescendant(Json& object, std::string_view path, JsonView overlay) const {
  std::vector<Json> children = ChildrenOf(object);
  MergeChild(children, path, overlay);
  SetChildren(object, std::move(children));
}

// Passes an argument to a template: sets the field at the path `field` to `value`. For example,
// "Panel/Label/Text.Value" is the Value field of the Text component on the descendant Panel/Label.
void TemplateExpander::MergeArgument(Json& object, std::string_view field, JsonView value) const {
  std::string_view lastSegment = LastSegment(field);
  std::string_view key = lastSegment.substr(0, lastSegment.find('.'));  // A component, or a property such as "active".
  Json keyValue(value);
  if (key.size() < lastSegment.size()) keyValue = Json::Object({{lastSegment.substr(key.size() + 1), Json(value)}});
  Json overlay = Json::Object({{key, std::move(keyValue)}});
  if (lastSegment.size() == field.size()) object = Merge(std::move(object), overlay);
  else MergeDescendant(object, field.substr(0, field.size() - lastSegment.size() - 1), overlay);
}

}  // namespace Engine
