#pragma once

#include "clans/clan_window_controller.h"
#include "engine/canvas/slider.h"
#include "engine/canvas/text_field.h"
#include "ui_common/small_widgets.h"

namespace App::Ui {

// Searches for clans by name, number of members and trophies. The results replace the list of suggested clans.
class SearchClanController final : public ClanWindowController {
public:
  RequiredRef<Engine::TextField> SearchClanNameInputField;
  RequiredRef<Lib::Ui::Comp::CButton> BtnSearchClan;
  RequiredRef<SwitchController> ShowAdvancedOptions;
  RequiredRef<Engine::Object> AdvancedOptions;
  RequiredRef<Engine::TextField> MembersInputField;
  RequiredRef<Engine::Slider> MembersSlider;
  RequiredRef<Engine::TextField> TrophiesInputField;
  FIELDS_WITH_BASE(ClanWindowController, SearchClanNameInputField, BtnSearchClan, ShowAdvancedOptions, AdvancedOptions,
                   MembersInputField, MembersSlider, TrophiesInputField)

  void Open(ClansContentController& clans);
  void Created() override;

private:
  void Search();
};

}  // namespace App::Ui
