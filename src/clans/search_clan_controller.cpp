/*
 * Turns the search form into a call to the clans handler. Created connects the controls, Open
 * resets the slider's range and value, and a click on the search button runs Search and then
 * closes the window.
 */
#include "clans/search_clan_controller.h"

#include "base/numbers.h"
#include "data/globals.h"
#include "data/user.h"
#include "ui/game.h"

namespace App::Ui {

// Empty text or text that isn't a number counts as 0, so an empty trophies field sets no lower
// bound.
static int ReadNumber(const Engine::TextField& field) { return ParseInt(field.Value()).value_or(0); }

void SearchClanController::Created() {
  ClanWindowController::Created();
  // Switched only reports later changes, so the initial state is applied here.
  AdvancedOptions->SetActive(ShowAdvancedOptions->On());
  ShowAdvancedOptions->Switched.Add(this,
                                    [this](SwitchController& toggle) { AdvancedOptions->SetActive(toggle.On()); });
  // Keep the text field and the slider in sync, but don't change the text while the player is typing.
  MembersInputField->Changed.Add(
      this, [this](const std::string&) { MembersSlider->SetValue(float(ReadNumber(*MembersInputField))); });
  MembersSlider->Changed.Add(this, [this](float value) {
    // The fraction is cut off: 12.7 becomes "12".
    if (!MembersInputField->IsEditing()) MembersInputField->SetValue(std::to_string(int(value)));
  });
  SearchClanNameInputField->SendButton = BtnSearchClan;
  BtnSearchClan->Clicked.Add(this, [this] {
    Search();
    Close();
  });
}

void SearchClanController::Open(ClansContentController& clans) {
  ClanWindowController::Open(clans);
  MembersSlider->Min = 1;
  MembersSlider->Max = float(Player().Data.Globals.ClanMemberLimit);
  MembersSlider->SetValue(1);
}

void SearchClanController::Search() {
  constexpr int minTrophies = 0, maxTrophies = 99'999'999, minMembers = 1, defaultMaxMembers = 30;
  constexpr auto anyCountry = "";
  const std::string& name = SearchClanNameInputField->Value();
  ClansHandler& handler = clansController->Handler;
  // With the options switched off, values entered there earlier are ignored.
  if (!ShowAdvancedOptions->On())
    return handler.OnClanSearch(name, anyCountry, minTrophies, maxTrophies, minMembers, defaultMaxMembers);
  // The slider sets the minimum number of members; the maximum is the clan size limit from the
  // server data.
  handler.OnClanSearch(name, anyCountry, ReadNumber(*TrophiesInputField), maxTrophies, int(MembersSlider->Value()),
                       Player().Data.Globals.ClanMemberLimit);
}

}  // namespace App::Ui
