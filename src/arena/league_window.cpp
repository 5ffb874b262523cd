/*
 * Places league emblems and fills in the window that compares the player's trophies with the next
 * league. Init unpacks Params, hands the emblem to LeagueEmblem::Show and gets the length of the
 * bar from GetFill. The emblem's object name records which league is on display, so a repeated
 * call can return early.
 */
#include "arena/league_window.h"

#include <fmt/format.h>

#include <algorithm>

#include "res/resource_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

void LeagueEmblem::Show(const Ref<Engine::Object>& container, int leagueIndex) {
  std::string name = "League_" + std::to_string(leagueIndex);
  if (container->ChildCount() > 0 && container->Child(0)->Name == name) return;
  Lib::Res::ResourceManager& resources = *Lib::Res::ResourceManager::Current();
  for (const Ref<Engine::Object>& previous : container->Children()) resources.DestroyGameObject(previous);
  Ref<Engine::Object> prefab = resources.LoadPrefab("Prefabs/Ui/Leagues/" + name);
  if (!prefab) prefab = resources.LoadPrefab("Prefabs/Ui/Leagues/League_0");
  Ref<Engine::Object> emblem = resources.Instantiate(prefab);
  // The League_0 fallback also gets the requested league's name, so the next call for that league
  // finds it and doesn't load it again.
  emblem->Name = name;
  emblem->SetParent(container, Engine::KeepTransform::Local);
  emblem->Get<Engine::Rectangle>()->Fill();
}

void LeagueWindowController::Init(const std::any& param) {
  const auto& params = std::any_cast<const Params&>(param);
  LeagueName->SetText(params.LeagueName);
  LeagueNumber->SetText(params.LeagueNumber);
  LeagueEmblem::Show(LeagueImageContainer, params.LeagueIndex);
  TrophiesCounter->SetText(fmt::format("{} / {}", TextUtils::GetNumberWithSpacing(params.ActualTrophies),
                                       TextUtils::GetNumberWithSpacing(params.NeededTrophies)));
  BarFill->SetFill(GetFill(params.ActualTrophies, params.NeededTrophies, params.MinLeagueTrophies));
}

float LeagueWindowController::GetFill(int trophies, int neededTrophies, int minTrophies) {
  constexpr float minFill = 0.05f;  // A shorter bar would be invisible.
  // Also rules out a division by zero when both limits are equal.
  if (neededTrophies <= minTrophies || trophies <= minTrophies) return 0;
  // With 380 trophies between limits of 250 and 449, the result is 130 / 199, or about 0.65. With
  // 251 trophies, 1 / 199 is raised to 0.05.
  return std::clamp(float(trophies - minTrophies) / float(neededTrophies - minTrophies), minFill, 1.0f);
}

}  // namespace App::Ui
