#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"

namespace App::Ui {

// A ribbon that counts down to the end of an offer and then tells whoever showed it, who draws the thing without. It
// does so once: a new offer takes a new ribbon.
class OfferRibbon : public Engine::Component {
public:
  Ref<Engine::Label> LblTime;
  Ref<Engine::Object> PnlTime;
  FIELDS(LblTime, PnlTime)

  void OnTimeTick();
  void Created() override;

protected:
  void Count(int64_t until, std::function<void()> onEnd);  // In Unix seconds; 0 is for ever.

private:
  int64_t timeStamp = 0;
  std::function<void()> onDiscountEnd;
  bool canRefresh = true;
};

// "1100 coins" instead of 1000.
class RibbonBonusController final : public OfferRibbon {
public:
  RequiredRef<Engine::Label> LblBonus;
  FIELDS_WITH_BASE(OfferRibbon, LblBonus)
  void Init(const std::string& bonus, int64_t until, std::function<void()> onEnd);
};

// The lower price.
class RibbonDiscountController final : public OfferRibbon {
public:
  RequiredRef<Engine::Label> LblPrice;
  Ref<Engine::Image> ImgIcon;
  FIELDS_WITH_BASE(OfferRibbon, LblPrice, ImgIcon)
  void Init(int price, Ref<const Engine::Sprite> icon, int64_t until, std::function<void()> onEnd);
};

}  // namespace App::Ui
