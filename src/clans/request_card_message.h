#pragma once

#include "cards/card_controller.h"
#include "data/chest_records.h"
#include "ui/event.h"
#include "ui_common/chat_rows.h"

namespace App::Ui {

class ChatController;

// Somebody needs copies of a card, and everybody else can give some of theirs. What the player gives is shown before
// the server knows, and never taken back by a chat that doesn't know it yet.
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

  static bool CanShow(const Net::Api::ClanChatMessage& message);  // Not a card that this game doesn't have.

  const std::string& CardId() const { return cardId; }
  bool CanDonate();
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
  void OnDonateClick();
  void OnDailyReset() { SetBtnDonate(); }
  void OnUnitsAdded(const std::vector<std::string>& ids);
  void OnUnitLeveledUp(const std::string& id);
  void OnUnitChange();
  void OnLanguageChanged(const std::string&);

  std::string cardId;
  const Db::ClanDonationDefinition* rules = nullptr;  // None for cards that can't be given.
  Lib::DbDictionary<std::string, int> donators;       // How many each has given.
  int cardLimit = 0;
  int cardReceived = 0;
  int playerDonationAmount = 0;
  bool isPlayersRequest = false;
  bool isClosed = false;  // The asker has taken the cards: nobody can add to them.

  int ownedCards = 0;        // The player's own copies...
  int ownedCardsNeeded = 0;  // ... and how many the next level takes.
  bool cardMaxed = false;

  std::string donateRestriction;  // The key of the text that tells why the player can't give.
  Ref<CardController> card;
};

}  // namespace App::Ui
