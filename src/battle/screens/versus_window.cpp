#include "battle/screens/versus_window.h"

#include <algorithm>

#include "battle/screens/versus_launcher.h"
#include "cards/random_deck_switcher.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/canvas/layout.h"
#include "engine/core/world.h"
#include "engine/system/clock.h"
#include "engine/system/settings.h"
#include "figure/paths.h"
#include "net/battle_actions.h"
#include "net/card_actions.h"
#include "net/event_actions.h"
#include "net/session.h"
#include "progress/event_model.h"
#include "progress/event_window_opener.h"
#include "services/ad_controller.h"
#include "services/analytics_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/ui_utils.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;
using Lib::Ui::Evt::Event;
using Lib::Ui::Evt::Types;
using PvpEvent = Net::PvpServer::Api::PvpServerEvent;
namespace Key = KvUiConfig::DataKey;
namespace Windows = KvUiConfig::Window;

constexpr auto InputLockName = "VersusWindowController";

static Net::PvpServerConnection& Connection() { return Game().Session->PvpServerConnection; }

// ---------- Opening

void VersusWindowController::Created() {
  WindowController::Created();
  DestroyOnSceneLoad = false;  // The window covers the battlefield while it is being loaded.
  view = Get<VersusWindowView>();
  view->BattleButton->Clicked.Add<&VersusWindowController::OnStartBattleClick>(this);
  view->TeamManagementBtn->Clicked.Add(this, [this] { SaveTeam([this] { OnOpenTeamManagement(); }); });
  view->NextTeamButton->Clicked.Add(this, [this] { OnSwitchTeamClick(/*next*/ true); });
  view->PreviousTeamButton->Clicked.Add(this, [this] { OnSwitchTeamClick(/*next*/ false); });
  view->BtnBack->Clicked.Add(this, [this] {
    Context->WindowManager->CloseWindow(Name());
    view->BattleButton->SetEnabled(false);  // Prevents a battle from starting while the window is closing.
  });
  view->OpenStart.Add<&VersusWindowController::OnOpenStarted>(this);
  view->CloseFinished.Add<&VersusWindowController::OnCloseFinished>(this);
  VersusAnimHlp->OnEventWithIndex = [this](int index) { OnPrebattleAnimEvent(index); };
  Event::Register<&VersusWindowController::OnUiEvent>(this);
}

void VersusWindowController::Init(const std::any& param) {
  VersusScreenModel model = std::any_cast<const VersusScreenModel&>(param);
  startingAnimFinished = hasMatchEnded = isBattleLoading = false;
  battleSession = nullptr;
  CurrentTeam = Player().Profile.Cards.CurrentTeam;
  // The window is reused, so the handler may already have been added.
  Player().Events.OnLeveledUp.Remove<&VersusWindowController::OnPlayerLeveledUp>(this);
  Player().Events.OnLeveledUp.Add<&VersusWindowController::OnPlayerLeveledUp>(this);
  view->Reset();
  view->BtnBack->SetEnabled(false);  // Appears during the opening animation, unless the battle starts automatically.
  view->BtnBack->Owner()->SetActive(false);
  view->SetTeamTitle(CurrentTeam);
  view->DifficultyMeter->SetHideMeterActive(true);  // Despite its name, this shows the meter.
  loader = std::make_unique<VersusWindowDataLoader>(*this);
  Refresh(std::move(model));
  EventModelPtr event;
  if (!versusScreenModel.EventId.empty()) event = std::make_shared<EventModel>(versusScreenModel.EventId);
  auto isAvailable = [this, event] {
    bool hasBegun = inputLock || battleSession;  // Once begun, the battle continues even if the event ends.
    return !event || hasBegun || (event->IsOngoing() && event->GetTimeLeftInSec() > 0);
  };
  CloseWhenExpired(*this, isAvailable, "STR_MISSED_EVENT");
  if (!versusScreenModel.AutomaticBattleStart) return;
  inputLock.emplace(InputLockName);
  view->SetFightButtonEffectsActive(false);
}

void VersusWindowController::Refresh(VersusScreenModel newModel) {
  double startTime = Engine::Clock::RealSeconds();
  versusScreenModel = std::move(newModel);
  const VersusScreenModel& model = versusScreenModel;
  view->BattleButton->SetEnabled(false);  // Enabled once the opponent is visible.
  view->TeamManagementBtn->SetEnabled(false);
  view->BattleText->SetText(Translate("STR_VERSUS_FIGHT_BUTTON"));
  // On the map and in live events, the opponent's name can be the ID of an enemy summoner.
  bool translateEnemyName = model.IsFromSnake || !model.EventId.empty();
  if (model.IsPvp) loader->LoadPVP(*model.Opponent, translateEnemyName, model.MissionId);
  else loader->LoadPVE(Player().Data.Missions[model.MissionId]);
  if (model.SyncPvp)
    disconnectedSubscription = Connection().SetHandler(
        PvpEvent::EventType::Disconnected, IfAlive(this, [this] { EndMatch("STR_PVP_SYNC_DISCONNECTED"); }));
  AnalyticsManager::Instance().TrackPrebattleLoadTime(float(Engine::Clock::RealSeconds() - startTime));
}

void VersusWindowController::OnOpenStarted(Lib::Ui::Window&) {
  if (!versusScreenModel.AutomaticBattleStart) UiUtils::AcquireHud();
}
void VersusWindowController::OnCloseFinished(Lib::Ui::Window&) {
  // During a battle, the lobby's HUD must not appear above windows such as the pause menu.
  bool isInBattle = Context->UiManager->CurrentScene() != KvUiConfig::Scene::Map;
  if (!versusScreenModel.AutomaticBattleStart) UiUtils::ReleaseHud(isInBattle);
}

void VersusWindowController::OnPrebattleAnimEvent(int index) {
  constexpr int buttonsAppear = 0, animationFinished = 1;
  const VersusScreenModel& model = versusScreenModel;
  if (index == buttonsAppear) {
    bool canChangeOpponent =
        model.IsPvp && !model.SyncPvp && model.Arena != Player().MainArena() && model.Arena != Db::Globals::EVENT;
    if (canChangeOpponent) view->ShowChangeOpponent();
    if (model.AutomaticBattleStart) return;
    view->BtnBack->Owner()->SetActive(true);
    view->BtnBack->SetEnabled(true);
  } else if (index == animationFinished) {
    startingAnimFinished = true;
    view->BattleButton->SetEnabled(true);
    view->TeamManagementBtn->SetEnabled(true);
    Event{Types::WindowOpenFinished, "PrebattleAnimFinished"}.Send();
    if (model.AutomaticBattleStart) OnStartBattleClick();
    else loader->UpdateDifficultyMeter();
  }
}

// ---------- Closing

void VersusWindowController::Reset() {
  for (const auto* slots : {&PlayerSlots, &EnemySlots}) {
    for (const Ref<SlotController>& slot : *slots) {
      if (Ref<CardController> card = slot->PopCard()) card->Destroy();
      slot->Owner()->SetActive(true);
    }
  }
  view->Reset();
  inputLock.reset();
}

// ---------- Teams and cards

// Returns the gap between the cards of a team, which determines how many cards fit into a row. Rows of four or five
// cards only fit if the cards overlap.
static float GetCardGap(size_t cardCount) {
  constexpr float threePerRow = 5, fourPerRow = -40, fivePerRow = -66;
  if (cardCount == 4) return fourPerRow;  // All four fit into a single row.
  if (cardCount <= 6) return threePerRow;
  return cardCount <= 8 ? fourPerRow : fivePerRow;
}

void VersusWindowController::AddCardsSlots(const BaseCardContentLoader::Cards& cards,
                                           const std::vector<Ref<SlotController>>& slots) {
  if (slots.empty()) throw Error("The versus window has no slots for cards");
  for (const Ref<SlotController>& slot : slots) {
    if (Ref<CardController> previousCard = slot->PopCard()) previousCard->Destroy();
    slot->Owner()->SetActive(false);
  }
  size_t usedSlots = 0;
  for (const Ref<CardController>& card : cards) {
    if (!card) continue;
    if (usedSlots == slots.size()) {
      card->Destroy();
      continue;
    }
    card->SetCardType(CardController::CardType::Team);
    card->SetDraggable(false);
    card->SelectAction = IfAlive(this, [this](CardController& selected) { OnCardSelect(selected); });
    slots[usedSlots]->AddCard(*card);
    slots[usedSlots]->Owner()->SetActive(true);
    usedSlots++;
  }
  Ref<Engine::Grid> grid = slots.front()->Owner()->Parent()->Get<Engine::Grid>();
  grid->Gap.x = GetCardGap(usedSlots);
  grid->FieldsChanged();  // Applies the new gap.
}

void VersusWindowController::OnSwitchTeamClick(bool next) {
  constexpr int teamCount = Usr::Data::CardTeams::MaxTeams;
  int change = next ? 1 : -1;
  CurrentTeam = (CurrentTeam + change + teamCount) % teamCount;
  view->SetTeamTitle(CurrentTeam);
  ShowTeam();
}

void VersusWindowController::ShowTeam() {
  AddCardsSlots(BaseCardContentLoader::GetInitializedPlayerTeamCards(
                    BaseCardContentLoader::LoadCardPrefab(Paths::ScalableCardPrefab), CurrentTeam),
                PlayerSlots);
  loader->RefreshTeamPower();
  loader->UpdateDifficultyMeter();
}

// Sends the visible team to the server, unless it is already the current one.
void VersusWindowController::SaveTeam(std::function<void()> onSaved) {
  if (CurrentTeam == Player().Profile.Cards.CurrentTeam) return onSaved();
  auto onUpdated = [notifyCaller = IfAlive(this, std::move(onSaved))] {
    Player().OnTeamUpdate();
    notifyCaller();
  };
  // This only changes which team is the current one. `teams` is empty, so the cards of all teams stay the same.
  Player().Actions->Cards->UpdateTeam(/*teams*/ {}, CurrentTeam, WithQuietInputLock(onUpdated, InputLockName));
}

// Returns to the screen that offered the battle, and reopens the live event's window, the versus window or both.
static Engine::Coroutine ReturnToBattle(Ref<Lib::Ui::MainFrameController> mainFrame, std::string section,
                                        VersusScreenModel model) {
  Lib::Ui::WindowManager& windows = UiManager::Current()->WindowManager;
  const Db::LiveOpsEvent* event = Player().Data.LiveOpsEvents.Find(model.EventId);
  windows.CloseAllWindows();           // For example, the window of a card that the player can't afford yet.
  InputLock inputLock(InputLockName);  // The windows may still be closing if the player returns immediately.
  auto canReopenWindows = [&] {
    return windows.CanOpenWindow(Windows::VersusWindow()) &&
           (!event || windows.CanOpenWindow(EventWindowOpener::GetWindowName(*event)));
  };
  while (!canReopenWindows()) co_await Engine::NextFrame();
  mainFrame->SetButtonActive(section);
  if (mainFrame->GetActiveButtonId() != section) {  // The screen didn't change, because the team isn't complete.
    mainFrame->ShowReturnBar([=] { Engine::Run(mainFrame, ReturnToBattle(mainFrame, section, model)); });
    co_return;
  }
  WhenTeamIsSaved([model] {
    if (!model.EventId.empty()) {
      auto event = EventModelFactory::CreateEventModel(model.EventId, {EventModel::Status::ONGOING});
      if (!event) return;  // The event has ended in the meantime.
      EventWindowOpener::OpenFromIntroduction(event);
    }
    if (model.Opponent || !model.MissionId.empty())
      UiManager::Current()->WindowManager.OpenWindow(Windows::VersusWindow(), model);
  });
}

static std::function<void()> MakeReturnAction(const VersusScreenModel& model) {
  Ref<Lib::Ui::MainFrameController> mainFrame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  std::string section = mainFrame ? mainFrame->GetActiveButtonId() : "";
  if (section.empty()) return {};
  return [=] { Engine::Run(mainFrame, ReturnToBattle(mainFrame, section, model)); };
}

std::function<void()> VersusWindowController::ReturnAction() {
  std::function<void()> returnAction = MakeReturnAction(versusScreenModel);
  if (returnAction) SaveTeam([] {});  // When the player returns, the window shows the saved team.
  return returnAction;
}

void VersusWindowController::OpenCards(VersusScreenModel model) {
  UiManager::Current()->WindowManager.CloseAllWindows();  // Open windows would cover the cards.
  Ref<Lib::Ui::MainFrameController> mainFrame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  // After a battle, the lobby isn't loaded yet. Players come here to change their team before they try again.
  if (!mainFrame || !mainFrame->Owner()->IsActive())
    return SceneUtils::LoadSceneWithSplash("Cards", /*skipFade*/ false);
  std::function<void()> returnAction = MakeReturnAction(model);
  mainFrame->SetButtonActive("Cards");
  if (returnAction) mainFrame->ShowReturnBar(returnAction);
}

void VersusWindowController::OnCardSelect(CardController& card) {
  if (!startingAnimFinished) return;
  view->BtnBack->BackKeyClick = false;  // The back key now closes the card's window.
  bool isEnemyCard = std::ranges::any_of(EnemySlots, [&](const auto& slot) { return slot->Card().Get() == &card; });
  card.ShowDetail(isEnemyCard);
}

void VersusWindowController::OnUiEvent(const Event& event) {
  if (event.Type == Types::WindowCloseFinisihed && event.Param == Windows::CardInfoWindow) {
    view->BtnBack->BackKeyClick = true;
    bool isOpen = Owner()->IsActive();  // The window receives this event even while it's closed.
    // The card's window may have released the HUD, so acquire it again.
    if (isOpen && !versusScreenModel.AutomaticBattleStart) UiUtils::AcquireHud();
  }
  if (event.Type == Types::UnitLeveledUp) OnCardLevelUp(event.Param);
}

void VersusWindowController::OnCardLevelUp(const std::string& unitId) {
  if (!loader) return;
  for (const Ref<SlotController>& slot : PlayerSlots) {
    Ref<CardController> card = slot->Card();
    if (!card || card->Id() != unitId) continue;
    BaseCardContentLoader::FillCard(unitId, *card);
  }
  loader->RefreshTeamPower();
  loader->UpdateDifficultyMeter();
}

void VersusWindowController::OnPlayerLeveledUp(int) {
  if (loader) loader->SetPlayerLevel();
}

// ---------- Starting the battle

void VersusWindowController::OnStartBattleClick() {
  if (std::ranges::all_of(PlayerSlots, [](const auto& slot) { return slot->IsFree(); }))
    return UiMessageBox::OpenMessage("", Translate("STR_TEAM_IS_EMPTY"));
  SaveTeam([this] { OnStartBattle(); });
}

void VersusWindowController::OnStartBattle() {
  // If the team is incomplete, the player can complete it first. In a real-time match there is no time for that: the
  // player gets a message and leaves the match.
  bool isRealTimeMatch = versusScreenModel.SyncPvp;
  auto completeTeam = IfAlive(this, [this] { OnOpenTeamManagement(); });
  if (!isRealTimeMatch && !RandomDeckSwitcher::MeetsCardRequirements(/*showMessage*/ false, &PlayerSlots))
    return UiMessageBox::OpenMessage("", Translate("STR_TEAM_SIZE_RESTRICTION_8"), completeTeam);
  bool canStart = RandomDeckSwitcher::MeetsCardRequirements(/*showMessage*/ true, &PlayerSlots) &&
                  EventUtils::CanStartHunterBattle(versusScreenModel.EventId, completeTeam);
  if (!canStart) {
    if (isRealTimeMatch) LeaveMatch();  // Otherwise, the opponent would keep waiting.
    return;
  }
  if (AdHelper::CanShowInterstitial())
    Context->PersistentData->PushData(Key::ShowInterstitial, true, /*overwrite*/ false);
  // The cards stay visible while the battle is being loaded, but no longer react to touches.
  for (const auto* slots : {&PlayerSlots, &EnemySlots}) {
    for (const Ref<SlotController>& slot : *slots) {
      Ref<CardController> card = slot->Card();
      if (!card) continue;
      card->NullifyActions();
      card->TurnOffAnims();
    }
  }
  view->SwitchFightButtonToLoading();
  // Close the windows the player may have come from. They are still open behind this one.
  for (const std::string& window :
       {std::string(Windows::LoseWindow), Windows::PostBattleWindow(), std::string(Windows::ArenaWindow)})
    Context->WindowManager->CloseWindow(window, /*immediately*/ true);
  SendStartMission();
  view->DifficultyMeter->SetHideMeterActive(false);  // Despite its name, this hides the meter.
  view->SetTeamButtonsEnabled(false);
  view->BtnBack->SetEnabled(false);
  view->ChangeOpponentPanel->SetActive(false);
  UiUtils::ReleaseHud(/*toBaseLayer*/ false);
}

// Blocks all touch input until the battle's scene has been loaded. The button shows the progress.
void VersusWindowController::SendStartMission() {
  inputLock.emplace(InputLockName);
  const VersusScreenModel& model = versusScreenModel;
  const Usr::User& player = Player();
  std::shared_ptr<Vis::PreBattleModel> battle = Vis::PreBattleModels::CreateFromVersusScreenModel(model, player.Data);
  // Replaces a battle that was chosen earlier but never started.
  Context->PersistentData->PushData(Key::SelectedBattleParams, battle);
  if (model.SyncPvp) return LoadBattle();

  int teamIndex = player.Profile.Cards.CurrentTeam;
  auto onReply = IfAlive(this, [this, battle](const auto& reply) { OnStartResponse(reply, *battle); });
  // Called if the battle is no longer possible, for example because the live event has ended.
  auto closeWindow = [windows = Context->WindowManager, name = Name()] { windows->CloseWindow(name); };
  if (!model.EventId.empty())
    return player.Actions->Events->StartEventMission(model.EventId, teamIndex, {onReply, closeWindow});
  // Records where the player has fought other players. Currently unused.
  if (model.IsPvp) Context->DataSaver->Save(model.Arena, "played");
  // On the map, battles against other players belong to missions too.
  bool isOnMap = !model.IsPvp || model.IsFromSnake;
  if (!isOnMap) return player.Actions->Battles->StartPvpMission(model.Arena, teamIndex, {onReply, closeWindow});
  bool isCampaign = !model.IsPvp && player.Data.Missions[model.MissionId].MissionType != Db::MissionTypes::MapPvp;
  player.Actions->Battles->StartMission(model.MissionId, isCampaign, teamIndex, {onReply, closeWindow});
}

// Adds the mission and the environment from the server's response to the battle, and then loads the battle.
template <class Reply>
void VersusWindowController::OnStartResponse(const Reply& reply, Vis::PreBattleModel& battle) {
  battle.MissionTemplate = Player().Data.Missions.Find(reply.MissionTemplate);
  battle.Environment = reply.EnvSetup;
  Context->PersistentData->PopAny(Key::PvpMissionId);
  if constexpr (requires { reply.PvpMissionId; })
    Context->PersistentData->PushData(Key::PvpMissionId, std::to_string(reply.PvpMissionId));
  // If this device's game database doesn't contain the mission, it's outdated. Restarting downloads the current one.
  if (!battle.MissionTemplate && versusScreenModel.EventId.empty()) return Context->Session->Services.Shell.Restart();
  LoadBattle();
}

void VersusWindowController::LoadBattle() {
  isBattleLoading = true;
  const char* scene = Player().Data.RandomDecks.Enabled ? KvUiConfig::Scene::GameRandomDeck : KvUiConfig::Scene::Game;
  Context->UiManager->LoadScene(scene, {.OnFinished = IfAlive(this, [this] { OnBattleSceneLoaded(); })});
}

void VersusWindowController::OnBattleSceneLoaded() {
  inputLock.reset();
  isBattleLoading = false;
  battleSession = Engine::World::Current().Get<Vis::IBattleSession>(Engine::Include::Inactive);
  if (hasMatchEnded) return VersusSyncHelper::QuitBattle(battleSession);
  battleSession->LoadStepAction.Add(this,
                                    [this](int percent) { view->BattleLoadingImage->SetFill(float(percent) / 100); });
  if (!versusScreenModel.SyncPvp) {
    battleSession->LoadFinishAction.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
    return;
  }
  // In a real-time match, the window stays open until both players are ready.
  battleUpdatedSubscription = Connection().SetHandler(
      PvpEvent::EventType::BattleUpdated, IfAlive(this, [this](const PvpEvent& event) { OnSyncBattleUpdated(event); }));
  battleSession->LoadFinishAction.Add(
      this, [] { Connection().Perform({.Type = Net::PvpServer::Api::PvpServerAction::ActionType::Ready}); });
}

// ---------- Real-time matches

void VersusWindowController::OnSyncBattleUpdated(const PvpEvent& event) {
  using enum Net::PvpServer::Data::SyncPvpBattle::BattleState;
  auto state = Net::PvpServer::Data::SyncPvpBattle(event).State;
  if (state == Cancelled || state == Finished) return EndMatch("STR_PVP_SYNC_CANCEL");
  if (state != Started) return;
  AnalyticsManager::Instance().Track(AnalyticsEvent::sync_pvp_start);
  // From now on, the battle handles these events.
  Connection().RemoveHandler(PvpEvent::EventType::BattleUpdated, battleUpdatedSubscription);
  Connection().RemoveHandler(PvpEvent::EventType::Disconnected, disconnectedSubscription);
  battleSession->StartBattle();
  Context->WindowManager->CloseWindow(Name());
}

void VersusWindowController::LeaveMatch() {
  inputLock.reset();
  Connection().ClearAllHandlers();
  Connection().Disconnect();
  Context->WindowManager->CloseWindow(Name());
}

// Shows the message, and then leaves the match. If the battle's scene is still loading, OnBattleSceneLoaded leaves the
// match afterwards.
void VersusWindowController::EndMatch(const char* messageKey) {
  Connection().ClearAllHandlers();
  inputLock.reset();
  hasMatchEnded = true;
  auto leave = [self = Ref(this)] {
    Connection().Disconnect();
    if (self && !self->isBattleLoading) VersusSyncHelper::QuitBattle(self->battleSession);
  };
  UiMessageBox::OpenMessage(Translate("STR_CONNECTION_PROBLEM"), Translate(messageKey), leave,
                            /*closeImmediately*/ true);
}

}  // namespace App::Ui
