#pragma once

#include "net/clan_actions.h"
#include "social/member_item.h"

namespace App::Ui {

// A member of a clan: who leads, who is there now, and how often they won for the clan's chest.
class ClanMember final : public MemberItem {
public:
  RequiredRef<Engine::Label> MemberTrophiesTxt;
  RequiredRef<Engine::Label> MemberVictoriesTxt;
  RequiredRef<Engine::Object> Victories;  // With their sign.
  RequiredRef<Engine::Object> ImgLeader;
  Ref<Engine::Image> ImgOnline;  // Maybe none.
  RequiredRef<Engine::Object> VipBadge;
  FIELDS_WITH_BASE(MemberItem, MemberTrophiesTxt, MemberVictoriesTxt, Victories, ImgLeader, ImgOnline, VipBadge)

  int Trophies = 0;

  void FillClanMember(int position, const Usr::Data::UserInfo& member, const Net::Api::Clan& clan,
                      std::function<void(const Usr::Data::UserInfo&)> onProfileClick);
};

}  // namespace App::Ui
