#pragma once

#include <functional>
#include <string>

#include "engine/canvas/label.h"
#include "ui/button.h"
#include "ui/window.h"

// The windows that tell, ask and make sure. Whoever wants one calls UiMessageBox.
namespace App::Ui {

// What a message window gets.
struct MessageParams {
  static constexpr int OldClient = 904;  // The server no longer speaks with this version: there is no way on.

  std::string Title;  // Empty for none.
  std::string Message;
  std::function<void()> OnConfirmClick = {};
  bool CloseImmediately = false;
  int ErrorCode = -1;
  bool AcquireHud = false;   // What the player owns stays in view.
  std::string Button = {};   // What happens then. Empty is what the window says.
  bool NeedsAnswer = false;  // A tap beside it is none: who is busy there hasn't read it yet.
};

// Runs its action first and closes then. A message that comes while one is open waits for its turn.
class MessageController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Object> Panel;
  RequiredRef<Engine::Object> TitleBlock;
  RequiredRef<Engine::Label> LblTitle;
  RequiredRef<Engine::Label> LblMessage;
  RequiredRef<Lib::Ui::Comp::CButton> BtnMessageOk;
  FIELDS_WITH_BASE(WindowController, Panel, TitleBlock, LblTitle, LblMessage, BtnMessageOk)

  bool OnlySays(const std::string& text) const { return params.Message == text && !params.OnConfirmClick; }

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

// What a question window gets.
struct QuestionParams {
  QuestionDefs::QuestionID ID = QuestionDefs::Q_SOCIAL_LOGOUT_FACEBOOK;
  std::string LblQuestion;
  std::function<void()> OnConfirm = {};
  std::function<void()> OnCancel = {};
  std::string ConfirmText = {};  // What happens then. Empty is what the window says.
  bool IsDestructive = false;    // "Yes" does: it is red and stands on the left, beside a green "stay".
};

// "Yes" acts first and closes then, "no" the other way round.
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

// What a confirmation window gets.
struct ConfirmationParams {
  std::function<void()> OkAction = {};
  std::function<void()> CancelAction = {};
  std::string Text;
  bool ActionAfterCloseAnim = false;  // Only once the window has gone.
};

// Closes first, whatever is pressed.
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
  std::function<void()> afterwards;
};

}  // namespace App::Ui
