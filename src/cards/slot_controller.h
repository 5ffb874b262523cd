#pragma once

#include "cards/card_controller.h"
#include "ui/controller.h"

namespace App::Ui {

class SlotView final : public Lib::Ui::Component {
public:
  Ref<Engine::Animator> Animator;
  FIELDS(Animator)

  Ref<Engine::Image> FrameImg() const;
  void Select();  // Highlights the slot while a card is dragged over it.
  void Deselect();

private:
  bool isSelected = false;
};

// A slot for one card in a team.
class SlotController final : public Lib::Ui::Controller {
public:
  Ref<SlotView> View;
  Ref<Engine::Object> Content;  // Contains the card.
  FIELDS(View, Content)

  bool IsFree() const { return Content->ChildCount() == 0; }
  Ref<CardController> Card() const;  // Null if the slot is free.
  void AddCard(CardController& card);
  Ref<CardController> PopCard();
};

}  // namespace App::Ui
