/*
 * Keeps the rows of the clan chat in step with the server's messages and sends what the player
 * types. SyncWithMessages walks the rows and the new messages in parallel, comparing their ids,
 * and adds, refreshes or removes rows. New rows set a flag, and LateFrame then rebuilds the layout
 * and scrolls down. The stored copy of the clan is used to fill rows and to look up portraits, so
 * it should be current before messages are synced.
 */
#include "clans/chat_controller.h"

#include <algorithm>
#include <map>
#include <utility>

#include "clans/clans_content_controller.h"
#include "clans/create_clan_controller.h"
#include "clans/donation_info.h"
#include "clans/request_card_message.h"
#include "data/player_text.h"
#include "data/user.h"
#include "engine/canvas/layout.h"
#include "engine/core/templates.h"
#include "net/clan_actions.h"
#include "net/session.h"
#include "player/player_icon.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

using Lib::Ui::UiManager;
using Net::Api::ClanChatMessage;

void ChatController::Created() {
  ChatBtn->Clicked.Add<&ChatController::OnSendBtnClick>(this);
  ChatInputField->SendButton = ChatBtn;
  RequestCard->Clicked.Add(this, [this] { CardRequester.OpenCardRequestWindow(); });
  ScrollDownBtn->Clicked.Add<&ChatController::ScrollToBottom>(this);
  ScrollDownBtn->Owner()->SetActive(false);
  LblNoMessages->SetActive(false);
  // Starts with the input locked until ConnectToClan is called.
  DisconnectFromClan();
}

void ChatController::Init(App::Ui::ClansContentController& clans) {
  ClansContentController = &clans;
  // Rows from an earlier sync can be shown right away, so the wheel is needed only without them.
  // SyncWithMessages hides it, even if the chat turns out to be empty.
  NetLoadingWheel->SetActive(messages.empty());
  CardRequester.Init(*this);
  CardDailyDonation.Init();
}

void ChatController::ConnectToClan(const Net::Api::Clan& newClan) {
  // Copied before the check below, so that a repeated call still updates the clan's data.
  clan = newClan;
  if (ChatInputField->IsInteractable) return;  // Already connected.
  ChatInputField->IsInteractable = true;
  ChatBtn->SetInteractable(true);
}

void ChatController::DisconnectFromClan() {
  clan = {};
  ChatInputField->IsInteractable = false;
  ChatBtn->SetInteractable(false);
  // Needed because SyncWithMessages leaves the rows alone when the new chat is empty, so the old
  // clan's messages would stay visible.
  ClearMessages();
}

// ---------- Messages

void ChatController::SyncWithMessages(const std::vector<ClanChatMessage>& chat) {
  LblNoMessages->SetActive(chat.empty());
  NetLoadingWheel->SetActive(false);
  if (chat.empty()) return;

  // Determined before the loop adds rows. The first load and updates of a hidden chat make no
  // sound.
  bool isUpdate = !messages.empty() && Owner()->IsActive();
  // For example, with rows 3, 4, 5 and messages 4, 5, 6, row 3 is removed because 3 < 4, rows 4
  // and 5 are refreshed, and 6 is added.
  for (size_t i = 0; i < chat.size(); i++) {
    // Remove the rows of messages that the server has deleted.
    while (i < messages.size() && messages[i]->Id < chat[i].Index) RemoveRow(i);
    if (i >= messages.size()) {
      AddMessage(chat[i]);
      // Tied to the last message, so that several new messages play one sound.
      if (isUpdate && i + 1 == chat.size()) Game().SoundManager->PlaySfx("MessageIn");
      scrollToLastMessageFlag = true;
    } else if (messages[i]->Id != chat[i].Index) {  // A row is missing, or the clan has changed. Recreate all rows.
      ClearMessages();
      // Recurses just once: without rows, each message takes the branch that adds one. The sound
      // is skipped too, as messages is empty at the start.
      return SyncWithMessages(chat);
    } else {
      messages[i]->Refresh(chat[i], clan);
      ShowPortrait(chat[i], *messages[i]);
    }
  }
  while (messages.size() > chat.size()) RemoveRow(messages.size() - 1);
}

Ref<Engine::Object> ChatController::FindRowPrefab(const ClanChatMessage& message) const {
  bool isOwn = message.SenderKey == Game().Session->UserKey();
  if (message.Type == "plain_text") return isOwn ? OwnTextPrefab : OtherTextPrefab;
  if (message.Type == "localized_message") return LocalizedPrefab;
  // A request that can't be shown falls through to null, and AddMessage then creates no row for
  // it.
  if (message.Type == "card_request" && RequestCardMessage::CanShow(message)) return CardRequestRowPrefab;
  return nullptr;
}

void ChatController::AddMessage(const ClanChatMessage& message) {
  Ref<Engine::Object> prefab = FindRowPrefab(message);
  if (!prefab) return;
  Ref<Message> row = Engine::Instantiate(prefab, ScrollArea->Content->Owner())->Get<Message>();
  // Set before the row is filled, so that the row can already reach the chat at that point.
  if (Ref<RequestCardMessage> request = row->Get<RequestCardMessage>()) request->ChatCntr = this;
  row->Set(message, clan);
  ShowPortrait(message, *row);
  messages.push_back(row);
}

// Shows the sender's portrait. Portraits are cached so that they can still be shown after members have left the clan.
// Unknown players get a default portrait.
void ChatController::ShowPortrait(const ClanChatMessage& message, const Message& row) {
  Ref<UiEnemyIconController> portrait = row.Owner()->FindInChildren<UiEnemyIconController>(Engine::Include::Inactive);
  if (!portrait) return;
  if (message.SenderKey == Game().Session->UserKey()) return portrait->InitPlayerPortrait();
  static std::map<std::string, Usr::Data::CustomizationConfig> portraits;  // Kept until the game is closed.
  auto sender = std::ranges::find(clan.Members, message.SenderKey, &Usr::Data::UserInfo::Key);
  // Overwrites the cached entry, so a member's changed look, or a former default portrait, is
  // replaced.
  if (sender != clan.Members.end()) portraits[message.SenderKey] = sender->Customization;
  // Inserts an entry only if there is none. isUnknown is therefore true just the first time for a
  // sender who is neither a member nor cached; later calls reuse the default portrait stored here.
  auto [portraitEntry, isUnknown] = portraits.try_emplace(message.SenderKey);
  if (isUnknown) {
    portraitEntry->second.SpriteOptions = UiHelper::GetDefaultCustoms(portraitEntry->second.BodyId, /*enemy*/ false);
    portraitEntry->second.SpriteOptions.Set("beard", "no_beard");
  }
  portrait->Init(portraitEntry->second);
}

void ChatController::RemoveRow(size_t index) {
  // The row's object may already be gone, but its entry must still be erased to keep the indices
  // right.
  if (messages[index]) messages[index]->Owner()->DestroyNow();
  messages.erase(messages.begin() + std::ptrdiff_t(index));
}

void ChatController::ClearMessages() {
  while (!messages.empty()) RemoveRow(messages.size() - 1);
}

void ChatController::LateFrame() {
  if (scrollToLastMessageFlag) {
    scrollToLastMessageFlag = false;
    Engine::Layout::Rebuild(ScrollArea->Content->Owner());  // Otherwise, its size wouldn't include new rows yet.
    // Scrolling is enabled only if the content is taller than the visible area, for example 900 in
    // an area of 600.
    ScrollArea->Vertical = ScrollArea->Content->Size().y > ScrollArea->Get<Engine::Rectangle>()->Size().y;
    ScrollToBottom();
  }
  // Position 0 is the bottom. The tolerance keeps tiny rounding differences from showing the
  // button.
  constexpr float tolerance = 0.001f;
  bool canScrollDown = ScrollArea->Vertical && ScrollArea->NormalizedPosition().y > tolerance;
  if (ScrollDownBtn->Owner()->IsActiveSelf() != canScrollDown) ScrollDownBtn->Owner()->SetActive(canScrollDown);
}

// Sends the player's message, which appears with the next chat update. Anything the player types before the server
// responds stays in the field.
void ChatController::OnSendBtnClick() {
  ChatInputField->StartEditing();  // Keeps the keyboard open for the next message, even after a double tap.
  std::string typedText = ChatInputField->Value();
  // The original text is kept as well, because the field still contains the emoji when the
  // response arrives and is compared with what was typed.
  std::string text = CreateClanController::RemoveEmoji(typedText);
  // A message of nothing but emoji is blank by now and isn't sent.
  if (isSending || Usr::PlayerText::IsBlank(text)) return;
  isSending = true;
  Player().Actions->Clans->SendClanChatMessage(text, [=, self = Ref<ChatController>(this)](const auto& response) {
    // Reset before the success check, so that the player can send again after an error.
    if (self) self->isSending = false;
    if (!response.Success()) return ClansUtils::OnPlayerKickOutError();
    if (!self) return;
    const std::string& currentText = self->ChatInputField->Value();
    // If "hi" was sent and the field now holds "hi all", " all" remains. If the player has changed
    // the beginning, the field is left untouched.
    if (currentText.starts_with(typedText)) self->ChatInputField->SetValue(currentText.substr(typedText.size()));
  });
}

// ---------- Donations

void ChatController::UpdateRequestCards(int messageId, const std::string& cardId, int ownedCards) {
  for (const Ref<Message>& row : messages) {
    if (row->Id == messageId) continue;  // This message has already updated its own number.
    Ref<RequestCardMessage> request = row->Get<RequestCardMessage>();
    // Rows of other message types have no RequestCardMessage and are skipped.
    if (request && request->CardId() == cardId) request->UpdateCardsOwned(ownedCards);
  }
}

void ChatController::OpenDonationInfo(const Engine::Object& widget, const std::string& cardRarity,
                                      int cardDonationAmount, bool isPlayersRequest) {
  Ref<Engine::Object> popover = Engine::Instantiate(DonationInfoRes, Owner());
  popover->SetPosition(widget.Position());
  popover->Get<DonationInfoController>()->Init({CardDailyDonation, cardRarity, cardDonationAmount, isPlayersRequest});
}

}  // namespace App::Ui
