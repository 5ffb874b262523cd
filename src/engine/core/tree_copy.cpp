/*
 * Duplicates object trees in two passes. The first creates the objects and components, records
 * each component pair and leaves in each original a pointer to its copy. The second copies the
 * component fields, at a time when CopiedObject and CopiedComponent can translate an original into
 * its copy. Those pointers are state inside the originals, so they are meaningful only while the
 * constructor runs.
 */
#include "engine/core/tree_copy.h"

#include "engine/core/lifecycle.h"

namespace Engine {

TreeCopy::TreeCopy(const std::vector<Object*>& originals) {
  // Until the end of this function, each original points to its copy, so that references can be redirected to it.
  struct CopyPointerReset {
    const std::vector<Object*>& originals;
    // As a destructor, this also runs if copying throws, so no original keeps a pointer to a copy.
    ~CopyPointerReset() {
      for (Object* original : originals) ResetCopyPointers(*original);
    }
  } reset{originals};
  for (Object* root : originals) Copies.push_back(Copy(*root, nullptr));
  // Copy the fields only once all copies exist, because references within the trees have to refer to the copies.
  for (auto [original, copy] : components) {
    const Fields& fields = original->type->GetFields();
    if (!fields.All().empty()) fields.Copy(copy->type->Record(*copy), original->type->Record(*original));
  }
}

Object* TreeCopy::Copy(Object& original, Object* parent) {
  auto* newObject = new Object(original.Name, /*isTemplate*/ false);
  original.copy = newObject;
  // A copy of a copy refers to the template itself, not to the object in between.
  newObject->origin = original.isTemplate ? &original : original.origin;
  newObject->Tag = original.Tag;
  newObject->Layer = original.Layer;
  newObject->isActiveSelf = original.isActiveSelf;
  newObject->parent = parent;
  newObject->position = original.position;
  newObject->rotation = original.rotation;
  newObject->scale = original.scale;
  newObject->hooks = original.hooks;
  newObject->components.reserve(original.components.size());
  for (Component* component : original.components) {
    // Its copy pointer stays null, so CopiedComponent returns the original for it.
    if (component->isMarkedForDestruction) continue;
    Component* componentCopy = Lifecycle::MakeComponent(*newObject, *component->type);
    componentCopy->isEnabled = component->isEnabled;
    component->copy = componentCopy;
    components.push_back({component, componentCopy});
  }
  newObject->children.reserve(original.children.size());
  for (Object* child : original.children) {
    if (!child->isMarkedForDestruction) newObject->children.push_back(Copy(*child, newObject));
  }
  return newObject;
}

void TreeCopy::ResetCopyPointers(Object& original) {
  original.copy = nullptr;
  for (Component* component : original.components) component->copy = nullptr;
  for (Object* child : original.children) ResetCopyPointers(*child);
}

// An object outside the copied trees has no copy and is returned as it is.
Object* CopiedObject(Object* original) { return original->copy ? original->copy : original; }
Component* CopiedComponent(Component* original) { return original->copy ? original->copy : original; }

}  // namespace Engine
