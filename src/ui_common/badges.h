#pragma once

#include <cstdint>
#include <functional>

#include "engine/canvas/label.h"
#include "engine/core/object.h"

namespace App::Ui {

// A red badge with a number, for example on a button that leads to something new. Put it on an object of its own,
// because it hides its object if the number is 0. Derived classes can determine the number themselves.
class NotificationIconBase : public Engine::Component {
public:
  void Show(int count);
  void Created() override;  // Overrides have to call this.

private:
  Ref<Engine::Label> lblCount;
};

// Hides its object at a given time, for example when an event ends.
class ObjectTimeDeactivator final : public Engine::Component {
public:
  // Shows the object until this time (in Unix milliseconds). -1 for no limit.
  static void CreateDeactivator(int64_t deactivationTimeMs, Engine::Object& object);
  void Frame() override;

private:
  int64_t deactivationTimeMs = -1;
};

// Shows a countdown on a label and updates it once per second.
class OpenTimer final : public Engine::Component {
public:
  RequiredRef<Engine::Label> TextField;
  FIELDS(TextField)

  // Counts down to `startTimeMs` (in Unix milliseconds) plus `totalTime` (in milliseconds). After that, calls
  // `onFinishAction` once per second until Reset is called.
  void Init(int64_t startTimeMs, int64_t totalTime, std::function<void()> onFinishAction);
  void SetStartEndTime(int64_t startTimeMs, int64_t totalTime);
  void Reset();
  void Refresh();
  double GetSecondsRemaining() const;  // Negative after the end.

private:
  int64_t endTimeMs = 0;
  std::function<void()> onFinished;
};

}  // namespace App::Ui
