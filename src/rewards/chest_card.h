#pragma once

#include <functional>
#include <string>

#include "base/fields.h"
#include "cards/card_controller.h"
#include "ui/controller.h"

namespace App::Ui {

// A small card in a row of rewards, face down until it is revealed. A glow covers the card as it turns over. The glow's
// animation clip calls OnAnimationEvent when the card has to turn over (with 0 for a unit's card), and OnAnimationEnd
// at the end.
class ChestCardController : public Lib::Ui::Controller {
public:
  enum class CardType { SC, XP, HC, UNIT, TROPHY, GEAR };  // SC: coins, HC: gems.

  RequiredRef<Engine::Object> CardGo;  // The card that flies in.
  Ref<Engine::Object> StartAnimPos;    // Where the card flies in from.
  Ref<Engine::Object> Lightrays;       // Shown behind a card that is new to the player.
  FIELDS(CardGo, StartAnimPos, Lightrays)

  std::string Id;
  int Count = 0;
  bool IsNewCard = false;
  CardType Type = CardType::SC;

  virtual void Hide();
  virtual void RevealCard() = 0;
  void PlayShowAnim(float delay);  // Makes the card fly in after `delay` seconds, or immediately if it is new.

protected:
  void SetReward(const std::string& id, CardType type, int count, bool isNew);
  // Sets the callbacks for the glow's animation, which reveals the card. `onEvent` receives the index of each animation
  // event and has to turn the card over. `onRevealed` is called at the end and can be null.
  static void SetClipHandlers(Engine::Object& glow, std::function<void(int)> onEvent, std::function<void()> onRevealed);

private:
  void FlyIn();
};

// A reward that consists of copies of a unit's card.
class UnitChestCardController final : public ChestCardController {
public:
  RequiredRef<Engine::Object> PnlCardParent;
  FIELDS_WITH_BASE(ChestCardController, PnlCardParent)

  Ref<CardController> CardCntr;

  using Controller::Init;
  // `onRevealed` is called when the card has been revealed, but never for a card that is new to the player.
  void Init(const std::string& id, int count, bool isNewCard, std::function<void()> onRevealed = {});
  void Hide() override;
  void RevealCard() override;
  void ShowCardDetail() { CardCntr->ShowDetail(false); }
  void Destroyed() override;  // Returns the card to its pool.

private:
  void TurnOverCard();
};

// Any other reward: coins, gems, XP, trophies or gear.
class ItemChestCardController final : public ChestCardController {
public:
  RequiredRef<Engine::Object> CardGlow;
  RequiredRef<Engine::Label> LblCount;
  RequiredRef<Engine::Image> ImgIcon, FrameImg, BackgroundImg;
  RequiredRef<const Engine::Sprite> SprXP, SprTrophy;
  FIELDS_WITH_BASE(ChestCardController, CardGlow, LblCount, ImgIcon, FrameImg, BackgroundImg, SprXP, SprTrophy)

  using Controller::Init;
  void Init(const std::string& id, CardType type, int count, std::function<void()> onRevealed = {});
  void RevealCard() override { CardGlow->SetActive(true); }

private:
  void ShowGear();
  void ShowBody();
  void ShowClothing(const std::string& category, const std::string& iconName);
  void TurnOverCard();
};

}  // namespace App::Ui
