#pragma once

#include "clans/clan_window_controller.h"
#include "engine/canvas/slider.h"
#include "engine/canvas/text_field.h"
#include "kit/small_widgets.h"

namespace App::Ui {

// Looks for clans by their name, and by how many people and trophies they have. What it finds takes the list's place.
class SearchClanController final : public ClanWindowController {
public:
  Must<Engine::TextField> SearchClanNameInputField;
  Must<Lib::Ui::Comp::CButton> BtnSearchClan;
  Must<SwitchController> ShowAdvancedOptions;
  Must<Engine::Object> AdvancedOptions;
  Must<Engine::TextField> MembersInputField;
  Must<Engine::Slider> MembersSlider;
  Must<Engine::TextField> TrophiesInputField;
  FIELDS_AFTER(ClanWindowController, SearchClanNameInputField, BtnSearchClan, ShowAdvancedOptions, AdvancedOptions,
               MembersInputField, MembersSlider, TrophiesInputField)

  void Open(ClansContentController& clans);
  void Created() override;

private:
  void Search();
};

}  // namespace App::Ui
