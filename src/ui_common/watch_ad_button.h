#pragma once

#include <functional>
#include <string>

#include "engine/canvas/label.h"
#include "ui/button.h"

namespace App::Ads {

// The state of the request for a rewarded video: an ad that the player can watch for a reward.
enum class Status { None, Requesting, Ready, NotAvailable };

// Returns whether an ad is available. Set by the code that provides ads.
inline std::function<Status()> RewardedVideoStatus = [] { return Status::NotAvailable; };

}  // namespace App::Ads

namespace App::Ui {

// Offers a reward for watching an ad, as soon as one is available. The screen decides what a click does.
class WatchAdButton final : public Engine::Component {
public:
  std::function<void(bool isReady)> OnStateChange;
  std::function<void()> OnNotAvailable;

  Ref<Lib::Ui::Comp::CButton> Button;      // By default, the button on the same object.
  RequiredRef<Engine::Object> PnlLoading;  // Only one of these three panels is visible.
  RequiredRef<Engine::Object> PnlContent;
  RequiredRef<Engine::Object> PnlNotAvailable;
  Ref<Engine::Label> AdMultiplierTF;
  FIELDS(Button, PnlLoading, PnlContent, PnlNotAvailable, AdMultiplierTF)

  void Initialize(bool useGrayscale);  // Starts showing whether ads are available.
  void SetActive(bool active) { isActive = active; }
  void SetReady(bool isReady);
  void SetNotAvailable();
  void SetMultiplier(int multiplier);  // Shows the multiplier of the reward, such as "3x".

  void Created() override;
  void Frame() override;

private:
  void ShowPanel(const Ref<Engine::Object>& panel, bool canWatch);

  Ads::Status videoStatus = Ads::Status::None;
  bool isActive = false;
  bool usesGrayscale = false;
};

}  // namespace App::Ui
