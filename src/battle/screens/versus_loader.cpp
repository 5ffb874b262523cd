/*
 * Fills both sides of the versus window and handles the purchase of another opponent. LoadPVE and
 * LoadPVP both load the player first, convert their opponent into the arguments of LoadEnemy, and
 * then decide on the title banner and the opponent panel. LoadEnemy remembers the enemy's power,
 * which the difficulty meter later compares with the team on screen. A new opponent comes from the
 * server, and the reply goes back through the window's Refresh, which calls this loader again.
 */
#include "battle/screens/versus_loader.h"

#include <fmt/format.h>

#include <algorithm>

#include "battle/screens/versus_launcher.h"
#include "battle/screens/versus_window.h"
#include "common/experimentation.h"
#include "data/event_records.h"
#include "data/globals.h"
#include "data/user.h"
#include "figure/paths.h"
#include "net/battle_actions.h"
#include "services/ad_controller.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/main_frame_handler.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;
using EnemyUnit = Db::EnemyDefinition::EnemyUnit;

static std::string GetLevelText(int level) { return Translate("STR_BATTLE_ENERGY_UP") + " " + std::to_string(level); }
static std::string GetPowerText(int power) {
  return Translate("STR_TEAM_POWER", {{"value", TextUtils::GetNumberWithSpacing(power)}});
}
// Applies to both sides: without this feature, the player doesn't see the opponent's badge either.
static bool IsVipVisible() { return Player().HasFeature(Experimentation::VipSubscription); }

// The mission must have an enemy team, since it is dereferenced without a check.
void VersusWindowDataLoader::LoadPVE(const Db::Mission& mission) {
  LoadPlayer();
  const Db::EnemyDefinition& enemy = *mission.EnemyTeam;
  LoadEnemy(GetEnemyName(enemy.Name), enemy.Level, Player().Data.Utils.CalculateTeamPower(enemy.Units), /*isVip*/ false,
            {.BodyId = enemy.SkinId}, enemy.Units);
  // Must follow LoadEnemy, which puts the cards into the slots. Slots beyond the size of the team
  // stay empty, hence the null check.
  for (const Ref<SlotController>& slot : window.EnemySlots) {  // Hide the energy cost of the enemy's cards.
    if (Ref<CardController> card = slot->Card()) card->View->ShowEnergyEgg(false);
  }
  ShowTitle(mission);
  window.VersusView().ChangeOpponentPanel->SetActive(false);
}

void VersusWindowDataLoader::LoadPVP(const Usr::Data::UserInfo& opponent, bool translateEnemyName,
                                     const std::string& missionId) {
  LoadPlayer();
  // Converts the units to the type that missions use, so that both kinds of opponent share
  // LoadEnemy. The power is still calculated from the original units.
  std::vector<EnemyUnit> team;
  for (const Usr::Data::PublicUnit& unit : opponent.Units)
    team.push_back({.UnitId = unit.Id, .Level = unit.Level, .ExtraPerks = unit.EquippedPerks});
  // A player without a name is shown by ID. With translateEnemyName, that ID is also what
  // GetEnemyName looks up.
  std::string name = opponent.Name.empty() ? opponent.Id : opponent.Name;
  LoadEnemy(translateEnemyName ? GetEnemyName(name) : name, opponent.LastKnownLevel,
            Player().Data.Utils.CalculateTeamPower(opponent.Units), opponent.Vip, opponent.Customization, team);
  // Arena battles have no mission ID. If no mission is found, the banner is hidden, so that it
  // can't keep the title of an earlier battle.
  const Db::Mission* mission = Player().Data.Missions.Find(missionId);
  if (mission) ShowTitle(*mission);
  else window.VersusView().HideTitleBanner();
  window.VersusView().ChangeOpponentPanel->SetActive(false);  // The opening animation may show it again.
  // In real-time matches and live events the opponent is fixed, so the buttons and the price
  // aren't set up.
  if (!window.PvpParams().SyncPvp && window.PvpParams().EventId.empty()) LoadChangeOpponent();
}

// Reads window.CurrentTeam, so the window has to set it before it loads anything.
void VersusWindowDataLoader::LoadPlayer() {
  const VersusWindowView::Side& side = window.VersusView().Player;
  const Usr::Data::UserProfile& player = Player().Profile;
  window.AddCardsSlots(BaseCardContentLoader::GetInitializedPlayerTeamCards(
                           BaseCardContentLoader::LoadCardPrefab(Paths::ScalableCardPrefab), window.CurrentTeam),
                       window.PlayerSlots);
  side.Name->SetText(TextUtils::GetOwnName(player.Name));
  side.VipBadge->SetActive(IsVipVisible() && player.Vip);
  side.Summoner->Show(player.Customization.BodyId);
  SetPlayerLevel();
  RefreshTeamPower();
}

void VersusWindowDataLoader::LoadEnemy(const std::string& name, int level, int power, bool isVip,
                                       const Usr::Data::CustomizationConfig& customization,
                                       std::span<const EnemyUnit> team) {
  const VersusWindowView::Side& side = window.VersusView().Enemy;
  window.AddCardsSlots(BaseCardContentLoader::GetInitializedEnemyCards(
                           BaseCardContentLoader::LoadCardPrefab(Paths::ScalableCardPrefab), team),
                       window.EnemySlots);
  side.Name->SetText(name);
  side.Level->SetText(GetLevelText(level));
  side.Power->SetText(GetPowerText(power));
  side.VipBadge->SetActive(IsVipVisible() && isVip);
  side.Summoner->ShowOtherPlayer(customization);
  // UpdateDifficultyMeter needs the number, and the label only holds formatted text.
  enemyTeamPower = power;
}

std::string VersusWindowDataLoader::GetEnemyName(const std::string& name) const {
  return TextUtils::GetSummonerName(Player().Data, name);
}

// Shows the mission's chapter and number. Camps have no number, and live events show their own name instead of the
// chapter.
void VersusWindowDataLoader::ShowTitle(const Db::Mission& mission) {
  constexpr int missionsPerTier = 10;
  std::string title = fmt::format("{} {}", Translate("STR_MAP_CHAPTER"), mission.League);
  // Numbers run through the whole chapter, with ten per tier. Tier 3 with order 4 gives (3 - 1) *
  // 10 + 4 = 24.
  int number = (mission.Tier - 1) * missionsPerTier + mission.Order;
  if (mission.MissionType == Db::MissionTypes::Event) {
    // If several events contain the mission, the last one visited provides the title. If none
    // does, the chapter stays.
    for (const auto& [id, event] : Player().Data.LiveOpsEvents) {
      if (std::ranges::count(event.MissionIds, mission.Id) > 0) title = Translate(event.Name);
    }
    number = mission.Order;
  }
  bool isCamp = mission.MissionType == Db::MissionTypes::MapCamp;
  window.VersusView().ShowTitleBanner(
      title, isCamp ? Translate("STR_CAMP") : fmt::format("{} {}", Translate("STR_MISSION"), number));
}

void VersusWindowDataLoader::SetPlayerLevel() {
  window.VersusView().Player.Level->SetText(GetLevelText(Player().Profile.Level));
}
void VersusWindowDataLoader::RefreshTeamPower() {
  window.VersusView().Player.Power->SetText(GetPowerText(GetCurrentPlayerTeamPower()));
}
// Only meaningful after LoadEnemy, which sets the power to compare with.
void VersusWindowDataLoader::UpdateDifficultyMeter() {
  window.VersusView().DifficultyMeter->Compare(GetCurrentPlayerTeamPower(), enemyTeamPower);
}
// Uses the team on screen, which can differ from the saved one while the player is switching
// teams.
int VersusWindowDataLoader::GetCurrentPlayerTeamPower() const {
  return Player().Data.Utils.CalculateTeamPower(Player().GetTeam(window.CurrentTeam));
}

// ---------- Changing the opponent

void VersusWindowDataLoader::LoadChangeOpponent() {
  VersusWindowView& view = window.VersusView();
  bool isOnMap = window.PvpParams().IsFromSnake;
  // Kept in a field, because BuyOpponent checks the same price later that the button shows now.
  price = Player().Data.Utils.GetDirectCumulativeCost(Player(), isOnMap ? "Replace_map" : "Replace_arena");
  view.SetChangeOpponentCost(price);
  // Exactly one of the two buttons is visible: if a video is available, it takes the place of the
  // paid button.
  bool canWatchAd = AdHelper::CanShowRewardedVideo();
  view.ChangeOpponentBtn->Owner()->SetActive(!canWatchAd);
  view.WatchAdBtn->Owner()->SetActive(canWatchAd);
  if (canWatchAd) view.WatchAdBtn->Initialize(/*useGrayscale*/ true);
  // This runs again after each change of opponent, and the reused window gets a new loader each
  // time it is initialised. Without clearing, old handlers would pile up and one click would send
  // several requests.
  view.ChangeOpponentBtn->Clicked.Clear();
  view.ChangeOpponentBtn->Clicked.Add<&VersusWindowDataLoader::BuyOpponent>(this);
  view.WatchAdBtn->Button->Clicked.Clear();
  view.WatchAdBtn->Button->Clicked.Add<&VersusWindowDataLoader::WatchAdForOpponent>(this);
}

// Only checks whether the player can pay. Nothing is deducted here.
void VersusWindowDataLoader::BuyOpponent() {
  if (Player().CanPay(price)) return RequestOpponent(/*adWatched*/ false);
  // The category is chosen now, so it still fits the message if the price changes later. A price
  // with Soft = 500 leads to the coins, and one with only Hard leads to the gems.
  UiMessageBox::OpenNotEnoughResources(price, [category = price.Soft > 0 ? "CoinsShopCategory" : "GemsShopCategory"] {
    UiMessageBox::GoToShop(category);
  });
}

void VersusWindowDataLoader::WatchAdForOpponent() {
  // The window may replace its loader before the video ends, so the callback is tied to this one.
  AdHelper::ShowRewardedVideo(Ads::AdPlaces::RV_ChangeOpponent,
                              IfAlive(this, [this] { RequestOpponent(/*adWatched*/ true); }));
}

// Asks the server for another opponent. The rest of the battle stays the same.
void VersusWindowDataLoader::RequestOpponent(bool adWatched) {
  const VersusScreenModel& model = window.PvpParams();
  // Only battles in the map's arena send their mission. Elsewhere the ID is left empty.
  std::string missionId = model.Arena == Player().Data.Globals.MapArena ? model.MissionId : "";
  auto showOpponent = [this](const Net::Api::GetPvpCandidateResponse& reply) {
    // After the message, the current opponent simply stays.
    if (!VersusWindowLauncher::CheckOpponent(reply)) return;
    Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::VersusWindowRefresh}.Send();
    // Copied when the reply arrives, so that everything except the opponent carries over from the
    // battle on screen.
    VersusScreenModel newModel = window.PvpParams();
    newModel.Opponent = reply.Candidate;
    window.VersusView().Open();  // Plays the opening animation again.
    // Refresh disables the battle button. The replayed animation enables it again when it ends.
    window.Refresh(std::move(newModel));
  };
  Player().Actions->Battles->GetPvpCandidate(model.Arena, /*refresh*/ true, missionId, /*map*/ model.IsFromSnake,
                                             adWatched, WithInputLock(this, showOpponent));
}

}  // namespace App::Ui
