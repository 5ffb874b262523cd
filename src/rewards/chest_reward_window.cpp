#include "rewards/chest_reward_window.h"

#include <algorithm>
#include <charconv>

#include "battle/sim/battle_models.h"
#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "engine/core/tween.h"
#include "net/card_actions.h"
#include "player/summoner_level_up.h"
#include "progress/event_window_opener.h"
#include "res/asset_bundles.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Battle::BattleModes;
using Lib::Ui::UiManager;
namespace Key = KvUiConfig::DataKey;
namespace Window = KvUiConfig::Window;

constexpr std::string_view FirstTutorialMission = "l00_t00_tut1001";
constexpr auto LeaveCall = "leaving";

static Vector3 ScaleXY(float scale) { return {scale, scale, 1}; }

// Returns the name of a reward's light: a rarity such as "Legendary", a resource such as "coin", or "gear".
static std::string GetLightName(const ChestRewardData* reward) {
  if (!reward) return "";
  if (const auto* unit = std::get_if<CardData>(reward)) return unit->Rarity;
  const auto* resource = std::get_if<ResourceData>(reward);
  return resource ? resource->Name : "gear";
}

// Opening the window

void ChestRewardController::Created() {
  WindowController::Created();
  DestroyOnSceneLoad = false;  // Keep the window open until the next scene has been loaded.
  View->CloseFinished.Add(this, [this](Lib::Ui::Window&) {
    if (OrthoCameraPerspective) OrthoCameraPerspective->SwitchToOrtho();
  });
}

void ChestRewardController::Init(const std::any& param) {
  std::optional<Data::ChestData> chestData = Context->PersistentData->PopData<Data::ChestData>(Key::ChestData);
  const ChestParams* newParams = std::any_cast<ChestParams>(&param);
  if (!chestData || !newParams)
    throw Error("ChestRewardWindow needs a ChestData in the PersistentData and ChestParams as its parameter");
  params = *newParams;

  std::vector<std::string> receivedUnits;
  for (const auto& [id, count] : chestData->Drops) receivedUnits.push_back(id);
  Data::NewUnitsHelper::CheckForNewUnits(receivedUnits, params->UserStatusData.OwnedUnits);
  rewards = ChestRewardDataConverter::Convert(*chestData, *params);
  if (HasNewLevel()) SubtractLevelRewards();
  canWatchAd = CanWatchAd(chestData->ChestVisual);
  if (OrthoCameraPerspective) {
    OrthoCameraPerspective->Camera = Context->UiManager->SceneCanvas->Camera;
    OrthoCameraPerspective->SwitchToPerspective();
  }

  CreateChest(chestData->ChestVisual);
  chest->SetStars(chestData->ChestStars);
  chest->SetCardsLeft(int(rewards.size()) - 1);  // Excludes the card released by the first tap.
  chest->SetRarityEffect(GetLightName(NextReward()));
  chest->CardReleaseAction = [this] { ReleaseCard(); };
  ShowLight("");  // The room stays dark until the chest has landed.

  SetUpCardReleaser();
  SetUpButtons();

  constexpr float impactTime = 0.5f, dimmedLight = 0.75f;
  Engine::CallLater(this, impactTime, [this] {
    Context->SoundManager->PlaySfx("ChestImpact");
    if (releasedCount == 0 && !chest->Playing) ShowLight(GetLightName(NextReward()), dimmedLight);
  });
  constexpr float hintDelay = 5;
  Engine::CallLater(this, hintDelay, [this] { TapHint->SetActive(releasedCount == 0 && !chest->Playing); });
}

// Subscribes to CardReleaser's events. While a card flies, CardZModifier makes its hero lean out of the frame.
void ChestRewardController::SetUpCardReleaser() {
  CardReleaser->SetVisible(false, 0);
  CardReleaser->CardReleaseStarted.Add(this, [this](CardController* card) {
    if (card) CardZModifier->Apply(*card->Owner());
  });
  CardReleaser->CardReleaseCardPlaced.Add(this, [this](CardController* card) {
    if (card) CardZModifier->UnApply(*card->Owner());
  });
  CardReleaser->CardReleaseFinished.Add(
      this, [this](CardController*) { chest->SetRarityEffect(GetLightName(NextReward())); });
}

void ChestRewardController::SetUpButtons() {
  TapToContinue->SetActive(false);
  TapHint->SetActive(false);
  NextButton->Owner()->SetActive(false);
  TakeAllButton->Owner()->SetActive(false);
  WatchAdButton->Owner()->Parent()->SetActive(false);
  ChestButton->Clicked.Add(this, [this] { TryOpenChest(); });
  ChestButton->OnPointerDownAction.Add(this, [this] {
    if (NextReward() && !chest->Playing && !CardReleaser->Playing) pressCoroutine = Engine::Run(this, PlayPressAnim());
  });
  ChestButton->OnPointerUpAction.Add(this, [this] { PlayReleaseAnim(); });
  TakeAllButton->Clicked.Add(this, [this] { TakeAll(); });
  NextButton->Clicked.Add(this, [this] { LeaveGrid(); });
  // Prevents an earlier tap from closing the window while the player is pressing this button.
  WatchAdButton->Button->OnPointerDownAction.Add(this, [this] { Engine::CancelCalls(*this, LeaveCall); });
  WatchAdButton->Button->Clicked.Add(this, [this] { OnWatchAdClick(); });
}

// The player has already received the rewards for the new level, but they aren't presented until the next window, so
// the amounts in this window mustn't include them yet.
void ChestRewardController::SubtractLevelRewards() {
  Db::Reward levelRewards = SummonerLevelUpController::GetRewardsSince(params->UserStatusData.PlayerLevel);
  for (ChestRewardData& reward : rewards) {
    auto* resource = std::get_if<ResourceData>(&reward);
    if (!resource) continue;
    int levelReward = 0;
    if (resource->Name == "coin") levelReward = levelRewards.Soft;
    if (resource->Name == "gem") levelReward = levelRewards.Hard;
    resource->CurrentCount = std::max(0, resource->CurrentCount - levelReward);
  }
}

// The type comes from the server, so check it before using it as part of a file name.
void ChestRewardController::CreateChest(const std::string& visual) {
  static constexpr std::string_view types[] = {"wooden", "silver", "golden", "giant", "magical", "clan", "free"};
  std::string type = std::ranges::find(types, visual) == std::end(types) ? "silver" : visual;
  Ref<Engine::Object> prefab =
      Context->ResourceManager->LoadPrefab("Prefabs/Ui/Components/Rewards/RewardChest_" + type);
  chest = Engine::Instantiate(prefab, ChestContainer)->Get<Chest>();
  chest->Owner()->SetLocalPosition({});
  chest->Owner()->SetLocalScale({1, 1, 1});
}

void ChestRewardController::ShowLight(const std::string& kind, float strength) {
  constexpr float fadeDuration = 0.35f;
  for (const Ref<Engine::Object>& light : Lights) {
    Ref<Engine::Graphic> image = light->Get<Engine::Graphic>();
    float targetAlpha = light->Name == kind ? strength : 0;
    if (targetAlpha > 0) light->SetActive(true);
    if (!light->IsActive()) continue;  // Leave unused lights inactive, because each active one covers the whole screen.
    Engine::StopTweens(*image);
    Engine::Animate<float>(image.Get(), image->Color.a, targetAlpha, fadeDuration, [image](float alpha) {
      image->Color.a = alpha;
    })->Then([light, targetAlpha] { light->SetActive(targetAlpha > 0); });
  }
  for (const Ref<Engine::Graphic>& rays : Rays) {
    Color startColor = rays->Color;
    Color targetColor = chest->Seam->Color;
    targetColor.a = startColor.a;
    Engine::StopTweens(*rays);
    Engine::Animate(rays.Get(), fadeDuration,
                    [=](float progress) { rays->Color = Lerp(startColor, targetColor, progress); });
  }
}

// Releasing the cards

const ChestRewardData* ChestRewardController::NextReward() const {
  return releasedCount < rewards.size() ? &rewards[releasedCount] : nullptr;
}

void ChestRewardController::TryOpenChest() {
  if (chest->Playing || CardReleaser->Playing) return CardReleaser->SpeedUp();
  if (const ChestRewardData* next = NextReward()) {
    PlaceCard();
    CardReleaser->SetVisible(false, 0);
    TapToContinue->SetActive(false);
    TapHint->SetActive(false);
    chest->Open(GetLightName(next));
    ShowLight(GetLightName(next));  // The light appears before the card.
    Context->SoundManager->PlaySfx("ChestOpen");
  } else if (CardGrid->CardsInGridShown) {
    LeaveGrid();
  } else if (!CardGrid->CardsInGridShowingInProgress) {
    PlaceCard();
    CardReleaser->SetVisible(false, 0);
    ShowGrid();
  }
}

// Puts the current card into the grid, even if it is still flying.
void ChestRewardController::PlaceCard() {
  ResetCardDepth();
  CardReleaser->PlaceCurrentCardToGrid();
}

void ChestRewardController::ResetCardDepth() {
  if (Ref<CardController> card = CardReleaser->CurrentCard()) CardZModifier->UnApply(*card->Owner());
}

void ChestRewardController::ReleaseCard() {
  const ChestRewardData* next = NextReward();
  if (!next) return;  // The player tapped "Take all" while the chest was opening.
  TakeAllButton->Owner()->SetActive(true);
  TapToContinue->SetActive(true);
  releasedCount++;
  CardReleaser->Release(*next);
  chest->SetCardsLeft(int(rewards.size() - releasedCount));
}

void ChestRewardController::TakeAll() {
  PlaceCard();
  if (CardReleaser->Playing) CardReleaser->Cancel();
  CardReleaser->SetVisible(false, 0);
  for (; const ChestRewardData* next = NextReward(); releasedCount++) CardReleaser->SkipToGrid(*next);
  chest->SetCardsLeft(0);
  ShowGrid();
}

void ChestRewardController::ShowGrid() {
  CardReleaser->ToggleInfoPanelVisibility(false);
  TakeAllButton->Owner()->SetActive(false);
  TapToContinue->SetActive(false);
  NextButton->Owner()->SetActive(true);
  Stage->Trigger("Grid");
  gridStartTime = Engine::Time.Now;
  Engine::Run(this, CardGrid->ShowCards());
  if (!canWatchAd) return;
  constexpr bool useGrayscale = true;
  WatchAdButton->Initialize(useGrayscale);
  WatchAdButton->SetMultiplier(Player().Data.Globals.DoubleRewardMultiplicator_PveChest);
  WatchAdButton->Owner()->Parent()->SetActive(true);
  ChestButton->SetInteractable(false);  // Otherwise, players who keep tapping the chest would skip the offer.
}

// Leaves the window, but only after the player has seen the cards for a moment. Ignores taps at the very beginning,
// because they were meant for the chest.
void ChestRewardController::LeaveGrid() {
  constexpr float ignoredDuration = 0.3f, minDuration = 0.8f;
  auto visibleDuration = float(Engine::Time.Now - gridStartTime);
  if (visibleDuration < ignoredDuration) return;
  Engine::CancelCalls(*this, LeaveCall);
  auto leave = [this] {
    if (Context->WindowManager->IsOpen(Name())) OnLastClick();
  };
  Engine::CallLater(this, minDuration - visibleDuration, leave, LeaveCall);
}

// The chest shrinks a little while it is pressed.
Engine::Coroutine ChestRewardController::PlayPressAnim() {
  constexpr float duration = 0.1f, pressedScale = 0.9f;
  float startScale = ChestContainer->LocalScale().x;
  for (float elapsed = 0; elapsed < duration; elapsed += Engine::Time.Step) {
    ChestContainer->SetLocalScale(ScaleXY(Lerp(startScale, pressedScale * startScale, elapsed / duration)));
    co_await Engine::NextFrame();
  }
  ChestContainer->SetLocalScale(ScaleXY(pressedScale * startScale));
}

void ChestRewardController::PlayReleaseAnim() {
  pressCoroutine.Stop();
  constexpr float duration = 0.12f;
  Engine::ScaleTo(ChestContainer, {1, 1, 1}, duration)->With(Engine::Ease::OutBack);
}

// Leaving the window for the next screen

bool ChestRewardController::IsMapBattle() const {
  const Vis::PostBattleModel& battle = *Battle()->PostBattleModel;
  if (battle.BattleRecord.Mode != BattleModes::Pvp) return true;
  // Some missions on the map are battles against other players' teams.
  return battle.InputBattleParams->Arena == Player().Data.Globals.MapArena;
}

bool ChestRewardController::IsEventBattle() const {
  return Battle()->PostBattleModel->InputBattleParams->Arena == Db::Globals::EVENT;
}

bool ChestRewardController::HasNewLevel() const {
  return Battle() && !IsEventBattle() && IsMapBattle() && Player().Profile.Level > params->UserStatusData.PlayerLevel;
}

void ChestRewardController::OnLastClick() {
  NextButton->Owner()->SetActive(false);  // After a battle, the loading bar appears in its place.
  if (!Battle()) {
    if (auto callback = std::exchange(params->OnWindowClose, nullptr)) callback();
    return Context->WindowManager->CloseWindow(Name());
  }
  auto leave = IfAlive(this, [this] { ContinueAfterBattle(); });
  bool isFirstClick = !std::exchange(adShown, true);
  bool isAdOpen = isFirstClick && AdHelper::ShowInterstitial(Ads::AdPlaces::INT_LastChestClick, leave);
  if (!isAdOpen) leave();
}

void ChestRewardController::ContinueAfterBattle() {
  const Vis::PreBattleModel& battle = *Battle()->PostBattleModel->InputBattleParams;
  if (IsEventBattle()) return EventWindowOpener::ReturnFromBattle(/*useSplash*/ false, Name(), battle.EventId);
  if (IsMapBattle()) {
    const Ref<Lib::Ui::ITutorial>& tutorial = Context->UiManager->Tutorial;
    if (tutorial && tutorial->CanStartNextTutMission()) return tutorial->StartFlow(/*onFinish*/ {});
    if (ShouldDownloadAssets()) return SceneUtils::LoadAssetBundlesDownload();
    if (HasNewLevel()) {
      using After = SummonerLvlUpParams::Destination;
      // IsMapBattle is also true for arena battles whose mode isn't Pvp.
      bool isArena = battle.Arena == Db::Globals::FIRST_ARENA;
      SummonerLvlUpParams levelUp{.OpenAfter = isArena ? After::PVP : After::PVE,
                                  .GoToNextMission = true,
                                  .FromLevel = params->UserStatusData.PlayerLevel};
      Context->WindowManager->OpenWindow(Window::NewSummonerLevelUpWindow, levelUp);
      return;
    }
  }
  const Usr::User& player = Player();
  bool isToLanding = player.HasFeature(Experimentation::LandingScreen) && battle.MissionId == FirstTutorialMission;
  const char* lobbySection = isToLanding ? "Landing" : "Battle";  // "Battle" is the map, where players start battles.
  constexpr bool skipFade = true;
  SceneUtils::LoadSceneTransparent(lobbySection, Name(), skipFade);
}

bool ChestRewardController::ShouldDownloadAssets() const {
  const Vis::PostBattleModel& battle = *Battle()->PostBattleModel;
  return battle.PlayerWon && battle.BattleRecord.BattleId == Player().Data.Globals.AssetBundlesCheck &&
         !Lib::Res::ResourceManager::Current()->ABundles->GetAssetBundlesForUpdate().empty();
}

// Getting more coins by watching an ad

bool ChestRewardController::CanWatchAd(const std::string& chestVisual) const {
  if (!Battle() || !AdHelper::CanShowRewardedVideo()) return false;
  bool isUsualChest = chestVisual == "wooden";
  if (IsMapBattle() && isUsualChest) return true;
  return IsEventBattle() && Player().HasFeature(Experimentation::LiveOpsDoubleCoinsAds);
}

void ChestRewardController::OnWatchAdClick() {
  Engine::CancelCalls(*this, LeaveCall);
  AdHelper::ShowRewardedVideo(Ads::AdPlaces::RV_PveChest, IfAlive(this, [this] { DoubleReward(); }));
}

void ChestRewardController::DoubleReward() {
  canWatchAd = false;
  WatchAdButton->Owner()->Parent()->SetActive(false);
  Player().Actions->Cards->DoubleReward("pve_chest",
                                        WithInputLock(this, [this](const Net::Api::DoubleRewardResponse& reply) {
                                          ChestButton->SetInteractable(true);
                                          ShowBonusCoins(reply.Reward ? reply.Reward->Soft : 0);
                                        }));
}

void ChestRewardController::ShowBonusCoins(int coins) {
  Ref<Engine::Object> card = CardGrid->Owner()->Child(0);  // If the chest contained coins, they are the first card.
  Ref<Engine::Object> badge = coins > 0 && card && card->Name == "coin" ? card->Find("PlusCount") : nullptr;
  if (!badge) return;
  Ref<Engine::Label> label = badge->FindInChildren<Engine::Label>(Engine::Include::Inactive);
  int normalCoins = 0;  // Read from the badge, which shows, for example, "+50".
  std::string_view text = label->Text();
  std::from_chars(text.data() + 1, text.data() + text.size(), normalCoins);
  label->SetText("+" + TextUtils::GetNumberWithSpacing(normalCoins + coins));
  card->Get<CardController>()->View->ShowCardEffect(true);
  Context->SoundManager->PlaySfx("ChestItemReveal");
}

}  // namespace App::Ui
