/*
 * Turns game events into records for three services. Track filters and converts data for
 * IAnalytics, while LogExternal sends events to the social network, if the player consents, and to
 * the attribution service, if it is enabled. The data of a battle lives in one shared Json object:
 * TrackLevelStart fills and sends it and registers handlers for the end of the battle, FinishLevel
 * adds the result, and TrackLevelEnd sends the completed object. Services are looked up for each
 * call, and a missing one is skipped.
 */
#include "services/analytics_manager.h"

#include <algorithm>
#include <vector>

#include "battle/sim/battle_logic.h"
#include "battle/sim/battle_models.h"
#include "common/experimentation.h"
#include "data/event_records.h"
#include "data/user.h"
#include "engine/system/settings.h"
#include "framework/service_locator.h"
#include "net/session.h"
#include "services/services.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"

namespace App {

using Kelvar::AGame;
using enum AnalyticsEvent;

static Lib::Ui::UiContext* Context() {
  // Null while there is no UI manager. Even if there is a context, its User and Session can be
  // null, so callers check those separately. The pointer leads into the current manager, so fetch
  // it again instead of storing it.
  Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
  return ui ? &ui->Context : nullptr;
}

AnalyticsManager& AnalyticsManager::Instance() {
  static AnalyticsManager manager;
  return manager;
}

bool AnalyticsManager::IsEssential(AnalyticsEvent event) {
  // For players with the AnalyticsEssentialsOnly feature, Track drops every event that isn't in
  // this list. A new event has to be added here if it must be sent for them too.
  static constexpr AnalyticsEvent essential[] = {
      new_user,         tutorial_step, level_start, level_end,  offer_show, offer_interaction, offer_buy,
      ad_not_available, ad_failed,     ad_skipped,  ad_watched, like_game,  rate_game,         shop_opened};
  return std::ranges::find(essential, event) != std::end(essential);
}

void AnalyticsManager::Track(AnalyticsEvent event, Json data) {
  Lib::Ui::UiContext* context = Context();
  // The feature belongs to a player, so the user is checked before Player() is called. While no
  // user is loaded, all events are sent.
  bool onlyEssential = context && context->User && Player().HasFeature(Experimentation::AnalyticsEssentialsOnly);
  if (onlyEssential && !IsEssential(event)) return;
  Ref<IAnalytics> analytics = AGame::Service<IAnalytics>();
  if (!analytics) return;
  Json eventData = Json::Object();  // The services accept only numbers and strings.
  for (auto [name, value] : data) {
    // For example, {"free": true, "id": "a", "shopid": null} becomes {"free": 1, "id": "a"}. Other
    // values are copied unchanged, so callers must not pass nested objects or arrays.
    if (value.IsBool()) eventData.Set(name, value.Bool() ? 1 : 0);
    else if (!value.IsNull()) eventData.Set(name, Json(value));
  }
  analytics->LogEvent(std::string(NameOf(event)), eventData);
}

void AnalyticsManager::TrackTutorialPartFinished(const std::string& partId, bool isFinal) {
  constexpr auto settingKey = "analytics_new_user";  // Stored once per installation, not per player.
  // Without settings, it is impossible to tell whether new_user was already sent, so it is left
  // out. The tutorial step is tracked in any case.
  Engine::Settings* settings = Context() ? Context()->DataSaver : nullptr;
  if (settings && !settings->GetBool(settingKey)) {
    Track(new_user);
    settings->Save(settingKey, true);
  }
  Track(tutorial_step, Json::Object({{"part", partId}, {"final", isFinal}}));
}

void AnalyticsManager::TrackNotificationOpen(const std::string& type, const std::string& message) {
  Track(notification_open, Json::Object({{"type", type}, {"message", message}}));
}

void AnalyticsManager::TrackShopItemClicked(const std::string& id, const std::string& moneyPrice, int soft, int hard,
                                            bool isFree, const std::string& shopId) {
  std::string price = "free", type = "free";
  // The first price that is set wins: real money, then soft, then hard. For example, without a
  // money price, soft = 100 and hard = 5 give the price "100" and the type "gold". Both amounts
  // are also sent as they are. `isFree` comes from the caller and isn't compared with the price.
  if (!moneyPrice.empty()) {
    price = moneyPrice;
    type = "schmeckles";  // Stands for real money in the statistics.
  } else if (soft >= 1) {
    price = std::to_string(soft);
    type = "gold";
  } else if (hard >= 1) {
    price = std::to_string(hard);
    type = "gems";
  }
  Track(shop_item_clicked, Json::Object({{"id", id},
                                         {"price", price},
                                         {"price_type", type},
                                         {"free", isFree},
                                         {"shopid", shopId},
                                         {"soft", soft},
                                         {"hard", hard}}));
}

void AnalyticsManager::TrackDuration(AnalyticsEvent event, float seconds) {
  Track(event, Json::Object({{"duration", double(seconds)}}));
}
void AnalyticsManager::TrackBattleLoadTime(const std::string& missionId, float seconds) {
  Track(battle_load_time, Json::Object({{"mission", missionId}, {"duration", double(seconds)}}));
}
void AnalyticsManager::TrackBattlePerformance(const std::string& missionId, float frameRate) {
  Track(battle_performance, Json::Object({{"mission", missionId}, {"fps", double(frameRate)}}));
}
void AnalyticsManager::TrackMenuPerformance(const std::map<std::string, float>& frameRates) {
  // Without any measurements, no event is sent.
  if (frameRates.empty()) return;
  Json data = Json::Object();
  for (const auto& [section, frameRate] : frameRates) data.Set(section, double(frameRate));
  Track(menu_performance, std::move(data));
}
void AnalyticsManager::TrackZoomData(float mean, float standardDeviation) {
  Track(zoom_data, Json::Object({{"mean", double(mean)}, {"standard_deviation", double(standardDeviation)}}));
}

static std::string JoinTexts(std::vector<std::string> texts, bool shouldSort) {
  // `texts` is a copy, so sorting doesn't affect the caller. Sorted, {"b", "a"} gives "a,b". A
  // comma is added only once there is some text, so empty texts at the front leave no trace: {"",
  // "a"} gives "a".
  if (shouldSort) std::ranges::sort(texts);
  std::string joined;
  for (const std::string& text : texts) joined += (joined.empty() ? "" : ",") + text;
  return joined;
}

void AnalyticsManager::AddUnitData(Json& data, const Usr::Data::CardInfo& card) {
  const Db::UnitDefinition& unit = card.Definition();
  data.Set("unit_id", unit.Id);
  data.Set("unit_stars", card.Stars());
  data.Set("unit_level", card.Level);
  data.Set("unit_type", unit.UnitType);
  data.Set("unit_rarity", unit.Rarity);
  // Perks keep the order in which the card returns them, unlike the units of a battle team, which
  // are sorted.
  data.Set("unit_perks", JoinTexts(card.UnlockedPerks(), /*shouldSort*/ false));
  data.Set("unit_energy_cost", card.Cost());
}

// ---------- Battles

template <class Function>
static double TeamAverage(const Battle::PlayerConfig& side, const Function& valueOf) {
  double sum = 0;
  for (const auto& unit : side.Team) sum += valueOf(*unit);
  // An empty team gives 0, because dividing by its size would give NaN. Costs of 3, 4 and 5 give
  // 4.
  return side.Team.empty() ? 0 : sum / double(side.Team.size());
}

static const Db::UnitDefinition* FindDefinition(const Db::Data& data, const Battle::UnitStats& unit) {
  return data.Units.Find(unit.OriginalId);
}

// Returns 1 for the most common rarity, 2 for the next one and so on, or 0 if the rarity is unknown.
static int RarityNumber(const Db::UnitDefinition* unit) {
  // A missing definition is treated like an unknown rarity: both end up at the end of the list.
  // The number is the position in Db::Rarities plus one, so reordering that list changes the
  // statistics.
  auto rarity = unit ? std::ranges::find(Db::Rarities, unit->Rarity) : std::end(Db::Rarities);
  return rarity == std::end(Db::Rarities) ? 0 : int(rarity - std::begin(Db::Rarities)) + 1;
}

// Adds data about both teams. Each value is added first for the player, then for the enemy.
static void AddSideStats(Json& levelData, const Battle::BattleConfig& config, bool isPlayerRight) {
  const Battle::PlayerConfig* sides[] = {&config.Player, &config.Enemy};
  // From here on, sides[0] is the side reported as the player. With flipped sides, that is
  // config.Enemy.
  if (isPlayerRight) std::swap(sides[0], sides[1]);
  auto addForBothSides = [&](const std::string& name, auto computeValue) {
    // The name "units", for example, produces the fields "level_player_units" and
    // "level_enemy_units".
    levelData.Set("level_player_" + name, computeValue(*sides[0]));
    levelData.Set("level_enemy_" + name, computeValue(*sides[1]));
  };
  auto joinForTeam = [](const Battle::PlayerConfig& side, auto describeUnit) {
    std::vector<std::string> texts;
    for (const auto& unit : side.Team) texts.push_back(describeUnit(*unit));
    // Thanks to the sorting, teams with the same units give the same text, whatever their order.
    return Json(JoinTexts(std::move(texts), /*shouldSort*/ true));
  };
  auto idOf = [](const Battle::UnitStats& unit) { return unit.OriginalId; };
  auto roleOf = [&](const Battle::UnitStats& unit) {
    const Db::UnitDefinition* definition = FindDefinition(config.Data, unit);
    // Units without a definition have an empty role. Sorting moves these to the front, where
    // JoinTexts drops them, so the list of roles can be shorter than the list of units.
    return definition ? definition->UnitType : "";
  };
  auto costOf = [](const Battle::UnitStats& unit) { return unit.Cost; };
  auto rarityOf = [&](const Battle::UnitStats& unit) { return RarityNumber(FindDefinition(config.Data, unit)); };

  addForBothSides("units", [&](const auto& side) { return joinForTeam(side, idOf); });
  addForBothSides("total_hitpoints", [](const auto& side) { return Json(side.Stats ? side.Stats->Health : 0); });
  addForBothSides("unitroles", [&](const auto& side) { return joinForTeam(side, roleOf); });
  addForBothSides("units_avg_energy_cost", [&](const auto& side) { return Json(TeamAverage(side, costOf)); });
  // Units of unknown rarity count as 0 and lower the average: 1, 3 and an unknown one give 4 / 3,
  // or about 1.33.
  addForBothSides("units_avg_rarity", [&](const auto& side) { return Json(TeamAverage(side, rarityOf)); });
}

static void AddStamina(Json& levelData, const std::string& eventId) {
  // Needs a context with a user. TrackLevelStart checks for both, and FinishLevel is called only
  // for battles that passed this check.
  const Usr::User& player = *Context()->User;
  const Db::LiveOpsEvent* event = eventId.empty() ? nullptr : player.Data.LiveOpsEvents.Find(eventId);
  bool takesStamina = event && (event->RestrictionMode == "stamina" || event->RestrictionMode == "Stamina");
  if (!takesStamina) return;
  for (const Usr::Data::ActiveLiveOpsEvent& active : player.Profile.LiveOpsEvents) {
    if (active.Id == eventId)
      levelData.Set("stamina", active.StaminaAt(Ui::TimeUtils::UnixTimeNowMilliseconds(), *event));
  }
}

// Sends an event to the social network, but only with the player's consent.
static void LogToSocialNetwork(const std::string& event, const Json& values) {
  const Net::Session* session = Context() ? Context()->Session : nullptr;
  Ref<ISocialNetwork> network = AGame::Service<ISocialNetwork>();
  if (session && network && session->Consent.Has("facebook")) network->LogAppEvent(event, values);
}

static void LogExternal(const std::string& event, const Json& values) {
  // TrackRichEvent doesn't check for a session itself, so without this line, the attribution
  // service would also get events when there is none.
  if (!Context() || !Context()->Session) return;
  LogToSocialNetwork(event, values);
  AttributionLayer::TrackRichEvent(event, values);
}

void AnalyticsManager::TrackExternal(const std::string& event) { LogExternal(event, Json::Object()); }

void AnalyticsManager::TrackTutorialCompletion() {
  // The two services use different names for this event, so LogExternal, which sends the same name
  // to both, can't be used.
  LogToSocialNetwork("fb_mobile_tutorial_completion", Json::Object());
  AttributionLayer::TrackRichEvent("af_tutorial_completion", Json::Object());
}

void AnalyticsManager::TrackPurchase(const std::string& productId, float price, const std::string& currency) {
  // Only the social network is told here. The attribution service receives purchases through
  // ValidatePurchase, together with the receipt.
  LogToSocialNetwork("purchase", Json::Object({{"price", price}, {"currency", currency}, {"id", productId}}));
}

void AnalyticsManager::TrackLevelStart(const Vis::PreBattleModel& preBattle, Battle::BattleLogic& battle) {
  // Hotseat battles aren't tracked. Returning here also means that no end handlers are added. The
  // checks for the context and the user are needed by the code below and by AddStamina.
  if (preBattle.Mode == Battle::BattleModes::Hotseat || !Context() || !Context()->User) return;
  const Usr::User& player = *Context()->User;
  const Battle::BattleConfig& config = battle.Config;
  const std::string& mission = config.Level.MissionId;

  // Shared by the four end handlers and later by levelAnalyticsData, so it outlives both this call
  // and the battle. What is set here is therefore sent again with level_end.
  auto levelData = std::make_shared<Json>(Json::Object(
      {{"level_mode", NameOf(preBattle.Mode)}, {"level_finished_missions", player.GetFinishedMissionCount()}}));
  AddSideStats(*levelData, config, battle.FlippedSides);
  levelData->Set("level_start_cause", levelStartSource);
  levelData->Set("level_name", mission);
  levelData->Set("level_number", player.Data.Utils.GetMissionNumber(mission));
  if (preBattle.Mode == Battle::BattleModes::Pvp && preBattle.Opponent) {
    levelData->Set("level_arena_name", preBattle.Arena);
    levelData->Set("level_enemy_name", preBattle.Opponent->Id);
    levelData->Set("level_enemy_level", preBattle.Opponent->LastKnownLevel);
    levelData->Set("level_enemy_power", preBattle.Opponent->TeamPower);
  }
  std::vector<std::string> deck;
  for (const Usr::Data::CardInfo* card : player.CurrentTeam()) {
    // Empty places in the team are null. The remaining cards keep their order.
    if (card) deck.push_back(card->Id);
  }
  levelData->Set("units", JoinTexts(std::move(deck), /*shouldSort*/ false));
  AddStamina(*levelData, preBattle.EventId);
  Track(level_start, *levelData);

  // It is safe to capture the battle, because these handlers are destroyed together with it.
  auto makeEndHandler = [this, levelData, eventId = preBattle.EventId, &battle](const char* result) {
    // The handler holds its own copy of the event ID, because it runs long after this call.
    // `result` is copied only as a pointer, so pass string literals.
    return [=, this, &battle](Battle::MissionRecord&) { FinishLevel(levelData, eventId, battle, result); };
  };
  battle.Events.OnLoss.Add(makeEndHandler("failed"));
  battle.Events.OnVictory.Add(makeEndHandler("passed"));
  battle.Events.OnDraw.Add(makeEndHandler("draw"));
  battle.Events.OnQuit.Add(makeEndHandler("not finished"));
  LogExternal("level_start", *levelData);
}

void AnalyticsManager::FinishLevel(const std::shared_ptr<Json>& levelData, const std::string& eventId,
                                   Battle::BattleLogic& battle, const char* result) {
  // Setting "level_result" below marks the data as complete, so only the first of the four battle
  // events counts. Quitting after a victory, for example, doesn't replace "passed".
  if (!(*levelData)["level_result"].IsAbsent()) return;  // The battle has already ended.
  auto remainingHealth = [&](int summoner) {
    // A summoner without a health entry is reported with 0 hit points.
    return battle.Lookup.Health.Has(summoner) ? battle.Lookup.Health[summoner] : 0;
  };
  levelData->Set("level_result", result);
  levelData->Set("level_duration", battle.PlayTime);
  levelData->Set("level_player_end_hitpoints", remainingHealth(battle.LocalPlayerId()));
  levelData->Set("level_enemy_end_hitpoints", remainingHealth(battle.Other()));
  // Replaces the value from the start of the battle, so level_end reports the stamina at the end.
  AddStamina(*levelData, eventId);
  levelAnalyticsData = levelData;
  // Other results are tracked once the server has responded to them. If the player quits, no result is sent to the
  // server.
  if (std::string_view(result) == "not finished") TrackLevelEnd();
}

void AnalyticsManager::TrackLevelEnd() {
  // Null until a tracked battle has ended. The data is kept after sending, so call this once per
  // battle, and not after quitting, when FinishLevel has already done so.
  if (!levelAnalyticsData) return;
  Track(level_end, *levelAnalyticsData);
  LogExternal("level_end", *levelAnalyticsData);
}

void AttributionLayer::SetEnabled(bool enabled) {
  if (enabled == isEnabled) return;
  isEnabled = enabled;
  Ref<IAttribution> attribution = AGame::Service<IAttribution>();
  if (!attribution) return;
  // std::exchange returns the old value, so Start runs only once, on the first change that finds a
  // service, and before that service's SetEnabled. This first change needs a context with a
  // session, which provides the user key.
  if (!std::exchange(isStarted, true)) attribution->Start(Context()->Session->UserKey());
  attribution->SetEnabled(enabled);
}

void AttributionLayer::TrackRichEvent(const std::string& name, const Json& values) {
  Ref<IAttribution> attribution = AGame::Service<IAttribution>();
  if (!isEnabled || !attribution) return;
  Json valuesAsText = Json::Object();
  // The attribution service gets every value as text. Text is passed as it is and other values are
  // written as JSON, so the number 5 becomes "5".
  for (auto [key, value] : values) valuesAsText.Set(key, value.IsText() ? value.Text() : value.Write());
  attribution->TrackEvent(name, valuesAsText);
}

void AttributionLayer::SetCurrencyCode(const std::string& code) {
  Ref<IAttribution> attribution = AGame::Service<IAttribution>();
  // A code that is set while the service is disabled isn't remembered, so it has to be set again
  // after enabling.
  if (isEnabled && attribution) attribution->SetCurrencyCode(code);
}

static StoreReceipt ReadReceipt(const std::string& receipt) {
  try {
    // The receipt is JSON inside JSON: "Payload" holds a text that has to be parsed again to reach
    // "json" and "signature". The content of "json" stays unparsed.
    Json payload = Json::Parse(Json::Parse(receipt)["Payload"].Text());
    return {payload["json"].Text(), payload["signature"].Text()};
  } catch (const JsonError&) {
    return {};  // Send it anyway. The service will reject it.
  }
}

void AttributionLayer::ValidatePurchase(const std::string& receipt, const std::string& revenue,
                                        const std::string& currency, const std::string& orderId) {
  Ref<IAttribution> attribution = AGame::Service<IAttribution>();
  // The receipt is read only if it will be sent. If it can't be parsed, the service gets an empty
  // one with the same revenue, currency and order ID.
  if (isEnabled && attribution) attribution->ValidatePurchase(ReadReceipt(receipt), revenue, currency, orderId);
}

}  // namespace App
