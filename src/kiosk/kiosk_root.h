#pragma once

#include <array>
#include <limits>
#include <memory>

#include "data/user.h"
#include "engine/core/input.h"
#include "engine/core/object.h"
#include "ui/event.h"

namespace App::Kiosk {

// A player's controller with six buttons. It may have lights that show which buttons can be used.
class VyxOMatController : public Engine::Component {
public:
  using ButtonStates = std::array<bool, 6>;
  // Both pass the index of a button. OnButtonPressed can also be raised when a button is released or auto-repeats, so
  // its handlers have to tolerate extra calls.
  Event<int> OnButtonDown;
  Event<int> OnButtonPressed;

  virtual void SetButtonsStates(const ButtonStates& /*usable*/) {}
  virtual void SetEnergy(int /*full*/) {}
};

// Uses a row of keys as a controller: Q to Y, or Z to N, by their positions on a US keyboard. Plus and minus change the
// game speed, which returns to normal ten seconds after the last change. Keys have no lights.
class VyxOMatKeyboardController final : public VyxOMatController {
public:
  void Init(int playerIndex);
  void Frame() override;

private:
  void ChangeSpeed(bool isFaster);

  std::array<Engine::Key, 6> keyMapping = {};
  double speedResetTime = std::numeric_limits<double>::infinity();
};

// Shows which key to press. Replaces the letter on its label, which refers to a US keyboard, with the letter that the
// same key has on the player's keyboard.
class VyxOMatKeyCap final : public Engine::Component {
public:
  void Created() override;
};

// Starts the mode where two people play against each other on one screen and one keyboard, without a server. Creates a
// player profile with every card, passes it to the game's services, and loads the team selection scene.
class VyxOMatRoot final : public Engine::Component {
public:
  static Ref<VyxOMatRoot> Instance();

  std::array<Ref<VyxOMatController>, 2> Players;
  Usr::User& User() { return *user; }

  void Created() override;

private:
  void CreatePlayer();
  void OnUiEvent(const Lib::Ui::Evt::Event& event);

  std::unique_ptr<const Db::Data> data;
  Usr::Data::UserProfile profile;
  std::unique_ptr<Usr::User> user;
};

// Creates the first player's opponent, with the second player's cards.
Usr::Data::UserInfo VyxOMatDummyEnemy(std::vector<Usr::Data::PublicUnit> team);

}  // namespace App::Kiosk
