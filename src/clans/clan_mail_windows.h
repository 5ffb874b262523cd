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
  Must<Lib::Ui::Comp::CButton> BtnOK;
  Must<Engine::Label> LblTitle, LblMsg1, LblMsg2, LblClanName;
  Must<Engine::Image> ImgClanFlag;
  FIELDS_AFTER(WindowController, BtnOK, LblTitle, LblMsg1, LblMsg2, LblClanName, ImgClanFlag)

  using WindowController::Init;
  void Init(const std::any& param) override;  // A ClamMsgData.
};

// The clan's chest is ready. It leads there.
class ClanChestMessageController final : public Lib::Ui::WindowController {
public:
  Must<Lib::Ui::Comp::CButton> BtnOK;
  FIELDS_AFTER(WindowController, BtnOK)

  using WindowController::Init;
  void Init(const std::any& param) override;  // A ClanChestMsgData.
};

// The cards that the player asked for, and who gave them.
class ClanDonationWindowController final : public Lib::Ui::WindowController {
public:
  Must<Lib::Ui::Comp::CButton> BtnOk;
  Must<Engine::Label> LblCardsReceived;
  Must<Engine::Image> ImgBarFill;
  Must<Engine::Object> PnlCard;
  Must<Engine::Object> PnlDonators;  // Its first child is the line of a donor.
  FIELDS_AFTER(WindowController, BtnOk, LblCardsReceived, ImgBarFill, PnlCard, PnlDonators)

  void Destroyed() override;
  using WindowController::Init;
  void Init(const std::any& param) override;  // A DonationParams.

private:
  void ShowCard(const std::string& id, int coming);
  Ref<CardController> card;
};

}  // namespace App::Ui
