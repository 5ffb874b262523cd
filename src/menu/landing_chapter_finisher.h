#pragma once

#include "engine/core/coroutine.h"

namespace App::Ui {

class LandingController;

// A chapter is done: it gets its stamp, light breaks out of the next one, and the way leads through it onto the map.
// Each chapter has this once.
class LandingChapterFinisher {
public:
  explicit LandingChapterFinisher(LandingController& landing) : landing(landing) {}

  void CheckFinishedChapters();
  bool IsPlaying = false;  // No finger counts, and no message comes.

private:
  static int GetLastFinishedChapter();  // Of which it was played. On a new device all that are done count.
  static Engine::Coroutine PlayFinishChapterAnim(Ref<LandingController> page, int chapter);

  LandingController& landing;
};

}  // namespace App::Ui
