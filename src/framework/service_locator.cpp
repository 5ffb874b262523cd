#include "framework/service_locator.h"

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

}  // namespace Kelvar
