#pragma once

#include "net/clan_actions.h"
#include "social/member_item.h"

namespace App::Ui {

// A row in a clan's member list. Marks the leader and any members who are online, and shows clan chest victories.
class ClanMember final : public MemberItem {
public:
  RequiredRef<Engine::Label> MemberTrophiesTxt;
  RequiredRef<Engine::Label> MemberVictoriesTxt;
  RequiredRef<Engine::Object> Victories;  // The number of victories and its icon.
  RequiredRef<Engine::Object> ImgLeader;
  Ref<Engine::Image> ImgOnline;  // Optional.
  RequiredRef<Engine::Object> VipBadge;
  FIELDS_WITH_BASE(MemberItem, MemberTrophiesTxt, MemberVictoriesTxt, Victories, ImgLeader, ImgOnline, VipBadge)

  int Trophies = 0;

  void FillClanMember(int position, const Usr::Data::UserInfo& member, const Net::Api::Clan& clan,
                      std::function<void(const Usr::Data::UserInfo&)> onProfileClick);
};

}  // namespace App::Ui
