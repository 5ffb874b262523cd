/*
 * Declares the helper that the versus window creates anew each time it is initialised. The window
 * calls one of the two public Load methods on each refresh, and the smaller public methods
 * afterwards, when a level or the visible team changes.
 */
#pragma once

#include <string>

#include "battle/screens/versus_model.h"
#include "cards/base_card_content_loader.h"

namespace App::Ui {

// A forward declaration is enough here, because the loader only keeps a reference.
class VersusWindowController;

// Fills the versus window with the two teams, and lets the player change the opponent.
class VersusWindowDataLoader final : public Tracked {
public:
  explicit VersusWindowDataLoader(VersusWindowController& versusController) : window(versusController) {}

  void LoadPVE(const Db::Mission& mission);
  void LoadPVP(const Usr::Data::UserInfo& opponent, bool translateEnemyName, const std::string& missionId);

  void SetPlayerLevel();
  void RefreshTeamPower();
  void UpdateDifficultyMeter();
  int GetCurrentPlayerTeamPower() const;

private:
  void LoadPlayer();
  void LoadEnemy(const std::string& name, int level, int power, bool isVip,
                 const Usr::Data::CustomizationConfig& customization,
                 std::span<const Db::EnemyDefinition::EnemyUnit> team);
  void ShowTitle(const Db::Mission& mission);
  std::string GetEnemyName(const std::string& name) const;

  void LoadChangeOpponent();
  void BuyOpponent();
  void WatchAdForOpponent();
  void RequestOpponent(bool adWatched);

  // The window owns this loader, so the reference stays valid for the loader's whole life.
  VersusWindowController& window;
  Db::Cost price;  // The price of another opponent.
  // Set by LoadEnemy and read by UpdateDifficultyMeter. Stays 0 until an enemy has been loaded.
  int enemyTeamPower = 0;
};

}  // namespace App::Ui
