/*
 * Creates the clan chest page on demand and passes later calls on to it. When a clan has been
 * loaded, the bookmark button is updated and Open may run, which creates the page the first time
 * and refreshes an existing one. Until the page exists, Close and OnLanguageChanged do nothing.
 */
#include "clans/clan_event.h"

#include "clans/active_clan_controller.h"
#include "common/experimentation.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "ui/game.h"

namespace App::Ui {

static bool IsChestEnabled() { return Player().HasFeature(Experimentation::ClanChestEnabled); }

bool ClanEventController::IsShown() const {
  return ActiveClanController->BookmarksCntr->GetActualPageIndex() == ClanBookmarkController::Events;
}

void ClanEventController::OnClanInfoLoaded() {
  BookmarkButton->SetActive(IsChestEnabled());
  // An existing page is refreshed even behind another bookmark, but a missing one is only created
  // if its bookmark is open.
  bool needsUpdate = chest || IsShown();
  if (IsChestEnabled() && needsUpdate) Open();  // Creates the page, or refreshes it if it already exists.
}

void ClanEventController::Open() {
  if (chest) return chest->Refresh();
  Ref<Engine::Object> page = Engine::Instantiate(ChestEventPrefab, PnlContent);
  page->Get<Engine::Rectangle>()->Fill();
  chest = page->Get<ClanChestEventController>();
  chest->Init(*this);
}

void ClanEventController::OnLanguageChanged() {
  if (chest) chest->UpdateTexts();
}

void ClanEventController::Close() {
  if (chest) chest->Close();
}

}  // namespace App::Ui
