#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "base/fields.h"
#include "base/json.h"
#include "base/ref.h"

namespace App::Battle {
class BattleLogic;
}
namespace App::Vis {
struct PreBattleModel;
}

namespace App {

// The one place that names what is counted about the game, and says it to those who count. Without them it does
// nothing.
//
//   AnalyticsManager::Instance().Track(AnalyticsEvent::shop_opened);
class AnalyticsManager : public Tracked {
public:
  // The names go out as they are.
  enum class AnalyticsEvent {
    new_user,
    tutorial_step,
    notification_open,
    level_start,
    level_start_unit,
    zoom_data,
    level_end_unit,
    level_end,
    pooling_load_time,
    battle_load_time,
    arena_load_time,
    prebattle_load_time,
    shop_load_time,
    cards_load_time,
    offer_show,
    offer_interaction,
    offer_buy,
    asset_bundle_bg_download_started,
    asset_bundle_bg_download_finished,
    asset_bundle_fg_download_finished,
    asset_bundle_fg_download_started,
    ad_not_available,
    ad_failed,
    ad_skipped,
    ad_watched,
    like_game,
    rate_game,
    shop_opened,
    facebook_invite,
    shop_item_clicked,
    sync_pvp_connect,
    sync_pvp_opponent_found,
    sync_pvp_start,
    sync_pvp_finish,
    sync_pvp_desync,
    battle_performance,
    menu_performance,
    ar_opened,
    game_event_url_click,
  };

  static AnalyticsManager& Instance();            // For the whole run of the program.
  static bool IsEssential(AnalyticsEvent event);  // The others can be switched off by the server.

  // `data` is an object of texts and numbers, in the order in which they go out. What is null stays behind.
  void Track(AnalyticsEvent event, Json data = Json::Object());

  void TrackTutorialPartFinished(const std::string& partId, bool final);
  void TrackTutorialCompletion();  // To those outside who count how many players get so far.
  void TrackNotificationOpen(const std::string& type, const std::string& message);
  void TrackShopItemClicked(const std::string& id, const std::string& moneyPrice, int soft, int hard, bool isFree,
                            const std::string& shopId);

  // Battles. Whatever comes after its first end doesn't count.
  void OnMapEnter() { levelStartSource = "map"; }
  void OnLevelRestart() { levelStartSource = "restart"; }
  // Not of two players on one device.
  void TrackLevelStart(const Vis::PreBattleModel& preBattle, Battle::BattleLogic& battle);
  void TrackLevelEnd();  // When the server has answered. Who quits is told about at once.

  // How long it took, in seconds.
  void TrackCardsLoadTime(float seconds) { TrackDuration(AnalyticsEvent::cards_load_time, seconds); }
  void TrackShopLoadTime(float seconds) { TrackDuration(AnalyticsEvent::shop_load_time, seconds); }
  void TrackPrebattleLoadTime(float seconds) { TrackDuration(AnalyticsEvent::prebattle_load_time, seconds); }
  void TrackArenaLoadTime(float seconds) { TrackDuration(AnalyticsEvent::arena_load_time, seconds); }
  void TrackPoolingTime(float seconds) { TrackDuration(AnalyticsEvent::pooling_load_time, seconds); }
  void TrackBattleLoadTime(const std::string& missionId, float seconds);

  // How smoothly it ran, in frames a second.
  void TrackBattlePerformance(const std::string& missionId, float frameRate);
  void TrackMenuPerformance(const std::map<std::string, float>& frameRates);  // By section of the lobby.
  void TrackZoomData(float mean, float standardDeviation);
  void TrackPurchase(const std::string& productId, float price, const std::string& currency);  // To the social network.
  // To the network, and to those who want to know what an advertisement brought.
  void TrackExternal(const std::string& event);

private:
  void TrackDuration(AnalyticsEvent event, float seconds);
  void FinishLevel(const std::shared_ptr<Json>& level, const std::string& eventId, Battle::BattleLogic& battle,
                   const char* result);

  std::string levelStartSource = "map";
  std::shared_ptr<Json> levelAnalyticsData;  // Of the battle that ended last.
};
ENUM_NAMES(AnalyticsManager::AnalyticsEvent, new_user, tutorial_step, notification_open, level_start, level_start_unit,
           zoom_data, level_end_unit, level_end, pooling_load_time, battle_load_time, arena_load_time,
           prebattle_load_time, shop_load_time, cards_load_time, offer_show, offer_interaction, offer_buy,
           asset_bundle_bg_download_started, asset_bundle_bg_download_finished, asset_bundle_fg_download_finished,
           asset_bundle_fg_download_started, ad_not_available, ad_failed, ad_skipped, ad_watched, like_game, rate_game,
           shop_opened, facebook_invite, shop_item_clicked, sync_pvp_connect, sync_pvp_opponent_found, sync_pvp_start,
           sync_pvp_finish, sync_pvp_desync, battle_performance, menu_performance, ar_opened, game_event_url_click)
using AnalyticsEvent = AnalyticsManager::AnalyticsEvent;

// Tells the makers which advertisement brought whom. Until the player agrees, nothing goes out.
class AttributionLayer {
public:
  static void SetEnabled(bool enabled);
  static void TrackRichEvent(const std::string& name, const Json& values);  // Which go out as texts.
  static void SetCurrencyCode(const std::string& code);
  // `receipt` is JSON whose "Payload" is the text of another one, with the purchase and the store's signature.
  static void ValidatePurchase(const std::string& receipt, const std::string& revenue, const std::string& currency,
                               const std::string& orderId);

private:
  static inline bool isEnabled = false;
  static inline bool isStarted = false;
};

}  // namespace App
