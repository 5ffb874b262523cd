#pragma once

#include "engine/core/coroutine.h"

namespace App::Ui {

class LandingController;

// Plays the animation after a chapter has been finished: the chapter gets a stamp, the next one is unlocked, and the
// view moves through it onto the map. Played once for each chapter. Only the stamp on the last chapter is repeated
// whenever the page is refreshed.
class LandingChapterFinisher {
public:
  explicit LandingChapterFinisher(LandingController& landing) : landing(landing) {}

  void CheckFinishedChapters();
  bool IsPlaying = false;  // Touch input is blocked and messages have to wait while this is true.

private:
  // Returns the last chapter whose finish animation has been played. On a new device, all chapters that are already
  // finished count as played.
  static int GetLastFinishedChapter();
  static Engine::Coroutine PlayFinishChapterAnim(Ref<LandingController> page, int chapter);

  LandingController& landing;
};

}  // namespace App::Ui
