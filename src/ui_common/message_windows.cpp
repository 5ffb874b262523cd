/*
 * Fills three kinds of modal window and runs the caller's actions when a button is pressed.
 * Created connects the buttons, while Init copies the parameters out of a std::any and fits the
 * panel to its text. The click handlers read that stored copy later. The main difference between
 * the windows is whether an action runs before or after CloseWindow. Where it runs first, it may
 * destroy the window, so the handler has to check that before it goes on.
 */
#include "ui_common/message_windows.h"

#include <algorithm>

#include "base/if_alive.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/rectangle.h"
#include "engine/canvas/scroll_view.h"
#include "net/server_connection.h"
#include "ui/full_screen_window_closer.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

using Lib::Ui::Comp::CButton;

// For text that doesn't fit into the window, even at its maximum height.
static void MakeScrollable(Engine::Label& label, float textHeight) {
  // Stretches the text across the viewport's width and pins it to the top edge, so that reading
  // starts at the first line.
  Ref<Engine::Rectangle> textArea = label.Get<Engine::Rectangle>();
  textArea->SetAnchors({0, 1}, {1, 1});
  textArea->SetPivot({0.5f, 1});
  textArea->SetSizeDelta({0, textHeight});
  textArea->SetAnchoredPosition({0, 0});
  Engine::Object& viewport = *label.Owner()->Parent();
  viewport.GetOrAdd<Engine::ClipMask>();
  viewport.GetOrAdd<Engine::Image>()->Color = {0, 0, 0, 0};  // Receives the touches for the scroll view.
  viewport.GetOrAdd<Engine::ScrollView>()->Content = textArea;
}

// Shows the text and adjusts the window's height to fit it, within limits.
static void ShowTextAndResize(Engine::Object& panel, Engine::Label& label, const std::string& text) {
  constexpr float minHeight = 130, maxHeight = 460;
  label.SetText(Lib::Ui::TranslateIfKey(text));
  Ref<Engine::Rectangle> panelRectangle = panel.Get<Engine::Rectangle>();
  // The margins are all of the panel's height that isn't text. They have to be measured before
  // SetHeight changes the panel. With a panel of 300 and a label of 200, they are 100: a text of
  // 50 then gives a panel of 230, and a text of 600 gives 560 and scrolls.
  float margins = panelRectangle->Size().y - label.Get<Engine::Rectangle>()->Size().y;
  float textHeight = label.PreferredSize().y;
  panelRectangle->SetHeight(margins + std::clamp(textHeight, minHeight, maxHeight));
  if (textHeight > maxHeight) MakeScrollable(label, textHeight);
}

// Expects a label among the button's children, whether active or not.
static void OverrideButtonText(const CButton& button, const std::string& text) {
  if (text.empty()) return;
  button.Owner()->FindInChildren<Engine::Label>(Engine::Include::Inactive)->SetText(Lib::Ui::TranslateIfKey(text));
}

// Replaces earlier handlers instead of adding to them, so that a click runs just this method.
template <auto Method, class Owner>
static void BindClick(const Ref<CButton>& button, Owner* owner) {
  button->Clicked.Clear();
  button->Clicked.Add<Method>(owner);
}

// Messages.

bool MessageController::IsPlainMessage(const std::string& text) const {
  // Both sides are translated first, so a text key also matches a message that was given as
  // finished text.
  return !params.OnConfirmClick && Lib::Ui::TranslateIfKey(params.Message) == Lib::Ui::TranslateIfKey(text);
}

void MessageController::Created() {
  WindowController::Created();
  BindClick<&MessageController::Confirm>(BtnMessageOk, this);
  BtnMessageOk->BackKeyClick = true;
  // The flag is read when the event fires, not when the handler is added, so the value stored by
  // Init counts. Both handlers test the same flag, which keeps acquiring and releasing the HUD
  // balanced.
  View->OpenStart.Add(this, [this](auto&) {
    if (params.AcquireHud) UiUtils::AcquireHud();
  });
  View->CloseFinished.Add(this, [this](auto&) {
    if (params.AcquireHud) UiUtils::ReleaseHud(/*toBaseLayer*/ false);
  });
}

void MessageController::Init(const std::any& param) {
  // Throws std::bad_any_cast if the window is opened with another type of parameter.
  params = std::any_cast<const MessageParams&>(param);
  TitleBlock->SetActive(!params.Title.empty());
  LblTitle->SetText(Lib::Ui::TranslateIfKey(params.Title));
  ShowTextAndResize(*Panel, *LblMessage, params.Message);
  OverrideButtonText(*BtnMessageOk, params.Button);

  Ref<Engine::Canvas> canvas = Get<Engine::Canvas>();
  constexpr int orderOffset = 150;  // Enough to cover the figures in other windows.
  // With 3 windows counted, the order rises by 153.
  canvas->Order += Context->WindowManager->GetWindowsCount() + orderOffset;
  Engine::Canvas::MarkOrderDirty();
  Get<Engine::Raycaster>()->SetPriority(canvas->Order);  // Otherwise the window's background would receive the touches.

  if (Ref<Lib::Ui::FullScreenWindowCloser> closer = Get<Lib::Ui::FullScreenWindowCloser>()) {
    if (params.NeedsAnswer) closer->Destroy();
    else closer->OnClick = IfAlive(this, [this] { Confirm(); });
  }
}

void MessageController::Confirm() {
  Ref<MessageController> self = this;  // Becomes null if the action destroys this window.
  if (params.OnConfirmClick) params.OnConfirmClick();
  // Without this check, the lines below would read members of a destroyed window.
  if (!self) return;
  // Keep the window open if the server doesn't accept this version of the game, because the player can't continue.
  using Net::ServerConnection;
  // Since the window stays open, its button can be pressed again, and OnConfirmClick runs again
  // each time.
  if (params.ErrorCode == ServerConnection::VERSION_ERR || params.ErrorCode == ServerConnection::SIGNATURE_ERR) return;
  Context->WindowManager->CloseWindow(Name(), params.CloseImmediately);
}

// Questions.

void QuestionController::Created() {
  WindowController::Created();
  BindClick<&QuestionController::Confirm>(BtnOK, this);
  BindClick<&QuestionController::Cancel>(BtnCancel, this);
  // The back key counts as "No", so it runs OnCancel, too.
  BtnCancel->BackKeyClick = true;
}

void QuestionController::Init(const std::any& param) {
  params = std::any_cast<const QuestionParams&>(param);
  ShowTextAndResize(*Panel, *LblQuestion, params.LblQuestion);
  // Applies to both kinds of question. The changes after the next line are only for destructive
  // ones.
  OverrideButtonText(*BtnOK, params.ConfirmText);
  if (!params.IsDestructive) return;
  OverrideButtonText(*BtnCancel, "STR_STAY");
  BtnOK->Owner()->SetSiblingIndex(0);  // Moves the button to the left.
  BtnOK->Get<Engine::Image>()->SetStyle("button red");
  BtnCancel->Get<Engine::Image>()->SetStyle("button go");
}

void QuestionController::Confirm() {
  Ref<QuestionController> self = this;  // Becomes null if the action destroys this window.
  if (params.OnConfirm) params.OnConfirm();
  if (self) Context->WindowManager->CloseWindow(Name());
}

// In contrast to Confirm, needs no check for a destroyed window, because nothing is touched after
// OnCancel returns.
void QuestionController::Cancel() {
  Context->WindowManager->CloseWindow(Name());
  if (params.OnCancel) params.OnCancel();
}

// Confirmations.

void ConfirmationController::Created() {
  WindowController::Created();
  BindClick<&ConfirmationController::Confirm>(BtnOK, this);
  BindClick<&ConfirmationController::Cancel>(BtnCancel, this);
  BtnCancel->BackKeyClick = true;
}

void ConfirmationController::Init(const std::any& param) {
  params = std::any_cast<const ConfirmationParams&>(param);
  ShowTextAndResize(*Panel, *Text, params.Text);
}

void ConfirmationController::Confirm() {
  // Has to be added before CloseWindow, so that the event can't fire while nobody is listening.
  if (params.ActionAfterCloseAnim) View->CloseFinished.Add<&ConfirmationController::OnClosed>(this);
  Context->WindowManager->CloseWindow(Name());
  if (!params.ActionAfterCloseAnim && params.OkAction) params.OkAction();
}

void ConfirmationController::OnClosed(Lib::Ui::Window&) {
  // Removed before the action runs, so that one confirmation can't trigger OkAction twice.
  View->CloseFinished.Remove<&ConfirmationController::OnClosed>(this);
  if (params.OkAction) params.OkAction();
}

// ActionAfterCloseAnim has no influence here: CancelAction doesn't wait for CloseFinished.
void ConfirmationController::Cancel() {
  Context->WindowManager->CloseWindow(Name());
  if (params.CancelAction) params.CancelAction();
}

}  // namespace App::Ui
