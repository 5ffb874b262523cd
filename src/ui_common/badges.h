#pragma once

#include <cstdint>
#include <functional>

#include "engine/canvas/label.h"
#include "engine/core/object.h"

namespace App::Ui {

// The red badge of a button or tab: how much news waits behind it. It stands on an object of its own, which is there
// only when there is some. What counts the news derives from it.
class NotificationIconBase : public Engine::Component {
public:
  void Show(int count);
  void Created() override;  // Overriders call this.

private:
  Ref<Engine::Label> lblCount;
};

// Hides its object when a moment has passed: an event that is over.
class ObjectTimeDeactivator final : public Engine::Component {
public:
  // Unix time; -1 is never. Shows it first.
  static void CreateDeactivator(int64_t deactivationTimeMs, Engine::Object& object);
  void Frame() override;

private:
  int64_t deactivationTimeMs = -1;
};

// Counts down on a label, once a second.
class OpenTimer final : public Engine::Component {
public:
  RequiredRef<Engine::Label> TextField;
  FIELDS(TextField)

  // From a start in Unix milliseconds. `onFinished` comes with every tick after the end, until a Reset.
  void Init(int64_t startTimeMs, int64_t totalTime, std::function<void()> onFinishAction);
  void SetStartEndTime(int64_t startTimeMs, int64_t totalTime);
  void Reset();
  void Refresh();
  double GetSecondsRemaining() const;  // Below 0 after the end.

private:
  int64_t endTimeMs = 0;
  std::function<void()> onFinished;
};

}  // namespace App::Ui
