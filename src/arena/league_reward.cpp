/*
 * Fills in a league's reward and owns the card that it shows. Init first clears the previous
 * league's card, then builds a new one with CreateRewardCard, which strips an ordinary unit card
 * down to a picture with a tooltip. The card lives until Reset, which runs at the next Init and on
 * destruction.
 */
#include "arena/league_reward.h"

#include "cards/base_card_content_loader.h"
#include "data/user.h"
#include "ui/game.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

void LeagueRewardController::Init(const Db::LeagueDefinition& league, bool alreadyClaimed) {
  Reset();
  TrophiesRequirement->SetText(TextUtils::GetNumberWithSpacing(league.End));
  RewardCardCounter->SetText("");
  Claim->SetActive(alreadyClaimed);  // Shows a check mark.
  // A league without a card still shows its trophies and check mark, but the counter stays empty.
  if (league.LeagueVictoryCard.empty()) return;
  rewardCard = NewArenaUtils::CreateRewardCard(league.LeagueVictoryCard);
  rewardCard->View->SetParent(RewardCardContainer);
  RewardCardCounter->SetText(league.LeagueVictoryCardAmount + "X");
}

void LeagueRewardController::SetFightButtonAction(std::function<void()> action) {
  // Replaces the earlier action. Without this, each call would add one more action to the same
  // tap.
  Button->Clicked.Clear();
  Button->Clicked.Add(this, std::move(action));
}

void LeagueRewardController::Reset() {
  if (rewardCard) rewardCard->Destroy();
  rewardCard = nullptr;
}

Ref<CardController> NewArenaUtils::CreateRewardCard(const std::string& cardId) {
  const Usr::Data::CardInfo info = BaseCardContentLoader::CreateUnitInfo(cardId);
  Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), cardId);
  BaseCardContentLoader::FillCard(info, *card);
  card->View->CardButton->SetInteractable(false);
  card->View->ShowEnergyEgg(false);
  card->View->ShowLevel(false);
  card->ShowCardCounter(false);
  card->SetDraggable(false);
  card->View->SetTooltip(TextUtils::GetUnitName(info.Definition().Name, info.Stars()));
  return card;
}

}  // namespace App::Ui
