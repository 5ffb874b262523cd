#pragma once

#include <functional>
#include <string>

#include "base/fields.h"
#include "cards/card_controller.h"
#include "ui/controller.h"

namespace App::Ui {

// One reward in a row of rewards: a small card, face down until it is revealed. Its glow turns it over: the clip on
// CardGlow says OnAnimationEvent at that moment (0 for a unit's card), and OnAnimationEnd when all is over.
class ChestCardController : public Lib::Ui::Controller {
public:
  enum class CardType { SC, XP, HC, UNIT, TROPHY, GEAR };  // SC are coins, HC gems.

  RequiredRef<Engine::Object> CardGo;  // What flies in...
  Ref<Engine::Object> StartAnimPos;    // ... from here.
  Ref<Engine::Object> Lightrays;       // Behind what the player hadn't got.
  FIELDS(CardGo, StartAnimPos, Lightrays)

  std::string Id;
  int Count = 0;
  bool IsNewCard = false;
  CardType Type = CardType::SC;

  virtual void Hide();
  virtual void RevealCard() = 0;
  void PlayShowAnim(float delay);  // It flies in. What is new doesn't wait.

protected:
  void Fill(const std::string& id, CardType type, int count, bool isNew);
  static void Listen(Engine::Object& glow, std::function<void(int)> onEvent, std::function<void()> onRevealed);

private:
  void Show();
};

// Copies of a unit's card.
class UnitChestCardController final : public ChestCardController {
public:
  RequiredRef<Engine::Object> PnlCardParent;
  FIELDS_WITH_BASE(ChestCardController, PnlCardParent)

  Ref<CardController> CardCntr;

  using Controller::Init;
  void Init(const std::string& id, int count, bool isNewCard, std::function<void()> onRevealed = {});
  void Hide() override;
  void RevealCard() override;
  void ShowCardDetail() { CardCntr->ShowDetail(false); }
  void Destroyed() override;  // The card goes back to its pool.

private:
  void TurnOverCard();
};

// Everything else: coins, gems, experience, trophies, something to wear.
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
  void TurnOverCard();
};

}  // namespace App::Ui
