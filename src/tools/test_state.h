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

// What one step leaves for a later one, by name. It outlives restarts.
namespace TransitionData {
bool SaveData(const std::string& name, std::any data);  // False when there is one already, which stays.
const std::any* LoadData(const std::string& name);      // None when there is none.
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

// One step of a scenario: it does or tests something in the running game and says by a trigger how that went. The
// scenario knows which step comes then.
class State : public Engine::Component {
public:
  virtual std::string Name() const;                           // "App.Ts.NetWinBattle", if it has no better one.
  virtual bool Supports(std::string_view trigger) const = 0;  // Besides "fail" and "internal_error".
  virtual void OnEnter() = 0;
  virtual void OnUpdate() {}  // Every frame while its turn lasts.
  virtual void OnExit() {}

  const std::string& Info() const { return info; }  // What it is doing.

protected:
  void SetInfo(std::string text);
  void TriggerTransition(const std::string& trigger);
  void Fail(const std::string& error);  // Ends the scenario.

  void SaveData(const std::string& name, std::any data);
  template <class T>
  T TakeData(const std::string& name) {
    return std::any_cast<T>(PopAny(name));
  }

  TestScenario& Scenario() const;

private:
  std::any PopAny(const std::string& name);
  template <class Exception>
  [[noreturn]] void FailInternally(const std::string& error);  // The scenario itself is wrong.

  std::string info;
};

// A step that does something, and says "finish".
class Command : public State {
public:
  float Delay = 0;  // Seconds of game time before it acts.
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

// One that asks the server. It waits for a player who is signed in. A restart can swallow the answer, but not what was
// asked: that reaches the server with the next start.
class NetCommand : public Command {
public:
  float NetDelay = 5;
  FIELDS_WITH_BASE(Command, NetDelay)

protected:
  void Perform() final;
  void Update() override;
  void Release() override { isWaiting = false; }
  float TimeToWait() const override { return Delay + NetDelay; }

  virtual void SendRequest() = 0;
  virtual void OnResponseLost() { Finish(); }

  // The answer's handler. A refusal ends the scenario.
  template <class Response>
  std::function<void(const Response&)> MakeHandler(std::function<void(const Response&)> go) {
    Listen();
    return [self = Ref<NetCommand>(this), go = std::move(go)](const Response& response) {
      if (!self || !self->isWaiting) return;
      self->isWaiting = false;
      if (response.Success()) go(response);
      else self->Fail(response.Message);
    };
  }

private:
  void Listen();  // For a refusal, too: mostly it comes as no answer.

  Ref<Root> subscribedRoot;
  bool isWaiting = false;
};

// A step that looks at something, and says "true" or "false".
class Condition : public State {
public:
  float Delay = 0;
  bool IsAssert = false;  // "False" ends the scenario.
  bool Reverse = false;
  FIELDS(Delay, IsAssert, Reverse)

  bool Supports(std::string_view trigger) const override { return trigger == "true" || trigger == "false"; }
  void OnEnter() override;

protected:
  virtual bool CustomOnTrue() = 0;

private:
  void Perform();
};

// Says true once in a while, in game time.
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
