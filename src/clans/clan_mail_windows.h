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
  Ref<Lib::Ui::Comp::CButton> BtnOK;
  Ref<Engine::Label> LblTitle, LblMsg1, LblMsg2, LblClanName;
  Ref<Engine::Image> ImgClanFlag;
  FIELDS_AFTER(WindowController, Required(BtnOK), Required(LblTitle), Required(LblMsg1), Required(LblMsg2),
               Required(LblClanName), Required(ImgClanFlag))

  using WindowController::Init;
  void Init(const std::any& param) override;  // A ClamMsgData.
};

// The clan's chest is ready. It leads there.
class ClanChestMessageController final : public Lib::Ui::WindowController {
public:
  Ref<Lib::Ui::Comp::CButton> BtnOK;
  FIELDS_AFTER(WindowController, Required(BtnOK))

  using WindowController::Init;
  void Init(const std::any& param) override;  // A ClanChestMsgData.
};

// The cards that the player asked for, and who gave them.
class ClanDonationWindowController final : public Lib::Ui::WindowController {
public:
  Ref<Lib::Ui::Comp::CButton> BtnOk;
  Ref<Engine::Label> LblCardsReceived;
  Ref<Engine::Image> ImgBarFill;
  Ref<Engine::Object> PnlCard;
  Ref<Engine::Object> PnlDonators;  // Its first child is the line of a donor.
  FIELDS_AFTER(WindowController, Required(BtnOk), Required(LblCardsReceived), Required(ImgBarFill), Required(PnlCard),
               Required(PnlDonators))

  void Destroyed() override;
  using WindowController::Init;
  void Init(const std::any& param) override;  // A DonationParams.

private:
  void ShowCard(const std::string& id);
  Ref<CardController> card;
};

}  // namespace App::Ui
