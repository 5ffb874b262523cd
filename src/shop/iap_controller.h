#pragma once

#include "base/ref.h"

namespace App {

// Purchases for money. There is no store yet that could sell anything, so nothing ever waits to be delivered.
class IapController : public Tracked {
public:
  void Init() {}      // The player is known: what can be bought is looked up.
  void Start() {}     // The lobby is open: what was paid for is delivered from now on.
  void OnResume() {}  // The player may come from the store.
  void OnDestroy() {}
};

}  // namespace App
