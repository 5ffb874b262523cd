/*
 * Builds conditions as closures that read the player's data, the quests or the running battle
 * whenever they are called, so the same condition can change its answer over time. Arguments are
 * captured by value, which lets a condition outlive the code that created it. The helpers at the
 * top search the current team, the timed locks and the battle session. UserCondition works
 * differently: it combines objects that each compare one named property.
 */
#include "tutorial/conditions.h"

#include <algorithm>

#include "battle/sim/battle_logic.h"
#include "battle/sim/battle_ui_model.h"
#include "battle/view/battle_session.h"
#include "common/experimentation.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "progress/arena_utils.h"
#include "progress/world_map_utils.h"
#include "quests/quests_model.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Tut {

using Lib::Ui::UiManager;
using Usr::Data::CardInfo;

namespace {

Ref<Vis::IBattleSession> FindBattleSession() { return Engine::World::Current().Get<Vis::IBattleSession>(); }

// Null entries in the team are skipped. The result is null if the team doesn't contain the card,
// so callers have to check it.
const CardInfo* FindCardInTeam(const std::string& id) {
  std::vector<const CardInfo*> team = Player().CurrentTeam();
  auto teamCard = std::ranges::find_if(team, [&](const CardInfo* card) { return card && card->Id == id; });
  return teamCard == team.end() ? nullptr : *teamCard;
}

bool HasTimedLock(std::string_view effectType) {
  return std::ranges::any_of(Player().Profile.TimedLocks,
                             [&](const auto& lock) { return lock.EffectType == effectType; });
}

}  // namespace

Condition And(Condition condition1, Condition condition2) {
  // The second condition is only evaluated if the first one is true, so the first can guard the
  // second.
  return [=] { return condition1() && condition2(); };
}
Condition FinishedMissionCondition(std::string missionId) {
  return [=] { return Player().IsMissionFinished(missionId); };
}
Condition TutorialPartFinishedCondition(std::string tutPartId) {
  return [=] { return UiManager::Current()->Tutorial->IsTutorialPartFinished(tutPartId); };
}
Condition PassesExperimentCondition(std::string experiment, bool state) {
  return [=] { return Player().HasFeature(experiment) == state; };
}
Condition ArenaCondition() {
  return [] { return Ui::ArenaUtils::GetTrophies("arena") < 1; };
}
Condition PvpBattlesWonCondition(int count) {
  return [=] {
    // More than `count` victories are required, so if `count` is 1, the player needs two.
    if (Player().Profile.Progress.PvpBattlesWon <= count) return false;
    bool isPromotionShown = UiManager::Current()->WindowManager.IsOpen(Ui::KvUiConfig::Window::LeagueTransitionWindow);
    return !isPromotionShown;  // The lesson waits until the player has closed it.
  };
}
Condition ClanCondition() {
  return [] { return Player().Profile.ClanKey.empty(); };
}

Condition MinionsCountCondition(int count) {
  return [=] { return int(Player().Profile.Cards.OwnedCards.Size()) > count; };
}
Condition HasMinionCondition(std::string minionDefId) {
  return [=] { return FindCardInTeam(minionDefId) != nullptr; };
}
Condition CanLevelUpHeroCondition(std::string minionDefId) {
  return [=] {
    const CardInfo* card = FindCardInTeam(minionDefId);
    // Checked before the cost, so that the price of the next level is only requested if there is
    // one.
    if (!card || card->Level >= card->MaxLevel()) return false;
    return card->Count >= card->CopiesRequired() && Player().CanPay({.Soft = card->NextLevelUpCost()});
  };
}
Condition MinionLevelCondition(int minionLevel) {
  return [=] {
    return std::ranges::any_of(Player().Profile.Cards.OwnedCards,
                               [=](const auto& card) { return card.second.Level >= minionLevel; });
  };
}

Condition QuestActiveCondition(std::string questId) {
  // Without any progress for the quest, both this condition and QuestCompletedCondition are false.
  // With progress, exactly one of them is true.
  return [=] { return Player().GetQuestProgress(questId) && !Ui::QuestsUtils::IsQuestCompleted(questId); };
}
Condition QuestCompletedCondition(std::string questId) {
  return [=] { return Player().GetQuestProgress(questId) && Ui::QuestsUtils::IsQuestCompleted(questId); };
}
Condition SomeQuestCompletedCondition() {
  return [] { return Ui::QuestsUtils::GetCompletedQuestsCount() > 0; };
}
Condition PortalEmpoweredCondition(int league) {
  return [=] { return Map::WorldMapUtils::LeagueQuestsFinished(league); };
}

Condition ShopFreeChestCondition() {
  return [] { return !HasTimedLock("FreeChest"); };
}
Condition ShopFreeItemsCondition() {
  return [] {
    // A single lock is enough to make the condition false, even if the other items are still
    // available.
    if (HasTimedLock("FreeChest") || HasTimedLock("FreeSCBundle") || HasTimedLock("FreeHCBundle")) return false;
    const auto& offers = Player().Profile.Offers;
    auto freeOffer = std::ranges::find_if(offers.CardOffers, Usr::Data::Offers::IsFree);
    if (freeOffer == offers.CardOffers.end()) return false;
    // Identify the offer's slot by its card. This works because the server offers each card only once a day.
    auto firstOffer = std::ranges::find_if(
        offers.CardOffers, [&](const auto& offer) { return offer.PrototypeId == freeOffer->PrototypeId; });
    auto index = size_t(firstOffer - offers.CardOffers.begin());
    // The purchases are stored by slot, like the offers, but the list can be shorter. With the
    // free offer in slot 2 and only two purchase entries, 2 >= 2 holds, and the offer counts as
    // not yet taken.
    return index >= offers.CardOfferPurchases.size() || offers.CardOfferPurchases[index] == 0;
  };
}

Condition GamePausedCondition(bool pauseCond) {
  return [=] { return FindBattleSession() && FindBattleSession()->IsPaused() == pauseCond; };
}
Condition HasManualUnitSkillCondition() {
  return [] {
    Ref<Vis::IBattleSession> session = FindBattleSession();
    Battle::BattleLogic* logic = session ? session->BattleLogic() : nullptr;
    // `logic` is null outside a battle, and the check at the front then makes the result false
    // before the model is accessed.
    return logic && std::ranges::any_of(logic->GetBattleModel(logic->LocalPlayerId())->UnitButtons(),
                                        [](const auto* button) { return button->SkillButtonModel != nullptr; });
  };
}

bool IntPropertyCondition::IsFulfilled(const Usr::User& player) const {
  // A name that isn't listed below leaves the value at 0. For "Level" with an IntValue of 5, the
  // condition is fulfilled from level 5 on.
  int value = 0;
  if (Name == "Level") value = player.Profile.Level;
  else if (Name == "SoftCurrency") value = player.Profile.SoftCurrency;
  else if (Name == "HardCurrency") value = player.Profile.HardCurrency;
  return value >= IntValue;
}
bool StringPropertyCondition::IsFulfilled(const Usr::User& player) const {
  std::string value;
  if (Name == "Name") value = player.Profile.Name;
  else if (Name == "ClanKey") value = player.Profile.ClanKey;
  return value == StrValue;
}
Condition UserCondition(std::vector<std::shared_ptr<PropertyCondition>> propertyConds) {
  return [=] {
    // Stops at the first condition that isn't fulfilled. An empty list counts as fulfilled.
    return std::ranges::all_of(propertyConds, [](const auto& condition) { return condition->IsFulfilled(Player()); });
  };
}

}  // namespace App::Tut
