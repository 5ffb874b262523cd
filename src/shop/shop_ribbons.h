#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"

namespace App::Ui {

// Base class for ribbons that count down to the end of a bonus or discount. At the end, a ribbon calls `onEnd`, which
// should show the item without the bonus or discount. A ribbon can count down only once, so each offer needs a new one.
class OfferRibbon : public Engine::Component {
public:
  Ref<Engine::Label> LblTime;
  Ref<Engine::Object> PnlTime;
  FIELDS(LblTime, PnlTime)

  void OnTimeTick();
  void Created() override;

protected:
  void CountDownTo(int64_t until, std::function<void()> onEnd);  // `until` is in Unix seconds. 0 means no end.

private:
  int64_t timeStamp = 0;
  std::function<void()> onDiscountEnd;
  bool canRefresh = true;
};

// Shows the increased amount, such as "1100 coins" instead of 1000.
class RibbonBonusController final : public OfferRibbon {
public:
  RequiredRef<Engine::Label> LblBonus;
  FIELDS_WITH_BASE(OfferRibbon, LblBonus)
  void Init(const std::string& bonus, int64_t until, std::function<void()> onEnd);
};

// Shows the reduced price.
class RibbonDiscountController final : public OfferRibbon {
public:
  RequiredRef<Engine::Label> LblPrice;
  Ref<Engine::Image> ImgIcon;
  FIELDS_WITH_BASE(OfferRibbon, LblPrice, ImgIcon)
  void Init(int price, Ref<const Engine::Sprite> icon, int64_t until, std::function<void()> onEnd);
};

}  // namespace App::Ui
