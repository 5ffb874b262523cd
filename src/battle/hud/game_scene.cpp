#include "battle/hud/game_scene.h"

#include <algorithm>

#include "battle/hud/pause_menu.h"
#include "battle/sim/battle_logic.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_visual.h"
#include "common/experimentation.h"
#include "data/battle_rules.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/canvas/canvas.h"
#include "engine/core/frame_time.h"
#include "engine/core/world.h"
#include "figure/visual.h"
#include "player/player_icon.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Battle::BattleModes;
using Lib::Ui::Translate;
using Lib::Ui::UiManager;
using Lib::Ui::Evt::Event;
using Lib::Ui::Evt::Types;

namespace {

bool HasFeature(std::string_view name) {
  const Ref<Usr::User>& user = Game().User;
  return user && user->HasFeature(name);
}

template <class Section>
bool IsSectionEnabled(const std::shared_ptr<Section>& section) {
  return section && section->Enabled;
}

}  // namespace

// ---------- Parts of the HUD

void GameSceneView::AddUnit(BattleButtonView& card) {
  Engine::Object& slot = *UnitSlots.at(unitCnt);
  Vector3 scale = card.Owner()->LocalScale();
  card.Owner()->SetParent(&slot, Engine::KeepTransform::Local);
  card.Owner()->SetLocalScale(scale);
  card.Owner()->SetLocalPosition({});
  // With random decks, only the cards in the hand are visible. The others wait in hidden slots.
  if (HasFeature(Experimentation::RandomCards)) slot.SetActive(unitCnt < CardSwitcher::HandSize);
  unitCnt++;
}

void BeatEmUpController::Init(Battle::EventReporter& events) {
  LblScoreTitle->SetText(Translate("STR_YOUR_SCORE") + ": ");
  events.OnDamageCounterChange.Add(this, [this](int /*amount*/, int total, int /*tier*/) { Show(total); });
  events.OnHunterCounterChange.Add(this, [this](int score) { Show(score); });
  Show(0);
}

void BeatEmUpController::Show(int score) { LblScore->SetText(TextUtils::GetNumberWithSpacing(score)); }

// ---------- Initialisation

void GameSceneController::Created() {
  UiSceneController::Created();
  gameView = Get<GameSceneView>();
  if (!gameView) throw Error(Describe() + " needs a GameSceneView");
  Owner()->SetActive(false);
}

void GameSceneController::Init(Vis::IBattleSession& session, Battle::BattleUiModel& player, Battle::BattleUiModel&) {
  battle = &session;
  playerModel = &player;
  Owner()->SetActive(true);
  Event::Register<&GameSceneController::OnEvent>(this);
  ShowSummoners();
  AddCards();
  ConnectEnergyBar(*NoCostEnergyBar, player, playerSummoner);
  SetUpPause();
  syncPvp.Init(session);
  Taunts->InitSpeechBubble(session, playerSummoner, enemySummoner);
  const Db::CustomSettings& rules = *session.BattleCustomSettings();
  if (IsSectionEnabled(rules.TimePhases)) BattleTimer->Init(session, NoCostEnergyBar);
  else BattleTimer->SetActive(false);
  SetUpTimeScale();
  AddScoreCounter();
  if (CardSwitcher) CardSwitcher->Init(buttons, *playerModel, gameView->UnitSlots);
  // IBattleSession isn't Tracked itself, so get a Ref to it from the scene.
  bossTaunts.Init(Engine::World::Current().Get<Vis::IBattleSession>(Engine::Include::Inactive), *playerSummoner,
                  *enemySummoner);
  session.QuitAction.Add(this, [this] {  // The HUD can outlive the battle.
    battle = nullptr;
    Owner()->SetActive(false);
  });
  constexpr float delay = 0.5f;
  Engine::CallLater(this, delay, [this] { UIComposeAnimator->Trigger("Open"); });
}

// Connects the summoners to their health bars, and shows their names, portraits and crowns.
void GameSceneController::ShowSummoners() {
  for (const Ref<Vis::Visual>& body : battle->BattleVisual()->Manager.VisualEntities()) {
    if (body->Type != Vis::VisType::Character) continue;
    Ref<Vis::Visual>& summoner = body->Side == Battle::CombatSide::Player ? playerSummoner : enemySummoner;
    if (!summoner) summoner = body;
  }
  if (!playerSummoner || !enemySummoner) throw Error("The battle needs a summoner on each side");
  playerSummoner->OnVisualHit.Add(this, [this](Vis::Visual&, float health) { PlayerProfile->SetHP(health); });
  enemySummoner->OnVisualHit.Add(this, [this](Vis::Visual&, float health) { EnemyProfile->SetHP(health); });

  const Usr::Data::UserProfile& player = Player().Profile;
  PlayerProfile->PlayerName->SetText(TextUtils::GetOwnName(player.Name));
  if (auto icon = PlayerProfile->Owner()->FindInChildren<UiPlayerIconController>(Engine::Include::Inactive))
    icon->InitPlayerPortrait();
  PlayerProfile->VipBadge->SetActive(HasFeature(Experimentation::VipSubscription) && player.Vip);
  ShowOpponent();

  const Db::CustomSettings& rules = *battle->BattleCustomSettings();
  bool hasCrowns = IsSectionEnabled(rules.BattleEggs) && battle->BattleMode() != BattleModes::Hotseat;
  if (!hasCrowns) return;
  Crowns->SetActive(true);
  battle->BattleLogic()->Events.OnCrownsChanged.Add<&CrownController::OnCrownChanged>(Crowns.Get());
  for (const Ref<SummonerProfile>& profile : {PlayerProfile, EnemyProfile}) profile->SetSegmentsDelimiterActive(true);
}

void GameSceneController::ShowOpponent() {
  const auto& summoners = battle->BattleConfig()->Data.EnemySummoners;
  Ref<UiEnemyIconController> icon =
      EnemyProfile->Owner()->FindInChildren<UiEnemyIconController>(Engine::Include::Inactive);
  std::string name;
  bool isVip = false;
  std::shared_ptr<Vis::PreBattleModel> params = battle->BattleParams();
  if (params->Opponent) {
    const Usr::Data::UserInfo& opponent = *params->Opponent;
    name = opponent.Name.empty() ? opponent.Id : opponent.Name;
    // Outside the arena, the name can be the ID of an enemy summoner.
    bool isInArena = params->Arena == Db::Globals::FIRST_ARENA;
    const Db::EnemySummonerDefinition* summoner = isInArena ? nullptr : summoners.Find(name);
    if (summoner) name = Translate(summoner->Name);
    isVip = HasFeature(Experimentation::VipSubscription) && opponent.Vip;
    icon->Init(opponent.Customization);
  } else if (const Db::Mission* mission = battle->CurrentMission(); mission && mission->EnemyTeam) {
    const Db::EnemyDefinition& enemy = *mission->EnemyTeam;
    // Enemies without a body of their own look like the male summoner.
    bool hasKnownBody = enemy.SkinId == "SummonerFemale" || summoners.Find(enemy.SkinId);
    std::string bodyId = hasKnownBody ? enemy.SkinId : "SummonerMale";
    // If the enemy's name is the ID of a summoner, show the translated name of the summoner whose body is visible.
    const Db::EnemySummonerDefinition* visibleSummoner = summoners.Find(bodyId);
    bool isNameAnId = summoners.Find(enemy.Name) != nullptr;
    name = isNameAnId && visibleSummoner ? Translate(visibleSummoner->Name) : enemy.Name;
    icon->Init(bodyId);
  }
  EnemyProfile->PlayerName->SetText(name);
  EnemyProfile->VipBadge->SetActive(isVip);
}

void GameSceneController::AddCards() {
  Ref<Engine::Object> cardTemplate = Owner()->Find("Unit", "UnitSlot1");
  if (!cardTemplate)
    throw Error(Describe() + " needs an object \"Unit\" on \"UnitSlot1\", from which all cards are copied");
  const std::vector<Battle::BattleUiButtonModel*>& cards = playerModel->UnitButtons();
  if (gameView->NextSlot) gameView->NextSlot->SetActive(CardSwitcher && cards.size() > CardSwitcher::HandSize);
  // Copy the template before it is initialised as the first card.
  std::vector<Ref<Engine::Object>> copies = {cardTemplate};
  while (copies.size() < cards.size()) copies.push_back(Engine::Instantiate(cardTemplate));
  size_t skillCount = 0;
  for (size_t i = 0; i < cards.size(); ++i) {
    buttons.push_back(AddCard(*playerModel, i, copies[i]));
    // Place the skill beside its card or, if the cards change places, in the next free slot.
    if (Ref<UnitSkillButtonController> skill = UnitSkills->AddSkill(*buttons[i], CardSwitcher ? skillCount : i)) {
      skill->UseAction.Add<&GameSceneController::OnUnitUse>(this);
      skillCount++;
    }
    gameView->AddUnit(*buttons[i]->View);
  }
  if (cards.empty()) cardTemplate->SetActive(false);
}

GameSceneController::Card GameSceneController::AddCard(Battle::BattleUiModel& owner, size_t index,
                                                       const Ref<Engine::Object>& cardObject) {
  Card card = cardObject->Get<BattleButtonController>();
  card->View->Button->SetName("BtnUnit_" + std::to_string(index));
  card->InjectUiContext(&Game());
  card->Init({.BattleButton = owner.UnitButtons()[index], .CardIndex = int(index), .Session = battle, .Owner = &owner});
  card->UseAction.Add<&GameSceneController::OnUnitUse>(this);
  return card;
}

void GameSceneController::ConnectEnergyBar(NewEnergyBar& bar, const Battle::BattleUiModel& owner,
                                           Ref<Vis::Visual> summoner) {
  bar.Summoner = &owner;
  auto showEnergy = [this, bar = Ref<NewEnergyBar>(&bar), summoner](Battle::IVisualUnit* receiver, float energy) {
    if (!battle || !bar || !summoner || receiver != summoner.Get()) return;
    // The battlefield and the HUD have separate cameras. If the summoner is off-screen, start at the screen edge.
    Ref<Engine::Camera> fieldCamera = battle->BattleVisual()->Context.Env->BattleCamera->Main();
    Ref<Engine::Camera> hudCamera = UiManager::Current()->SceneCanvas->Camera;
    Vector2 start = fieldCamera->ToViewport(summoner->Center()->Position());
    start = {std::clamp(start.x, 0.f, 1.f), std::clamp(start.y, 0.f, 1.f)};
    bar->ReceiveEnergy(energy, hudCamera->ViewportToWorld(start, bar->Owner()->Position().z));
  };
  battle->BattleLogic()->Events.OnEnergyForDamage.Add(this, showEnergy);
}

void GameSceneController::AddScoreCounter() {
  const Db::CustomSettings& rules = *battle->BattleCustomSettings();
  if (!IsSectionEnabled(rules.DamageCounter) && !IsSectionEnabled(rules.HunterCounter)) return;
  // The score replaces the health bars.
  for (const Ref<SummonerProfile>& profile : {PlayerProfile, EnemyProfile}) profile->HideBar();
  Ref<Engine::Object> counter = Engine::Instantiate(
      Engine::World::Current().Templates.Load("Prefabs/Ui/Components/Game/BeatEmUp"), gameView->BeatEmUpParent);
  counter->Get<BeatEmUpController>()->Init(battle->BattleLogic()->Events);
}

// Sets up the slider that changes the speed of the game. Only visible with the CheatEnabled feature.
void GameSceneController::SetUpTimeScale() {
  bool isVisible = HasFeature(Experimentation::CheatEnabled);
  if (!gameView->TimeSlider) return;
  gameView->TimeSlider->Owner()->SetActive(isVisible);
  gameView->BtnTimeReset->Owner()->SetActive(isVisible);
  gameView->TimeSlider->Changed.Add(this, [](float scale) { Engine::Time.Scale = scale; });
  gameView->BtnTimeReset->Clicked.Add(this, [this] { gameView->TimeSlider->SetValue(1); });
}

// ---------- During the battle

void GameSceneController::Frame() {
  if (!playerModel) return;
  for (const Card& card : buttons) card->OnEnergyBarProgress();
}

void GameSceneController::OnUnitUse(BattleButtonController& card) {
  if (CardSwitcher) CardSwitcher->OnCardClick(card);
  UnitUseAction(*card.Params.BattleButton);
  card.View->PlayPressAnimation();
}

// Disables the canvas instead of the object, so that cards continue to move to their slots while a cut scene hides the
// HUD.
void GameSceneController::Show(bool show) {
  Owner()->GetOrAdd<Engine::Canvas>()->SetEnabled(show);
  isShown = show;
}

Ref<BattleButtonController> GameSceneController::GetButtonCntr(const Battle::BattleUiButtonModel& model) const {
  auto found = std::ranges::find_if(buttons, [&](const Card& card) { return card->Params.BattleButton == &model; });
  return found == buttons.end() ? nullptr : *found;
}

Ref<BattleButtonController> GameSceneController::GetButtonCntr(int cardIndex) const {
  auto found = std::ranges::find_if(buttons, [&](const Card& card) { return card->Params.CardIndex == cardIndex; });
  return found == buttons.end() ? nullptr : *found;
}

// ---------- Aiming a spell

bool GameSceneController::ExistsSpellCancel() const {
  return UnitSkills->ExistsSpellCancel() ||
         std::ranges::any_of(buttons, [](const Card& card) { return card->InCancelMode; });
}

void GameSceneController::ShowSpellCancel(int entity, std::function<void()> onCancel) {
  for (const Card& card : buttons) {
    if (card->Params.BattleButton->Entity != entity) {
      card->SetToInActiveMode(true);
      continue;
    }
    card->SetToCancelMode(true);
    card->SetCancelAction(onCancel);
  }
  UnitSkills->ShowSpellCancel(entity, onCancel);
  Lib::Snd::SoundManager::Current()->PlaySfx("SpellAim");
}

void GameSceneController::SetSpellCancelInactive() {
  for (const Card& card : buttons) card->SetCancelModeInactive();
  UnitSkills->SetSpellCancelInactive();
}

void GameSceneController::HideSpellCancel() {
  for (const Card& card : buttons) {
    card->SetToCancelMode(false);
    card->SetCancelAction({});
    card->SetToInActiveMode(card->IsLocked);
  }
  UnitSkills->HideSpellCancel();
}

// ---------- Pausing and the end of the battle

void GameSceneController::SetUpPause() {
  // Battles between two people have no pause button.
  if (battle->BattleMode() == BattleModes::Hotseat || battle->BattleMode() == BattleModes::Sync)
    return gameView->BtnPause->Owner()->Parent()->SetActive(false);
  gameView->BtnPause->BackKeyClick = gameView->BtnPause->BackKeyInTutorial = true;
  gameView->BtnPause->Clicked.Add<&GameSceneController::OnPauseClick>(this);
}

void GameSceneController::OnPauseClick() {
  if (!isShown) return;  // A cut scene is playing.
  // If the menu can't be opened, for example because it is still closing, don't pause: nothing would resume the battle.
  if (!UiManager::Current()->WindowManager.CanOpenWindow(PauseMenu)) return;
  if (battle->BattleMode() != BattleModes::Sync) {  // A real-time match continues behind the menu.
    battle->Pause(/*logicOnly*/ false);
    gameView->Pause(true);
  }
  PauseMenuController::PauseParams params{
      .Battle = Engine::World::Current().Get<Vis::IBattleSession>(Engine::Include::Inactive)};
  params.OnPause = [view = gameView](bool isPaused) {
    if (view) view->Pause(isPaused);
  };
  UiManager::Current()->WindowManager.OpenWindow(PauseMenu, params);
}

// Opens the pause menu when the player switches to another app on a phone, or minimises the window.
void GameSceneController::Paused(bool isPaused) {
  if (isPaused && battle && !battle->IsPaused() && !battle->BattleLogic()->GameOver) OnPauseClick();
}

void GameSceneController::OnEvent(const Event& event) {
  // The player is leaving, so there is nothing to pause.
  if (event.Type == Types::BattleQuit) gameView->BtnPause->SetInteractable(false);
  if (event.Type != Types::BattleFinished) return;
  syncPvp.UnregisterCallbacks();
  for (const Card& card : buttons) {
    card->RemoveListeners();
    card->Params.Owner->EarlyChoice = nullptr;
    card->View->SfxEnabled = false;
  }
  NoCostEnergyBar->SetEnabled(false);  // Otherwise, the bar would still play a sound when it becomes full.
  gameView->BtnPause->SetInteractable(false);
  gameView->BtnPause->BackKeyClick = false;
  // In real-time matches, the battle can end while the menu is open.
  UiManager::Current()->WindowManager.CloseWindow(PauseMenu);
  HideGameUI();
}

void GameSceneController::HideGameUI() {
  constexpr float delay = 2;
  Engine::CallLater(this, delay, [this] { UIComposeAnimator->Trigger("close"); });
}

void GameSceneController::LeaveScene() {
  Event::Unregister<&GameSceneController::OnEvent>(this);
  if (HasFeature(Experimentation::CheatEnabled)) Engine::Time.Scale = 1;
}

}  // namespace App::Ui
