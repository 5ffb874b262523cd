#pragma once

#include <string>

#include "engine/canvas/label.h"
#include "ui/window.h"
#include "ui_common/small_widgets.h"
#include "ui_common/web_view_window.h"

// Windows for privacy settings, legal documents and support.
namespace App::Ui {

// "ConsentSettingsWindow": lets players decide which third-party services may use their data.
class ConsentSettingsController final : public Lib::Ui::WindowController {
public:
  RequiredRef<SwitchController> Setting1;  // Push notifications.
  RequiredRef<SwitchController> Setting2;  // Attribution: determines which ad led the player to the game.
  RequiredRef<Lib::Ui::Comp::CButton> BtnAgree;
  FIELDS_WITH_BASE(WindowController, Setting1, Setting2, BtnAgree)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnAgreeClick();

  // The settings when the window was opened. The session's settings may change in the meantime, when the response to an
  // earlier change arrives.
  bool hadMessages = false, hadAttribution = false;
};

// "EulaWindow": shows a bundled document in the current language. Init expects the name of a file in
// "Documents/<language>".
class EulaController final : public WebViewWindowController {
public:
  RequiredRef<Engine::Label> LblTitle;
  FIELDS_WITH_BASE(WebViewWindowController, LblTitle)
  using WebViewWindowController::Init;
  void Init(const std::any& param) override;
};

// "PushNotificationWindow": asks whether the game may send push notifications.
class PushNotifWindowController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnAgree;
  RequiredRef<Lib::Ui::Comp::CButton> BtnDecline;
  FIELDS_WITH_BASE(WindowController, BtnAgree, BtnDecline)
  void Created() override;

private:
  void Close(bool agreed);
};

// "EmailSupportWindow": drafts an email to customer support, with details about this device. Init accepts an optional
// error message to include.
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
  void SendEmail(std::string_view topic);  // `topic` is "BUG", "ACCOUNT" or "PAYMENT".
  std::string CollectMetaTag() const;

  std::string supportString;
};

}  // namespace App::Ui
