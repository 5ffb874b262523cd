#pragma once

#include "clans/card_donations.h"
#include "engine/canvas/scroll_view.h"
#include "engine/canvas/text_field.h"
#include "ui_common/chat_rows.h"

namespace App::Ui {

class ClansContentController;

// The clan chat: messages from members, clan news and card requests, oldest first.
class ChatController final : public Engine::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> ChatBtn, RequestCard, ScrollDownBtn;
  // The text of the RequestCard button. Shows a countdown until the next request is possible.
  RequiredRef<Engine::Label> LblCardRequestTimer;
  RequiredRef<Engine::TextField> ChatInputField;
  RequiredRef<Engine::ScrollView> ScrollArea;
  RequiredRef<Engine::Object> LblNoMessages;
  RequiredRef<Engine::Object> NetLoadingWheel;  // Visible until the chat has been loaded.
  // JSON templates for the different kinds of messages.
  RequiredRef<Engine::Object> OwnTextPrefab, OtherTextPrefab, LocalizedPrefab, CardRequestRowPrefab;
  RequiredRef<Engine::Object> CardRequestWindowPrefab, DonationInfoRes;
  FIELDS(ChatBtn, RequestCard, ScrollDownBtn, LblCardRequestTimer, ChatInputField, ScrollArea, LblNoMessages,
         NetLoadingWheel, OwnTextPrefab, OtherTextPrefab, LocalizedPrefab, CardRequestRowPrefab,
         CardRequestWindowPrefab, DonationInfoRes)

  Ref<App::Ui::ClansContentController> ClansContentController;
  ChatCardDailyDonation CardDailyDonation;
  ChatCardRequester CardRequester;

  const Net::Api::Clan& Clan() const { return clan; }  // The key is empty while no clan is loaded.
  const std::vector<Ref<Message>>& Messages() const { return messages; }

  void Init(App::Ui::ClansContentController& clans);
  void ConnectToClan(const Net::Api::Clan& newClan);
  void DisconnectFromClan();
  void OnClanInfoLoaded(const Net::Api::Clan& loadedClan) { clan = loadedClan; }
  // Updates the rows to match `chat`. If it is empty, the rows are left as they are.
  void SyncWithMessages(const std::vector<Net::Api::ClanChatMessage>& chat);
  // Shows the player's new number of copies in all requests for the card, except in the message `messageId`.
  void UpdateRequestCards(int messageId, const std::string& cardId, int ownedCards);
  void OpenDonationInfo(const Engine::Object& widget, const std::string& cardRarity, int cardDonationAmount,
                        bool isPlayersRequest);

  void OnLanguageChanged() { scrollToLastMessageFlag = true; }  // Texts in another language may need more lines.

  // Sent when a donation is rejected, for example because other members have already donated all the requested cards.
  ::Event<> OnDonationRejected;

  void Created() override;
  void LateFrame() override;

private:
  void AddMessage(const Net::Api::ClanChatMessage& message);
  // Returns the JSON template for the message's row, or null if this version of the game can't show the message.
  Ref<Engine::Object> FindRowPrefab(const Net::Api::ClanChatMessage& message) const;
  void ShowPortrait(const Net::Api::ClanChatMessage& message, const Message& row);
  void RemoveRow(size_t index);
  void ClearMessages();
  void OnSendBtnClick();
  void ScrollToBottom() { ScrollArea->SetVerticalPosition(0); }

  Net::Api::Clan clan;
  std::vector<Ref<Message>> messages;
  bool scrollToLastMessageFlag = false;  // Makes LateFrame scroll to the latest message.
  bool isSending = false;
};

}  // namespace App::Ui
