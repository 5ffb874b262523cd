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
namespace App::Usr::Data {
class CardInfo;
}
namespace App::Vis {
struct PreBattleModel;
}

namespace App {

// Defines the game's analytics events, and sends them to the analytics services, if there are any.
//
//   AnalyticsManager::Instance().Track(AnalyticsEvent::shop_opened);
class AnalyticsManager : public Tracked {
public:
  // These names are sent to the services, so don't change them.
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

  static AnalyticsManager& Instance();  // Exists as long as the program runs.
  // The server can disable all events that aren't essential.
  static bool IsEssential(AnalyticsEvent event);

  // `data` is a JSON object of strings, numbers and booleans, whose order is preserved. Booleans are sent as 1 or 0.
  // Null values are omitted.
  void Track(AnalyticsEvent event, Json data = Json::Object());

  // Adds the values that describe a card, for events about a single card.
  static void AddUnitData(Json& data, const Usr::Data::CardInfo& card);

  void TrackTutorialPartFinished(const std::string& partId, bool isFinal);
  // Sent only to the social network and the attribution service, which count how many players get this far.
  void TrackTutorialCompletion();
  void TrackNotificationOpen(const std::string& type, const std::string& message);
  void TrackShopItemClicked(const std::string& id, const std::string& moneyPrice, int soft, int hard, bool isFree,
                            const std::string& shopId);

  // Battles. If a battle ends more than once, only the first result counts.
  void OnMapEnter() { levelStartSource = "map"; }
  void OnLevelRestart() { levelStartSource = "restart"; }
  // Reports the start of a battle, and starts collecting the data for its result. Ignores battles between two players
  // on one device.
  void TrackLevelStart(const Vis::PreBattleModel& preBattle, Battle::BattleLogic& battle);
  // Sends the result of the last battle. Called automatically if the player quits the battle. Otherwise, call this
  // after the server has responded to the result.
  void TrackLevelEnd();

  // Loading times, in seconds.
  void TrackCardsLoadTime(float seconds) { TrackDuration(AnalyticsEvent::cards_load_time, seconds); }
  void TrackShopLoadTime(float seconds) { TrackDuration(AnalyticsEvent::shop_load_time, seconds); }
  void TrackPrebattleLoadTime(float seconds) { TrackDuration(AnalyticsEvent::prebattle_load_time, seconds); }
  void TrackArenaLoadTime(float seconds) { TrackDuration(AnalyticsEvent::arena_load_time, seconds); }
  void TrackPoolingTime(float seconds) { TrackDuration(AnalyticsEvent::pooling_load_time, seconds); }
  void TrackBattleLoadTime(const std::string& missionId, float seconds);

  // Average frame rates, in frames per second.
  void TrackBattlePerformance(const std::string& missionId, float frameRate);
  void TrackMenuPerformance(const std::map<std::string, float>& frameRates);  // By lobby section.
  void TrackZoomData(float mean, float standardDeviation);
  // Sent only to the social network.
  void TrackPurchase(const std::string& productId, float price, const std::string& currency);
  // Sent only to the social network and the attribution service.
  void TrackExternal(const std::string& event);

private:
  void TrackDuration(AnalyticsEvent event, float seconds);
  void FinishLevel(const std::shared_ptr<Json>& levelData, const std::string& eventId, Battle::BattleLogic& battle,
                   const char* result);

  std::string levelStartSource = "map";
  std::shared_ptr<Json> levelAnalyticsData;  // Describes the last battle.
};
ENUM_NAMES(AnalyticsManager::AnalyticsEvent, new_user, tutorial_step, notification_open, level_start, level_start_unit,
           zoom_data, level_end_unit, level_end, pooling_load_time, battle_load_time, arena_load_time,
           prebattle_load_time, shop_load_time, cards_load_time, offer_show, offer_interaction, offer_buy,
           asset_bundle_bg_download_started, asset_bundle_bg_download_finished, asset_bundle_fg_download_finished,
           asset_bundle_fg_download_started, ad_not_available, ad_failed, ad_skipped, ad_watched, like_game, rate_game,
           shop_opened, facebook_invite, shop_item_clicked, sync_pvp_connect, sync_pvp_opponent_found, sync_pvp_start,
           sync_pvp_finish, sync_pvp_desync, battle_performance, menu_performance, ar_opened, game_event_url_click)
using AnalyticsEvent = AnalyticsManager::AnalyticsEvent;

// Sends events to the attribution service, which finds out which ad brought a player to the game. Sends nothing without
// the player's consent.
class AttributionLayer {
public:
  static void SetEnabled(bool enabled);
  static void TrackRichEvent(const std::string& name, const Json& values);  // Sends all values as strings.
  static void SetCurrencyCode(const std::string& code);
  // `receipt` is a JSON object. Its "Payload" is a string with another JSON object, which contains the purchase and the
  // store's signature.
  static void ValidatePurchase(const std::string& receipt, const std::string& revenue, const std::string& currency,
                               const std::string& orderId);

private:
  static inline bool isEnabled = false;
  static inline bool isStarted = false;
};

}  // namespace App
