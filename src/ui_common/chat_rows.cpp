#include "ui_common/chat_rows.h"

#include <algorithm>
#include <cmath>

#include "common/experimentation.h"
#include "data/user.h"
#include "engine/canvas/layout.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::UiManager;
using Net::Api::Clan;
using Net::Api::ClanChatMessage;

void Message::UpdateLayout() {
  if (LayoutFlag) Engine::Layout::Rebuild(Owner()->Child(0));
}

// Shows the sender's name and status. Prefers the name in the clan's data, because the one in the message may be
// outdated.
void Message::ShowSender(const ClanChatMessage& message, const Clan& clan, Engine::Label& name) {
  const Lib::Ui::UiContext& context = Game();
  auto memberEntry = std::ranges::find(clan.Members, message.SenderKey, &Usr::Data::UserInfo::Key);
  const Usr::Data::UserInfo* member = memberEntry == clan.Members.end() ? nullptr : &*memberEntry;
  bool isPlayer = context.Session && message.SenderKey == context.Session->UserKey();
  std::string currentName;
  if (isPlayer) currentName = Player().Profile.Name;
  else if (member) currentName = member->Name;
  name.SetText(currentName.empty() ? message.Name : currentName);

  if (ImgOnline) {
    ImgOnline->Owner()->SetActive(!isPlayer);
    ImgOnline->Color = member && member->IsOnline ? OnlineColor : OfflineColor;
  }
  if (ImgLeaderIco) ImgLeaderIco->Owner()->SetActive(message.SenderKey == clan.Leader);
  bool hasVips = context.User && Player().HasFeature(Experimentation::VipSubscription);
  if (ImgVipIco) ImgVipIco->Owner()->SetActive(hasVips && member && member->Vip);
}

// Disables tags, so that messages and names are shown exactly as players wrote them.
void TextMessage::Created() {
  using namespace Lib::Ui::Evt;
  EventDispatcher::Current->ForType(Types::LanguageChanged).Add<&TextMessage::OnLanguageChanged>(this);
  MessageTxt->EnableTags(false);
  NickTxt->EnableTags(false);
  if (!Bubble) return;
  maxTextWidth = MessageTxt->Get<Engine::Rectangle>()->SizeDelta().x;
  margins = Bubble->SizeDelta().x - maxTextWidth;
}

void TextMessage::Set(const ClanChatMessage& message, const Clan& clan) {
  Id = message.Index;
  JsonView writtenText = message.Payload["text"], textKey = message.Payload["textId"];
  std::string text = writtenText.IsText() ? writtenText.Text() : "";
  textId.clear();
  // Bots send text keys. Depending on the server, the key is in "textId" or in "text".
  if (Usr::Data::IsBot(message.SenderKey)) textId = textKey.IsText() ? textKey.Text() : text;
  if (textId.empty()) MessageTxt->SetText(text);
  else Translate();
  Refresh(message, clan);
  LayoutFlag = true;
}

// Shows the translated text, or "..." if there is none: a newer server may send text keys that this version of the game
// doesn't contain.
void TextMessage::Translate() {
  std::string text = Lib::Ui::Translate(textId);
  MessageTxt->SetText(text.empty() ? "..." : text);
}

void TextMessage::OnLanguageChanged(const std::string&) {
  if (textId.empty()) return;
  Translate();
  FitBubble();
  UpdateLayout();
}

void TextMessage::Refresh(const ClanChatMessage& message, const Clan& clan) {
  ShowSender(message, clan, *NickTxt);
  FitBubble();
}

// Makes the bubble as wide as the message or the sender, whichever is wider.
void TextMessage::FitBubble() {
  if (!Bubble) return;
  MessageTxt->Get<Engine::Rectangle>()->SetWidth(maxTextWidth);  // PreferredSize wraps lines at this width.
  float senderWidth = NickTxt->PreferredSize().x;
  for (const Ref<Engine::Image>& icon : {ImgOnline, ImgLeaderIco, ImgVipIco}) {
    constexpr float gap = 12;
    if (icon && icon->Owner()->IsActiveSelf()) senderWidth += icon->Get<Engine::Rectangle>()->Size().x + gap;
  }
  float neededWidth = std::max(MessageTxt->PreferredSize().x, senderWidth);
  Bubble->SetWidth(std::ceil(std::min(neededWidth, maxTextWidth)) + margins);
}

void LocalizedMessage::Created() {
  using namespace Lib::Ui::Evt;
  EventDispatcher::Current->ForType(Types::LanguageChanged).Add<&LocalizedMessage::OnLanguageChanged>(this);
}

void LocalizedMessage::Set(const ClanChatMessage& message, const Clan&) {
  Id = message.Index;
  LayoutFlag = true;
  if (!message.Payload.IsObject()) return;

  textParams.clear();
  for (auto [name, value] : message.Payload["params"]) {
    std::string text = value.IsText() || value.IsNumber() ? value.Text() : "";
    if (name == "reason") text = TextUtils::GetKickReason(text);
    textParams.emplace_back(name, Lib::Ui::TranslateIfKey(text));
  }
  JsonView textKey = message.Payload["textId"];
  textId = textKey.IsText() ? textKey.Text() : "";
  RefreshText();
}

void LocalizedMessage::RefreshText() { MessageTxt->SetText(Lib::Ui::Translate(textId, textParams)); }

void LocalizedMessage::OnLanguageChanged(const std::string&) {
  RefreshText();
  UpdateLayout();
}

}  // namespace App::Ui
