#include "cards/unit_description.h"

#include <algorithm>

#include "cards/time_to_read.h"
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

void UnitDescription::OpenDescription() {
  Engine::CancelCalls(*this);  // The tap before may want to close it.
  openedAt = Engine::Time.Now;
  DescriptionPanel->SetActive(true);
}

void UnitDescription::OnPointerUp(const Engine::PointerEvent&) {
  CloseOnceRead(this, openedAt, [this] { CloseDescription(); });
  if (HasTold(id)) return;
  std::vector<std::string> seen = NewUnitsHelper::GetSeenHeroesDesc();
  seen.push_back(id);
  NewUnitsHelper::Save(KvUiConfig::DataKey::SeenHeroDescription, seen);
  InfoGlow->SetActive(false);
}

}  // namespace App::Ui
