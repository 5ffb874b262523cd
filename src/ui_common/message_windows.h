#pragma once

#include <functional>
#include <string>

#include "engine/canvas/label.h"
#include "ui/button.h"
#include "ui/window.h"

// The windows for messages, questions and confirmations. To ask a question or show a message, use the functions in
// UiMessageBox. The strings in the windows' parameters can be plain text or text keys, such as "STR_LEAVE".
namespace App::Ui {

// Parameters for message windows.
struct MessageParams {
  std::string Title;  // If empty, there is no title.
  std::string Message;
  std::function<void()> OnConfirmClick = {};
  bool CloseImmediately = false;  // Closes the window without an animation.
  int ErrorCode = -1;             // One of ServerConnection::ErrorCodes, or -1.
  bool AcquireHud = false;        // Keeps the HUD visible.
  std::string Button = {};        // Text of the "OK" button. If empty, the template's text is used.
  // Ignores taps outside the window. Otherwise, they confirm the message, which the player may not have read yet.
  bool NeedsAnswer = false;
};

// Shows a message. Its button runs OnConfirmClick and then closes the window. If another "MessageWindow" is requested
// while this one is open, it opens after this one has closed.
class MessageController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Object> Panel;
  RequiredRef<Engine::Object> TitleBlock;
  RequiredRef<Engine::Label> LblTitle;
  RequiredRef<Engine::Label> LblMessage;
  RequiredRef<Lib::Ui::Comp::CButton> BtnMessageOk;
  FIELDS_WITH_BASE(WindowController, Panel, TitleBlock, LblTitle, LblMessage, BtnMessageOk)

  bool IsPlainMessage(const std::string& text) const;  // True if it shows this text and has no action.

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void Confirm();

  MessageParams params;
};

struct QuestionDefs {
  enum QuestionID { Q_SOCIAL_LOGOUT_FACEBOOK, Q_SHOP_BUY_TRADER, Q_NOT_ENOUGH_RESOURCES, Q_NOTIFICATION_PERMISSION };
};

// Parameters for question windows.
struct QuestionParams {
  QuestionDefs::QuestionID ID = QuestionDefs::Q_SOCIAL_LOGOUT_FACEBOOK;
  std::string LblQuestion;
  std::function<void()> OnConfirm = {};
  std::function<void()> OnCancel = {};
  std::string ConfirmText = {};  // Text of the "Yes" button. If empty, the template's text is used.
  // Whether "Yes" makes the player give something up, such as clan membership. If so, its button is red and on the
  // left, next to a green "Stay" button.
  bool IsDestructive = false;
};

// Asks a question. "Yes" runs OnConfirm and then closes the window. "No" closes the window and then runs OnCancel.
class QuestionController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Object> Panel;
  RequiredRef<Engine::Label> LblQuestion;
  RequiredRef<Lib::Ui::Comp::CButton> BtnOK;
  RequiredRef<Lib::Ui::Comp::CButton> BtnCancel;
  FIELDS_WITH_BASE(WindowController, Panel, LblQuestion, BtnOK, BtnCancel)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void Confirm();
  void Cancel();

  QuestionParams params;
};

// Parameters for confirmation windows.
struct ConfirmationParams {
  std::function<void()> OkAction = {};
  std::function<void()> CancelAction = {};
  std::string Text;
  bool ActionAfterCloseAnim = false;  // Calls OkAction only after the closing animation.
};

// Asks for confirmation. Unlike QuestionController, always closes the window first and then runs the action.
class ConfirmationController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Object> Panel;
  RequiredRef<Engine::Label> Text;
  RequiredRef<Lib::Ui::Comp::CButton> BtnOK;
  RequiredRef<Lib::Ui::Comp::CButton> BtnCancel;
  FIELDS_WITH_BASE(WindowController, Panel, Text, BtnOK, BtnCancel)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void Confirm();
  void Cancel();
  void OnClosed(Lib::Ui::Window& window);

  ConfirmationParams params;
};

}  // namespace App::Ui
