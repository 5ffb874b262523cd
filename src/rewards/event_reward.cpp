/*
 * Builds the items that show what a live event gives: progress tiers, results and leaderboard
 * rows. EventRewardFactory instantiates a template, picks the reward from the prize's fields and
 * fills the item through the setters of EventReward or EventLeaderboardReward. The picture is
 * either a sprite on the item's image or a card object placed under it. Such a card belongs to the
 * item from then on, and both item types give their cards back in Destroyed. The claim state is
 * set separately, and CreateClaimEffect plays on an item that already exists.
 */
#include "rewards/event_reward.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/text.h"
#include "cards/base_card_content_loader.h"
#include "data/chest_records.h"
#include "data/shop_records.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "engine/core/tween.h"
#include "engine/core/world.h"
#include "player/hud_helper.h"
#include "res/async_resource_factory.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Engine::Object;
using Engine::Sprite;
using Lib::Ui::Translate;
using Lib::Ui::UiManager;

static void ReturnCardsToPool(const Object& container) {
  for (const Ref<CardController>& card : container.FindAllInChildren<CardController>(Engine::Include::Inactive))
    card->Destroy();
}

// Null switches off the image but not its object, because ReplaceImage puts a card under that same
// object and the card must stay visible.
static void ShowImage(const Ref<Engine::Image>& image, Ref<const Sprite> sprite) {
  image->SetEnabled(bool(sprite));
  if (sprite) image->SetSprite(std::move(sprite));
}

// The object becomes the first child of the image's object, ahead of the children that were
// already there. Position and scale are set after the change of parent, because they are relative
// to it.
static void ReplaceImage(const Ref<Engine::Image>& image, const Ref<Object>& object, float scale) {
  ShowImage(image, nullptr);
  object->SetParent(image->Owner(), Engine::KeepTransform::Local);
  object->SetSiblingIndex(0);
  object->SetLocalPosition({});
  object->SetLocalScale(scale);
}

// If the gear isn't in the game database, returns a definition without a type.
static Db::SummonerGearDefinition FindGear(const std::string& id) {
  const auto& gear = Player().Data.SummonerGear;
  auto found = std::ranges::find(gear, id, &Db::SummonerGearDefinition::ID);
  return found == gear.end() ? Db::SummonerGearDefinition() : *found;
}

static std::string GetGearName(const Db::SummonerGearDefinition& gear) {
  return gear.Type == "bodyId" ? TextUtils::GetSummonerName(Player().Data, gear.ID) : TextUtils::GetGearKind(gear.Type);
}

static void ShowCount(const Ref<Engine::Label>& label, int count) {
  label->Owner()->SetActive(count != 0);
  label->SetText("x" + TextUtils::GetNumberWithSpacing(count));
}

// EventReward

void EventReward::Reset() {
  if (ClaimedGo) ClaimedGo->SetActive(false);
  SetForClaimActive(false);
  if (ChestInfo) ChestInfo->Owner()->SetActive(false);
}

void EventReward::SetClaimed() {
  // Reset has to come first, because it hides the mark that is shown next. It also hides
  // ChestInfo, so SetChestInfoActions must be called afterwards if ChestInfo is wanted.
  Reset();
  if (ClaimedGo) ClaimedGo->SetActive(true);
}

void EventReward::SetForClaim() {
  if (ClaimedGo) ClaimedGo->SetActive(false);
  SetForClaimActive(true);
}

void EventReward::SetForClaimActive(bool isActive) {
  if (ForClaimGo) ForClaimGo->SetActive(isActive);
}

void EventReward::SetProgress(int progress, bool isPercentage) {
  ProgressText->SetText(TextUtils::GetNumberWithSpacing(progress) + (isPercentage ? "%" : ""));
}

void EventReward::SetCount(int count) { ShowCount(CountText, count); }

void EventReward::SetImage(Ref<const Sprite> sprite) { ShowImage(MainImage, std::move(sprite)); }

void EventReward::SetGameObject(Ref<Object> object) { ReplaceImage(MainImage, object, 1); }

void EventReward::SetChestInfoActions(std::function<void()> onOpen, std::function<void()> onClose) {
  if (!ChestInfo) return;
  ChestInfo->OnOpenAction = std::move(onOpen);
  ChestInfo->OnCloseAction = std::move(onClose);
  ChestInfo->Owner()->SetActive(true);
}

void EventReward::SetClaimGlowColor(Color color) {
  if (ClaimGlow) ClaimGlow->Color = color;
}

// Also scales a card set with SetGameObject, which is a child of this object.
void EventReward::SetIconScale(float scale) { MainImage->Owner()->SetLocalScale(scale); }

void EventReward::Destroyed() { ReturnCardsToPool(*Owner()); }

// EventLeaderboardReward

void EventLeaderboardReward::Created() {
  // SetImage and SetGameObject switch on the slots that are used, so unused ones stay hidden.
  for (const Slot& slot : Slots) slot.Container->SetActive(false);
}

void EventLeaderboardReward::SetImage(Ref<const Sprite> sprite, int slot) {
  // The cast turns a negative slot into a huge number, so one comparison rejects it along with
  // slots that the row doesn't have.
  if (size_t(slot) >= Slots.size()) return;
  if (sprite) Slots[size_t(slot)].Container->SetActive(true);
  ShowImage(Slots[size_t(slot)].Image, std::move(sprite));
}

void EventLeaderboardReward::SetGameObject(Ref<Object> object, int slot) {
  // Without a slot, the card would have no row whose Destroyed gives it back.
  if (size_t(slot) >= Slots.size()) return ReturnCardsToPool(*object);
  Slots[size_t(slot)].Container->SetActive(true);
  ReplaceImage(Slots[size_t(slot)].Image, object, CardScale);
}

void EventLeaderboardReward::SetCount(int count, int slot) {
  if (size_t(slot) < Slots.size()) ShowCount(Slots[size_t(slot)].Count, count);
}

void EventLeaderboardReward::SetName(const std::string& name) {
  if (NameText) NameText->SetText(name);
}

// `tier` is 0-based and can be higher than the last picture: tier 5 uses the picture tier_3, while
// the text shows 6.
void EventLeaderboardReward::SetRewardShield(int tier) {
  constexpr int highestShield = 3;
  if (ShieldImage)
    ShieldImage->SetSprite(UiManager::Current()->Resources->GetSprite(
        "hunter_leaderdoard_tier", fmt::format("tier_{}", std::min(tier, highestShield))));
  if (ShieldText) ShieldText->SetText(std::to_string(tier + 1));
}

void EventLeaderboardReward::Destroyed() { ReturnCardsToPool(*Owner()); }

// EventRewardFactory

static Ref<const Sprite> GetChestSprite(const Db::SlotChestDefinition& chest) {
  return UiManager::Current()->Resources->GetSprite("chests", "battlechest_" + Extensions::ToLower(chest.ChestType));
}

static Ref<const Sprite> GetCurrencySprite(const Db::EventPrize& prize) {
  const char* name = prize.HC >= 1 ? "shop_gems_pack" : "shop_coins_safe";
  return Engine::World::Current().Assets.Load<const Sprite>(std::string("Sprites/Shop/") + name);
}

static bool IsCard(const Db::EventPrize& prize) { return prize.ChestId.empty() && !prize.CardId.empty(); }

// Passes a missing entry on as null after reporting it, so that the caller can leave out the
// picture and carry on.
template <class Table>
static auto FindOrReport(const Table& table, const std::string& id, const char* kind) {
  auto found = table.Find(id);
  if (!found)
    Engine::World::Current().ReportProblem(
        fmt::format("The reward of a live event is a {} that isn't in the game database: \"{}\"", kind, id));
  return found;
}

// An item shows one reward. If several fields are set, the first in the order currency, chest,
// card, gear wins: 100 coins with a chest appear as coins.
Ref<EventReward> EventRewardFactory::CreateRewardItem(const Db::EventPrize& prize, Ref<Object> itemTemplate) {
  Ref<EventReward> item = Engine::Instantiate(itemTemplate)->Get<EventReward>();
  // Hides the template's own picture, which would otherwise remain if the chest or card isn't
  // found.
  item->SetImage(nullptr);
  if (prize.SC + prize.HC >= 1) {
    item->SetImage(GetCurrencySprite(prize));
  } else if (!prize.ChestId.empty()) {
    if (const auto* chest = FindOrReport(Player().Data.SlotChests, prize.ChestId, "chest"))
      item->SetImage(GetChestSprite(*chest));
  } else if (!prize.CardId.empty()) {
    if (FindOrReport(Player().Data.Units, prize.CardId, "card")) item->SetGameObject(CreateCard(prize.CardId)->Owner());
  } else if (!prize.GearId.empty()) {
    item->SetGameObject(CreateGearCard(prize.GearId)->Owner());
  } else {
    Engine::World::Current().ReportProblem("A live event has a tier without a reward");
  }
  return item;
}

Ref<EventReward> EventRewardFactory::CreateEventProgressReward(const Db::LiveOpsEventTier& tier,
                                                               const EventModel& model) {
  Ref<EventReward> item = CreateRewardItem(tier, ProgressRewardItem);
  // Currency comes first, as in CreateRewardItem. Chests and gear get a count of 0, which hides
  // the label.
  int currencyAmount = tier.SC + tier.HC;
  if (currencyAmount >= 1) item->SetCount(currencyAmount);
  else item->SetCount(IsCard(tier) ? tier.CardAmount : 0);
  // At least 1, because it is the divisor below.
  int maxPoints = std::max(model.GetMaxPoints(), 1);
  // The percentage is rounded down: 250 of 600 points give 41%. The 64-bit product keeps point
  // counts above about 21 million from overflowing.
  if (model.IsScorePointsEvent()) item->SetProgress(tier.Points, false);
  else item->SetProgress(int(int64_t(tier.Points) * 100 / maxPoints), true);
  return item;
}

Ref<EventReward> EventRewardFactory::CreateEventResultReward(const Db::EventPrize& prize) {
  Ref<EventReward> item = CreateRewardItem(prize, ProgressRewardItem);
  int currencyAmount = prize.SC + prize.HC;
  // Currency appears as a plain number, other rewards with an x: 5 cards as 5x, a chest or gear as
  // 1x.
  if (currencyAmount >= 1) item->SetRewardAmount(TextUtils::GetNumberWithSpacing(currencyAmount));
  else item->SetRewardAmount(fmt::format("{}x", IsCard(prize) ? prize.CardAmount : 1));
  item->SetCount(0);  // Hides the count, because the number is already shown as the reward's amount.
  return item;
}

// A row can show several rewards, one per slot, in the order chest, card, gear, currency. Rewards
// beyond the row's slots are dropped by the bounds checks in its setters.
Ref<EventLeaderboardReward> EventRewardFactory::CreateLeadeboardReward(const Db::LadderRewards& rewards,
                                                                       Ref<Object> rowTemplate) {
  Ref<EventLeaderboardReward> row = Engine::Instantiate(rowTemplate)->Get<EventLeaderboardReward>();
  int slot = 0;
  // Moves on to the next slot, so the picture must be set before this call. A later reward also
  // overwrites the name: with a chest and 500 coins, the chest is in slot 0, the coins are in slot
  // 1, and the row is named after the coins.
  auto setNameAndCount = [&](const std::string& name, int count) {
    row->SetName(name);
    row->SetCount(count, slot++);
  };
  if (const auto* chest =
          rewards.ChestId.empty() ? nullptr : FindOrReport(Player().Data.SlotChests, rewards.ChestId, "chest")) {
    row->SetImage(GetChestSprite(*chest), slot);
    setNameAndCount(Translate(chest->Name), 0);
  }
  if (const auto* unit = rewards.CardId.empty() ? nullptr : FindOrReport(Player().Data.Units, rewards.CardId, "card")) {
    Ref<CardController> card = CreateCard(rewards.CardId);
    row->SetGameObject(card->Owner(), slot);
    setNameAndCount(TextUtils::GetUnitName(unit->Name, card->Info() ? card->Info()->Stars() : 1), rewards.CardAmount);
  }
  if (!rewards.GearId.empty()) {
    // Unlike an unknown chest or card, unknown gear still takes a slot, with a placeholder
    // picture.
    row->SetGameObject(CreateGearCard(rewards.GearId)->Owner(), slot);
    setNameAndCount(GetGearName(FindGear(rewards.GearId)), 0);
  }
  if (int currencyAmount = rewards.SC + rewards.HC; currencyAmount >= 1) {
    row->SetImage(GetCurrencySprite(rewards), slot);
    setNameAndCount(Translate(rewards.HC >= 1 ? "STR_GEMS" : "STR_COINS"), currencyAmount);
  }
  row->SetPosition(fmt::format("{} {}-{}", Translate("STR_TOP"), rewards.From, rewards.Top));
  return row;
}

// Makes a card that serves as a picture, without details such as level and counter, and without
// reacting to taps or dragging. The ID must be in the game database, so the callers here check it
// with FindOrReport first.
Ref<CardController> EventRewardFactory::CreateCard(const std::string& cardId) {
  Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), cardId);
  BaseCardContentLoader::FillCard(cardId, *card);
  card->SetDraggable(false);
  card->ShowCardCounter(false);
  card->View->ShowLevel(false);
  card->View->ShowLock(/*show*/ false, /*controlEgg*/ true);
  card->View->ShowEnergyEgg(false);
  card->View->CardButton->SetInteractable(false);
  card->View->SetTooltip(
      TextUtils::GetUnitName(Player().Data.Units[cardId].Name, card->Info() ? card->Info()->Stars() : 1));
  return card;
}

Ref<CardController> EventRewardFactory::CreateGearCard(const std::string& gearId) {
  Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), gearId);
  Db::SummonerGearDefinition gear = FindGear(gearId);
  BaseCardContentLoader::FillCard(*card, gearId, gear.Type, gear.Icon);
  // The type is empty if this version of the game doesn't contain the item.
  if (gear.Type.empty()) card->View->UnitPortraitImg->SetSprite(Game().AsyncFactory->GetPlaceholderIcon());
  card->View->SetName(GetGearName(gear));
  card->ShowCardCounter(false);
  card->View->CardButton->SetInteractable(false);
  return card;
}

// Plays one effect, for coins, gems or a card, in this order. For an item with none of these, such
// as a chest, nothing happens.
void EventRewardFactory::CreateClaimEffect(int sc, int hc, Ref<Object> item) {
  constexpr int orderOffset = 50;
  constexpr int coinStep = 1, gemStep = 0;  // The higher these values, the more coins or gems fly.
  // Puts the particles in front of the last window: if its order is 200, they get 250.
  int order = UiManager::Current()->WindowManager.GetLastWindowCanvasOrder() + orderOffset;
  if (sc >= 1) {
    HudHelper::EnableManualScUpdate(sc, coinStep);
    return HudHelper::PlayCoinsParticles(coinStep, item->Position(), Engine::SortingLayer::UI, order);
  }
  if (hc >= 1) {
    HudHelper::EnableManualHcUpdate(hc, gemStep);
    return HudHelper::PlayGemsParticles(gemStep, item->Position(), Engine::SortingLayer::UI, order);
  }
  Ref<CardController> card = item->FindInChildren<CardController>();
  if (!card) return;
  constexpr float largeScale = 1.25f, duration = 0.35f;
  Ref<Object> face = card->View->CardButton->Owner();
  face->SetLocalScale(largeScale);
  Engine::ScaleTo(face, {1, 1, 1}, duration)->With(Engine::Ease::OutBack);
  card->View->ShowNewShineEffect(true);
  // The ribbon marks a card that the player doesn't have yet, so it appears only if the effect
  // runs before the card is added to the player's collection.
  card->View->ShowNewRibon(!Player().FindCard(card->Id()));
}

}  // namespace App::Ui
