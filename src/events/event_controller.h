#pragma once

#include <memory>
#include <vector>

#include "data/inbox.h"
#include "events/event_view.h"
#include "events/stamina_controller.h"
#include "progress/event_model.h"

namespace App::Ui {

// The window of a live event in which one fights: "SoloEventWindow". It is opened with its EventModelPtr.
class EventController : public Lib::Ui::WindowController, Usr::Data::BaseInboxMessageVisitor {
public:
  RequiredRef<ChestRewardInfo> ChestInfoTooltip;  // What is in the chest that was touched.
  FIELDS_WITH_BASE(WindowController, ChestInfoTooltip)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;
  void Destroyed() override;

protected:
  virtual void DoCustomInit() {}  // After each drawing.
  virtual void HandleFightClick();

  EventModelPtr eventModel;
  Ref<EventRewardFactory> factory;
  std::vector<Ref<EventReward>> rewardItemList;  // One for each step.

private:
  void Draw();
  void ShowRewards();
  void SetViewToCurrentState();
  Engine::Coroutine Tick();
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
