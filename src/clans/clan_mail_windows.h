#pragma once

#include "cards/card_controller.h"
#include "engine/canvas/label.h"
#include "inbox/message_windows.h"
#include "ui/window.h"

// What the mail has to tell about the player's clan.
namespace App::Ui {

// "You lead this clan now!" or "You're no longer in this clan".
class ClanMessageController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnOK;
  RequiredRef<Engine::Label> LblTitle, LblMsg1, LblMsg2, LblClanName;
  RequiredRef<Engine::Image> ImgClanFlag;
  FIELDS_WITH_BASE(WindowController, BtnOK, LblTitle, LblMsg1, LblMsg2, LblClanName, ImgClanFlag)

  using WindowController::Init;
  void Init(const std::any& param) override;  // A ClamMsgData.
};

// The clan's chest is ready. It leads there.
class ClanChestMessageController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnOK;
  FIELDS_WITH_BASE(WindowController, BtnOK)

  using WindowController::Init;
  void Init(const std::any& param) override;  // A ClanChestMsgData.
};

// The cards that the player asked for, and who gave them.
class ClanDonationWindowController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnOk;
  RequiredRef<Engine::Label> LblCardsReceived;
  RequiredRef<Engine::Image> ImgBarFill;
  RequiredRef<Engine::Object> PnlCard;
  RequiredRef<Engine::Object> PnlDonators;  // Its first child is the line of a donor.
  FIELDS_WITH_BASE(WindowController, BtnOk, LblCardsReceived, ImgBarFill, PnlCard, PnlDonators)

  void Destroyed() override;
  using WindowController::Init;
  void Init(const std::any& param) override;  // A DonationParams.

private:
  void ShowCard(const std::string& id, int coming);
  Ref<CardController> card;
};

}  // namespace App::Ui
