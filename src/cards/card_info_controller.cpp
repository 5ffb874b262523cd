#include "cards/card_info_controller.h"

#include <fmt/format.h>

#include <algorithm>

#include "cards/card_info_utils.h"
#include "data/user.h"
#include "engine/canvas/canvas.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "net/card_actions.h"
#include "player/hud_helper.h"
#include "player/summoner_level_up.h"
#include "res/sound_manager.h"
#include "ui/event.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/screen_helpers.h"
#include "ui_common/shop_flow.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/ui_utils.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

using Lib::Snd::SoundManager;

constexpr int MaxParticles = 8;
constexpr int PortraitOrder = 100;  // Added to the window's sorting order, so that the hero is drawn above the window.
constexpr float PortraitDelay = 0.5f;
// The new values appear at least this many seconds after the request, even if the server responds sooner.
constexpr double MinResponseTime = 1;

void CardInfoController::Created() {
  WindowController::Created();
  view = static_cast<CardInfoView*>(View.Get());
  view->OpenStart.Add(this, [this](auto&) {
    if (!param.EnemyUnit) UiUtils::AcquireHud();
  });
  view->CloseFinished.Add(this, [this](auto&) {
    constexpr bool toBaseLayer = false;  // Keeps the HUD above any windows that are still open.
    if (!param.EnemyUnit) UiUtils::ReleaseHud(toBaseLayer);
  });
}

void CardInfoController::Init(const std::any& newParam) {
  param = std::any_cast<const Param&>(newParam);
  if (!param.UnitDefintion) param.UnitDefintion = &Player().Data.Units[param.UnitId];
  auto& leveledUp = Player().Events.OnLeveledUp;
  // Avoids a second subscription if the window is reused.
  leveledUp.Remove<&CardInfoController::OnPlayerLeveledUp>(this);
  leveledUp.Add<&CardInfoController::OnPlayerLeveledUp>(this);
  view->SetCloseButtonAction([this] { OnCloseClick(); });
  InitARKit();
  Refresh();
}

void CardInfoController::LanguageChanged(const std::string&) {
  if (param.UnitDefintion) Refresh();
}

void CardInfoController::RefreshOwnedCard() {
  const CardInfo* owned = Player().FindCard(param.UnitId);
  param.CardInfo = owned ? std::optional(*owned) : std::nullopt;
}

void CardInfoController::Refresh() {
  if (!param.EnemyUnit) RefreshOwnedCard();
  const Db::UnitDefinition& unit = *param.UnitDefintion;
  const CardInfo* card = Card();
  int stars = card ? card->Stars() : 1;
  Stars->SetStars(stars);
  view->SetName(TextUtils::GetUnitName(unit.Name, stars));
  view->SetRarityName(TextUtils::GetUnitRarity(unit.Rarity));
  view->SetRarityColor(unit.Rarity);
  fullScreenCloser = Owner()->FindInChildren<Lib::Ui::FullScreenWindowCloser>(Engine::Include::Inactive);
  if (fullScreenCloser) fullScreenCloser->OnClick = [this] { OnClose(); };
  view->SetLevelText(card ? fmt::format("{} {}/{}", Lib::Ui::Translate("STR_LEVEL"), card->Level, card->MaxLevel())
                          : "");
  if (!param.SpecialText.empty()) view->ShowSpecialText(param.SpecialText);
  view->ShowUpgradeSection(true);
  RefreshUpgrade();
  Stats->Init(unit, card, hasEnoughCardsToUpgrade, param.EnemyUnit);
  Perks->Init(unit, card);
  UnitDescription->Init(unit, TextUtils::GetUnitDescription(unit.Description));
  if (param.EnemyUnit) view->ShowUpgradeSection(false);  // Must come after RefreshUpgrade, which may show the button.

  isLoadingPortrait = true;
  auto onLoaded = [this] { isLoadingPortrait = false; };
  int portraitOrder = Get<Engine::Canvas>()->SortingCanvas()->Order + PortraitOrder;
  Engine::Run(SpriteLoader, SpriteLoader->LoadPortraitAnimation(&unit, stars, PortraitDelay, onLoaded, portraitOrder));
}

// Updates the upgrade button, its price and the number of copies. At the highest level, the price is 0.
void CardInfoController::RefreshUpgrade() {
  const CardInfo* card = Card();
  auto [ownedCopies, requiredCopies] = CardInfoUtils::GetCopiesCount(*param.UnitDefintion, card);
  bool isMaxed = card && CardInfoUtils::IsMaxed(*card);
  int level = card ? card->Level : 0;
  int price = isMaxed ? 0 : Player().Data.Utils.GetLevelUpPrice(std::max(level, 1), param.UnitDefintion->Rarity);
  hasEnoughCardsToUpgrade = card && !param.EnemyUnit && !isMaxed && ownedCopies >= requiredCopies;
  hasEnoughMoneyToUpgrade = Player().CanPay({.Soft = price});
  view->SetCounterValues(ownedCopies, requiredCopies);
  view->SetUpgradeButtonAction([this, price, level] { Engine::Run(this, LevelUp(price, level)); }, param.UnitId);
  view->SetUpgradeButtonActive(hasEnoughCardsToUpgrade, hasEnoughMoneyToUpgrade);
  view->SetToMaxLevel(isMaxed);
  view->SetUpgradePrice(price);
}

void CardInfoController::InitARKit() {
  const CardInfo* owned = Player().FindCard(param.UnitId);
  bool isFromCollection = param.Source == "CardController";
  view->SetArButtonVisible(isFromCollection && ARKitDemo::IsSupported() && !param.EnemyUnit && owned);
  view->SetArButtonAction([] { ARKitDemo::Open(); });
}

// Called when the window is shown again. The player may have bought coins in the shop in the meantime.
void CardInfoController::OnActive() {
  if (param.EnemyUnit) return;
  RefreshOwnedCard();
  RefreshUpgrade();
}

// Players who tap the disabled close button during a level-up often keep tapping afterwards. Ignores these extra taps,
// because the window behind this one may have a close button in nearly the same position.
void CardInfoController::OnCloseClick() {
  constexpr double impatience = 1;  // Seconds after a level-up during which a tap on the button counts as impatient.
  constexpr float maxTime = 2, pause = 0.7f;
  OnClose();
  if (Engine::Time.Now - levelUpEnd < impatience) Engine::Input.DebounceTaps(maxTime, pause);
}

void CardInfoController::OnClose() {
  Stars->Finish();
  Context->WindowManager->CloseWindow(Name());
}

void CardInfoController::CleanUp() {
  if (Context && Context->User) Context->User->Events.OnLeveledUp.Remove<&CardInfoController::OnPlayerLeveledUp>(this);
  inputLock.reset();
}

void CardInfoController::Reset() {
  CleanUp();
  SpriteLoader->Reset();
  view->Reset();
  Perks->Reset();
  hasPlayerLeveledUp = isLoadingPortrait = false;
  param = {};
}

void CardInfoController::SetButtonsEnabled(bool areEnabled) {
  if (fullScreenCloser) fullScreenCloser->SetEnabled(areEnabled);
  view->SetCloseButtonActive(areEnabled);
  view->SetUpgradeButtonActive(areEnabled && hasEnoughCardsToUpgrade, hasEnoughMoneyToUpgrade);
}

// Level-up: animates the consumed copies, sends the request, and then shows the new values

Engine::Coroutine CardInfoController::LevelUp(int price, int fromLevel) {
  if (!Player().CanPay({.Soft = price})) {
    OpenNotEnoughCoins(price);
    co_return;
  }
  SetButtonsEnabled(false);
  inputLock.emplace("CardInfoController");
  int startingPlayerLevel = Player().Profile.Level;
  int xp = StatsUtils::GetXpReward(*param.UnitDefintion, fromLevel);
  if (xp >= 1) HudHelper::EnableManualXpUpdate(xp, std::min(xp, MaxParticles));
  co_await PlayLevelUpAnim(fromLevel, xp);

  double requestTime = Engine::Time.Now;
  hasResponse = false;
  Player().Actions->Cards->LevelUpUnit(param.UnitId,
                                       {IfAlive(this, [this] { hasResponse = true; }), MakeCloseCallback(*this)});
  while (!hasResponse || Engine::Time.Now - requestTime < MinResponseTime) co_await Engine::NextFrame();

  Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::UnitLeveledUp, param.UnitId}.Send();
  Refresh();
  SetButtonsEnabled(false);  // Refresh may have enabled the upgrade button again.
  inputLock.reset();
  co_await Stats->PlayStatsChangedAnim();
  Perks->PlayNewPerksAnim();
  if (hasPlayerLeveledUp) ShowLevelUpWindow(startingPlayerLevel);
  SetButtonsEnabled(true);
  levelUpEnd = Engine::Time.Now;
}

Engine::Coroutine CardInfoController::PlayLevelUpAnim(int fromLevel, int xpGained) {
  const Db::UnitDefinition* unit = param.UnitDefintion;
  view->ShowEvolutionEffect(false);
  view->ShowLevelEffect(false);
  co_await view->PlayConsumeCardAnim();
  while (isLoadingPortrait) co_await Engine::NextFrame();
  if (xpGained >= 1) HudHelper::PlayXpParticles(std::min(xpGained, MaxParticles), view->FxContainer->Position());

  int starsBefore = CardInfoUtils::GetStars(*unit, fromLevel);
  int starsAfter = CardInfoUtils::GetStars(*unit, fromLevel + 1);
  bool hasNewStar = starsBefore != starsAfter;
  view->SetNewLevel(fmt::format("{} {}!", Lib::Ui::Translate("STR_LEVEL"), fromLevel + 1));
  view->ShowLevel(false);  // The old level would contradict the new one. Refresh will show the server's value.
  SoundManager::Current()->PlaySfx(hasNewStar ? "Player_levelup" : "LevelUp");
  if (hasNewStar) view->ShowEvolutionEffect(true);
  else view->ShowLevelEffect(true);
  co_await SpriteLoader->SwitchUnitsAnimation(unit, starsAfter);
  if (hasNewStar) Engine::Run(Stars, Stars->PlayStarAddAnimation(starsAfter));
}

void CardInfoController::OpenNotEnoughCoins(int price) {
  auto flow = NotEnoughResFlow::BackTo(Name());
  flow->OnClose = IfAlive(this, [this] { OnClose(); });
  UiMessageBox::OpenNotEnoughResources({.Soft = price}, {}, {}, flow);
}

void CardInfoController::ShowLevelUpWindow(int fromLevel) {
  hasPlayerLeveledUp = false;
  SummonerLvlUpParams levelUp{.FromLevel = fromLevel};
  Context->WindowManager->OpenWindow(KvUiConfig::Window::NewSummonerLevelUpWindow, levelUp);
}

}  // namespace App::Ui
