#pragma once

#include "clans/clan_chest_event.h"

namespace App::Ui {

class ActiveClanController;

// The page on which a clan's events lie. The common chest is the only one there is.
class ClanEventController final : public Engine::Component {
public:
  Ref<Engine::Object> PnlContent;
  Ref<Engine::Object> BookmarkButton;  // Gone while there is nothing to see.
  Ref<Engine::Object> ChestEventPrefab;
  FIELDS(Required(PnlContent), Required(BookmarkButton), Required(ChestEventPrefab))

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
