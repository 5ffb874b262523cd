#pragma once

#include "framework/service_locator.h"
#include "services/fake_services.h"

namespace App {

// The base class of all fakes. The FakeServices component on the same object responds to their calls.
template <class Service>
class FakeService : public Kelvar::AServiceManager<Service> {
public:
  // Sets `fakes` before the base class registers the service, because the game may use the service immediately.
  void Created() override {
    fakes = this->template Get<FakeServices>();
    Kelvar::AServiceManager<Service>::Created();
  }

protected:
  Ref<FakeServices> fakes;
};

void AddFakeAds(Engine::Object& services);
void AddFakeStore(Engine::Object& services);

}  // namespace App
