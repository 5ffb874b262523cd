/*
 * Builds a card for each reward that comes out of a chest, plays its release and hands it to the
 * grid. Release and SkipToGrid both call BuildCard, which picks the overload for the reward's type
 * and ends in FinishCard, where the card enters CardContainer. After Release, the animation clip
 * takes over and drives sounds, Playing and the listeners through OnEvent. `resource` and
 * `revealSound` carry details from BuildCard to those later events. The card stays in the
 * container until PlaceCurrentCardToGrid moves it, which has to happen before the next card is
 * built.
 */
#include "rewards/card_releaser.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/text.h"
#include "cards/base_card_content_loader.h"
#include "data/user.h"
#include "engine/core/template_requirements.h"
#include "engine/core/templates.h"
#include "res/async_resource_factory.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;

// Each trigger that Release can use has to lead to a "finish" event. Without it, Playing would
// stay true until Cancel is called.
void CardReleaser::DeclareRequirements(Engine::TemplateRequirements& needs) const {
  for (const char* trigger : {"release", "releaseLegendary", "releaseUltimate"})
    needs.Trigger(Animator, trigger, "OnEvent", "finish");
}

// Releasing a card

void CardReleaser::Release(const ChestRewardData& reward) {
  constexpr int delay = 1;  // In frames. The new animation has begun by then.
  SetVisible(true, delay);
  BuildCard(reward);
  // Undoes the 0 left by hiding the card, or the faster speed left by SpeedUp.
  Animator->Speed = 1;
  const auto* unit = std::get_if<CardData>(&reward);
  // `unit` is null for resources and gear, which use the plain "release" trigger like the other
  // rarities. "Legendary" gives "releaseLegendary", so the names here must match those in
  // DeclareRequirements.
  bool hasOwnAnimation = unit && (unit->Rarity == "Legendary" || unit->Rarity == "Ultimate");
  Animator->Trigger(hasOwnAnimation ? "release" + unit->Rarity : "release");
}

// The animator isn't triggered here, so this card causes no events for listeners, and a resource
// doesn't fly to its counter.
void CardReleaser::SkipToGrid(const ChestRewardData& reward) {
  BuildCard(reward);
  PlaceCurrentCardToGrid();
}

// Looks only at the first child, so the container should hold one card at a time.
Ref<CardController> CardReleaser::CurrentCard() const {
  Ref<Engine::Object> firstChild = CardContainer->Child(0);
  return firstChild ? firstChild->Get<CardController>() : nullptr;
}

// AddCard gives the card a new parent. This empties the container, so a second call finds no card
// and does nothing.
void CardReleaser::PlaceCurrentCardToGrid() {
  Ref<CardController> card = CurrentCard();
  if (!card) return;
  CardGrid->AddCard(card->Owner());
  ShowRarityEffects("");  // Hides the effects of this card.
}

void CardReleaser::ShowRarityEffects(const std::string& rarity) const {
  if (!RarityFXContainer) return;
  // The check for an empty rarity is needed because find("") returns 0, which would match every
  // name. Otherwise part of a name is enough: "Epic" shows an effect called "EpicGlowFX".
  for (const Ref<Engine::Object>& effect : RarityFXContainer->Children())
    effect->SetActive(!rarity.empty() && effect->Name.find(rarity) != std::string::npos);
}

void CardReleaser::SetVisible(bool isVisible, int delay) { Engine::Run(this, SetVisibleDelayed(isVisible, delay)); }

Engine::Coroutine CardReleaser::SetVisibleDelayed(bool isVisible, int delay) {
  for (; delay > 0; delay--) co_await Engine::NextFrame();
  // A hidden card's animation is paused, not reset, so it would go on from the same point.
  Animator->Speed = isVisible ? 1 : 0;
  Container->SetActive(isVisible);
}

void CardReleaser::SpeedUp() {
  constexpr float fastSpeed = 3;
  // A speed of 0 means that the card is hidden. Raising it would let the animation run on unseen.
  if (Animator->Speed > 0) Animator->Speed = fastSpeed;
}

void CardReleaser::Cancel() {
  // Stops a SetVisibleDelayed that is still waiting, which would otherwise change the speed and
  // visibility after the reset below. The card itself stays in the container.
  Engine::StopCoroutines(*this);
  Playing = false;
  Animator->Speed = 1;
  Animator->Rebind();
}

// Called by the card's animation, with these events in this order.
void CardReleaser::OnEvent(const std::string& event) {
  Ref<CardController> card = CurrentCard();
  Lib::Snd::SoundManager& sounds = *Lib::Snd::SoundManager::Current();
  if (event == "start") {
    Playing = true;
    // Resources and gear play the general sound at once. A unit has its own sound, which waits for
    // "reveal".
    if (revealSound.empty()) sounds.PlaySfx("ChestItemReveal");
    CardReleaseStarted(card.Get());
  } else if (event == "reveal") {
    if (!revealSound.empty()) sounds.PlaySfx(revealSound);
  } else if (event == "turn") {
    sounds.PlaySfx("CardTurn");
  } else if (event == "placed") {
    // The count is only above zero for a resource, because BuildCard clears `resource` for each
    // reward.
    if (resource.CardsCountObtained > 0)
      CounterBarResources->Collect(resource.CardsCountObtained, CardContainer->Position());
    CardReleaseCardPlaced(card.Get());
  } else if (event == "finish") {
    Playing = false;
    CardReleaseFinished(card.Get());
  }
}

void CardReleaser::Destroyed() {
  // Handles only the card that is still in the container. The grid releases the cards that it has
  // received.
  if (Ref<CardController> card = CurrentCard()) card->Destroy();
}

// The card's content, and the details beside it

void CardReleaser::ToggleInfoPanelVisibility(bool isVisible) {
  for (const Ref<Engine::Label>& text : {HeroName, Rarity, Level}) text->Owner()->SetActive(isVisible);
  UpgradeAvailable->SetActive(isVisible);
  CounterBarUnits->Owner()->SetActive(isVisible);
  CounterBarResources->Owner()->SetActive(isVisible);
}

void CardReleaser::BuildCard(const ChestRewardData& reward) {
  // Without this reset, gear that follows coins would send the same coins to the counter again.
  resource = {};
  revealSound.clear();
  ShowRarityEffects("");  // Hides the effects of the previous card.
  std::visit([this](const auto& data) { BuildCard(data); }, reward);
}

void CardReleaser::BuildCard(const CardData& unit) {
  Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), unit.CardId);
  CardCounterBar::Revealed = unit.CardId;  // Stops the previous card's counter if it is still counting up.
  revealSound = "Reveal" + unit.Rarity;
  ShowRarityEffects(unit.Rarity);
  // Switches on everything, including both counter bars, so it must come before the lines that
  // hide what this reward doesn't use.
  ToggleInfoPanelVisibility(true);
  CounterBarResources->Owner()->SetActive(false);
  HeroName->SetText(unit.Name);
  Rarity->SetText(TextUtils::GetUnitRarity(unit.Rarity));
  Level->SetText(fmt::format("{} {}", Translate("STR_LEVEL"), unit.Level));
  // CurrentCardCount is the count before this reward. With 8 cards, 4 new ones and 10 needed, 12
  // >= 10 shows the upgrade hint, unless the unit is maxed.
  int newCount = unit.CurrentCardCount + unit.CardsCountObtained;
  UpgradeAvailable->SetActive(!unit.Maxed && newCount >= unit.CardsNeededForLevelUp);
  if (unit.Maxed) {
    CounterBarUnits->SetToMax();
  } else {
    constexpr float delay = 1, duration = 0.5f;
    CounterBarUnits->SetValues(std::max(0, unit.CurrentCardCount), unit.CardsNeededForLevelUp);
    // The bar starts at the old count, waits one second and then counts up for half a second. The
    // coroutine belongs to this component, so Cancel stops it too.
    Engine::Run(this,
                CounterBarUnits->AddCoroutineAnim(delay, duration, unit.CurrentCardCount, unit.CardsCountObtained));
  }

  BaseCardContentLoader::FillCard(unit.CardId, *card);
  card->View->ShowLock(/*show*/ false, /*controlEgg*/ false);  // FillCard locks a card that the player doesn't own yet.
  card->View->ShowLevel(false);
  card->View->ShowEnergyEgg(false);
  card->View->ShowNewRibon(unit.New);
  FinishCard(*card, /*colorName*/ unit.Rarity, /*backName*/ unit.Rarity, fmt::format("x{}", unit.CardsCountObtained));
}

void CardReleaser::BuildCard(const ResourceData& reward) {
  // Kept for the "placed" event, which sends the amount to the counter bar.
  resource = reward;
  Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab());
  // The fallback for each name other than "coin" and "gem".
  const char* nameKey = "STR_XP";
  if (reward.Name == "coin") nameKey = "STR_COINS";
  if (reward.Name == "gem") nameKey = "STR_GEMS";
  std::string name = Translate(nameKey);
  ToggleInfoPanelVisibility(true);
  CounterBarUnits->Owner()->SetActive(false);
  UpgradeAvailable->SetActive(false);
  CounterBarResources->SetValues(reward.CurrentCount, reward.Levels, reward.Name);
  Rarity->SetText(reward.Name == "xp" ? "" : Translate("STR_RESOURCE_CARD"));
  Level->SetText(fmt::format("{} {}", Translate("STR_YOUR"), name));
  HeroName->SetText(name);
  BaseCardContentLoader::FillCard(*card, reward.Name);
  card->View->SetName(name);
  std::string backName = reward.Name == "gem" ? "epic" : reward.Name;  // There is no card back for gems.
  FinishCard(*card, reward.Name, backName, fmt::format("+{}", reward.CardsCountObtained));
}

void CardReleaser::BuildCard(const GearData& gear) {
  Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab());
  bool isBody = gear.Type == "bodyId";
  ToggleInfoPanelVisibility(true);
  CounterBarUnits->Owner()->SetActive(false);
  CounterBarResources->Owner()->SetActive(false);
  UpgradeAvailable->SetActive(false);
  // This label has no rarity to show for gear, so it names the summoner for a body and the type of
  // gear for other items.
  Rarity->SetText(isBody ? TextUtils::GetSummonerName(Player().Data, gear.GearId)
                         : TextUtils::GetSummonerGearType(gear.GearId, gear.Type));
  Level->SetText("");
  HeroName->SetText(TextUtils::GetGearKind(gear.Type));
  BaseCardContentLoader::FillCard(*card, gear.GearId, gear.Type, gear.Icon);
  card->View->SetName(TextUtils::GetGearKind(gear.Type));
  // The type is empty if this version of the game doesn't contain the item.
  if (gear.Type.empty()) card->View->UnitPortraitImg->SetSprite(Game().AsyncFactory->GetPlaceholderIcon());
  FinishCard(*card, "gear", "common", "");
}

void CardReleaser::FinishCard(CardController& card, const std::string& colorName, const std::string& backName,
                              const std::string& badge) {
  card.ShowCardCounter(false);
  card.View->CardButton->SetInteractable(false);
  card.SetDraggable(false);
  // If there are no settings for this name, the objects keep the tint that they already have.
  if (std::optional<RaritySettings> colors = CardSettings::GetRaritySettings(colorName)) {
    for (const Ref<Engine::Object>& object : TintedObjects) {
      Color& color = object->Get<Engine::Graphic>()->Color;
      // Each object keeps its own alpha, so translucent parts stay translucent.
      color = {colors->Frame.r, colors->Frame.g, colors->Frame.b, color.a};
    }
  }
  // Rarities are capitalised but sprite names aren't: "Legendary" selects "card_back_legendary".
  BackSideCardRarity->SetSprite(
      UiManager::Current()->Resources->GetSprite("card_back", "card_back_" + Extensions::ToLower(backName)));
  if (!badge.empty()) {
    // The badge belongs to the card's first child, which is the part that CardGrid hides and
    // shows. It therefore stays hidden with the card until ShowCards.
    Ref<Engine::Object> plusCount = Engine::Instantiate(PlusCountPrefab, card.Owner()->Child(0));
    plusCount->Name = "PlusCount";
    plusCount->FindInChildren<Engine::Label>(Engine::Include::Inactive)->SetText(badge);
  }
  // From here on CurrentCard finds the card, which SkipToGrid relies on right after BuildCard.
  card.View->SetParent(CardContainer);
}

}  // namespace App::Ui
