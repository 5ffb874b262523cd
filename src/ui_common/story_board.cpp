#include "ui_common/story_board.h"

namespace App::Ui {

void ComicsBoard::Created() {
  for (size_t i = 0; i < Pages.size(); i++) {
    Pages[i].Object->SetActive(i == 0);
    for (const auto& image : Pages[i].Images) image->Color = {1, 1, 1, 0};
  }
}

void ComicsBoard::Init() {
  // The first panel is visible from the start: the default colour is white and opaque.
  if (!Pages.empty() && !Pages[actualPage].Images.empty()) Pages[actualPage].Images[0]->Color = {};
}

// Shows the panels of each page one after the other. When a page is complete, the next one replaces it.
Engine::Coroutine ComicsBoard::Play() {
  if (TurnPage()) co_await Engine::Seconds(TransitionSeconds);  // The first page may have no panels.
  while (!Pages.empty() && currentIndex < Pages[actualPage].Images.size()) {
    currentIndex++;  // The first panel of a page appears together with the page.
    co_await Engine::Seconds(ImageSeconds);
    // Fades in the next panel, if there is one.
    imageTween = Engine::Animate(this, TransitionSeconds, [this](float t) {
      const auto& images = Pages[actualPage].Images;
      if (currentIndex < images.size()) images[currentIndex]->Color.a = t;
    });
    imageTween->With(Engine::Ease::Linear);
    co_await Engine::Seconds(TransitionSeconds);
    co_await Engine::Until([this] { return CanChangeImage(); });
    if (!TurnPage()) continue;
    size_t nextPage = actualPage + 1;
    co_await Engine::Until([&] { return actualPage == nextPage; });  // `actualPage` changes when the animation ends.
  }
  co_await Engine::Seconds(ImageSeconds);
  if (OnFinished) OnFinished();
}

bool ComicsBoard::TurnPage() {
  if (actualPage + 1 >= Pages.size() || currentIndex < Pages[actualPage].Images.size()) return false;
  Pages[actualPage + 1].Object->SetActive(true);
  Engine::Animate(this, TransitionSeconds,
                  [this](float t) {
                    for (const auto& image : Pages[actualPage].Images) image->Color.a = 1 - t;
                    const auto& next = Pages[actualPage + 1].Images;
                    if (!next.empty()) next[0]->Color.a = t;
                  })
      ->With(Engine::Ease::Linear)
      .Then([this] {
        Pages[actualPage].Object->SetActive(false);
        actualPage++;
        currentIndex = 0;
      });
  return true;
}

// Shows the image `firstIndex` and prepares the next one, which stays invisible until Play fades it in.
void StoryBoard::ShowPair(size_t firstIndex, float firstAlpha) {
  Img1->Sprite = Images.at(firstIndex);
  Img1->Color = {1, 1, 1, firstAlpha};
  if (firstIndex + 1 < Images.size()) Img2->Sprite = Images[firstIndex + 1];
  Img2->Color = {1, 1, 1, 0};
}

Engine::Coroutine StoryBoard::Play() {
  Img1->Color = {};  // White and opaque: shows the first image.
  for (size_t next = 1; next < Images.size(); next++) {
    co_await Engine::Seconds(ImageSeconds);
    tween = Engine::Animate(this, TransitionSeconds, [this](float t) {
      Img1->Color.a = 1 - t;
      Img2->Color.a = t;
    });
    tween->With(Engine::Ease::Linear);
    co_await Engine::Seconds(TransitionSeconds);
    co_await Engine::Until([this] { return CanChangeImage(); });
    ShowPair(next, /*firstAlpha*/ 1);
  }
  co_await Engine::Seconds(ImageSeconds);
  if (OnFinished) OnFinished();
}

}  // namespace App::Ui
