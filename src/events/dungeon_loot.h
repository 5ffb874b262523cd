#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/animator.h"
#include "engine/core/coroutine.h"
#include "events/dungeon_reward.h"
#include "events/event_theme.h"
#include "net/event_actions.h"
#include "shop/iap_controller.h"
#include "ui/window.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

// The animation that picks a random treasure. It highlights one treasure after another at a constant pace until the
// server has decided which one the player gets, but for at least MinSelectingDuration. Then it slows down and stops at
// that treasure. The animation is shorter if only one treasure is left.
class DungeonLootAnimSequence final : public Engine::Component {
public:
  float SelectingDelay = 0.2f;  // How long each treasure is highlighted, in seconds.
  float MinSelectingDuration = 3;
  // Each of the last treasures is highlighted for this many seconds longer than the one before.
  float FinalRewardSlowdown = 0.15f;
  int FinalRewardCnt = 3;
  RequiredRef<Engine::Animator> QuestionMark;  // Hops whenever another treasure is highlighted.
  FIELDS(SelectingDelay, MinSelectingDuration, FinalRewardSlowdown, FinalRewardCnt, QuestionMark)

  void StartSelecting(std::vector<Ref<DungeonReward>> items, std::function<void()> onStopped);
  void SetFinalReward(Ref<DungeonReward> reward) { finalReward = std::move(reward); }

private:
  Engine::Coroutine PlaySelection(std::function<void()> onStopped);
  void SelectRandomItem();
  void SelectItem(const Ref<DungeonReward>& item);

  std::vector<Ref<DungeonReward>> candidates;
  Ref<DungeonReward> selectedItem, finalReward;
};

// "DungeonLootWindow": a live event without battles. The player opens random treasures. Each costs coins, gems or a
// ticket, or is free.
class DungeonLootController final : public Lib::Ui::WindowController {
public:
  enum class DungeonLootMode { CLASSIC, TICKETS };
  struct Pack {
    RequiredRef<Lib::Ui::Comp::CButton> Buy;
    RequiredRef<Engine::Label> Price, Amount;
    FIELDS(Buy, Price, Amount)
  };

  RequiredRef<Lib::Ui::Comp::CButton> BtnLoot, BtnBack;
  std::vector<Pack> Packs;  // Ticket packs, sold for real money.
  RequiredRef<Engine::Object> PnlButtons, PnlRewardItems, PnlWinReward, PnlCost, PnlTicketButtons;
  RequiredRef<Engine::ClipPlayer> CardBack;  // The clip "Turn" rotates the card until it is edge-on.
  // The template of the effect that appears on the treasure the player has won.
  RequiredRef<Engine::Object> BurstFx;
  RequiredRef<Engine::Label> LblTitle, LblDesc, LblTime, LblCost, LblLoot;
  RequiredRef<Engine::Image> ImgCostIcon;
  Ref<const Engine::Sprite> SprCoin, SprGem;
  FIELDS_WITH_BASE(WindowController, BtnLoot, BtnBack, Packs, PnlButtons, PnlRewardItems, PnlWinReward, PnlCost,
                   PnlTicketButtons, CardBack, BurstFx, LblTitle, LblDesc, LblTime, LblCost, LblLoot, ImgCostIcon,
                   SprCoin, SprGem)

  using WindowController::Init;
  void Init(const std::any& param) override;  // Expects an EventModelPtr.
  void Created() override;
  void Destroyed() override;

private:
  void CreateLootItems();
  void Refresh();
  void ShowPrice();
  void ShowMessage(const std::string& key);

  void OnBuyClick();
  void OnClaimResponse(const Net::Api::ClaimLiveOpsRewardResponse& reply);
  Engine::Coroutine RevealReward();
  void GrantReward(const Db::LiveOpsEventTier& tier);

  void InitIAPs();
  void ShowPacks(const std::vector<IapController::IAPProduct>& products);

  EventModelPtr eventModel;
  DungeonLootMode lootMode = DungeonLootMode::CLASSIC;
  Db::Cost lootCost;            // The price of the next treasure.
  Db::Cost paidPrice;           // The price of the treasure being picked.
  int coinsBeforePurchase = 0;  // The player's balance before paying paidPrice.
  int gemsBeforePurchase = 0;
  bool isDrawing = false;
  std::optional<InputLock> inputLock;  // Set while a treasure is being picked and revealed.
  std::shared_ptr<const Net::Api::ClaimLiveOpsRewardResponse> claimResponse;
  std::vector<Ref<DungeonReward>> lootRewards;  // One for each reward tier.
  Ref<DungeonReward> currentReward;
};

}  // namespace App::Ui
