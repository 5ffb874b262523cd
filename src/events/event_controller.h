#pragma once

#include <memory>
#include <vector>

#include "data/inbox.h"
#include "events/event_view.h"
#include "events/stamina_controller.h"
#include "progress/event_model.h"

namespace App::Ui {

// The window of a live event with battles: "SoloEventWindow", and the base class for the windows of other event types.
// Init expects an EventModelPtr.
class EventController : public Lib::Ui::WindowController, Usr::Data::BaseInboxMessageVisitor {
public:
  RequiredRef<ChestRewardInfo> ChestInfoTooltip;  // Lists the contents of the chest the player tapped.
  FIELDS_WITH_BASE(WindowController, ChestInfoTooltip)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;
  void Destroyed() override;

protected:
  virtual void DoCustomInit() {}  // Called at the end of Draw.
  virtual void HandleFightClick();

  EventModelPtr eventModel;
  Ref<EventRewardFactory> factory;
  std::vector<Ref<EventReward>> rewardItemList;  // One for each reward tier.

private:
  void Draw();
  void ShowRewards();
  void CreateRewardItem(int tierIndex);
  void SetViewToCurrentState();
  Engine::Coroutine UpdateEverySecond();
  void InitLimitedOffer();
  void Visit(const Usr::Data::ShopOfferMessage& message) override;

  void HandleClaimClick();
  void HandleSkipClick();
  void HandleRefillStaminaClick();
  void HandleLimitedOfferClick();
  void OpenStaminaConfirmationWindow(const std::string& textId);
  void OpenShop(const Db::Cost& cost);

  Ref<EventView> eventView;
  Ref<StaminaController> staminaController;
  std::shared_ptr<const Usr::Data::ShopOfferMessage> limitedOffer;
  bool hasClaim = false;
};

}  // namespace App::Ui
