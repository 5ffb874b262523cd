/*
 * Runs the window of a hunter event and the result window after its battles. The event window
 * takes the hunter IDs of one reward tier and fits a row of cards to them, at setup and again on
 * each team update. The same pass marks the hunters found in the team and remembers whether there
 * was one, which decides if a click on the fight button reaches the base class or asks for a
 * hunter first. The result window multiplies the recorded kills by the event's points for each
 * rarity.
 */
#include "events/hunter.h"

#include <fmt/format.h>

#include <algorithm>

#include "battle/screens/versus_window.h"
#include "cards/base_card_content_loader.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "data/user.h"
#include "engine/canvas/layout.h"
#include "events/event_leaderboard.h"
#include "res/resource_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;

void HunterEventController::Created() {
  EventController::Created();
  Player().Events.OnTeamUpdated.Add<&HunterEventController::CreateRequiredCards>(this);
  // The handler reads eventModel when the button is clicked, not when the handler is added.
  LeaderBoardButton->Clicked.Add(this, [this] {
    Context->WindowManager->OpenWindow(KvUiConfig::Window::EventLeaderboardWindow2, EvtLeaderParams{eventModel});
  });
}

void HunterEventController::DoCustomInit() {
  PlayerPoints->SetText(Translate("STR_TOTAL_SCORE") + ": " +
                        TextUtils::GetNumberWithSpacing(eventModel->Active().Progress));
  CreateRequiredCards();
  for (const Ref<EventReward>& item : rewardItemList) item->SetClaimGlowColor(Color::FromHex(0xffc110ff));
}

// Returns the IDs of the hunters for the next reward tier, or for the last tier if all rewards have been claimed.
static std::vector<std::string> GetHunterIds(const EventModel& model) {
  const std::vector<Db::LiveOpsEventTier>& tiers = model.Data().RewardTiers;
  if (tiers.empty()) return {};
  // With three tiers, a RewardTierClaimed of -1 gives index 0, and 2 gives 3, which the next line
  // lowers to 2. Without the lower bound of 0, a negative number would turn into a huge size_t and
  // select the last tier.
  auto nextTier = size_t(std::max(model.Active().RewardTierClaimed + 1, 0));
  return tiers[std::min(nextTier, tiers.size() - 1)].GetHunterIds();
}

static float GetCardScale(size_t cardCount) {
  if (cardCount == 6) return 0.6f;
  if (cardCount == 5) return 0.7f;
  return 0.75f;
}

void HunterEventController::CreateRequiredCards() {
  std::vector<std::string> ids = GetHunterIds(*eventModel);
  float scale = GetCardScale(ids.size());
  PnlCards->SetLocalScale(scale);
  ArrangeCards(float(ids.size()), scale);
  auto team = Player().CurrentTeam();
  for (size_t i = 0; i < ids.size(); i++) {
    // Entries of the team can be null, so each one is checked before its ID is read.
    bool hasUnit =
        std::ranges::any_of(team, [&](const Usr::Data::CardInfo* card) { return card && card->Id == ids[i]; });
    hasRequiredUnit |= hasUnit;  // Never reset, because the versus window checks the team again.
    SetCardChecker(ShowRequiredCard(i, ids[i]), hasUnit);
  }
  // Surplus cards are only hidden. If a later tier needs more cards, ShowRequiredCard activates
  // them again or replaces them.
  for (size_t i = ids.size(); i < requiredCards.size(); i++) requiredCards[i]->Owner()->SetActive(false);
}

// Shows a card at this index in the row. Replaces the existing card unless it has the same ID.
CardController& HunterEventController::ShowRequiredCard(size_t index, const std::string& id) {
  // The caller counts up from 0, so the index is at most one past the end and a single empty entry
  // is enough.
  if (index == requiredCards.size()) requiredCards.emplace_back();
  Ref<CardController>& card = requiredCards[index];
  if (card && card->Id() != id) {
    card->Destroy();
    card = nullptr;
  }
  if (!card) {
    card = factory->CreateCard(id);
    card->Owner()->SetParent(PnlCards, Engine::KeepTransform::Local);
    card->Owner()->SetLocalScale(1);
    card->Owner()->SetSiblingIndex(int(index));
  }
  card->Owner()->SetActive(true);
  return *card;
}

// Reduces the gap between the cards until they fit into the panel. If there are many, they overlap.
void HunterEventController::ArrangeCards(float cardCount, float scale) {
  constexpr float cardWidth = 190, defaultGap = 20, margin = 24;
  // The panel is scaled but its parent's width is not, so the width is converted to the panel's
  // units. For a width of 624 and six cards at scale 0.6, this gives 600 / 0.6 = 1000. The cards
  // need 6 * 190 = 1140, so the gap becomes -140 / 5 = -28. A single card has no gap to compute,
  // and the check below avoids dividing by zero.
  float availableWidth = (PnlCards->Parent()->Get<Engine::Rectangle>()->Size().x - margin) / scale;
  Ref<Engine::Row> row = PnlCards->Get<Engine::Row>();
  row->Gap =
      cardCount > 1 ? std::min(defaultGap, (availableWidth - cardCount * cardWidth) / (cardCount - 1)) : defaultGap;
  row->MarkDirty();
}

void HunterEventController::SetCardChecker(const CardController& card, bool hasUnit) {
  constexpr auto checkerName = "CardChecker";
  // The mark is looked up by its name under the card, so repeated team updates neither add a
  // second one nor need a separate list.
  Ref<Engine::Object> checker = card.Owner()->Find(checkerName);
  if (!hasUnit && checker) checker->DestroyNow();
  if (!hasUnit || checker) return;
  checker = Engine::Instantiate(CardCheckerRes, card.Owner());
  checker->Name = checkerName;
}

void HunterEventController::HandleFightClick() {
  if (hasRequiredUnit) EventController::HandleFightClick();
  else
    EventUtils::AskToAddHunter(
        [eventId = eventModel->Active().Id] { VersusWindowController::OpenCards({.EventId = eventId}); });
}

// Returns the points per defeated unit for each rarity, in the order of Db::Rarities.
static std::vector<int> GetRarityPoints(const std::string& eventId) {
  const Db::CustomSettings* settings = Player().Data.CustomSettings.Find(eventId);
  // Without settings for the event the list is empty, and the result window then counts 0 points
  // per unit.
  return settings && settings->HunterCounter ? settings->HunterCounter->RarityPoints : std::vector<int>();
}

void HunterResultController::Init(const std::any& param) {
  BeatEmUpRewardController::Init(param);
  const Vis::PostBattleModel& battle = *battleResult->PostBattleModel;
  const std::string& eventId = battle.InputBattleParams->EventId;
  const Db::LiveOpsEvent* event = Player().Data.LiveOpsEvents.Find(eventId);
  Theme->Show(event ? event->EventSkin : "");
  const std::vector<int> pointsByRarity = GetRarityPoints(eventId);
  int score = 0, totalKills = 0;
  // Rows and rarities are matched by index, so the rows must be in the order of Db::Rarities. With
  // points of 1, 2, 5 and 10 and kills of 7, 5, 3 and 1, the score is 7 + 10 + 15 + 10 = 42.
  for (size_t i = 0; i < Rows.size() && i < std::size(Db::Rarities); i++) {
    std::string rarity(Db::Rarities[i]);
    int pointsPerKill = i < pointsByRarity.size() ? pointsByRarity[i] : 0;
    const int* recordedKills = battle.HunterKills.Find(rarity);
    int killCount = recordedKills ? *recordedKills : 0;
    Rows[i].Name->SetText(fmt::format("{} ({} {})", TextUtils::GetUnitRarity(rarity), pointsPerKill,
                                      Translate(pointsPerKill == 1 ? "STR_PT" : "STR_PTS")));
    Rows[i].Kills->SetText(std::to_string(killCount));
    Rows[i].Score->SetText(TextUtils::GetNumberWithSpacing(killCount * pointsPerKill));
    score += killCount * pointsPerKill;
  }
  // Summed over the whole map rather than in the loop above, so kills of a rarity without a row
  // are included in this total.
  for (const auto& [rarity, killCount] : battle.HunterKills) totalKills += killCount;
  LblTotalKills->SetText(std::to_string(totalKills));
  LblScore->SetText(TextUtils::GetNumberWithSpacing(score));
  PnlCoins->SetActive(chestData.SC > 0);
}

}  // namespace App::Ui
