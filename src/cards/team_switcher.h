#pragma once

namespace App::Ui {

class CardsContentController;

// Switches to another of the player's teams, which is then used in battles. If the old team has changed, it is saved
// first.
class TeamSwitcher {
public:
  explicit TeamSwitcher(CardsContentController& editor) : editor(editor) {}

  void OnSwitchTeamClick(bool next);
  void SwitchToTeam(int teamIndex);

private:
  void SwitchTeams(bool next);
  void PopTeam();
  void AddTeam(int teamIndex);

  CardsContentController& editor;
};

}  // namespace App::Ui
