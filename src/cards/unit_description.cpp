/*
 * Shows a hero's description while the info button is in use, or a spell's description
 * permanently, and remembers which heroes have been read. Opening registers a close callback with
 * the popover manager, and the end of the touch is reported to the same manager, which decides
 * when to close.
 */
#include "cards/unit_description.h"

#include <algorithm>

#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"

namespace App::Ui {

using Lib::Ui::UiManager;
namespace NewUnitsHelper = Data::NewUnitsHelper;

static bool IsDescriptionSeen(const std::string& id) {
  std::vector<std::string> seen = NewUnitsHelper::GetSeenHeroesDesc();
  return std::ranges::find(seen, id) != seen.end();
}

void UnitDescription::Init(const Db::UnitDefinition& def, const std::string& desc) {
  id = def.PrototypeId;
  bool isSpell = def.UnitType == "Spell";
  // The view can be reused, so a panel left open for the previous unit is closed.
  CloseDescription();
  Owner()->SetActive(!isSpell);
  SpellBox->SetActive(isSpell);
  (isSpell ? SpellDescription : Description)->SetText(desc);
  if (!isSpell) InfoGlow->SetActive(!IsDescriptionSeen(id));
}

void UnitDescription::OpenDescription() {
  UiManager::Current()->PopoverManager.Open(this, [this] { CloseDescription(); });
  DescriptionPanel->SetActive(true);
}

void UnitDescription::OnPointerUp(const Engine::PointerEvent&) {
  UiManager::Current()->PopoverManager.ReleaseTouch(*this);
  if (IsDescriptionSeen(id)) return;
  // Reached only if the id is not in the list yet, so the saved list gets no duplicates.
  std::vector<std::string> seen = NewUnitsHelper::GetSeenHeroesDesc();
  seen.push_back(id);
  NewUnitsHelper::Save(KvUiConfig::DataKey::SeenHeroDescription, seen);
  InfoGlow->SetActive(false);
}

}  // namespace App::Ui
