#pragma once

#include "engine/core/coroutine.h"

namespace App::Ui {

class LandingController;

// Plays the animation after a chapter has been finished: the chapter gets a tick, the next one is unlocked, and the
// view zooms through it to the map. Played once per chapter, except for the last chapter's tick, which is animated
// again whenever the page is refreshed.
class LandingChapterFinisher {
public:
  explicit LandingChapterFinisher(LandingController& landing) : landing(landing) {}

  void CheckFinishedChapters();
  bool IsPlaying = false;  // True during the animation. Touch input is blocked and messages have to wait.

private:
  // Returns the last chapter whose finish animation has been played. On a new device, all chapters that are already
  // finished count as played.
  static int GetLastFinishedChapter();
  static Engine::Coroutine PlayFinishChapterAnim(Ref<LandingController> page, int chapter);

  LandingController& landing;
};

}  // namespace App::Ui
