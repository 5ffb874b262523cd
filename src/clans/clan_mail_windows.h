#pragma once

#include "cards/card_controller.h"
#include "engine/canvas/label.h"
#include "inbox/message_windows.h"
#include "ui/window.h"

// Windows for inbox messages about the player's clan.
namespace App::Ui {

// Tells the player that they have become the clan's leader, or that they have been removed from the clan.
class ClanMessageController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnOK;
  RequiredRef<Engine::Label> LblTitle, LblMsg1, LblMsg2, LblClanName;
  RequiredRef<Engine::Image> ImgClanFlag;
  FIELDS_WITH_BASE(WindowController, BtnOK, LblTitle, LblMsg1, LblMsg2, LblClanName, ImgClanFlag)

  using WindowController::Init;
  void Init(const std::any& param) override;  // Expects a ClamMsgData.
};

// Tells the player that the clan chest is ready. The OK button opens the lobby's clan section.
class ClanChestMessageController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnOK;
  FIELDS_WITH_BASE(WindowController, BtnOK)

  using WindowController::Init;
  void Init(const std::any& param) override;  // Expects a ClanChestMsgData.
};

// Shows the cards that the player received in response to a request, and who donated them.
class ClanDonationWindowController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnOk;
  RequiredRef<Engine::Label> LblCardsReceived;
  RequiredRef<Engine::Image> ImgBarFill;
  RequiredRef<Engine::Object> PnlCard;
  RequiredRef<Engine::Object> PnlDonors;  // Its first child is the template for a donor's line.
  FIELDS_WITH_BASE(WindowController, BtnOk, LblCardsReceived, ImgBarFill, PnlCard, PnlDonors)

  void Destroyed() override;
  using WindowController::Init;
  void Init(const std::any& param) override;  // Expects a DonationParams.

private:
  void ShowCard(const std::string& id, int count);
  Ref<CardController> card;
};

}  // namespace App::Ui
