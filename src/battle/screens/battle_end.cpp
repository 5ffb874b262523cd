#include "battle/screens/battle_end.h"

#include <functional>

#include "battle/screens/battle_report.h"
#include "battle/screens/post_battle_window.h"
#include "battle/screens/versus_launcher.h"
#include "battle/screens/win_lose_window.h"
#include "battle/view/battle_visual.h"
#include "battle/view/sound_handler.h"
#include "data/battle_rules.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/coroutine.h"
#include "engine/core/world.h"
#include "net/session.h"
#include "player/summoner_level_up.h"
#include "progress/event_window_opener.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/chest_data.h"
#include "ui_common/chest_params.h"
#include "ui_common/input_lock.h"
#include "ui_common/ui_message_box.h"

namespace App::Vis {

using Battle::BattleModes;
using Lib::Ui::UiManager;
using Lib::Ui::WindowOptions;
namespace Key = Ui::KvUiConfig::DataKey;
namespace Window = Ui::KvUiConfig::Window;
namespace SceneUtils = Ui::SceneUtils;

namespace {

const PreBattleModel& GetBattleParams(const BattleResult& result) { return *result.PostBattleModel->InputBattleParams; }
BattleModes GetMode(const BattleResult& result) { return result.PostBattleModel->BattleRecord.Mode; }
bool IsInArena(const BattleResult& result) { return GetBattleParams(result).Arena == Db::Globals::FIRST_ARENA; }

// Opens the window or, if that fails, loads the lobby, so that the player isn't stuck on the battlefield.
void OpenWindowOrLobby(const std::string& window, std::any param, const BattleResult& result,
                       WindowOptions options = {.AddBg = false}) {
  if (UiManager::Current()->WindowManager.OpenWindow(window, std::move(param), options)) return;
  SceneUtils::LoadSceneWithSplash(IsInArena(result) ? "QxArena" : "Battle", /*skipFade*/ true);
}

// Waits for the server's response, which contains the rewards, and then calls `onReply`.
Engine::Coroutine WaitForReply(std::function<void()> onReply) {
  Ui::InputLock inputLock("FinishBattleFlowResolver", Ui::InputLock::Spinner::Immediate);
  co_await Engine::Until([] { return Game().PersistentData->Has(Key::FinishMissionResp); });
  Game().PersistentData->PopAny(Key::FinishMissionResp);
  inputLock.End();
  onReply();
}

// If the player has reached a new level in the arena, opens the level-up window, which leads back to the arena by
// itself. Returns false if this window isn't shown.
bool OpenLevelUpWindow(const std::string& currentWindow, bool hasWon) {
  // The level before the battle. Only valid after a victory, because BattleHandler doesn't save it otherwise.
  int previousLevel = Ui::Data::UserSnapshot::GetUserData().PlayerLevel;
  if (!hasWon || Player().Profile.Level <= previousLevel) return false;
  Lib::Ui::WindowManager& windows = UiManager::Current()->WindowManager;
  windows.CloseWindow(currentWindow);
  using Level = Ui::SummonerLvlUpParams;
  return bool(windows.OpenWindow(Window::NewSummonerLevelUpWindow,
                                 Level{.OpenAfter = Level::Destination::PVP, .FromLevel = previousLevel}));
}

// Returns the translated name of an enemy summoner, or an empty string if there is none with this ID.
std::string GetSummonerName(const std::string& id) {
  const Db::EnemySummonerDefinition* summoner = Player().Data.EnemySummoners.Find(id);
  return summoner ? Lib::Ui::Translate(summoner->Name) : "";
}

// Sets the opponent's name and appearance. The opponent is either another player or the enemy of a mission. In both
// cases, the name can be the ID of an enemy summoner, and is then replaced with the summoner's name.
void SetOpponent(Ui::PostBattleController::Params& params, const BattleResult& result, const Db::Mission* mission) {
  if (const auto& opponent = GetBattleParams(result).Opponent) {
    std::string nameOrId = opponent->Name.empty() ? opponent->Id : opponent->Name;
    // In the arena, players choose their names themselves, so a name can match such an ID by chance.
    std::string summonerName = IsInArena(result) ? "" : GetSummonerName(nameOrId);
    params.EnemyName = summonerName.empty() ? nameOrId : summonerName;
    params.EnemyCustomization = opponent->Customization;
  } else if (mission && mission->EnemyTeam) {
    const Db::EnemyDefinition& enemy = *mission->EnemyTeam;
    bool isNameAnId = enemy.Name == enemy.SkinId;
    params.EnemyName = isNameAnId ? GetSummonerName(enemy.SkinId) : enemy.Name;
    if (Player().Data.EnemySummoners.Find(enemy.SkinId)) params.EnemyCustomization.BodyId = enemy.SkinId;
  }
}

}  // namespace

void FinishBattleFlowResolver::Send(std::shared_ptr<PostBattleModel> battle) { SendFinishMission(std::move(battle)); }

bool FinishBattleFlowResolver::LeaveUnconfirmedBattle(const BattleResult& result) {
  if (!result.PostBattleModel->IsUnconfirmed) return false;
  auto leave = [event = GetBattleParams(result).EventId, section = IsInArena(result) ? "QxArena" : "Battle"] {
    UiManager::Current()->WindowManager.CloseAllWindows();
    if (event.empty()) SceneUtils::LoadSceneWithSplash(section, /*skipFade*/ true);
    else Ui::EventWindowOpener::ReturnFromBattle(/*useSplash*/ true, "", event);
  };
  Ui::UiMessageBox::OpenMessage("", Lib::Ui::Translate("STR_MISSED_VICTORY"), leave, /*closeImmediately*/ true);
  return true;
}

void FinishBattleFlowResolver::BattleFinished(ResultStatus status, std::shared_ptr<PostBattleModel> battle) {
  Ref<IBattleSession> session = Get<IBattleSession>();
  const Battle::BattleLogic& logic = *session->BattleLogic();
  auto getCrowns = [&](int summoner) { return logic.Lookup.Character[summoner]->Crowns; };
  auto result = std::make_shared<BattleResult>();
  result->Status = status;
  result->PlayerCrowns = getCrowns(logic.PlayerId);
  result->EnemyCrowns = getCrowns(logic.EnemyId);
  if (const auto* chest = Game().PersistentData->GetData<Ui::Data::ChestData>(Key::ChestData))
    result->Trophies = chest->Trophies;
  result->PostBattleModel = std::move(battle);
  // Usually, the server has responded by now. Otherwise, this is checked again before the reward is shown.
  if (LeaveUnconfirmedBattle(*result)) return;

  SoundHandler& sounds = *session->BattleVisual()->SoundHandler;
  bool hasSecondPlayerWon = status == ResultStatus::Lost && GetMode(*result) == BattleModes::Hotseat;
  if (status == ResultStatus::Won || hasSecondPlayerWon) sounds.OnBattleWon();
  else sounds.OnBattleLost();

  Ref<FinishBattleFlowResolver> self = this;
  const Db::CustomSettings& rules = *session->BattleCustomSettings();
  bool hasCrowns = rules.BattleEggs && rules.BattleEggs->Enabled;
  if (GetMode(*result) == BattleModes::Hotseat) {
    OpenWindowOrLobby("VyxOMatWinLoseWindow", Ui::WinLoseController::WinLoseParams{.BattleResult = result}, *result);
  } else if (hasCrowns) {
    ShowPostBattle(result);
  } else {
    auto onContinue = [=] {
      if (self) self->ClassicContinue(result);
    };
    OpenWindowOrLobby(Window::WinLoseWindow,
                      Ui::WinLoseController::WinLoseParams{.BattleResult = result, .OnContinue = onContinue}, *result);
  }
}

// Opens the window with the crowns of both sides.
void FinishBattleFlowResolver::ShowPostBattle(const Result& result) {
  Ui::PostBattleController::Params params{.BattleResult = result, .HasCrowns = true};
  params.ContinueAction = [self = Ref(this), result] { self->PostBattleContinue(result); };
  params.RematchAction = [result] { Ui::VersusWindowLauncher::Rematch(*result->PostBattleModel); };
  SetOpponent(params, *result, Get<IBattleSession>()->CurrentMission());
  OpenWindowOrLobby(Window::PostBattleWindow(), std::move(params), *result);
}

// ---------- After the result window

void FinishBattleFlowResolver::ClassicContinue(const Result& result) {
  if (LeaveUnconfirmedBattle(*result)) return;
  bool isEvent = GetBattleParams(*result).Arena == Db::Globals::EVENT;
  if (GetMode(*result) == BattleModes::Sync) {
    Game().Session->PvpServerConnection.Disconnect();
    SceneUtils::LoadSceneWithSplash("QxArena", /*skipFade*/ true);
  } else if (result->Status != ResultStatus::Won) {
    if (isEvent) Ui::EventWindowOpener::ReturnFromBattle(/*useSplash*/ true, "", GetBattleParams(*result).EventId);
    else OpenWindowOrLobby(Window::LoseWindow, result, *result, {.AddBg = true});
  } else if (isEvent) {
    ClassicEventContinue(result);
  } else if (IsInArena(*result)) {
    OpenWindowOrLobby(Window::WinEndlessWindow, result, *result);
  } else {
    OpenChest(result);
  }
}

void FinishBattleFlowResolver::ClassicEventContinue(const Result& result) {
  const Db::LiveOpsEvent& event = Player().Data.LiveOpsEvents[GetBattleParams(*result).EventId];
  if (event.EventType == "BeatThemUp") OpenWindowOrLobby(Window::BeatEmUpRewardWindow, result, *result);
  else if (event.EventType == "Hunter") OpenWindowOrLobby(Window::HunterResultWindow, result, *result);
  else OpenChest(result);
}

void FinishBattleFlowResolver::OpenChest(const Result& result) {
  OpenWindowOrLobby(Window::ChestRewardWindow, Ui::ChestParams{.BattleResult = result}, *result);
}

void FinishBattleFlowResolver::PostBattleContinue(const Result& result) {
  std::string window = Window::PostBattleWindow();
  auto openLobby = [=](const char* section) { SceneUtils::LoadSceneTransparent(section, window, /*skipFade*/ true); };
  if (GetMode(*result) == BattleModes::Sync) {
    Game().Session->PvpServerConnection.Disconnect();
    openLobby("QxArena");
  } else if (IsInArena(*result)) {
    auto openArena = [=] {
      if (LeaveUnconfirmedBattle(*result)) return;
      if (!OpenLevelUpWindow(window, result->Status == ResultStatus::Won)) openLobby("QxArena");
    };
    Engine::Run(this, WaitForReply(openArena));
  } else if (result->Status != ResultStatus::Won) {
    openLobby("Battle");
  } else {
    auto openChest = [=, self = Ref(this)] {
      if (LeaveUnconfirmedBattle(*result)) return;
      UiManager::Current()->WindowManager.CloseWindow(window);
      self->OpenChest(result);
    };
    Engine::Run(this, WaitForReply(openChest));
  }
}

}  // namespace App::Vis
