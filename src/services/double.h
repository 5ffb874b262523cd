#pragma once

#include "framework/service_locator.h"
#include "services/doubles.h"

namespace App {

// What each of the doubles begins with: it plays its house by the script of the Doubles beside it.
template <class Service>
class Double : public Kelvar::AServiceManager<Service> {
public:
  void Created() override {  // It is found only when it knows who plays it.
    doubles = this->template Get<Doubles>();
    Kelvar::AServiceManager<Service>::Created();
  }

protected:
  Ref<Doubles> doubles;
};

void AddAdsDouble(Engine::Object& house);
void AddStoreDouble(Engine::Object& house);

}  // namespace App
