#pragma once

#include "clans/clan_chest_event.h"

namespace App::Ui {

class ActiveClanController;

// The page for clan events. The clan chest is the only event.
class ClanEventController final : public Engine::Component {
public:
  RequiredRef<Engine::Object> PnlContent;
  RequiredRef<Engine::Object> BookmarkButton;  // Hidden if the clan chest is disabled.
  RequiredRef<Engine::Object> ChestEventPrefab;
  FIELDS(PnlContent, BookmarkButton, ChestEventPrefab)

  Ref<App::Ui::ActiveClanController> ActiveClanController;

  void Init(App::Ui::ActiveClanController& clan) { ActiveClanController = &clan; }
  void OnClanInfoLoaded();
  void Open();
  void OnLanguageChanged();
  void Close();
  bool IsShown() const;

private:
  Ref<ClanChestEventController> chest;  // Created when the page is first opened.
};

}  // namespace App::Ui
