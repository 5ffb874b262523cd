#pragma once

#include "clans/clan_window_controller.h"
#include "engine/canvas/slider.h"
#include "engine/canvas/text_field.h"
#include "kit/small_widgets.h"

namespace App::Ui {

// Looks for clans by their name, and by how many people and trophies they have. What it finds takes the list's place.
class SearchClanController final : public ClanWindowController {
public:
  Ref<Engine::TextField> SearchClanNameInputField;
  Ref<Lib::Ui::Comp::CButton> BtnSearchClan;
  Ref<SwitchController> ShowAdvancedOptions;
  Ref<Engine::Object> AdvancedOptions;
  Ref<Engine::TextField> MembersInputField;
  Ref<Engine::Slider> MembersSlider;
  Ref<Engine::TextField> TrophiesInputField;
  FIELDS_AFTER(ClanWindowController, Required(SearchClanNameInputField), Required(BtnSearchClan),
               Required(ShowAdvancedOptions), Required(AdvancedOptions), Required(MembersInputField),
               Required(MembersSlider), Required(TrophiesInputField))

  void Open(ClansContentController& clans);
  void Created() override;

private:
  void Search();
};

}  // namespace App::Ui
