#pragma once

#include <functional>
#include <string>

#include "base/fields.h"
#include "cards/card_controller.h"
#include "ui/controller.h"

namespace App::Ui {

// One reward in a row of rewards: a small card that lies face down until it is revealed.
class ChestCardController : public Lib::Ui::Controller {
public:
  enum class CardType { SC, XP, HC, UNIT, TROPHY, GEAR };  // SC are coins, HC gems.

  Ref<Engine::Object> CardGo;        // What flies in...
  Ref<Engine::Object> StartAnimPos;  // ... from here.
  Ref<Engine::Object> Lightrays;     // Behind a card that the player hadn't got. Maybe none.
  FIELDS(Required(CardGo), StartAnimPos, Lightrays)

  std::string Id;
  int Count = 0;
  bool IsNewCard = false;
  CardType Type = CardType::SC;

  virtual void Hide();
  virtual void RevealCard() = 0;
  void PlayShowAnim(float delay);  // Flies in, face down. New cards don't wait.

protected:
  void Fill(const std::string& id, CardType type, int count, bool isNew);

private:
  void Show();
};

// Copies of a unit's card.
class UnitChestCardController final : public ChestCardController {
public:
  Ref<Engine::Object> PnlCardParent;
  FIELDS_AFTER(ChestCardController, Required(PnlCardParent))

  Ref<CardController> CardCntr;  // The card itself. Whoever took it out of the row gives it back to its pool.

  using Controller::Init;
  void Init(const std::string& id, int count, bool isNewCard, std::function<void()> onRevealed = {});
  void Hide() override;
  void RevealCard() override;
  void ShowCardDetail() { CardCntr->ShowDetail(false); }
  void Destroyed() override;
};

// Everything else: coins, gems, experience, trophies, something to wear.
class ItemChestCardController final : public ChestCardController {
public:
  Ref<Engine::Object> CardGlow;  // Its clip turns the card over, by the event "OnTurn", and says "OnRevealed" at its end.
  Ref<Engine::Label> LblCount;
  Ref<Engine::Image> ImgIcon, FrameImg, BackgroundImg;
  Ref<const Engine::Sprite> SprXP, SprTrophy;
  FIELDS_AFTER(ChestCardController, Required(CardGlow), Required(LblCount), Required(ImgIcon), Required(FrameImg), Required(BackgroundImg), SprXP, SprTrophy)

  using Controller::Init;
  void Init(const std::string& id, CardType type, int count, std::function<void()> onRevealed = {});
  void RevealCard() override;
};

}  // namespace App::Ui
