#pragma once

namespace App::Ui {

class CardsContentController;

// Turns from one of the player's teams to the next, with which they fight from now on. A changed one is saved first.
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
