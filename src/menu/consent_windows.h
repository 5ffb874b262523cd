#pragma once

#include <string>

#include "engine/canvas/label.h"
#include "ui/window.h"
#include "ui_common/small_widgets.h"
#include "ui_common/web_view_window.h"

// What is between the player and the makers of the game: what they may know, their rules, and letters.
namespace App::Ui {

// Which houses may know of the player: "ConsentSettingsWindow".
class ConsentSettingsController final : public Lib::Ui::WindowController {
public:
  RequiredRef<SwitchController> Setting1;  // Messages on the device.
  RequiredRef<SwitchController> Setting2;  // Which advertisement brought the player.
  RequiredRef<Lib::Ui::Comp::CButton> BtnAgree;
  FIELDS_WITH_BASE(WindowController, Setting1, Setting2, BtnAgree)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnAgreeClick();

  bool hadMessages = false, hadAttribution = false;  // As it opened. An earlier answer may arrive only now.
};

// A document that comes with the game, below "Documents" and the language: "EulaWindow". Its parameter is the file's name.
class EulaController final : public WebViewWindowController {
public:
  RequiredRef<Engine::Label> LblTitle;
  FIELDS_WITH_BASE(WebViewWindowController, LblTitle)
  using WebViewWindowController::Init;
  void Init(const std::any& param) override;
};

// May the game send messages to the device? "PushNotificationWindow".
class PushNotifWindowController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnAgree;
  RequiredRef<Lib::Ui::Comp::CButton> BtnDecline;
  FIELDS_WITH_BASE(WindowController, BtnAgree, BtnDecline)
  void Created() override;

private:
  void Close(bool agreed);
};

// A letter to the makers, with what they need to know about this device: "EmailSupportWindow". Its parameter, if there
// is one, is the message that made the player write.
class EmailSupportController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnSendBug;
  RequiredRef<Lib::Ui::Comp::CButton> BtnSendFeedback;
  RequiredRef<Lib::Ui::Comp::CButton> BtnSendPaymentIssue;
  FIELDS_WITH_BASE(WindowController, BtnSendBug, BtnSendFeedback, BtnSendPaymentIssue)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void SendEmail(std::string_view about);  // "BUG", "ACCOUNT" or "PAYMENT".
  std::string CollectMetaTag() const;

  std::string supportString;
};

}  // namespace App::Ui
