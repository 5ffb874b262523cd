#pragma once

#include <functional>
#include <vector>

#include "engine/core/coroutine.h"
#include "engine/core/tween.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Ui {

// A short story in pictures. To show it, call Init and run Play.
class BaseStoryBoard : public Engine::Component {
public:
  std::function<void()> OnFinished;

  virtual void Init() = 0;
  virtual Engine::Coroutine Play() = 0;
  virtual bool CanChangeImage() const = 0;
};

// A story told as a comic: the panels of a page appear one after the other, followed by the next page.
class ComicsBoard final : public BaseStoryBoard {
public:
  struct Page {
    Ref<Engine::Object> Object;
    std::vector<Ref<Engine::SpriteRenderer>> Images;
    FIELDS(Named("Page", Object), Images)
  };
  float TransitionSeconds = 0.3f;
  float ImageSeconds = 3;  // Seconds until the next panel appears.
  std::vector<Page> Pages;
  FIELDS(TransitionSeconds, ImageSeconds, Pages)

  void Init() override;
  Engine::Coroutine Play() override;
  bool CanChangeImage() const override { return !imageTween; }

  void Created() override;

private:
  bool TurnPage();  // Does nothing and returns false if the current page isn't finished or is the last one.

  size_t actualPage = 0;
  size_t currentIndex = 0;  // Index of the panel on this page that appeared last or will appear next.
  Ref<Engine::Tween> imageTween;
};

// A story told in images that fade into each other.
class StoryBoard final : public BaseStoryBoard {
public:
  float TransitionSeconds = 0.3f;
  float ImageSeconds = 10;
  std::vector<Ref<const Engine::Sprite>> Images;   // At least one.
  RequiredRef<Engine::SpriteRenderer> Img1, Img2;  // The current image and the next one, in the same position.
  FIELDS(TransitionSeconds, ImageSeconds, Images, Img1, Img2)

  void Init() override { Img1->Color = {}; }
  Engine::Coroutine Play() override;
  bool CanChangeImage() const override { return !tween; }

  void Created() override { ShowPair(0, 0); }

private:
  void ShowPair(size_t firstIndex, float firstAlpha);

  Ref<Engine::Tween> tween;
};

}  // namespace App::Ui
