#pragma once

#include "clans/clan_chest_event.h"

namespace App::Ui {

class ActiveClanController;

// The page on which a clan's events lie. The common chest is the only one there is.
class ClanEventController final : public Engine::Component {
public:
  RequiredRef<Engine::Object> PnlContent;
  RequiredRef<Engine::Object> BookmarkButton;  // Gone while there is nothing to see.
  RequiredRef<Engine::Object> ChestEventPrefab;
  FIELDS(PnlContent, BookmarkButton, ChestEventPrefab)

  Ref<App::Ui::ActiveClanController> ActiveClanController;

  void Init(App::Ui::ActiveClanController& clan) { ActiveClanController = &clan; }
  void OnClanInfoLoaded();
  void Open();
  void OnLanguageChanged();
  void Close();
  bool IsShown() const;  // Whether its page is open.

private:
  Ref<ClanChestEventController> chest;  // None before the page was first seen.
};

}  // namespace App::Ui
