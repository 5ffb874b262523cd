#pragma once

#include <functional>
#include <string>

#include "base/color.h"
#include "data/shop_records.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "ui/button.h"

namespace App::Ui {

// An item in the wardrobe, either gear or a body. Shows its image and price.
class SummonerCustomItemCntr final : public Engine::Component {
public:
  using OnClick = std::function<void(SummonerCustomItemCntr&)>;

  Ref<Lib::Ui::Comp::CButton> BtnSelect;  // Defaults to the button on the same object.
  RequiredRef<Engine::Image> ImgIcon;
  RequiredRef<Engine::Object> PortraitContainer;
  RequiredRef<Engine::Label> LblName;
  RequiredRef<Engine::Object> PnlOwned;
  RequiredRef<Engine::Object> PnlPrice;
  RequiredRef<Engine::Label> LblPrice;
  RequiredRef<Engine::Image> ImgPriceIcon;
  Ref<const Engine::Sprite> ImgCoin, ImgGem;
  RequiredRef<Engine::Object> ImgSelected;
  FIELDS(BtnSelect, ImgIcon, PortraitContainer, LblName, PnlOwned, PnlPrice, LblPrice, ImgPriceIcon, ImgCoin, ImgGem,
         ImgSelected)

  // `icon` and `color` are used if the gear has no icon of its own.
  void Init(const Db::SummonerGearDefinition& def, Ref<const Engine::Sprite> icon, Color color, bool owned,
            OnClick onClick);
  void Init(const Db::SummonerGearDefinition& body, bool owned, OnClick onClick);
  void Refresh(bool owned);
  void Select(bool state);
  bool Selected() const { return isSelected; }
  const Db::SummonerGearDefinition& GearDef() const { return gear; }

  void Created() override;

private:
  void SetUp(const Db::SummonerGearDefinition& def, bool owned, OnClick onClick);

  Db::SummonerGearDefinition gear;
  OnClick clickHandler;
  bool isSelected = false;
};

}  // namespace App::Ui
