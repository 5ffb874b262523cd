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

// What a live event gives for one of its steps, as a picture or a card: out of reach, ready to be claimed, or claimed.
class EventReward : public Engine::Component {
public:
  Ref<Engine::Object> ClaimedGo, ForClaimGo;  // Over it when it is claimed, and when it can be.
  RequiredRef<Engine::Label> ProgressText;    // What the step takes, or how much this is.
  RequiredRef<Engine::Label> CountText;       // "x3"
  RequiredRef<Engine::Image> MainImage;
  Ref<Engine::Image> ClaimGlow;
  Ref<ChestInfoOpener> ChestInfo;
  Ref<Lib::Ui::Comp::CButton> TakeButton;  // Over all of it while it can be claimed.
  FIELDS(ClaimedGo, ForClaimGo, ProgressText, CountText, MainImage, ClaimGlow, ChestInfo, TakeButton)

  virtual void Reset();
  virtual void SetClaimed();
  void SetForClaim();
  void SetForClaimActive(bool state);

  void SetProgress(int progress, bool percentage);
  void SetRewardAmount(const std::string& amount) { ProgressText->SetText(amount); }
  void SetCount(int count);                         // 0 hides it.
  void SetImage(Ref<const Engine::Sprite> sprite);  // None hides it.
  void SetGameObject(Ref<Engine::Object> go);       // Such as a card, in the picture's place.
  void SetChestInfoActions(std::function<void()> onOpen, std::function<void()> onClose);
  void SetClaimGlowColor(Color color);
  void SetIconScale(float scale);

  void Created() override { Reset(); }
  void Destroyed() override;
};

// What an event gives to the players of some ranks, in one row.
class EventLeaderboardReward final : public Engine::Component {
public:
  struct Slot {
    RequiredRef<Engine::Object> Container;
    RequiredRef<Engine::Image> Image;
    RequiredRef<Engine::Label> Count;
    FIELDS(Container, Image, Count)
  };

  std::vector<Slot> Slots;
  RequiredRef<Engine::Label> PositionText;  // "Top 4-10"
  Ref<Engine::Label> NameText;              // Of the last reward. Most have none.
  RequiredRef<Engine::Image> BgImage;
  Ref<Engine::Image> ShieldImage;
  Ref<Engine::Label> ShieldText;
  float CardScale = 0.7f;
  FIELDS(Slots, PositionText, NameText, BgImage, ShieldImage, ShieldText, CardScale)

  // A row without that slot leaves it out.
  void SetImage(Ref<const Engine::Sprite> sprite, int slot);
  void SetGameObject(Ref<Engine::Object> go, int slot);
  void SetCount(int count, int slot);
  void SetName(const std::string& name);
  void SetPosition(const std::string& text) { PositionText->SetText(text); }
  void SetColor(Color color) { BgImage->Color = color; }
  void SetRewardShield(int tier);  // From 0.

  void Created() override;
  void Destroyed() override;
};

// Makes these for the window of an event, on whose object it lies. What the game database doesn't know is logged, and
// keeps its place with an empty item.
class EventRewardFactory : public Engine::Component {
public:
  RequiredRef<Engine::Object> ProgressRewardItem;  // The template of an EventReward.
  FIELDS(ProgressRewardItem)

  Ref<EventReward> CreateEventProgressReward(const Db::LiveOpsEventTier& tier, const EventModel& model);
  Ref<EventReward> CreateEventResultReward(const Db::EventPrize& prize);
  Ref<EventLeaderboardReward> CreateLeadeboardReward(const Db::LadderRewards& rewards, Ref<Engine::Object> rowTemplate);

  void CreateClaimEffect(int sc, int hc, Ref<Engine::Object> item);  // Coins or gems fly, a card hops.
  Ref<CardController> CreateCard(const std::string& cardId);         // Only to be looked at.
  Ref<CardController> CreateGearCard(const std::string& gearId);

protected:
  Ref<EventReward> CreateRewardItem(const Db::EventPrize& prize, Ref<Engine::Object> itemTemplate);
};

}  // namespace App::Ui
