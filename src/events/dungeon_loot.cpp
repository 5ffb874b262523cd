/*
 * Runs a window in which the player draws random treasures, and plays the animation of each draw.
 * OnBuyClick locks the input, starts the highlight sequence and sends the claim request. The
 * response is kept in claimResponse and sets the final treasure, which lets the sequence slow down
 * and stop. Its callback then runs RevealReward, which shows the treasure, grants it and unlocks
 * the window. While isDrawing is set, Refresh updates only the countdown, so the rest of the
 * window keeps the state the draw gave it. Treasures and reward tiers share the same index.
 */
#include "events/dungeon_loot.h"

#include <algorithm>

#include "data/user.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/random.h"
#include "engine/core/templates.h"
#include "net/event_actions.h"
#include "player/hud_helper.h"
#include "res/sound_manager.h"
#include "shop/store_button.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/ui_utils.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

using Lib::Ui::Translate;
constexpr auto DungeonInputLock = "DungeonLoot";

static void PlaySfx(const char* name) { Game().SoundManager->PlaySfx(name); }

void DungeonLootAnimSequence::StartSelecting(std::vector<Ref<DungeonReward>> items, std::function<void()> onStopped) {
  candidates = std::move(items);
  // A final reward left over from the previous draw would let the loop in PlaySelection end before
  // the server has responded to this one.
  selectedItem = finalReward = nullptr;
  for (const Ref<DungeonReward>& item : candidates) item->Reset();
  Engine::Run(this, PlaySelection(std::move(onStopped)));
}

Engine::Coroutine DungeonLootAnimSequence::PlaySelection(std::function<void()> onStopped) {
  bool hasSingleCandidate = candidates.size() == 1;
  constexpr float singleCandidateDuration = 1;  // In seconds. Shorter than usual, because there is no choice to make.
  double minEndTime = Engine::Time.Now + (hasSingleCandidate ? singleCandidateDuration : MinSelectingDuration);
  bool isDecided = false;
  while (!isDecided) {
    co_await Engine::Seconds(SelectingDelay);
    // Both conditions are needed: a quick response still waits for minEndTime, and a slow one
    // keeps the highlight moving. One more random treasure is highlighted after the decision.
    isDecided = finalReward && Engine::Time.Now > minEndTime;  // The reward is set when the server responds.
    SelectRandomItem();
  }
  // With the default values this is 4 steps, which wait 0.2, 0.35, 0.5 and 0.65 seconds. The wait
  // before the final treasure is then 0.8 seconds.
  int slowStepCount = hasSingleCandidate ? 0 : FinalRewardCnt + 1;  // The first step is still at normal speed.
  for (int i = 0; i < slowStepCount; i++) {
    co_await Engine::Seconds(SelectingDelay + FinalRewardSlowdown * float(i));
    SelectRandomItem();
  }
  co_await Engine::Seconds(SelectingDelay + FinalRewardSlowdown * float(slowStepCount));
  SelectItem(finalReward);
  onStopped();
}

void DungeonLootAnimSequence::SelectRandomItem() {
  std::vector<Ref<DungeonReward>> otherItems;
  // Leaves out the current treasure, so the highlight visibly moves at each step. A single
  // candidate is highlighted by the first call, and later calls find nothing else and do nothing.
  std::ranges::copy_if(candidates, std::back_inserter(otherItems),
                       [this](const auto& item) { return item != selectedItem; });
  if (!otherItems.empty()) SelectItem(Engine::Random.Pick(otherItems));
}

void DungeonLootAnimSequence::SelectItem(const Ref<DungeonReward>& item) {
  // The old highlight goes off before the new one comes on. In the other order, a final reward
  // that is already selected would end up without its highlight.
  if (selectedItem) selectedItem->SetForClaimActive(false);
  selectedItem = item;
  selectedItem->SetForClaimActive(true);
  QuestionMark->Trigger("Bump");
  if (Ref<Engine::Animator> animator = selectedItem->Get<Engine::Animator>()) animator->Trigger("Bump");
  PlaySfx("SwitchFlip");
}

void DungeonLootController::Created() {
  WindowController::Created();
  BtnLoot->Clicked.Add<&DungeonLootController::OnBuyClick>(this);
  BtnBack->Clicked.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
  View->OpenFinished.Add(this, [](Lib::Ui::Window&) {
    UiUtils::DisableCurrentMainFrame();  // Stops drawing the lobby, because this window covers it.
    UiUtils::AcquireHud();               // Keeps the player's coins and gems visible.
  });
  UiUtils::KeepHudAbove(*this);
}

void DungeonLootController::Destroyed() {
  UiUtils::EnableCurrentMainFrame();
  UiUtils::ReleaseHud(false);
}

void DungeonLootController::Init(const std::any& param) {
  eventModel = std::any_cast<EventModelPtr>(param);
  const Db::LiveOpsEvent& event = eventModel->Data();
  lootMode = event.TakesTickets() ? DungeonLootMode::TICKETS : DungeonLootMode::CLASSIC;
  Get<EventTheme>()->Show(event.EventSkin);
  LblTitle->SetText(Translate(event.Name));
  ShowMessage("STR_DUNGEON_EVENT_DESC");
  PnlWinReward->SetActive(false);
  CreateLootItems();
  if (lootMode == DungeonLootMode::TICKETS) InitIAPs();
  // An expired event doesn't close the window in the middle of a draw or while the chest from a
  // draw is still open.
  auto shouldStayOpen = [this] {
    bool isChestOpen = Context->WindowManager->IsOpen(KvUiConfig::Window::ChestRewardWindow);
    return isDrawing || eventModel->IsOngoing() || isChestOpen;
  };
  CloseWhenExpired(*this, shouldStayOpen, "STR_MISSED_EVENT");
  Refresh();
  eventModel->OnUpdate.Add<&DungeonLootController::Refresh>(this);
  Context->UiManager->OnTimerTick.Add<&DungeonLootController::Refresh>(this);
}

void DungeonLootController::CreateLootItems() {
  const std::vector<Db::LiveOpsEventTier>& tiers = eventModel->Data().RewardTiers;
  constexpr bool isLootItem = true;
  for (size_t i = 0; i < tiers.size(); i++) {
    // Adds one treasure per tier in tier order. Claimed flags and the server's RewardTierIndex are
    // used as indices into this list, so its order must not change.
    Ref<DungeonReward> item =
        lootRewards.emplace_back(Get<DungeonRewardFactory>()->CreateLootReward(tiers[i], isLootItem));
    if (eventModel->IsRewardClaimed(int(i))) item->SetClaimed();
    item->Owner()->SetParent(PnlRewardItems, Engine::KeepTransform::Local);
    item->Owner()->SetLocalScale(1);
    Get<EventTheme>()->ApplyColors(*item->Owner());
  }
}

void DungeonLootController::ShowMessage(const std::string& key) {
  LblDesc->Owner()->Parent()->SetActive(true);
  LblDesc->SetText(Translate(key));
}

void DungeonLootController::Refresh() {
  float secondsLeft = eventModel->GetTimeLeftInSec();
  LblTime->SetText(secondsLeft > 0 ? Translate("STR_ENDS_IN") + " " + TimeUtils::FormatTime(secondsLeft)
                                   : Translate("STR_EVENT_ENDED"));
  if (isDrawing) return;  // The window is refreshed again after the treasure has been revealed.
  bool usesTickets = lootMode == DungeonLootMode::TICKETS;
  bool isTimeUp = secondsLeft <= 0;
  // Leftover tickets can still be used for a while after the event.
  bool isOver = isTimeUp && (!usesTickets || eventModel->Active().Status == EventModel::Status::CLOSED);
  bool isComplete = !usesTickets && eventModel->MaxPointsReached();
  // For example, if time is up, the event isn't CLOSED yet and 2 tickets are left, the loot button
  // stays and the last-tickets message appears. With 0 tickets both the loot button and the ticket
  // packs are hidden, and the message says that the event has ended.
  bool needsTicket = usesTickets && eventModel->Active().Stamina < 1;
  BtnLoot->Owner()->SetActive(!isComplete && !isOver && !needsTicket);
  PnlTicketButtons->SetActive(needsTicket && !isTimeUp);
  // If no case applies, the description is left alone. OnBuyClick hides its panel, so it stays
  // hidden after a draw until ShowMessage is called again.
  if (isComplete) ShowMessage("STR_DUNGEON_EVENT_COMPLETED");
  else if (isOver || (isTimeUp && needsTicket)) ShowMessage("STR_DUNGEON_EVENT_ENDED_DESC");
  else if (isTimeUp) ShowMessage("STR_DUNGEON_EVENT_LAST_TICKETS");
  CardBack->Owner()->SetActive(!isComplete && !isOver);
  if (!isComplete) ShowPrice();
}

void DungeonLootController::ShowPrice() {
  const std::vector<Db::LiveOpsEventTier>& tiers = eventModel->Data().RewardTiers;
  // Progress serves as the index of the next tier to buy, with negative values treated as 0. In
  // ticket mode, or once Progress is past the last tier, lootCost stays zero and the draw shows as
  // free.
  auto nextTier = size_t(std::max(eventModel->Active().Progress, 0));
  lootCost = {};
  if (lootMode == DungeonLootMode::CLASSIC && nextTier < tiers.size())
    lootCost = {.Soft = tiers[nextTier].PriceSC, .Hard = tiers[nextTier].PriceHC};
  bool isFree = lootCost.Hard < 1 && lootCost.Soft < 1;
  PnlCost->SetActive(!isFree);
  LblLoot->Owner()->SetActive(isFree);
  // Gems take precedence: the coin price is displayed only if the gem price is below 1.
  // OnClaimResponse picks the currency to deduct in the same order.
  LblCost->SetText(TextUtils::GetNumberWithSpacing(lootCost.Hard >= 1 ? lootCost.Hard : lootCost.Soft));
  ImgCostIcon->SetSprite(lootCost.Hard >= 1 ? SprGem : SprCoin);
  bool isFirst = eventModel->Active().Progress == 0;
  // The event's stamina is the number of remaining tickets.
  LblLoot->SetText(isFirst ? Translate("STR_FREE")
                           : Translate("STR_LOOT", {{"value", std::to_string(eventModel->Active().Stamina)}}));
}

void DungeonLootController::OnBuyClick() {
  const Usr::User& player = Player();
  // Comes before any state is changed, so the window stays usable if the player can't pay.
  if (!player.CanPay(lootCost))
    return UiMessageBox::OpenNotEnoughResources(lootCost, /*onConfirm*/ {}, /*onCancel*/ {},
                                                NotEnoughResFlow::BackTo(Name()));
  inputLock.emplace(DungeonInputLock);
  // From here until RevealReward clears the flag, Refresh can't bring the hidden buttons back, and
  // the window isn't closed when the event expires.
  isDrawing = true;
  claimResponse.reset();
  PnlButtons->SetActive(false);
  LblDesc->Owner()->Parent()->SetActive(false);
  PnlWinReward->SetActive(false);
  CardBack->Owner()->SetActive(true);
  std::vector<Ref<DungeonReward>> candidates;
  for (size_t i = 0; i < lootRewards.size(); i++) {
    if (!eventModel->IsRewardClaimed(int(i))) candidates.push_back(lootRewards[i]);
  }
  // Must come before the claim request, because StartSelecting clears the final reward that the
  // response sets. The callback can't run before that response, so RevealReward finds
  // claimResponse filled.
  Get<DungeonLootAnimSequence>()->StartSelecting(std::move(candidates), [this] { Engine::Run(this, RevealReward()); });
  // Stop updating the displayed coins and gems from the profile. OnClaimResponse deducts the price, and GrantReward
  // adds the reward once the player has seen it.
  HudHelper::SetManualSC(true);
  HudHelper::SetManualHC(true);
  // The price and balances are recorded before the request is sent, so the deduction in
  // OnClaimResponse doesn't depend on what the profile contains by then. With 120 coins and a
  // price of 50, the counter shows 70.
  paidPrice = lootCost;
  coinsBeforePurchase = player.Profile.SoftCurrency;
  gemsBeforePurchase = player.Profile.HardCurrency;
  auto onClaimed = IfAlive(this, [this](const auto& reply) { OnClaimResponse(reply); });
  // Captures the window manager and the name instead of this, so it doesn't need the controller to
  // be alive.
  auto onOutdated = [windows = Context->WindowManager, name = Name()] { windows->CloseWindow(name); };
  Data::UserSnapshot::Save();  // Lets the chest window show which cards are new.
  Player().Actions->Events->ClaimLiveOpsReward(eventModel->Active().Id, {onClaimed, onOutdated});
}

// Immediately deducts the price from the displayed coins or gems. The reward is added when it is revealed.
void DungeonLootController::OnClaimResponse(const Net::Api::ClaimLiveOpsRewardResponse& reply) {
  if (paidPrice.Hard >= 1) HudHelper::SetHcValue(std::max(0, gemsBeforePurchase - paidPrice.Hard));
  else if (paidPrice.Soft > 0) HudHelper::SetScValue(std::max(0, coinsBeforePurchase - paidPrice.Soft));
  // Stored before SetFinalReward, which allows the animation to finish and RevealReward to read
  // it.
  claimResponse = std::make_shared<Net::Api::ClaimLiveOpsRewardResponse>(reply);
  // Keeps the index within the row: with 8 treasures, -1 becomes 0 and 9 becomes 7. RevealReward
  // clamps in the same way, so it reveals the treasure at which the animation stops.
  auto index = size_t(std::clamp(reply.RewardTierIndex, 0, int(lootRewards.size()) - 1));
  Get<DungeonLootAnimSequence>()->SetFinalReward(lootRewards[index]);
}

Engine::Coroutine DungeonLootController::RevealReward() {
  constexpr float pauseBefore = 0.4f, turnDuration = 0.14f, revealDuration = 2, pauseAfter = 1.5f;  // In seconds.
  auto tierIndex = size_t(std::clamp(claimResponse->RewardTierIndex, 0, int(lootRewards.size()) - 1));
  const Db::LiveOpsEventTier& tier = eventModel->Data().RewardTiers[tierIndex];
  co_await Engine::Seconds(pauseBefore);
  lootRewards[tierIndex]->ShowSelectedFX(true);
  Engine::Instantiate(BurstFx, PnlRewardItems->Parent())->SetPosition(lootRewards[tierIndex]->Owner()->Position());
  CardBack->Play("Turn");
  PlaySfx("ChestItemReveal");
  co_await Engine::Seconds(turnDuration);
  // The card is edge-on at this moment, so it can be swapped for the new treasure without a
  // visible jump. The previous treasure was kept until now, hidden in PnlWinReward.
  if (currentReward) currentReward->Owner()->Destroy();
  constexpr bool isLootItem = false;  // Uses the template for a treasure shown on its own, not in the row.
  currentReward = Get<DungeonRewardFactory>()->CreateLootReward(tier, isLootItem);
  currentReward->Owner()->SetParent(PnlWinReward, Engine::KeepTransform::Local);
  Get<EventTheme>()->ApplyColors(*currentReward->Owner());
  CardBack->Owner()->SetActive(false);
  PnlWinReward->SetActive(true);
  // The turn counts towards the reveal, which leaves 2 - 0.14 = 1.86 seconds before the reward is
  // granted.
  co_await Engine::Seconds(revealDuration - turnDuration);
  // In ticket mode the treasure isn't marked as claimed after a draw.
  if (lootMode == DungeonLootMode::CLASSIC) lootRewards[tierIndex]->SetClaimed();
  GrantReward(tier);
  co_await Engine::Seconds(pauseAfter);
  PnlWinReward->SetActive(false);
  PnlButtons->SetActive(true);
  // Must be cleared before Refresh, which would otherwise return early and leave the old price and
  // buttons. The input is unlocked only after both are up to date.
  isDrawing = false;
  Refresh();
  inputLock.reset();
  // The next treasure may cost more, so ignore accidental taps. For example, the player may still be tapping the chest
  // that this treasure contained.
  while (Context->WindowManager->GetActualWindow().Get() != this) co_await Engine::NextFrame();
  Engine::Input.DebounceCostlyTaps();
}

void DungeonLootController::GrantReward(const Db::LiveOpsEventTier& tier) {
  constexpr int orderAboveWindow = 50;
  const Db::Reward& reward = claimResponse->Reward;
  bool isInChest = EventUtils::IsRewardInChest(tier);
  // Only one kind of reward is animated: a chest comes first, then coins, then gems.
  bool givesCoins = !isInChest && reward.Soft > 0;
  bool givesGems = !isInChest && !givesCoins && reward.Hard > 0;
  // OnBuyClick took manual control of both counters. A counter that no particles will fly to is
  // handed back here, and for a chest that means both.
  if (!givesCoins) HudHelper::SetManualSC(false);
  if (!givesGems) HudHelper::SetManualHC(false);
  if (isInChest) return EventUtils::OpenEventChest(*claimResponse, /*onClose*/ {});
  int particleOrder = Context->WindowManager->GetLastWindowCanvasOrder() + orderAboveWindow;
  Vector3 position = currentReward->Owner()->Position();
  constexpr int coinStep = 1, gemStep = 0;  // The higher the step, the more coins or gems fly.
  // The player's balance already includes the reward, so the reward is also passed as the third argument. The counter
  // starts from the previous balance and counts up as the coins or gems arrive.
  if (givesCoins) {
    // For example, with 1200 coins in the profile and a reward of 200, the counter starts at 1000.
    int previousCoins = Player().Profile.SoftCurrency - reward.Soft;
    HudHelper::EnableManualScUpdate(reward.Soft, coinStep, reward.Soft, previousCoins);
    HudHelper::PlayCoinsParticles(coinStep, position, Engine::SortingLayer::UI, particleOrder);
  } else if (givesGems) {
    int previousGems = Player().Profile.HardCurrency - reward.Hard;
    HudHelper::EnableManualHcUpdate(reward.Hard, gemStep, reward.Hard, previousGems);
    HudHelper::PlayGemsParticles(gemStep, position, Engine::SortingLayer::UI, particleOrder);
  }
}

// Shows the ticket packs, which are sold for real money.
void DungeonLootController::InitIAPs() {
  // Hides every pack first. ShowPacks turns on those for which the store returned a product, so
  // without matching packages they all stay hidden.
  for (const Pack& pack : Packs) pack.Buy->Owner()->SetActive(false);
  const auto& packages = Context->IapController->StorePackages();
  if (std::ranges::find(packages, "dungeonTickets", &Db::StorePackage::Type) == packages.end()) return;
  Context->IapController->GetIapProducts(IfAlive(this, [this](const auto& products) { ShowPacks(products); }),
                                         IfAlive(this, [this] { CloseWhenVisible(*this); }));
}

void DungeonLootController::ShowPacks(const std::vector<IapController::IAPProduct>& products) {
  size_t packIndex = 0;
  for (const Db::StorePackage& package : Context->IapController->StorePackages()) {
    if (package.Type != "dungeonTickets" || packIndex == Packs.size()) continue;
    // The slot is used up even if the product isn't found. If the second of three packages has no
    // product, the second slot stays hidden and the third package still gets the third slot.
    const Pack& pack = Packs[packIndex++];
    auto product = std::ranges::find(products, package.ID, &IapController::IAPProduct::ProductId);
    if (product == products.end()) continue;
    pack.Price->SetText(product->LocalizedPrice);
    // For these packages, GemAmount is displayed as the number in the pack, such as "10x".
    pack.Amount->SetText(std::to_string(package.GemAmount) + "x " + Translate("STR_LOOT_PACK"));
    pack.Buy->Clicked.Add(this,
                          [this, id = package.ID] { Context->IapController->Buy(id, [](const std::string&) {}); });
    pack.Buy->Owner()->GetOrAdd<StoreButton>()->SetProduct(package.ID, pack.Price);
    pack.Buy->Owner()->SetActive(true);
  }
}

}  // namespace App::Ui
