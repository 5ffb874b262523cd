#include "arena/league_window.h"

#include <fmt/format.h>

#include <algorithm>

#include "res/resource_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

void LeaguePictures::Show(const Ref<Engine::Object>& container, int leagueIndex) {
  std::string name = "League_" + std::to_string(leagueIndex);
  if (container->ChildCount() > 0 && container->Child(0)->Name == name) return;
  Lib::Res::ResourceManager& resources = *Lib::Res::ResourceManager::Current();
  for (const Ref<Engine::Object>& old : container->Children()) resources.DestroyGameObject(old);
  Ref<Engine::Object> original = resources.LoadPrefab("Prefabs/Ui/Leagues/" + name);
  if (!original) return;  // This league has no emblem.
  Ref<Engine::Object> sign = resources.Instantiate(original);
  sign->Name = name;
  sign->SetParent(container, Engine::KeepTransform::Local);
  sign->Get<Engine::Rectangle>()->Fill();
}

void LeagueWindowController::Init(const std::any& param) {
  const auto& params = std::any_cast<const Params&>(param);
  LeagueName->SetText(params.LeagueName);
  LeagueNumber->SetText(params.LeagueNumber);
  LeaguePictures::Show(LeagueImageContainer, params.LeagueIndex);
  TrophiesCounter->SetText(fmt::format("{} / {}", TextUtils::GetNumberWithSpacing(params.ActualTrophies),
                                       TextUtils::GetNumberWithSpacing(params.NeededTrophies)));
  BarFill->SetFill(GetFill(params.ActualTrophies, params.NeededTrophies, params.MinLeagueTrophies));
}

float LeagueWindowController::GetFill(int actual, int needed, int min) {
  constexpr float smallest = 0.05f;  // A shorter bar would be invisible.
  if (needed <= min || actual <= min) return 0;
  return std::clamp(float(actual - min) / float(needed - min), smallest, 1.0f);
}

}  // namespace App::Ui
