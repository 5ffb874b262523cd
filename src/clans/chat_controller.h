#pragma once

#include "clans/card_donations.h"
#include "engine/canvas/scroll_view.h"
#include "engine/canvas/text_field.h"
#include "ui_common/chat_rows.h"

namespace App::Ui {

class ClansContentController;

// The clan's chat: what its members say, what happens to the clan, and who needs which cards. Oldest first.
class ChatController final : public Engine::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> ChatBtn, RequestCard, ScrollDownBtn;
  RequiredRef<Engine::Label> LblCardRequestTimer;  // On the button that asks for cards.
  RequiredRef<Engine::TextField> ChatInputField;
  RequiredRef<Engine::ScrollView> ScrollArea;
  RequiredRef<Engine::Object> LblNoMessages;
  RequiredRef<Engine::Object> NetLoadingWheel;  // Until the chat is there.
  RequiredRef<Engine::Object> OwnTextPrefab, OtherTextPrefab, LocalizedPrefab, CardRequestRowPrefab;  // Its rows.
  RequiredRef<Engine::Object> CardRequestWindowPrefab, DonationInfoRes;
  FIELDS(ChatBtn, RequestCard, ScrollDownBtn, LblCardRequestTimer, ChatInputField, ScrollArea, LblNoMessages,
         NetLoadingWheel, OwnTextPrefab, OtherTextPrefab, LocalizedPrefab, CardRequestRowPrefab,
         CardRequestWindowPrefab, DonationInfoRes)

  Ref<App::Ui::ClansContentController> ClansContentController;
  ChatCardDailyDonation CardDailyDonation;
  ChatCardRequester CardRequester;

  const Net::Api::Clan& Clan() const { return clan; }  // Without a key there is none.
  const std::vector<Ref<Message>>& Messages() const { return messages; }

  void Init(App::Ui::ClansContentController& clans);
  void ConnectToClan(const Net::Api::Clan& connected);
  void DisconnectFromClan();
  void OnClanInfoLoaded(const Net::Api::Clan& loaded) { clan = loaded; }
  // The rows become these messages. An empty chat leaves them as they are.
  void SyncWithMessages(const std::vector<Net::Api::ClanChatMessage>& chat);
  // The player owns so many of this card now: all other requests for it show that.
  void UpdateRequestCards(int messageId, const std::string& cardId, int ownedCards);
  void OpenDonationInfo(const Engine::Object& widget, const std::string& cardRarity, int cardDonationAmount,
                        bool isPlayersRequest);

  void OnLanguageChanged() { scrollToLastMessageFlag = true; }  // Longer words take more room.

  ::Event<> OutOfDate;  // Somebody was faster than the player.

  void Created() override;
  void LateFrame() override;

private:
  void AddMessage(const Net::Api::ClanChatMessage& message);
  void ShowPortrait(const Net::Api::ClanChatMessage& message, const Message& row);
  void RemoveRow(size_t index);
  void ClearMessages();
  void OnSendBtnClick();
  void ScrollToBottom() { ScrollArea->SetVerticalPosition(0); }

  Net::Api::Clan clan;
  std::vector<Ref<Message>> messages;
  bool scrollToLastMessageFlag = false;  // There are new ones.
  bool isSending = false;
};

}  // namespace App::Ui
