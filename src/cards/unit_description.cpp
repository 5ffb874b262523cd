#include "cards/unit_description.h"

#include <algorithm>

#include "kit/card_memory.h"
#include "ui/kv_ui_config.h"

namespace App::Ui {

namespace NewUnitsHelper = Data::NewUnitsHelper;

static bool HasTold(const std::string& id) {
  std::vector<std::string> seen = NewUnitsHelper::GetSeenHeroesDesc();
  return std::ranges::find(seen, id) != seen.end();
}

void UnitDescription::Init(const Db::UnitDefinition& def, const std::string& desc) {
  id = def.PrototypeId;
  bool isSpell = def.UnitType == "Spell";
  CloseDescription();
  Owner()->SetActive(!isSpell);
  SpellBox->SetActive(isSpell);
  (isSpell ? SpellDescription : Description)->SetText(desc);
  if (!isSpell) InfoGlow->SetActive(!HasTold(id));
}

void UnitDescription::OnPointerUp(const Engine::PointerEvent&) {
  CloseDescription();
  if (HasTold(id)) return;
  std::vector<std::string> seen = NewUnitsHelper::GetSeenHeroesDesc();
  seen.push_back(id);
  NewUnitsHelper::Save(KvUiConfig::DataKey::SeenHeroDescription, seen);
  InfoGlow->SetActive(false);
}

}  // namespace App::Ui
