#pragma once

#include "base/event.h"
#include "clans/clan_member.h"
#include "ui/event.h"

namespace App::Ui {

// Shows a clan: its flag and name, what it says of itself, and everybody in it. In the section of clans and in the
// window about any clan.
class ClanController final : public Engine::Component {
public:
  RequiredRef<Engine::Label> NameTxt, TrophiesTxt, DescriptionTxt, MemberCountTxt;
  Ref<Engine::Object> Says;  // Around the description: gone when there is none. Maybe it has no frame.
  RequiredRef<Engine::Image> ImgClanFlag;
  RequiredRef<Engine::Object> ImgPasswordProtected;
  RequiredRef<Engine::Object> MembersContainer;
  RequiredRef<Engine::Object> ClanMemberItemPrefab;
  FIELDS(NameTxt, TrophiesTxt, DescriptionTxt, MemberCountTxt, Says, ImgClanFlag, ImgPasswordProtected,
         MembersContainer, ClanMemberItemPrefab)

  ::Event<const Net::Api::Clan&> OnClanInfoLoaded;  // It is shown already.

  // Asks the server. Once more is fine, and shows what has changed.
  void Init(const std::string& clanKey, std::function<void()> answered = {});
  void Show(const Net::Api::Clan& loaded);
  const Net::Api::Clan* Clan() const { return clan ? &*clan : nullptr; }  // None before the first answer.
  void HideVictories();                                                   // The clan chest is closed.

  void Created() override;

private:
  void ShowMemberDetail(const Usr::Data::UserInfo& member);
  void OnUiEvent(const Lib::Ui::Evt::Event& event);

  std::optional<Net::Api::Clan> clan;
  std::vector<Ref<ClanMember>> clanMembers;  // As many rows as there ever were members.
};

}  // namespace App::Ui
