/*
 * Fills one row of a clan's member list from the member's and the clan's data. The base class's
 * FillMember handles the common part first, then the clan-specific marks and numbers are set.
 * ClanController reuses rows for other members, so each mark has to be switched off as well as on.
 */
#include "clans/clan_member.h"

#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui_common/chat_rows.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

void ClanMember::FillClanMember(int position, const Usr::Data::UserInfo& member, const Net::Api::Clan& clan,
                                std::function<void(const Usr::Data::UserInfo&)> onProfileClick) {
  FillMember(position, member, std::move(onProfileClick));
  const Lib::Ui::UiContext& context = Game();
  const Usr::User& player = Player();
  ImgLeader->SetActive(clan.Leader == member.Key);
  // A member without an entry for this arena counts as having 0 trophies.
  const int* trophies = member.LastKnownTrophies.Find(Db::Globals::FIRST_ARENA);
  Trophies = trophies ? *trophies : 0;
  MemberTrophiesTxt->SetText(TextUtils::GetNumberWithSpacing(Trophies));

  // Victories appear only in the player's own clan and only if the player takes part in the chest.
  // A member with an entry of 0 still shows 0, while one without an entry shows nothing.
  bool shouldShowVictories =
      clan.Key == player.Profile.ClanKey && clan.ClanChest.IsParticipating(context.Session->UserKey());
  const int* victories = shouldShowVictories ? clan.ClanChest.Contributors.Find(member.Key) : nullptr;
  Victories->SetActive(victories != nullptr);
  if (victories) MemberVictoriesTxt->SetText(TextUtils::GetNumberWithSpacing(*victories));

  if (ImgOnline) {
    ImgOnline->Owner()->SetActive(member.Id != player.Profile.Id);
    ImgOnline->Color = member.IsOnline ? Message::OnlineColor : Message::OfflineColor;
  }
  VipBadge->SetActive(member.Vip && player.HasFeature(Experimentation::VipSubscription));
}

}  // namespace App::Ui
