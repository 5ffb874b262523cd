#pragma once

#include "friends/member_item.h"
#include "net/clan_actions.h"

namespace App::Ui {

// A member of a clan: who leads, who is there now, and how often they won for the clan's chest.
class ClanMember final : public MemberItem {
public:
  Must<Engine::Label> MemberTrophiesTxt;
  Must<Engine::Label> MemberVictoriesTxt;
  Must<Engine::Object> Victories;  // With their sign.
  Must<Engine::Object> ImgLeader;
  Ref<Engine::Image> ImgOnline;  // Maybe none.
  Must<Engine::Object> VipBadge;
  FIELDS_AFTER(MemberItem, MemberTrophiesTxt, MemberVictoriesTxt, Victories, ImgLeader, ImgOnline, VipBadge)

  int Trophies = 0;

  void FillClanMember(int position, const Usr::Data::UserInfo& member, const Net::Api::Clan& clan,
                      std::function<void(const Usr::Data::UserInfo&)> onProfileClick);
};

}  // namespace App::Ui
