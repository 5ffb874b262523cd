#pragma once

#include <vector>

#include "base/fields.h"
#include "cards/card_controller.h"
#include "engine/core/animator.h"
#include "engine/core/coroutine.h"

namespace App::Ui {

// The cards that have come out of a chest. They lie in here unseen until all are there, and then appear one by one. It
// serves one chest.
class CardGrid final : public Engine::Component {
public:
  float ShowCardInterval = 0.05f;          // Seconds from one card to the next.
  Ref<Engine::Animation> AppearAnimation;  // How each one appears.
  FIELDS(ShowCardInterval, AppearAnimation)

  bool CardsInGridShown = false;
  bool CardsInGridShowingInProgress = false;

  void AddCard(Ref<Engine::Object> card);
  Engine::Coroutine ShowCards();
  void ReleaseCards();  // Back to their pool.
  void Destroyed() override { ReleaseCards(); }

private:
  void Arrange(int count);
  void AddAnimator(const Ref<Engine::Object>& card) const;
};

}  // namespace App::Ui
