/*
 * Loads a clan by its key and fills one view with it, including a row for each member. The
 * server's answer goes from Init to Show, which keeps its own copy of the clan, updates the
 * reusable rows and then notifies OnClanInfoLoaded. Taps on a member read that stored copy, so
 * they depend on Show having run before.
 */
#include "clans/clan_controller.h"

#include <fmt/format.h>

#include "base/if_alive.h"
#include "clans/clans_handler.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "net/session.h"
#include "social/user_details_window.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::UiManager;

void ClanController::Created() {
  DescriptionTxt->EnableTags(false);  // Both labels show text written by players, so don't interpret tags.
  NameTxt->EnableTags(false);
  Lib::Ui::Evt::Event::Register<&ClanController::OnUiEvent>(this);
}

void ClanController::Init(const std::string& clanKey, std::function<void()> onResponse) {
  // The response can arrive after this view is gone, so the callback that uses `this` is wrapped
  // in IfAlive. `onResponse` is passed on without that wrapper, so callers have to guard whatever
  // it captures.
  ClansUtils::GetClanInfo(clanKey, IfAlive(this, [this](const Net::Api::Clan& loaded) { Show(loaded); }),
                          std::move(onResponse));
}

void ClanController::Show(const Net::Api::Clan& newClan) {
  clan = newClan;
  NameTxt->SetText(clan->Name);
  DescriptionTxt->SetText(Lib::Ui::TranslateIfKey(clan->Description));
  if (DescriptionFrame) DescriptionFrame->SetActive(!clan->Description.empty());
  TrophiesTxt->SetText(TextUtils::GetNumberWithSpacing(ClansUtils::GetClanTrophies(clan->Members)));
  ImgClanFlag->SetSprite(ClansUtils::GetFlag(clan->Icon));
  MemberCountTxt->SetText(fmt::format("{} / {}", clan->Members.size(), Player().Data.Globals.ClanMemberLimit));
  ImgPasswordProtected->SetActive(clan->UsePassword);

  auto onProfileClick = IfAlive(this, [this](const Usr::Data::UserInfo& member) { ShowMemberDetail(member); });
  // The pool only grows. With 3 rows and a clan of 5, rows are created at i = 3 and 4. If a clan
  // of 2 is shown next, the last loop hides rows 2 to 4.
  for (size_t i = 0; i < clan->Members.size(); i++) {
    if (i == clanMembers.size())
      clanMembers.push_back(Engine::Instantiate(ClanMemberItemPrefab, MembersContainer)->Get<ClanMember>());
    // The row may have been hidden by an earlier, shorter member list.
    clanMembers[i]->Owner()->SetActive(true);
    clanMembers[i]->FillClanMember(int(i) + 1, clan->Members[i], *clan, onProfileClick);
  }
  for (size_t i = clan->Members.size(); i < clanMembers.size(); i++) clanMembers[i]->Owner()->SetActive(false);
  // Sent last, so listeners find Clan() and all rows already up to date.
  OnClanInfoLoaded(*clan);
}

void ClanController::ShowMemberDetail(const Usr::Data::UserInfo& member) {
  const Lib::Ui::UiContext& context = Game();
  UserDetailsWindowController::Params params{.Info = member,
                                             .AmIClanLeader = clan->Leader == context.Session->UserKey()};
  constexpr bool immediately = true;  // OpenWindow does nothing while this window is still open for another member.
  context.WindowManager->CloseWindow(KvUiConfig::Window::UserDetailsWindow, immediately);
  context.WindowManager->OpenWindow(KvUiConfig::Window::UserDetailsWindow, params);
}

void ClanController::HideVictories() {
  for (const Ref<ClanMember>& member : clanMembers) member->Victories->SetActive(false);
}

void ClanController::OnUiEvent(const Lib::Ui::Evt::Event& event) {
  if (event.Type != Lib::Ui::Evt::Types::PlayerNameChanged) return;
  const std::string& id = Player().Profile.Id;
  for (const Ref<ClanMember>& member : clanMembers) {
    // Rows are matched by ID, so only the player's own name changes, without another request.
    if (member->MemberId == id) member->MemberNameTxt->SetText(event.Param);
  }
}

}  // namespace App::Ui
