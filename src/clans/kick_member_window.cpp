/*
 * Wires the buttons, fills in the window for one member and passes the chosen reason on. Init has
 * to run before Kick, because memberKey is set only there.
 */
#include "clans/kick_member_window.h"

#include "clans/clans_handler.h"
#include "data/user_info.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/window_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;

void KickMemberController::Created() {
  WindowController::Created();
  BtnCancel->Clicked.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
  BtnConfirm->Clicked.Add<&KickMemberController::Kick>(this);
}

void KickMemberController::Init(const std::any& param) {
  // Given a pointer, any_cast returns null for another type instead of throwing, so a wrong
  // parameter ends in the clear error below.
  const auto* member = std::any_cast<Usr::Data::UserInfo>(&param);
  if (!member) throw Error("KickMemberWindow: expected the UserInfo of a member");
  memberKey = member->Key;
  // The name starts a sentence that the selected reason completes. The reasons are in the order of KickReason.
  LblName->SetText(TextUtils::GetPlayerName(member->Name, member->Id));
  ReasonDropdown->SetOptions(
      {Translate("STR_KICK_REASON0"), Translate("STR_KICK_REASON1"), Translate("STR_KICK_REASON2")});
}

void KickMemberController::Kick() {
  // The index of the selected option is cast directly to the enum: the second option gives the
  // value 1. Reordering the options would therefore send another reason.
  auto reason = static_cast<Net::Api::KickFromClanRequest::KickReason>(ReasonDropdown->Value());
  Context->WindowManager->CloseWindow(Name());
  Context->WindowManager->CloseWindow(KvUiConfig::Window::UserDetailsWindow);
  ClansUtils::KickClanMember(memberKey, reason);
}

}  // namespace App::Ui
