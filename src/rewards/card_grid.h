#pragma once

#include <vector>

#include "base/fields.h"
#include "cards/card_controller.h"
#include "engine/core/animator.h"
#include "engine/core/coroutine.h"

namespace App::Ui {

// Contains the cards that have come out of a chest. They stay hidden until the chest is empty, and then appear one by
// one. Each chest needs a new grid.
class CardGrid final : public Engine::Component {
public:
  float ShowCardInterval = 0.05f;          // The time between two cards, in seconds.
  Ref<Engine::Animation> AppearAnimation;  // Played by each card when it appears.
  FIELDS(ShowCardInterval, AppearAnimation)

  bool CardsInGridShown = false;
  bool CardsInGridShowingInProgress = false;

  void AddCard(Ref<Engine::Object> card);
  Engine::Coroutine ShowCards();
  void ReleaseCards();  // Returns the cards to their pool.
  void Destroyed() override { ReleaseCards(); }

private:
  void Arrange(int cardCount);
  void AddAnimator(const Ref<Engine::Object>& card) const;
};

}  // namespace App::Ui
