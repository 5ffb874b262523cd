/*
 * Keeps at most one instance of a listed template as a child of the owner. Created clears the
 * owner's children, so it has to run before the first Instantiate, whose new object it would
 * otherwise destroy too.
 */
#include "battle/view/object_list.h"

#include "engine/core/random.h"
#include "figure/placement.h"
#include "motion/sorting.h"
#include "motion/visual_utils.h"
#include "res/resource_manager.h"

namespace App::Vis::Library {

void ObjectList::Created() {
  for (const Ref<Engine::Object>& child : Owner()->Children()) child->Destroy();
}

void ObjectList::Instantiate(int index) {
  // An index outside the list throws std::out_of_range, also a negative one, which becomes a huge
  // size_t.
  Ref<Engine::Object> original = Objects.at(size_t(index));
  // An empty entry leaves the previous object in place, because this return comes before the old
  // instance is destroyed.
  if (!original) return;
  Lib::Res::ResourceManager& resources = *Lib::Res::ResourceManager::Current();
  if (ActiveInstance) resources.DestroyGameObject(ActiveInstance);
  ActiveInstance = resources.Instantiate(original);
  ActiveInstance->SetParent(Owner(), Engine::KeepTransform::Local);
  ActiveInstance->SetLocalPosition({});
  // If the object has a pivot, for example at its foot, place the pivot here instead of the object's origin.
  if (Ref<Pivot> pivot = ActiveInstance->Get<Pivot>()) pivot->SetPosition(Owner()->Position());
  if (Ref<Lib::Vis::SortingLayer> layer = Owner()->FindInParents<Lib::Vis::SortingLayer>()) layer->Apply();
  Lib::Vis::Utils::SetSortingOrderOffset(SortingOrderOffset, *ActiveInstance);
}

void ObjectList::InstantiateRandom() {
  if (!Objects.empty()) Instantiate(Engine::Random.Int(int(Objects.size())));
}

}  // namespace App::Vis::Library
