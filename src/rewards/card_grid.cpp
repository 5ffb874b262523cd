#include "rewards/card_grid.h"

#include "engine/canvas/layout.h"
#include "res/sound_manager.h"

namespace App::Ui {

// Returns the visible part of a card. The grid's layout positions the card object itself.
static Ref<Engine::Object> GetFace(const Ref<Engine::Object>& card) { return card->Child(0); }

void CardGrid::AddCard(Ref<Engine::Object> card) {
  card->SetParent(Owner(), Engine::KeepTransform::Local);
  card->SetLocalScale(1);
  card->SetLocalRotation(0);
  GetFace(card)->SetActive(false);  // ShowCards reveals it.
  Arrange(Owner()->ChildCount());
}

// The fewer cards there are, the larger they get.
void CardGrid::Arrange(int cardCount) {
  constexpr int maxLargeCards = 5, maxInOneRow = 6, maxMediumCards = 12;
  if (Ref<Engine::Grid> layout = Get<Engine::Grid>())
    layout->Columns = cardCount <= maxInOneRow ? cardCount : (cardCount + 1) / 2;
  float scale = 1;
  if (cardCount <= maxMediumCards) scale = 1.3f;
  if (cardCount <= maxLargeCards) scale = 1.6f;
  Owner()->Parent()->SetLocalScale(scale);
}

Engine::Coroutine CardGrid::ShowCards() {
  CardsInGridShowingInProgress = true;
  for (const Ref<Engine::Object>& card : Owner()->Children()) {
    if (!card) continue;
    GetFace(card)->SetActive(true);
    AddAnimator(card);
    Lib::Snd::SoundManager::Current()->PlaySfx("CardPlace");
    co_await Engine::Seconds(ShowCardInterval);
  }
  CardsInGridShown = true;
  CardsInGridShowingInProgress = false;
}

void CardGrid::AddAnimator(const Ref<Engine::Object>& card) const {
  if (!AppearAnimation) return;
  Ref<Engine::Animator> animator = card->Add<Engine::Animator>();
  animator->Animation = AppearAnimation;
  animator->Rebind();
}

void CardGrid::ReleaseCards() {
  for (const Ref<CardController>& card : Owner()->FindAllInChildren<CardController>(Engine::Include::Inactive)) {
    GetFace(card->Owner())->SetActive(true);
    if (Ref<Engine::Animator> animator = card->Get<Engine::Animator>()) {
      // Skip to the end of the animation, because cards must return to the pool in their normal state.
      animator->Play(animator->State().Name, 1);
      animator->DestroyNow();
    }
    card->Destroy();
  }
}

}  // namespace App::Ui
