#include "framework/service_locator.h"

#include "engine/system/log.h"

namespace Kelvar {

namespace {

Ref<AGame> instance;

}  // namespace

Ref<AGame> AGame::Instance() { return instance; }

void AGame::Created() {
  if (instance && !(instance == this)) instance->Destroy();
  instance = this;
  Owner()->Keep();
}

void AGame::Destroyed() {
  if (instance == this) instance = nullptr;
  services.clear();
}

void AGame::Register(std::type_index type, Entry entry) {
  services[type] = entry;
  for (const auto& call : std::exchange(waitingCalls[type], {})) call(entry.service);
}

bool AGame::Unregister(std::type_index type, void* service) {
  auto found = services.find(type);
  if (found == services.end() || found->second.service != service) return false;
  services.erase(found);
  return true;
}

AGame::EOFCall AGame::MakeEOFCall(Event<>& signal) {
  return {.target = &signal, .call = [](void* target) { (*static_cast<Event<>*>(target))(); }};
}

void AGame::AddEOFSignal(Event<>& signal, const Tracked& owner) {
  EOFCall call = MakeEOFCall(signal);
  call.owner = LifetimeToken(&owner);
  if (instance) instance->AddEOFCall(instance->eofSignals, call);
}

bool AGame::RemoveEOFSignal(Event<>& signal) {
  return instance && RemoveEOFCall(instance->eofSignals, MakeEOFCall(signal));
}

bool AGame::ContainsEOFSignal(Event<>& signal) {
  return instance && std::ranges::count(instance->eofSignals, MakeEOFCall(signal)) > 0;
}

void AGame::AddEOFCall(std::vector<EOFCall>& calls, const EOFCall& call) {
  if (std::ranges::count(calls, call) == 0) calls.push_back(call);
  if (!endOfFrameRoutine.IsRunning()) endOfFrameRoutine = Engine::Run(this, RunAtEndOfFrame());
}

// Clears the entry instead of erasing it, because RunEOFCalls may be iterating over the list.
bool AGame::RemoveEOFCall(std::vector<EOFCall>& calls, const EOFCall& call) {
  auto found = std::ranges::find(calls, call);
  if (found == calls.end()) return false;
  *found = {};
  return true;
}

Engine::Coroutine AGame::RunAtEndOfFrame() {
  do {
    co_await Engine::EndOfFrame();
    RunEOFCalls(eofSignals);
    RunEOFCalls(eofCallbacks);
  } while (!eofSignals.empty());  // Signals added by callbacks are raised at the end of the next frame.
}

// Also runs calls that are added during the loop. The list isn't cleared until the end: AddEOFCall ignores calls that
// are already in the list, so a call that adds itself again doesn't cause an infinite loop.
void AGame::RunEOFCalls(std::vector<EOFCall>& calls) {
  for (size_t i = 0; i < calls.size(); i++) {
    EOFCall pending = calls[i];
    bool isOwnerDestroyed = pending.owner.IsSet() && pending.owner.IsOver();
    if (pending.call && !isOwnerDestroyed)
      Engine::RunGuarded("a call at the end of the frame", [&] { pending.call(pending.target); });
  }
  calls.clear();
}

}  // namespace Kelvar
