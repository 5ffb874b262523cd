#pragma once

#include <functional>
#include <vector>

#include "engine/core/coroutine.h"
#include "engine/core/tween.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Ui {

// A short story, told picture by picture. Whoever shows one calls Init and runs Play.
class BaseStoryBoard : public Engine::Component {
public:
  std::function<void()> OnFinished;

  virtual void Init() = 0;
  virtual Engine::Coroutine Play() = 0;
  virtual bool CanChangeImage() const = 0;
};

// One told as a comic: panel after panel appears on a page, and page after page.
class ComicsBoard final : public BaseStoryBoard {
public:
  struct Page {
    Ref<Engine::Object> Object;
    std::vector<Ref<Engine::SpriteRenderer>> Images;
    FIELDS(Named("Page", Object), Images)
  };
  float TransitionSeconds = 0.3f;
  float ImageSeconds = 3;  // How long a panel is the newest one.
  std::vector<Page> Pages;
  FIELDS(TransitionSeconds, ImageSeconds, Pages)

  void Init() override;
  Engine::Coroutine Play() override;
  bool CanChangeImage() const override { return !imageTween; }

  void Created() override;

private:
  bool TurnPage();  // False while this one isn't told to its end, and on the last one.

  size_t actualPage = 0;
  size_t currentIndex = 0;  // Panels of the page that had their time.
  Ref<Engine::Tween> imageTween;
};

// One told as pictures that fade into each other.
class StoryBoard final : public BaseStoryBoard {
public:
  float TransitionSeconds = 0.3f;
  float ImageSeconds = 10;
  std::vector<Ref<const Engine::Sprite>> Images;   // At least one.
  RequiredRef<Engine::SpriteRenderer> Img1, Img2;  // In the same place: this picture, and the next one.
  FIELDS(TransitionSeconds, ImageSeconds, Images, Img1, Img2)

  void Init() override { Img1->Color = {}; }
  Engine::Coroutine Play() override;
  bool CanChangeImage() const override { return !tween; }

  void Created() override { ShowPair(0, 0); }

private:
  void ShowPair(size_t first, float alpha);

  Ref<Engine::Tween> tween;
};

}  // namespace App::Ui
