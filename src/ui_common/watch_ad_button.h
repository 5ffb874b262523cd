#pragma once

#include <functional>
#include <string>

#include "engine/canvas/label.h"
#include "ui/button.h"

namespace App::Ads {

// How far an advertisement is that the player may watch.
enum class Status { None, Requesting, Ready, NotAvailable };

// Whoever brings advertisements answers here. Without them there is never one.
inline std::function<Status()> RewardedVideoStatus = [] { return Status::NotAvailable; };

}  // namespace App::Ads

namespace App::Ui {

// Offers something for watching an advertisement, as soon as there is one. Its screen decides what a click does.
class WatchAdButton final : public Engine::Component {
public:
  std::function<void(bool isReady)> OnStateChange;
  std::function<void()> OnNotAvailable;

  Ref<Lib::Ui::Comp::CButton> Button;      // Its own, unless the template says otherwise.
  RequiredRef<Engine::Object> PnlLoading;  // One of these three is seen.
  RequiredRef<Engine::Object> PnlContent;
  RequiredRef<Engine::Object> PnlNotAvailable;
  Ref<Engine::Label> AdMultiplierTF;
  FIELDS(Button, PnlLoading, PnlContent, PnlNotAvailable, AdMultiplierTF)

  void Initialize(bool useGrayscale);  // From here on it follows the advertisements.
  void SetActive(bool state) { isActive = state; }
  void SetReady(bool ready);
  void SetNotAvailable();
  void SetMultiplier(int multiplier);  // "3x" what the player gets for it.

  void Created() override;
  void Frame() override;

private:
  void Show(const Ref<Engine::Object>& panel, bool canWatch);

  Ads::Status videoStatus = Ads::Status::None;
  bool isActive = false;
  bool usesGrayscale = false;
};

}  // namespace App::Ui
