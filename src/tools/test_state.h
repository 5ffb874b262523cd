#pragma once

#include <any>
#include <functional>
#include <string>
#include <string_view>

#include "base/fields.h"
#include "engine/core/frame_time.h"
#include "engine/core/object.h"
#include "startup/root.h"

namespace App {
class TestScenario;
}

// The steps of test scenarios.
namespace App::Ts {

// Named values that a step saves for a later step. They survive restarts.
namespace TransitionData {
// Saves a value. Returns false and keeps the old value if the name is already in use.
bool SaveData(const std::string& name, std::any data);
const std::any* LoadData(const std::string& name);  // Returns null if there is no such value.
bool RemoveData(const std::string& name);
void Clear();
}  // namespace TransitionData

struct CommandFailedException : Error {
  using Error::Error;
};
struct NotSupportedTransitionException : Error {
  using Error::Error;
};
struct TransitionDataException : Error {
  using Error::Error;
};

// A step of a scenario. Does or checks something in the running game, and then reports the result with a trigger. The
// scenario defines which step follows.
class State : public Engine::Component {
public:
  virtual std::string Name() const;  // By default, the name of the class, such as "App.Ts.NetWinBattle".
  // Returns true if the step can send this trigger. Not used for "fail" and "internal_error", which all steps can send.
  virtual bool Supports(std::string_view trigger) const = 0;
  virtual void OnEnter() = 0;
  virtual void OnUpdate() {}  // Called every frame while this is the current step.
  virtual void OnExit() {}

  const std::string& Info() const { return info; }  // What the step is doing.

protected:
  void SetInfo(std::string text);
  void TriggerTransition(const std::string& trigger);
  void Fail(const std::string& error);  // Ends the scenario.

  void SaveData(const std::string& name, std::any data);
  template <class T>
  T TakeData(const std::string& name) {
    return std::any_cast<T>(TakeAny(name));
  }

  TestScenario& Scenario() const;

private:
  std::any TakeAny(const std::string& name);
  template <class Exception>
  [[noreturn]] void FailInternally(const std::string& error);  // Throws. For mistakes in the scenario itself.

  std::string info;
};

// A step that does something and then triggers "finish".
class Command : public State {
public:
  float Delay = 0;  // Seconds of game time before the command runs.
  FIELDS(Delay)

  bool Supports(std::string_view trigger) const override { return trigger == "finish"; }
  void OnEnter() override;
  void OnUpdate() override { Update(); }
  void OnExit() override { Release(); }

protected:
  virtual void Perform() {}
  virtual void Update() {}
  virtual void Release() {}
  virtual float TimeToWait() const { return Delay; }
  void Finish() { TriggerTransition("finish"); }
};

// A command that sends a request to the server once the player is signed in. If the game restarts, the response can be
// lost and, if the action is Transient, so can the request.
class NetCommand : public Command {
public:
  float NetDelay = 5;  // Additional seconds of game time before the request.
  FIELDS_WITH_BASE(Command, NetDelay)

protected:
  void Perform() final;
  void Update() override;
  void Release() override { isWaiting = false; }
  float TimeToWait() const override { return Delay + NetDelay; }

  virtual void SendRequest() = 0;
  virtual void OnResponseLost() { Finish(); }

  // Returns a handler for the response. The scenario fails if the server rejects the request.
  template <class Response>
  std::function<void(const Response&)> MakeHandler(std::function<void(const Response&)> onSuccess) {
    StartListening();
    return [self = Ref<NetCommand>(this), onSuccess = std::move(onSuccess)](const Response& response) {
      if (!self || !self->isWaiting) return;
      self->isWaiting = false;
      if (response.Success()) onSuccess(response);
      else self->Fail(response.Message);
    };
  }

private:
  // Subscribes to network errors, because the server usually rejects a request with an error instead of a response.
  void StartListening();

  Ref<Root> subscribedRoot;
  bool isWaiting = false;
};

// A step that checks something and then triggers "true" or "false".
class Condition : public State {
public:
  float Delay = 0;
  bool IsAssert = false;  // If true, the scenario fails if the result is false.
  bool Reverse = false;   // If true, the result is inverted.
  FIELDS(Delay, IsAssert, Reverse)

  bool Supports(std::string_view trigger) const override { return trigger == "true" || trigger == "false"; }
  void OnEnter() override;

protected:
  virtual bool CustomOnTrue() = 0;

private:
  void Perform();
};

// Measures regular intervals of game time. Update returns true once for each interval.
class Timer {
public:
  explicit Timer(float checkInterval) : checkInterval(checkInterval) {}
  bool Update();
  float Remaining() const;

private:
  double checkInterval;
  double lastTime = Engine::Time.Now;
};

}  // namespace App::Ts
