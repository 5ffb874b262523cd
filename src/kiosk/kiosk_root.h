#pragma once

#include <array>
#include <limits>
#include <memory>

#include "data/user.h"
#include "engine/core/input.h"
#include "engine/core/object.h"
#include "ui/event.h"

namespace App::Kiosk {

// What a player holds in their hands: six buttons. Some have lights that say which of them do something now.
class VyxOMatController : public Engine::Component {
public:
  using ButtonStates = std::array<bool, 6>;
  Event<int> OnButtonPressed;  // 0 to 5, also when one comes up again or repeats: whoever listens sorts that out.

  virtual void SetButtonsStates(const ButtonStates& /*usable*/) {}
  virtual void SetEnergy(int /*full*/) {}
};

// A row of keys: Q to Y, or Z to N, as they lie on an American keyboard. Both turn the speed of the game with plus and
// minus; ten seconds after the last of these it is the usual one again. Keys have no lights.
class VyxOMatKeyboardController final : public VyxOMatController {
public:
  void Init(int playerIndex);
  void Frame() override;

private:
  std::array<Engine::Key, 6> keyMapping = {};
  double speedResetTime = std::numeric_limits<double>::infinity();
};

// On a label with the letter of such a key: it says what stands on this keyboard's one.
class VyxOMatKeyCap final : public Engine::Component {
public:
  void Created() override;
};

// Two people at one screen and one keyboard, without a server: it gives the game's services a player who owns every
// card, and opens the choice of teams.
class VyxOMatRoot final : public Engine::Component {
public:
  static Ref<VyxOMatRoot> Instance();

  std::array<Ref<VyxOMatController>, 2> Players;
  Usr::User& User() { return *user; }

  void Created() override;

private:
  void MakePlayer();
  void OnUiEvent(const Lib::Ui::Evt::Event& event);

  std::unique_ptr<const Db::Data> data;
  Usr::Data::UserProfile profile;
  std::unique_ptr<Usr::User> user;
};

// Whom the first player fights, with the second player's cards.
Usr::Data::UserInfo VyxOMatDummyEnemy(std::vector<Usr::Data::PublicUnit> team);

}  // namespace App::Kiosk
