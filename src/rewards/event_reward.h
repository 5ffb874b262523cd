#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/fields.h"
#include "cards/card_controller.h"
#include "data/event_records.h"
#include "progress/event_model.h"
#include "rewards/chest_info.h"

namespace App::Ui {

// A live event reward, shown as an image or a card. Indicates whether it can be claimed or already has been.
class EventReward : public Engine::Component {
public:
  Ref<Engine::Object> ClaimedGo, ForClaimGo;  // Overlays for rewards that have been claimed, or can be claimed now.
  RequiredRef<Engine::Label> ProgressText;    // The progress required for the reward, or the reward's amount.
  RequiredRef<Engine::Label> CountText;       // Such as "x3".
  RequiredRef<Engine::Image> MainImage;
  Ref<Engine::Image> ClaimGlow;
  Ref<ChestInfoOpener> ChestInfo;
  FIELDS(ClaimedGo, ForClaimGo, ProgressText, CountText, MainImage, ClaimGlow, ChestInfo)

  virtual void Reset();
  virtual void SetClaimed();
  void SetForClaim();
  void SetForClaimActive(bool isActive);

  void SetProgress(int progress, bool isPercentage);
  void SetRewardAmount(const std::string& amount) { ProgressText->SetText(amount); }
  void SetCount(int count);                         // 0 hides the label.
  void SetImage(Ref<const Engine::Sprite> sprite);  // Null hides the image.
  void SetGameObject(Ref<Engine::Object> object);   // Shows an object such as a card instead of the image.
  void SetChestInfoActions(std::function<void()> onOpen, std::function<void()> onClose);
  void SetClaimGlowColor(Color color);
  void SetIconScale(float scale);
  static constexpr float CardIconScale = 0.62f;  // For SetIconScale if the reward is a card.

  void Created() override { Reset(); }
  void Destroyed() override;
};

// A row with an event's rewards for a range of ranks.
class EventLeaderboardReward final : public Engine::Component {
public:
  struct Slot {
    RequiredRef<Engine::Object> Container;
    RequiredRef<Engine::Image> Image;
    RequiredRef<Engine::Label> Count;
    FIELDS(Container, Image, Count)
  };

  std::vector<Slot> Slots;
  RequiredRef<Engine::Label> PositionText;  // Such as "Top 4-10".
  Ref<Engine::Label> NameText;              // Optional. The name of the last reward.
  RequiredRef<Engine::Image> BgImage;
  Ref<Engine::Image> ShieldImage;
  Ref<Engine::Label> ShieldText;
  float CardScale = 0.7f;
  FIELDS(Slots, PositionText, NameText, BgImage, ShieldImage, ShieldText, CardScale)

  // These functions ignore slots that the row doesn't have.
  void SetImage(Ref<const Engine::Sprite> sprite, int slot);
  void SetGameObject(Ref<Engine::Object> object, int slot);
  void SetCount(int count, int slot);
  void SetName(const std::string& name);
  void SetPosition(const std::string& text) { PositionText->SetText(text); }
  void SetColor(Color color) { BgImage->Color = color; }
  void SetRewardShield(int tier);  // `tier` is 0-based.

  void Created() override;
  void Destroyed() override;
};

// Creates the rewards shown in a live event's window. Add this component to the window's object. Chests and cards that
// aren't in the game database are logged and not shown.
class EventRewardFactory : public Engine::Component {
public:
  RequiredRef<Engine::Object> ProgressRewardItem;  // The template for an EventReward.
  FIELDS(ProgressRewardItem)

  Ref<EventReward> CreateEventProgressReward(const Db::LiveOpsEventTier& tier, const EventModel& model);
  Ref<EventReward> CreateEventResultReward(const Db::EventPrize& prize);
  Ref<EventLeaderboardReward> CreateLeadeboardReward(const Db::LadderRewards& rewards, Ref<Engine::Object> rowTemplate);

  // Makes coins or gems fly to the HUD, or makes a card bounce.
  void CreateClaimEffect(int sc, int hc, Ref<Engine::Object> item);
  Ref<CardController> CreateCard(const std::string& cardId);  // Tapping the card only shows its name.
  Ref<CardController> CreateGearCard(const std::string& gearId);

protected:
  Ref<EventReward> CreateRewardItem(const Db::EventPrize& prize, Ref<Engine::Object> itemTemplate);
};

}  // namespace App::Ui
