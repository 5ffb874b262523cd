/*
 * Shows rewards as small cards that fly in face down and turn over during a glow animation. Init
 * has to come first, because it fills the card and connects the clip's callbacks. PlayShowAnim
 * then makes the card fly in, and RevealCard starts the effect whose clip calls TurnOverCard and
 * finally `onRevealed`. A unit's reward holds a complete card made by BaseCardContentLoader, while
 * other rewards put sprites into their own frame, background and icon.
 */
#include "rewards/chest_card.h"

#include <algorithm>

#include "base/if_alive.h"
#include "cards/base_card_content_loader.h"
#include "data/shop_records.h"
#include "data/user.h"
#include "engine/core/tween.h"
#include "engine/core/world.h"
#include "figure/customisation.h"
#include "framework/animation_help.h"
#include "res/async_resource_factory.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Engine::Sprite;
using Lib::Ui::UiManager;

void ChestCardController::SetReward(const std::string& id, CardType type, int count, bool isNew) {
  Id = id;
  Type = type;
  Count = count;
  IsNewCard = isNew;
}

void ChestCardController::SetClipHandlers(Engine::Object& glow, std::function<void(int)> onEvent,
                                          std::function<void()> onRevealed) {
  Ref<AnimationHelpController> clip = glow.Get<AnimationHelpController>();
  // Without the helper component neither callback is set.
  if (!clip) return;
  clip->OnEventWithIndex = std::move(onEvent);
  clip->OnAnimEnd = std::move(onRevealed);
}

void ChestCardController::Hide() { CardGo->SetActive(false); }

void ChestCardController::PlayShowAnim(float delay) {
  if (IsNewCard) FlyIn();
  else Engine::CallLater(this, delay, [this] { FlyIn(); });
}

void ChestCardController::FlyIn() {
  constexpr float duration = 0.3f;
  CardGo->SetActive(true);
  // The card jumps to the starting point and takes 0.3 seconds to reach the zero position. Without
  // a starting point it appears where it is.
  if (StartAnimPos) {
    CardGo->SetPosition(StartAnimPos->Position());
    Engine::MoveTo(CardGo, {}, duration)->With(Engine::Ease::Linear);
  }
  Lib::Snd::SoundManager::Current()->PlaySfx("ChestItemReveal");
  if (Lightrays) Lightrays->SetActive(IsNewCard);
}

// Unit cards

void UnitChestCardController::Init(const std::string& id, int count, bool isNewCard, std::function<void()> onRevealed) {
  SetReward(id, CardType::UNIT, count, isNewCard);
  CardCntr = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), id);
  CardCntr->SetDraggable(false);
  CardCntr->View->CardButton->SetEnabled(false);
  CardCntr->View->SetParent(PnlCardParent);
  CardCntr->Owner()->SetSiblingIndex(0);
  if (isNewCard) onRevealed = nullptr;
  SetClipHandlers(
      *CardCntr->View->CardGlowGo(),
      [this](int index) {
        // Events with other indices are ignored, so only the first one turns the card over.
        if (index == 0) TurnOverCard();
      },
      std::move(onRevealed));
}

// Needs the card that Init creates. FlyIn shows CardGo again, but the portrait, level and egg come
// back only in TurnOverCard.
void UnitChestCardController::Hide() {
  ChestCardController::Hide();
  CardCntr->View->UnitPortraitImg->SetEnabled(false);
  CardCntr->View->ShowLevel(false);
  CardCntr->View->ShowEnergyEgg(false);
}

void UnitChestCardController::RevealCard() {
  if (IsNewCard) CardCntr->View->ShowNewShineEffect(true);
  else CardCntr->View->ShowCardEffect(true);
}

void UnitChestCardController::TurnOverCard() {
  if (Lightrays) Lightrays->SetActive(IsNewCard);
  CardCntr->ShowCardCounter(true);
  CardCntr->View->UnitPortraitImg->SetEnabled(true);
  CardCntr->View->ShowLevel(true);
  CardCntr->View->ShowEnergyEgg(true);
}

void UnitChestCardController::Destroyed() {
  // The card is null if Init was never called.
  if (CardCntr) CardCntr->Destroy();
}

// Other rewards

static const char* GetColorName(ChestCardController::CardType type) {
  using enum ChestCardController::CardType;
  if (type == SC) return "coin";
  if (type == HC) return "gem";
  // Trophies share the frame and background of XP.
  return type == GEAR ? "gear" : "xp";
}

void ItemChestCardController::Init(const std::string& id, CardType type, int count, std::function<void()> onRevealed) {
  SetReward(id, type, count, false);
  LblCount->SetText(TextUtils::GetNumberWithSpacing(count));
  // Captures the image instead of `this`, so the callback doesn't use the controller when the
  // sprite arrives.
  auto showSprite = [image = ImgIcon](Ref<const Sprite> sprite) { image->SetSprite(sprite); };
  if (type == CardType::SC) Context->AsyncFactory->GetShopItemIcon("Sprites/Shop/shop_coins_pack", showSprite, ImgIcon);
  else if (type == CardType::HC)
    Context->AsyncFactory->GetShopItemIcon("Sprites/Shop/shop_gems_pack", showSprite, ImgIcon);
  else if (type == CardType::GEAR) ShowGear();
  else ImgIcon->SetSprite(type == CardType::XP ? SprXP : SprTrophy);

  auto setSprite = [colorName = GetColorName(type)](const Ref<Engine::Image>& part, const std::string& name) {
    // For coins, "frame" becomes "Sprites/Cards/frame_coin". Both sprites must exist for each name
    // that GetColorName returns.
    part->SetSprite(Engine::World::Current().Assets.Load<const Sprite>("Sprites/Cards/" + name + "_" + colorName));
  };
  setSprite(FrameImg, "frame");
  setSprite(BackgroundImg, "scene");
  // The card starts face down with only its frame and background. RevealCard switches on the glow,
  // and TurnOverCard the other two.
  for (Engine::Object* object : {LblCount->Owner(), ImgIcon->Owner(), CardGlow.Get()}) object->SetActive(false);
  // Unlike a unit's card, this one turns over at an event with any index.
  SetClipHandlers(
      *CardGlow, [this](int) { TurnOverCard(); }, std::move(onRevealed));
}

void ItemChestCardController::ShowGear() {
  const std::vector<Db::SummonerGearDefinition>& allGear = Player().Data.SummonerGear;
  auto gear = std::ranges::find(allGear, Id, &Db::SummonerGearDefinition::ID);
  bool isUnknown = gear == allGear.end();  // The item isn't in the game database.
  if (isUnknown) ImgIcon->SetSprite(Context->AsyncFactory->GetPlaceholderIcon());
  else if (gear->Type == "bodyId") ShowBody();
  else ShowClothing(gear->Type, gear->Icon);
}

// A body is a single item, so its name replaces the count that Init has set. The placeholder
// stands in if there is no profile icon.
void ItemChestCardController::ShowBody() {
  LblCount->SetText(TextUtils::GetSummonerName(Player().Data, Id));
  Ref<const Sprite> placeholder = Context->AsyncFactory->GetPlaceholderIcon();
  auto showSprite = [image = ImgIcon, placeholder](Ref<const Sprite> sprite) {
    image->SetSprite(sprite ? sprite : placeholder);
  };
  Context->AsyncFactory->GetProfileIcon(Id, showSprite, ImgIcon);
}

// Shows the item's icon or, if it has none, the first of its sprites on the summoner.
void ItemChestCardController::ShowClothing(const std::string& category, const std::string& iconName) {
  Ref<const Sprite> placeholder = Context->AsyncFactory->GetPlaceholderIcon();
  auto onGroupLoaded = IfAlive(this, [this, placeholder, id = Id, iconName](const Ref<Engine::Object>& group) {
    if (Id != id) return;  // The card has been reused for another item.
    // A null option covers both a group that failed to load and a group without this item.
    const auto* option = group ? group->Get<Vis::SummonerCustomGroup>()->Find(id) : nullptr;
    if (!option) return ImgIcon->SetSprite(placeholder);
    Ref<const Sprite> sprite;
    if (!iconName.empty())
      sprite = Engine::World::Current().Assets.Load<const Sprite>("Sprites/CustomisationIcons/" + iconName);
    if (!sprite && !option->Sprites.empty()) sprite = option->Sprites.front();
    ImgIcon->SetSprite(sprite);
    ImgIcon->Color = option->Color;
  });
  // The factory runs the coroutine, so loading can outlast this card. That is why the callback is
  // wrapped in IfAlive.
  Engine::Run(Context->AsyncFactory, Context->AsyncFactory->LoadSummonerCustoms(category, onGroupLoaded));
}

void ItemChestCardController::TurnOverCard() {
  LblCount->Owner()->SetActive(true);
  ImgIcon->Owner()->SetActive(true);
}

}  // namespace App::Ui
