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

// Shows the hunters for the next reward tier, or for the last one if all rewards have been claimed.
void HunterEventController::CreateRequiredCards() {
  const std::vector<Db::LiveOpsEventTier>& tiers = eventModel->Data().RewardTiers;
  auto next = size_t(std::max(eventModel->Active().RewardTierClaimed + 1, 0));
  std::vector<std::string> ids =
      tiers.empty() ? std::vector<std::string>() : tiers[std::min(next, tiers.size() - 1)].GetHunterIds();
  float scale = ids.size() == 6 ? 0.6f : ids.size() == 5 ? 0.7f : 0.75f;
  PnlCards->SetLocalScale(scale);
  ArrangeCards(float(ids.size()), scale);
  auto team = Player().CurrentTeam();
  for (size_t i = 0; i < ids.size(); i++) {
    bool hasUnit =
        std::ranges::any_of(team, [&](const Usr::Data::CardInfo* card) { return card && card->Id == ids[i]; });
    hasRequiredUnit |= hasUnit;
    if (i < requiredCards.size() && requiredCards[i]->Id() != ids[i]) {
      requiredCards[i]->Destroy();
      requiredCards[i] = nullptr;
    }
    if (i == requiredCards.size()) requiredCards.emplace_back();
    Ref<CardController>& card = requiredCards[i];
    if (!card) {
      card = factory->CreateCard(ids[i]);
      card->Owner()->SetParent(PnlCards, Engine::KeepTransform::Local);
      card->Owner()->SetLocalScale(1);
      card->Owner()->SetSiblingIndex(int(i));
    }
    card->Owner()->SetActive(true);
    SetCardChecker(*card, hasUnit);
  }
  for (size_t i = ids.size(); i < requiredCards.size(); i++) requiredCards[i]->Owner()->SetActive(false);
}

// Reduces the gap between the cards until they fit into the panel. If there are many, they overlap.
void HunterEventController::ArrangeCards(float count, float scale) {
  constexpr float cardWidth = 190, defaultGap = 20, margin = 24;
  float width = (PnlCards->Parent()->Get<Engine::Rectangle>()->Size().x - margin) / scale;
  Ref<Engine::Row> row = PnlCards->Get<Engine::Row>();
  row->Gap = count > 1 ? std::min(defaultGap, (width - count * cardWidth) / (count - 1)) : defaultGap;
  row->MarkDirty();
}

void HunterEventController::SetCardChecker(const CardController& card, bool hasUnit) {
  constexpr auto name = "CardChecker";
  Ref<Engine::Object> checker = card.Owner()->Find(name);
  if (!hasUnit && checker) checker->DestroyNow();
  if (!hasUnit || checker) return;
  checker = Engine::Instantiate(CardCheckerRes, card.Owner());
  checker->Name = name;
}

void HunterEventController::HandleFightClick() {
  if (hasRequiredUnit) EventController::HandleFightClick();
  else
    EventUtils::AskToAddHunter(
        [event = eventModel->Active().Id] { VersusWindowController::OpenCards({.EventId = event}); });
}

void HunterResultController::Init(const std::any& param) {
  BeatEmUpRewardController::Init(param);
  const Vis::PostBattleModel& battle = *battleResult->PostBattleModel;
  const std::string& id = battle.InputBattleParams->EventId;
  const Db::LiveOpsEvent* event = Player().Data.LiveOpsEvents.Find(id);
  Theme->Show(event ? event->EventSkin : "");
  const Db::CustomSettings* settings = Player().Data.CustomSettings.Find(id);
  const std::vector<int> points =
      settings && settings->HunterCounter ? settings->HunterCounter->RarityPoints : std::vector<int>();
  int score = 0, totalKills = 0;
  for (size_t i = 0; i < Rows.size() && i < std::size(Db::Rarities); i++) {
    std::string rarity(Db::Rarities[i]);
    int pointsPerKill = i < points.size() ? points[i] : 0;
    const int* kills = battle.HunterKills.Find(rarity);
    int count = kills ? *kills : 0;
    Rows[i].Name->SetText(fmt::format("{} ({} {})", TextUtils::GetUnitRarity(rarity), pointsPerKill,
                                      Translate(pointsPerKill == 1 ? "STR_PT" : "STR_PTS")));
    Rows[i].Kills->SetText(std::to_string(count));
    Rows[i].Score->SetText(TextUtils::GetNumberWithSpacing(count * pointsPerKill));
    score += count * pointsPerKill;
  }
  for (const auto& [rarity, count] : battle.HunterKills) totalKills += count;
  LblTotalKills->SetText(std::to_string(totalKills));
  LblScore->SetText(TextUtils::GetNumberWithSpacing(score));
  PnlCoins->SetActive(chestData.SC > 0);
}

}  // namespace App::Ui
