/*
 * Builds a summoner for the UI: loads the template at CharPath plus the ID, instantiates the body
 * that its Prototype returns for one star, and lets the Prototype prepare that body.
 */
#include "figure/ui_battle_factory.h"

#include <fmt/format.h>

#include "figure/prototype.h"
#include "res/resource_manager.h"
#include "ui/ui_context.h"

namespace App::Vis {

Ref<Engine::Object> UiBattleFactory::CreateCharacter(const std::string& definitionId) {
  Ref<Engine::Object> prefab = Context.ResourceManager->LoadPrefab(Cfg.CharPath + definitionId);
  Ref<Prototype> prototype = prefab ? prefab->Get<Prototype>() : nullptr;
  // A missing template and a template without a Prototype end in the same Error.
  if (!prototype)
    throw Error(
        fmt::format("can't create the summoner \"{0}\": there is no prototype {1}{0}", definitionId, Cfg.CharPath));
  Ref<Engine::Object> figure = Context.ResourceManager->Instantiate(prototype->GetBattleVisual(/*stars*/ 1));
  figure->Name = definitionId;
  prototype->PrepareFigure(*figure);
  return figure;
}

}  // namespace App::Vis
