/*
 * Takes new players through the listed missions. StartFlow may open the avatar window first, then
 * StartMission requests the first mission that isn't won yet, and the response leads to one of two
 * ways of loading. LoadBattle shows a loading screen with a progress bar, while LoadNextBattle
 * keeps the battlefield and hides the change behind a transition. Both rely on the battle having
 * been pushed to PersistentData before the scene loads. LoadNextBattle also registers two handlers
 * that remove themselves after use: one closes the chest window, the other ends the transition.
 */
#include "tutorial/flow_v3.h"

#include <algorithm>

#include "base/if_alive.h"
#include "battle/screens/versus_model.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_session.h"
#include "common/experimentation.h"
#include "data/data.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "net/battle_actions.h"
#include "net/session.h"
#include "player/choose_avatar_window.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/level_loading_visual.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"

namespace App::Tut {

using Lib::Ui::Evt::Types;
using Ui::KvUiConfig::DataKey::ReinitBattle, Ui::KvUiConfig::DataKey::SelectedBattleParams;

size_t FlowV3::WonMissionCount() const {
  return size_t(
      std::ranges::count_if(flowMissions, [&](const std::string& id) { return Player().IsMissionFinished(id); }));
}

bool FlowV3::IsTutV3Finished() const {
  // Either the mission from the globals or all of the listed missions must be won. With one
  // mission in the list, a single win gives 1 == 1.
  return Player().IsMissionFinished(Db::Globals::FirstMissionId) || WonMissionCount() == flowMissions.size();
}

// The portal leads from the first league to the second. The player learns about it after winning the first league's
// last mission.
bool FlowV3::CanStartPortalTutorial() const {
  const Usr::User& user = Player();
  if (user.Data.MapLeagueRewards.empty() || !user.IsMissionFinished(user.Data.MapLeagueRewards[0].LastMission))
    return false;
  // A lesson without a saved entry yields null and doesn't count as unfinished. Only an entry that
  // is saved as false does.
  const bool* savedState = user.Profile.Tutorial.Find("PortalIntroduction");
  bool isLessonUnfinished = savedState && !*savedState;
  return user.Profile.Progress.MapLeague == 1 && isLessonUnfinished;
}

void FlowV3::StartFlow(Origin origin, std::function<void()> onFinish) {
  const Usr::User& user = Player();
  if (origin == Origin::Boot && user.HasFeature(Experimentation::ChooseAvatar)) {
    // The mission starts only when the window calls back. That happens after this method has
    // returned, hence the IfAlive wrapper around a callback that uses `this`.
    Ui::ChooseAvatarParam param{IfAlive(this, [this, onFinish] { StartMission(Origin::Boot, onFinish); })};
    context.WindowManager->OpenWindow(Ui::KvUiConfig::Window::ChooseAvatarWindow, param, {.ToFrontLayer = true});
  } else {
    StartMission(origin, std::move(onFinish));
  }
}

void FlowV3::StartMission(Origin origin, std::function<void()> onFinish) {
  size_t nextMission = WonMissionCount();  // The missions are won in the listed order.
  // The number of wins is also the index of the next mission: with none won, it is 0. Once all are
  // won, the index is past the end and `at` throws, so the flow may only be started while
  // CanStartNextTutMission is true.
  const std::string& missionId = flowMissions.at(nextMission);
  auto battle = Vis::PreBattleModels::CreateForPve(missionId);
  bool isPve = Player().Data.Missions[missionId].MissionType != Db::MissionTypes::MapPvp;
  // The battle and the callback are captured by value because the response arrives after this
  // method has returned. `onFinish` is only passed on to LoadBattle, so it isn't called for
  // Origin::Battle.
  auto onResponse = [this, battle, origin,
                     onFinish = std::move(onFinish)](const Net::Api::StartMissionResponse& response) {
    battle->Environment = response.EnvSetup;
    context.PersistentData->PushData(SelectedBattleParams, battle);
    if (origin == Origin::Battle) LoadNextBattle();
    else LoadBattle(onFinish);
  };
  constexpr int teamIndex = 0;
  context.Session->Actions.Battles->StartMission(missionId, isPve, teamIndex, Ui::WithQuietInputLock(this, onResponse));
}

void FlowV3::LoadBattle(const std::function<void()>& onFinish) {
  Ui::LevelLoadingVisual::Show({.ProgressBar = true, .PrivacyPolicy = true, .Hints = true});
  const char* scene =
      Player().Data.RandomDecks.Enabled ? Ui::KvUiConfig::Scene::GameRandomDeck : Ui::KvUiConfig::Scene::Game;
  // The battle session belongs to the new scene, so its signals can only be connected once the
  // scene has loaded.
  context.UiManager->LoadScene(scene, {.OnFinished = [onFinish] {
                                 Ref<Vis::IBattleSession> session = Engine::World::Current().Get<Vis::IBattleSession>();
                                 if (!session) return;
                                 session->LoadStepAction.Add([](int percent) {
                                   // Loading the battle fills the second half of the bar.
                                   float progress = percent * 0.5F + 50;
                                   // For example, 40 percent of the battle's loading gives 40 *
                                   // 0.5 + 50 = 70.
                                   Ui::LevelLoadingVisual::SetProgress(progress, progress);
                                 });
                                 if (onFinish) session->LoadFinishAction.Add(onFinish);
                               }});
}

// Starts the next battle on the same battlefield, so that its resources don't have to be loaded again.
void FlowV3::LoadNextBattle() {
  context.PersistentData->PushData(ReinitBattle, true);
  // Has to happen before LoadScene, so that the battlefield is carried over into the new scene.
  if (Ref<Vis::BattleEnv> environment = Engine::World::Current().Get<Vis::BattleEnv>()) environment->Owner()->Keep();
  // Both handlers are added before loading starts, so that they can't miss their events.
  context.UiManager->OnTransitionInFinished.Add<&FlowV3::CloseChestWindow>(this);
  Lib::Ui::Evt::Event::Register<&FlowV3::OnUiEvent>(this);
  // The screen stays dark until OnUiEvent hides the transition.
  context.UiManager->LoadScene(
      Ui::KvUiConfig::Scene::Game,
      {.UsedTransition = Lib::Ui::LoadSceneParam::Transition{Ui::KvUiConfig::Transition::FadeInFadeOut},
       .ManualTransitionHide = true});
}

void FlowV3::CloseChestWindow() {
  // Without this, later transitions would close the chest window too.
  context.UiManager->OnTransitionInFinished.Remove<&FlowV3::CloseChestWindow>(this);
  context.WindowManager->CloseWindow(Ui::KvUiConfig::Window::ChestRewardWindow, true);
}

void FlowV3::OnUiEvent(const Lib::Ui::Evt::Event& event) {
  // Other events leave the handler registered, so it keeps waiting until the battle has loaded.
  if (event.Type != Types::BattleLoaded) return;
  Lib::Ui::Evt::Event::Unregister<&FlowV3::OnUiEvent>(this);
  Ref<Lib::Ui::UiManager> ui = context.UiManager;
  Engine::Run(ui.Get(), ui->HideTransition(/*skipFade*/ false));
}

}  // namespace App::Tut
