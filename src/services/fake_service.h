#pragma once

#include "framework/service_locator.h"
#include "services/fake_services.h"

namespace App {

// What each of the doubles begins with: it plays its house by the script of the Doubles beside it.
template <class Service>
class FakeService : public Kelvar::AServiceManager<Service> {
public:
  void Created() override {  // It is found only when it knows who plays it.
    fakes = this->template Get<FakeServices>();
    Kelvar::AServiceManager<Service>::Created();
  }

protected:
  Ref<FakeServices> fakes;
};

void AddFakeAds(Engine::Object& house);
void AddFakeStore(Engine::Object& house);

}  // namespace App
