#pragma once

#include "cards/card_controller.h"
#include "ui/controller.h"

namespace App::Ui {

class SlotView final : public Lib::Ui::Component {
public:
  Ref<Engine::Animator> Animator;
  FIELDS(Animator)

  Ref<Engine::Image> FrameImg() const;
  void Select();  // A card hovers above it...
  void Deselect();

private:
  bool selected = false;
};

// A place for one card of a team.
class SlotController final : public Lib::Ui::Controller {
public:
  Ref<SlotView> View;
  Ref<Engine::Object> Content;  // Where the card lies.
  FIELDS(View, Content)

  bool IsFree() const { return Content->ChildCount() == 0; }
  Ref<CardController> Card() const;  // None when it is free.
  void AddCard(CardController& card);
  Ref<CardController> PopCard();
};

}  // namespace App::Ui
