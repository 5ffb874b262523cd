#pragma once

#include "cards/card_controller.h"
#include "data/chest_records.h"
#include "ui/event.h"
#include "ui_common/chat_rows.h"

namespace App::Ui {

class ChatController;

// A member's request for copies of a card, which other members can donate. The player's own donations are shown before
// the server confirms them, and stay visible even if a chat update doesn't include them yet.
class RequestCardMessage final : public Message {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnDonate;
  RequiredRef<Lib::Ui::Comp::CButton> BtnInfo;
  RequiredRef<Engine::Label> NickTxt, QuestionTxt, CardsCountTxt, YouHaveTxt, RewardTxt;
  RequiredRef<Engine::Object> PnlCard;
  RequiredRef<Engine::Image> ImgBarFill;
  FIELDS_WITH_BASE(Message, BtnDonate, BtnInfo, NickTxt, QuestionTxt, CardsCountTxt, YouHaveTxt, RewardTxt, PnlCard,
                   ImgBarFill)

  Ref<ChatController> ChatCntr;

  // Returns false if this version of the game doesn't have the card.
  static bool CanShow(const Net::Api::ClanChatMessage& message);

  const std::string& CardId() const { return cardId; }
  bool CanDonate() const;
  void UpdateCardsOwned(int count);

  void Created() override;
  void Destroyed() override;
  void Set(const Net::Api::ClanChatMessage& message, const Net::Api::Clan& clan) override;
  void Refresh(const Net::Api::ClanChatMessage& message, const Net::Api::Clan& clan) override;

private:
  void ShowCard();
  void RefreshOwnedCardInfo();
  void ShowOwnedCards();
  void SetFillBar();
  void SetBtnDonate();
  // Returns the text key for the reason why the player can't donate, or "" if there is none. Doesn't check whether the
  // request is already complete, because the progress bar shows that.
  std::string FindDonateRestriction() const;
  void OnDonateClick();
  void OnDailyReset() { SetBtnDonate(); }
  void OnUnitsAdded(const std::vector<std::string>& ids);
  void OnUnitLeveledUp(const std::string& id);
  void OnOwnCardChange();
  void OnLanguageChanged(const std::string&);

  std::string cardId;
  const Db::ClanDonationDefinition* donationDefinition = nullptr;  // Null for cards that can't be donated.
  Lib::DbDictionary<std::string, int> donations;                   // The number of copies from each donor.
  int cardLimit = 0;
  int cardReceived = 0;
  int playerDonationAmount = 0;
  bool isPlayersRequest = false;
  bool isClosed = false;  // True if the request has ended and the donated cards have been delivered.

  int ownedCards = 0;        // How many copies the player owns.
  int ownedCardsNeeded = 0;  // How many copies are required for the card's next level.
  bool cardMaxed = false;

  Ref<CardController> card;
};

}  // namespace App::Ui
