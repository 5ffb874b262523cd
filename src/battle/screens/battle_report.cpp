/*
 * Reports a finished battle with the request that fits its event, arena or mode, and stores the
 * outcome for the screens that follow. The request gets a handler typed by its response, which
 * updates the shared PostBattleModel, saves the rewards and finally signals that the reply is
 * there. The handler shares ownership of the model, so the model outlives the wait for the server.
 */
#include "battle/screens/battle_report.h"

#include <charconv>

#include "data/globals.h"
#include "data/user.h"
#include "engine/system/settings.h"
#include "net/battle_actions.h"
#include "net/event_actions.h"
#include "services/analytics_manager.h"
#include "ui/event.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui_common/chest_data.h"

namespace App::Vis {

using Battle::BattleModes;
using Battle::MissionRecordData;
using Net::Api::FinishEventMissionResponse;
using Net::Api::FinishMissionResponse;
using Net::Api::FinishPvpMissionResponse;
namespace Key = Ui::KvUiConfig::DataKey;

// Each overload stores the data that is specific to its type of response.
static void StoreDetails(const FinishMissionResponse&, PostBattleModel&) {}
static void StoreDetails(const FinishPvpMissionResponse& reply, PostBattleModel& battle) {
  // By now, PlayerWon is also false for an unconfirmed victory, so that one gets neither a league
  // reward nor a chest slot.
  if (!battle.PlayerWon) return;
  if (reply.NewLeagueReached && reply.LeagueReward)
    Game().DataSaver->Save(Key::LeagueReward, WriteRecord(*reply.LeagueReward).Write());
  Game().PersistentData->PushData(Key::NewArenaChestIndex, reply.slotId);
}
// The numbers for the result windows come from the server's reply and overwrite those in the
// model.
static void StoreDetails(const FinishEventMissionResponse& reply, PostBattleModel& battle) {
  battle.DamageDone = reply.DamageDone;
  battle.HunterKills = reply.HunterKills;
}

template <class Response>
static void ProcessFinishMission(const Response& reply, PostBattleModel& battle) {
  battle.IsUnconfirmed = reply.IsUnconfirmed;
  // Must happen before the MissionWon event and StoreDetails, which both depend on PlayerWon.
  if (reply.IsUnconfirmed) battle.PlayerWon = false;
  AnalyticsManager::Instance().TrackLevelEnd();
  Game().PersistentData->PushData(Key::ChestData, Ui::Data::ChestData(reply));
  if (battle.PlayerWon) Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::MissionWon}.Send();
  StoreDetails(reply, battle);
  // Counts defeats and unconfirmed battles too, but not battles for which no request is sent.
  Game().DataSaver->Save(Key::BattlesPlayedCount, Game().DataSaver->GetInt(Key::BattlesPlayedCount) + 1);
  // Comes last: a screen that waits for this key reads the rewards and the model as soon as it
  // appears.
  Game().PersistentData->PushData(Key::FinishMissionResp, true);
}

// Returns the handler for the server's response. If the report was too late to count, the handler continues with an
// empty response, so that the player isn't stuck.
template <class Response>
static Net::ResponseHandler<Response> MakeResponseHandler(std::shared_ptr<PostBattleModel> battle) {
  return {[battle](const Response& reply) { ProcessFinishMission(reply, *battle); },
          [battle] { ProcessFinishMission(Response(), *battle); }};
}

// Returns 0 if no ID is stored or the text doesn't start with a number, because from_chars then
// leaves the ID unchanged.
static int64_t GetPvpMissionId() {
  const std::string* text = Game().PersistentData->GetData<std::string>(Key::PvpMissionId);
  int64_t id = 0;
  if (text) std::from_chars(text->data(), text->data() + text->size(), id);
  return id;
}

// The old FinishMissionResp has to go before anything is sent. Otherwise, a screen waiting for the
// new reply would continue at once with outdated data.
void SendFinishMission(std::shared_ptr<PostBattleModel> battle) {
  // Remove the results of the previous battle.
  for (const char* key : {Key::ChestData, Key::FinishMissionResp}) Game().PersistentData->PopAny(key);
  const PreBattleModel& battleParams = *battle->InputBattleParams;
  // Binds by position, so the order of these names must follow the order of the record's members.
  const auto& [record, mode, isFlipped, battleId] = battle->BattleRecord;
  // Real-time matches report their result to the battle server. Battles between two players on one device don't count.
  if (battleParams.EventId.empty() && (mode == BattleModes::Sync || mode == BattleModes::Hotseat)) return;
  Net::NetActions& actions = *Player().Actions;
  // An event ID takes precedence over the mode: even a Sync battle is reported as an event mission
  // if it has one.
  if (!battleParams.EventId.empty())
    return actions.Events->FinishEventMission(battleParams.EventId, record,
                                              MakeResponseHandler<FinishEventMissionResponse>(battle));
  // Must precede the Pvp check, because a Pvp battle in the map's arena is also reported as a
  // mission, with pveCamp set to false.
  if (mode == BattleModes::Pve || battleParams.Arena == Player().Data.Globals.MapArena)
    return actions.Battles->FinishMission(battleId, /*pveCamp*/ mode == BattleModes::Pve, record,
                                          MakeResponseHandler<FinishMissionResponse>(battle));
  if (mode == BattleModes::Pvp)
    return actions.Battles->FinishPvpMission(battleParams.Arena, GetPvpMissionId(), battle->PlayerWon, record,
                                             MakeResponseHandler<FinishPvpMissionResponse>(battle));
  throw Error("Game mode is not supported " + std::string(NameOf(mode)));
}

}  // namespace App::Vis
