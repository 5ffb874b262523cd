/*
 * Fills one row of a player list. Both FillMember overloads reduce their own kind of data to the
 * same values and pass them to Fill, which sets the texts, icon, background and click action. Fill
 * compares the ID with the current player's, because the player's own row gets a different
 * portrait and colour.
 */
#include "social/member_item.h"

#include <fmt/format.h>

#include "data/user.h"
#include "ui/game.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Usr::Data::UserInfo;

void MemberItem::SetParent(Ref<Engine::Object> parent) {
  Component::SetParent(parent);
  Owner()->SetLocalScale(1);
  Ref<Engine::Rectangle> rectangle = Get<Engine::Rectangle>();
  rectangle->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
  rectangle->SetAnchoredPosition({0, 0});
}

void MemberItem::FillMember(int position, const UserInfo& member, std::function<void(const UserInfo&)> onProfileClick) {
  // The lambda holds its own copy of the member, so a later click doesn't depend on the caller's
  // object.
  Fill(position, member.Id, member.Name, member.Customization, [=] { onProfileClick(member); });
}

void MemberItem::FillMember(const Net::Api::GetLeaderboardResponse::Record& record,
                            std::function<void(const std::string&)> onProfileClick) {
  // The callback gets the record's key, not the ID that the row displays.
  Fill(record.Position, record.Id, record.Nick, record.Customization, [=, key = record.Key] { onProfileClick(key); });
}

void MemberItem::Fill(int position, const std::string& id, const std::string& name,
                      const Usr::Data::CustomizationConfig& customization, std::function<void()> onClick) {
  MemberId = id;
  bool isPlayer = id == Player().Profile.Id;
  if (isPlayer) MemberIconCntr->InitPlayerPortrait();
  else MemberIconCntr->Init(customization);
  SetPosition(position);
  MemberNameTxt->SetText(TextUtils::GetPlayerName(name, id));
  ImgBG->Color = isPlayer ? PlayerColor : OthersColor;
  // Position 3 gives true, positions 2 and 0 give false.
  bool isOddRow = position % 2 == 1;  // Every second row has a background.
  ImgBG->SetEnabled(isPlayer || isOddRow);
  // The button is optional, so everything that works without it is set before this line.
  if (!BtnProfile) return;
  BtnProfile->SetInteractable(true);
  BtnProfile->SetName("BtnProfile_" + id);
  // Without this, a row that is filled again would also run the click action of its earlier
  // player.
  BtnProfile->Clicked.Clear();
  BtnProfile->Clicked.Add(std::move(onClick));
}

void MemberItem::SetPosition(int position) {
  MemberPositionTxt->SetText(position > 0 ? fmt::format("{}.", position) : "");
}

}  // namespace App::Ui
