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

// How chance goes round the treasures: fast until the server has said which one it is, then ever slower, up to that
// one.
class DungeonLootAnimSequence final : public Engine::Component {
public:
  float SelectingDelay = 0.2f;  // Seconds from one to the next.
  float MinSelectingDuration = 3;
  float FinalRewardSlowdown = 0.15f;  // Each of the last ones takes so much longer.
  int FinalRewardCnt = 3;
  RequiredRef<Engine::Animator> QuestionMark;  // Hops with each of them.
  FIELDS(SelectingDelay, MinSelectingDuration, FinalRewardSlowdown, FinalRewardCnt, QuestionMark)

  void StartSelecting(std::vector<Ref<DungeonReward>> inPlay, std::function<void()> onStopped);
  void SetFinalReward(Ref<DungeonReward> reward) { final = std::move(reward); }

private:
  Engine::Coroutine Select(std::function<void()> onStopped);
  void SelectRandomItem();
  void SelectItem(const Ref<DungeonReward>& item);

  std::vector<Ref<DungeonReward>> candidates;
  Ref<DungeonReward> selected, final;
};

// "DungeonLootWindow": an event without battles. One pays, or has a ticket, and gets one of the treasures by chance.
class DungeonLootController final : public Lib::Ui::WindowController {
public:
  enum class DungeonLootMode { CLASSIC, TICKETS };
  struct Pack {
    RequiredRef<Lib::Ui::Comp::CButton> Buy;
    RequiredRef<Engine::Label> Price, Loots;
    FIELDS(Buy, Price, Loots)
  };

  RequiredRef<Lib::Ui::Comp::CButton> BtnLoot, BtnBack;
  std::vector<Pack> Packs;  // Of tickets, for money.
  RequiredRef<Engine::Object> PnlButtons, PnlRewardItems, PnlWinReward, PnlCost, PnlTicketButtons;
  RequiredRef<Engine::ClipPlayer> CardBack;  // "Turn" shows it from its edge.
  RequiredRef<Engine::Object> BurstFx;       // Where the treasure is found.
  RequiredRef<Engine::Label> LblTitle, LblDesc, LblTime, LblCost, LblLoot;
  RequiredRef<Engine::Image> ImgCostIcon;
  Ref<const Engine::Sprite> SprCoin, SprGem;
  FIELDS_WITH_BASE(WindowController, BtnLoot, BtnBack, Packs, PnlButtons, PnlRewardItems, PnlWinReward, PnlCost,
                   PnlTicketButtons, CardBack, BurstFx, LblTitle, LblDesc, LblTime, LblCost, LblLoot, ImgCostIcon,
                   SprCoin, SprGem)

  using WindowController::Init;
  void Init(const std::any& param) override;  // An EventModelPtr.
  void Created() override;
  void Destroyed() override;

private:
  void CreateLootItems();
  void Refresh();
  void ShowPrice();
  void ShowMessage(const std::string& key);

  void OnBuyClick();
  void OnClaimResponse(const Net::Api::ClaimLiveOpsRewardResponse& reply);
  Engine::Coroutine PlayReward();
  void GrantReward(const Db::LiveOpsEventTier& tier);

  void InitIAPs();
  void ShowPacks(const std::vector<IapController::IAPProduct>& products);

  EventModelPtr eventModel;
  DungeonLootMode lootMode = DungeonLootMode::CLASSIC;
  Db::Cost lootCost;    // Of the next one.
  Db::Cost paid;        // For the loot that is being drawn.
  int coinsBefore = 0;  // What the player had before it.
  int gemsBefore = 0;
  bool isRunning = false;
  std::optional<InputLock> inputLock;  // While a treasure is drawn.
  std::shared_ptr<const Net::Api::ClaimLiveOpsRewardResponse> won;
  std::vector<Ref<DungeonReward>> lootRewards;  // One for each tier.
  Ref<DungeonReward> currentReward;
};

}  // namespace App::Ui
