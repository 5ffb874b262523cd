/*
 * Turns JSON files into template object trees and copies those trees into the scene. Loading has
 * two cached stages: LoadText expands a file together with what it inherits, then Load has a
 * TemplateReader build the objects and read their fields. The order matters, because both
 * inheritance and references can lead back to a template that is still loading. Problems with a
 * single member or field are collected in `Problems` and loading goes on, while text that can't be
 * parsed or that inherits from itself throws. Scenes and instances are made by copying the
 * finished tree, so the loaded template stays as it is.
 */
#include "engine/core/templates.h"

#include <algorithm>
#include <ranges>

#include "engine/core/layers.h"
#include "engine/core/lifecycle.h"
#include "engine/core/template_expander.h"
#include "engine/core/template_requirements.h"
#include "engine/core/tree_copy.h"
#include "engine/core/world.h"
#include "engine/system/log.h"

namespace Engine {

// Creates a template's objects from its full form (see TemplateExpander). All objects are created before any references
// are read, so that references can point to any of them.
class TemplateReader {
public:
  TemplateReader(Templates& templates, std::string_view path) : templates(templates), path(path) {}

  Object* BuildTree(JsonView text) { return BuildTree(text, nullptr); }
  // Requirements are checked in a second loop, after the fields of all components are set, because
  // a component may pass its own references to the checks, such as the animator given to Trigger.
  void ReadFields() {
    for (const PendingComponent& pending : pendingComponents) ReadFields(pending);
    for (const PendingComponent& pending : pendingComponents) {
      const Component& component = *pending.component;
      TemplateRequirements needs(*component.Owner(), [&](const std::string& problem) {
        ReportProblem(*component.Owner(), component.Class().Name + ": " + problem);
      });
      component.DeclareRequirements(needs);
    }
  }

private:
  // A component whose fields haven't been read yet.
  struct PendingComponent {
    Component* component;
    // Points into the expanded text that `Templates::texts` keeps, so that text has to stay in
    // place until ReadFields is done.
    JsonView fields;
    // Fields that are set by shorthands. They override the values in `fields`.
    std::vector<std::pair<std::string_view, JsonView>> shorthands;
  };

  Object* BuildTree(JsonView text, Object* parent) {
    auto* object = new Object(text["name"].Text(), /*isTemplate*/ true);
    object->parent = parent;
    if (parent) parent->children.push_back(object);
    // Create the components first, because shorthands such as "size" set their fields.
    for (bool isComponent : {true, false}) {
      for (auto [name, member] : text) {
        // Component names begin with a capital letter.
        if ((name[0] >= 'A' && name[0] <= 'Z') != isComponent) continue;
        // Catching errors per member means that a bad one is reported and the members after it are
        // still read.
        try {
          if (isComponent) {
            AddComponents(*object, name, member);
          } else if (name == "children") {
            for (auto [index, child] : member) BuildTree(child, object);
          } else {
            SetProperty(*object, name, member);
          }
        } catch (Error& error) {
          ReportProblem(*object, std::string(name) + ": " + error.what());
        }
      }
    }
    return object;
  }

  // A word that matches no branch has no effect. "name" normally ends up here that way, as the
  // constructor has already used it. A single number for "scale" applies to x and y only: 2
  // becomes (2, 2, 1).
  void SetProperty(Object& object, std::string_view word, JsonView value) {
    if (word == "tag") object.Tag = value.Text();
    else if (word == "layer") object.Layer = LayerIndex(value.Text());
    else if (word == "active") object.isActiveSelf = value.Bool();
    else if (word == "at") TypeOf<Vector3>().Read(&object.position, value, {});
    else if (word == "turn") object.rotation = value.Float();
    else if (word == "scale" && value.IsNumber()) object.scale = {value.Float(), value.Float(), 1};
    else if (word == "scale") ReadScale(object, value);
    else if (auto found = templates.shorthands.find(std::string(word)); found != templates.shorthands.end()) {
      const auto& [type, field] = found->second;
      PendingComponent* pending = FindPending(object, type);
      // A shorthand can bring in its component: "size" on an object without a "Rectangle" adds one
      // with no other fields. The pointer into `pendingComponents` is valid only until the next
      // component is added, so it is used right away.
      if (!pending && AddComponent(object, type, {})) pending = &pendingComponents.back();
      if (pending) pending->shorthands.emplace_back(field, value);
    }
  }

  // Returns the last component of this class on the object, or null.
  PendingComponent* FindPending(const Object& object, std::string_view type) {
    // The list holds components of the whole tree, so the owner has to match too. Searching
    // backwards means that if an object has two components of a class, a shorthand sets the field
    // of the later one.
    for (PendingComponent& pending : std::views::reverse(pendingComponents)) {
      const Component& component = *pending.component;
      if (component.Owner() == &object && component.Class().Name == type) return &pending;
    }
    return nullptr;
  }

  // With two coordinates, z becomes 1: [2, 3] gives (2, 3, 1), while [2, 3, 4] keeps its 4.
  void ReadScale(Object& object, JsonView value) {
    TypeOf<Vector3>().Read(&object.scale, value, {});
    if (value.Size() == 2) object.scale.z = 1;
  }

  void AddComponents(Object& object, std::string_view name, JsonView value) {
    // A list adds one component per entry, so two entries give two components of the same class
    // and an empty list gives none.
    if (value.IsList()) {
      for (size_t i = 0; i < value.Size(); i++) AddComponent(object, name, value[i]);
    } else {
      AddComponent(object, name, value);
    }
  }

  Component* AddComponent(Object& object, std::string_view name, JsonView fields) {
    const ComponentClass* type = World::Current().Classes.Find(name);
    if (!type) {
      ReportProblem(object, "there is no component class \"" + std::string(name) + "\"");
      return nullptr;
    }
    // Null is accepted and stands for a component without settings. The offending value is cut to
    // 60 characters to keep the message short.
    if (!fields.IsNull() && !fields.IsObject())
      throw JsonError("expected the component's fields, found " + fields.Write().substr(0, 60));
    Component* component = Lifecycle::MakeComponent(object, *type);
    pendingComponents.push_back({component, fields, {}});
    return component;
  }

  // Handles its own errors, so that one bad field doesn't keep the component's other fields from
  // being read. "enabled" is tested first and therefore takes precedence over a declared field of
  // that name.
  void ReadField(Component& component, std::string_view name, JsonView value) {
    const Field* field = component.Class().GetFields().Find(name);
    try {
      if (name == "enabled") component.isEnabled = value.Bool();
      else if (field)
        field->Type->Read(field->AddressIn(component.Class().Record(component)), value, {.ShouldRejectUnknown = true});
      else throw JsonError("there is no such field");
    } catch (Error& error) {
      ReportProblem(*component.Owner(), component.Class().Name + "." + std::string(name) + ": " + error.what());
    }
  }

  void ReadFields(const PendingComponent& pending) {
    Component& component = *pending.component;
    Object& object = *component.Owner();
    ReferenceScope scope(object);
    for (auto [name, value] : pending.fields) ReadField(component, name, value);
    for (auto [name, value] : pending.shorthands) ReadField(component, name, value);

    const Fields& fields = component.Class().GetFields();
    for (const Field& field : fields.All()) {
      // Compares the fields that were found, not their names, so any name that Find accepts for a
      // field counts as a mention.
      bool isMentioned = false;
      for (auto [name, value] : pending.fields) isMentioned |= fields.Find(name) == &field;
      for (auto [name, value] : pending.shorthands) isMentioned |= fields.Find(name) == &field;
      void* value = field.AddressIn(component.Class().Record(component));
      auto* reference = dynamic_cast<const AutoBindable*>(field.Type);
      // A reference that isn't set in the template refers to the object with the field's name.
      if (reference && !isMentioned) reference->Bind(value, object, field.Name);
      if (!field.IsRequired) continue;
      // Runs after binding, so a required reference is missing only if it is still empty, even if
      // the template mentions it. Other fields only need to be mentioned: an explicit 0 is enough.
      bool isMissing = reference ? reference->IsEmpty(value) : !isMentioned;
      if (isMissing) ReportProblem(object, component.Class().Name + "." + std::string(field.JsonName) + " is missing");
    }
  }

  void ReportProblem(const Object& object, const std::string& problem) {
    templates.Problems.push_back(std::string(path) + ": " + object.Path() + ": " + problem);
    Log(Severity::Error, templates.Problems.back());
  }

  Templates& templates;
  // Doesn't own its text. Load declares `name` before the reader so that the string outlives it.
  std::string_view path;
  std::vector<PendingComponent> pendingComponents;
};

Templates::~Templates() {
  for (auto& [path, root] : loadedTemplates) Lifecycle::DeleteTree(*root);
}

// Adding a word again replaces its earlier meaning. Words have to be added before the templates
// that use them are loaded, because the expander asks for them and its result is cached.
void Templates::AddShorthand(std::string_view word, std::string_view component, std::string_view field) {
  shorthands[std::string(word)] = {std::string(component), std::string(field)};
}

// An entry in `texts` is either finished or null while it is being expanded. If A inherits from B
// and B from A, the call for A stores null, expanding it calls LoadText for B, and that calls
// LoadText for A again, which finds the null and throws.
const Json* Templates::LoadText(std::string_view path) {
  std::string name(path);
  if (auto found = texts.find(name); found != texts.end()) {
    if (!found->second) throw Error(name + " is based on itself");
    return found->second.get();
  }
  Assets& assets = World::Current().Assets;
  if (!assets.Has(path, ".json")) return nullptr;
  texts[name] = nullptr;  // Marks the template as in progress, to detect circular inheritance.
  try {
    TemplateExpander expander([this](std::string_view other) { return LoadText(other); },
                              [this](std::string_view word) { return shorthands.contains(std::string(word)); },
                              [](std::string_view component, std::string_view base) {
                                const ComponentRegistry& classes = World::Current().Classes;
                                const ComponentClass *componentClass = classes.Find(component),
                                                     *baseClass = classes.Find(base);
                                // A name without a registered class is never a kind of anything,
                                // and the expander then treats the two as unrelated.
                                return componentClass && baseClass && componentClass->IsKindOf(*baseClass);
                              });
    Json text = Json::Parse(assets.Read(path, ".json"), name);
    // Uses the part after the last slash: "Prefabs/Ui/Tooltip" gives "Tooltip". Without a slash,
    // `rfind` returns npos, adding 1 wraps to 0, and the whole path is used. This happens before
    // expansion, so the template has a name of its own when it is merged with what it inherits.
    if (text["name"].IsAbsent()) text.Set("name", Json(std::string_view(name).substr(name.rfind('/') + 1)));
    texts[name] = std::make_unique<Json>(expander.Expand(text));
  } catch (Error& error) {
    // Removes the null marker. Otherwise the next attempt would report circular inheritance
    // instead of the real error.
    texts.erase(name);
    if (std::string_view(error.what()).starts_with(name)) throw;  // The message already contains the path.
    throw Error(name + ": " + error.what());
  }
  return texts[name].get();
}

// While a template's fields are being read, a nested Load of the same path returns its root early:
// all objects exist by then, but some fields may not be set yet.
Ref<Object> Templates::Load(std::string_view path) {
  if (Object** loadedRoot = loadedTemplates.Find(path)) return *loadedRoot;
  const Json* json = LoadText(path);
  if (!json) return nullptr;
  std::string name(path);
  TemplateReader reader(*this, name);
  Object* root = loadedTemplates.Set(name, reader.BuildTree(*json));
  // The template has to be in `loadedTemplates` by now, because its fields may refer to templates that refer back to
  // it.
  reader.ReadFields();
  return root;
}

const std::vector<std::string>& Templates::CheckAll() {
  Assets& assets = World::Current().Assets;
  for (const char* folder : {"Prefabs/", "Widgets/", "Scenes/", "Animations/"}) {
    for (const std::string& path : assets.List(folder, ".json")) {
      // A file that throws is recorded and the next one is still checked. The result also includes
      // problems found before this call.
      try {
        if (path.starts_with("Animations/")) assets.Load<Animation>(path);
        else Load(path);
      } catch (std::exception& error) {
        Problems.push_back(error.what());
        Log(Severity::Error, error.what());
      }
    }
  }
  return Problems;
}

// Counts objects by the template object they came from, then keeps only the counts of template
// roots. Copies of inner objects are thus left out, as are templates with no copies.
std::map<std::string, int> Templates::LiveCopies() const {
  std::unordered_map<const Object*, int> copyCounts;
  // A lambda can't refer to itself by name, so it gets itself as `self` in order to recurse.
  auto count = [&](auto& self, const std::vector<Ref<Object>>& objects) -> void {
    for (const Ref<Object>& object : objects) {
      if (Ref<Object> origin = object->Origin()) copyCounts[origin.Get()]++;
      self(self, object->Children());
    }
  };
  count(count, World::Current().Roots());
  std::map<std::string, int> copies;
  for (const auto& [path, root] : loadedTemplates) {
    if (auto found = copyCounts.find(root); found != copyCounts.end()) copies[path] = found->second;
  }
  return copies;
}

void Templates::CreateScene(std::string_view path) {
  Ref<Object> scene = Load(path);
  if (!scene) throw Error("there is no scene " + std::string(path));
  // Copies the children of the scene's root, not the root, so they become top-level objects.
  // Passing them all in one call is what lets every object exist before Created runs.
  Lifecycle::Current().AddToScene(TreeCopy(ChildrenOf(*scene)).Copies, nullptr);
}

Ref<Object> Instantiate(const Ref<Object>& original, Ref<Object> parent) {
  // The parent is checked before the copy is made, so nothing has to be deleted if this throws.
  Object* parentObject = Lifecycle::ResolveParent(parent);
  if (parentObject && parentObject->IsTemplate())
    throw Error("can't put a copy into the template " + parentObject->Path());
  Object* copy = TreeCopy({&*original}).Copies[0];
  Lifecycle::Current().AddToScene({copy}, parentObject);
  return copy;
}

Ref<Object> Instantiate(const Ref<Object>& original, Vector3 position) {
  Object* copy = TreeCopy({&*original}).Copies[0];
  // Set before the copy enters the scene, so Created already sees the final position. Without a
  // parent, local and world position are the same.
  copy->SetLocalPosition(position);
  Lifecycle::Current().AddToScene({copy}, nullptr);
  return copy;
}

}  // namespace Engine
