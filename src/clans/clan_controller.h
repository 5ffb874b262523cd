#pragma once

#include "base/event.h"
#include "clans/clan_member.h"
#include "ui/event.h"

namespace App::Ui {

// Shows a clan: its flag, name, description and members. Used in the lobby's clan section and in ClanInfoWindow.
class ClanController final : public Engine::Component {
public:
  RequiredRef<Engine::Label> NameTxt, TrophiesTxt, DescriptionTxt, MemberCountTxt;
  Ref<Engine::Object> DescriptionFrame;  // Optional. Hidden if there is no description.
  RequiredRef<Engine::Image> ImgClanFlag;
  RequiredRef<Engine::Object> ImgPasswordProtected;
  RequiredRef<Engine::Object> MembersContainer;
  RequiredRef<Engine::Object> ClanMemberItemPrefab;
  FIELDS(NameTxt, TrophiesTxt, DescriptionTxt, MemberCountTxt, DescriptionFrame, ImgClanFlag, ImgPasswordProtected,
         MembersContainer, ClanMemberItemPrefab)

  ::Event<const Net::Api::Clan&> OnClanInfoLoaded;  // Sent after the clan has been displayed.

  // Requests the clan from the server and shows it. Call this again to update the view. `onResponse` is called when the
  // server responds, even if the clan no longer exists.
  void Init(const std::string& clanKey, std::function<void()> onResponse = {});
  void Show(const Net::Api::Clan& newClan);
  const Net::Api::Clan* Clan() const { return clan ? &*clan : nullptr; }  // Null until the clan has been loaded.
  void HideVictories();  // Hides the members' clan chest victories. Call this when the chest closes.

  void Created() override;

private:
  void ShowMemberDetail(const Usr::Data::UserInfo& member);
  void OnUiEvent(const Lib::Ui::Evt::Event& event);

  std::optional<Net::Api::Clan> clan;
  std::vector<Ref<ClanMember>> clanMembers;  // One row for each member. Surplus rows are hidden and reused.
};

}  // namespace App::Ui
