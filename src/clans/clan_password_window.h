/*
 * Declares a window that collects a password for a given clan and hands it, with the clan's key,
 * to a callback. The window doesn't check the password or send a request itself.
 */
#pragma once

#include <functional>
#include <string>

#include "engine/canvas/text_field.h"
#include "net/clan_actions.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Asks for the password that is required to join a clan.
class ClanPasswordWindowController final : public Lib::Ui::WindowController {
public:
  struct PasswordData {
    // Only Key and Name are used: the key goes to the callback and the name appears in the prompt.
    Net::Api::ClanOverview Clan;
    std::function<void(const std::string& clanKey, const std::string& password)> OnEnterPassword;
  };

  RequiredRef<Engine::TextField> PasswordInputField;
  RequiredRef<Engine::Label> InfoText;
  RequiredRef<Lib::Ui::Comp::CButton> JoinButton;
  FIELDS_WITH_BASE(WindowController, PasswordInputField, InfoText, JoinButton)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  // A copy, because the join button's handler reads it long after Init has returned.
  PasswordData passData;
};

}  // namespace App::Ui
