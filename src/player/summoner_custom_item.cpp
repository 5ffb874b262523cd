/*
 * Fills one wardrobe cell with either a piece of gear or a body and reports clicks on it. Each of
 * the two Init overloads chooses the picture and the name, then ends in SetUp, which stores the
 * definition and the click handler, clears the selection and calls Refresh. Refresh works from the
 * stored definition, so it can be called again on its own when ownership changes, but only after
 * an Init.
 */
#include "player/summoner_custom_item.h"

#include "data/globals.h"
#include "data/user.h"
#include "engine/canvas/rectangle.h"
#include "res/async_resource_factory.h"
#include "res/resource_manager.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::UiManager;

void SummonerCustomItemCntr::Created() {
  if (!BtnSelect) BtnSelect = Get<Lib::Ui::Comp::CButton>();
  BtnSelect->Clicked.Add(this, [this] {
    // The handler is looked up at the time of the click, so this one listener serves whichever
    // handler SetUp stored last. An empty handler makes the click do nothing.
    if (clickHandler) clickHandler(*this);
  });
}

void SummonerCustomItemCntr::Init(const Db::SummonerGearDefinition& def, Ref<const Engine::Sprite> icon, Color color,
                                  bool owned, OnClick onClick) {
  Ref<const Engine::Sprite> gearIcon;
  if (!def.Icon.empty())
    gearIcon =
        Lib::Res::ResourceManager::Current()->Load<const Engine::Sprite>("Sprites/CustomisationIcons/" + def.Icon);
  // The caller's icon also steps in when the gear names an icon but loading it gives null. The
  // caller's colour tints only that fallback, while the gear's own icon is drawn in plain white,
  // which leaves its colours unchanged.
  ImgIcon->SetSprite(gearIcon ? gearIcon : icon);
  ImgIcon->Color = gearIcon ? Color{1, 1, 1, 1} : color;
  PortraitContainer->SetActive(false);
  LblName->Owner()->SetActive(false);
  SetUp(def, owned, std::move(onClick));
}

static bool IsBaseBody(const std::string& id) {
  return id == Db::Globals::SummonerMale || id == Db::Globals::SummonerFemale;
}

static std::string GetBodyName(const std::string& bodyId) {
  const Usr::User& player = Player();
  if (IsBaseBody(bodyId)) return TextUtils::GetOwnName(player.Profile.Name);
  return TextUtils::GetSummonerName(player.Data, bodyId);
}

void SummonerCustomItemCntr::Init(const Db::SummonerGearDefinition& body, bool owned, OnClick onClick) {
  AsyncResourceFactory& factory = *Game().AsyncFactory;
  bool hasPortrait = IsBaseBody(body.ID);
  PortraitContainer->SetActive(hasPortrait);
  ImgIcon->Owner()->SetActive(!hasPortrait);
  ImgIcon->Get<Engine::Rectangle>()->Fill({.Left = 16, .Bottom = 36, .Right = 16, .Top = 44});  // Below the name.
  constexpr bool isPlayer = true;
  if (hasPortrait) factory.CreateSummonerPortrait(PortraitContainer, isPlayer, body.ID);
  else
    factory.GetProfileIcon(
        body.ID,
        [icon = ImgIcon](Ref<const Engine::Sprite> face) {
          // The face may arrive after the cell is gone, so the captured reference is tested before
          // use.
          if (icon) icon->SetSprite(face);
        },
        ImgIcon);
  LblName->Owner()->SetActive(true);
  LblName->SetText(GetBodyName(body.ID));
  SetUp(body, owned, std::move(onClick));
}

void SummonerCustomItemCntr::SetUp(const Db::SummonerGearDefinition& def, bool owned, OnClick onClick) {
  gear = def;
  clickHandler = std::move(onClick);
  BtnSelect->SetName("Btn_" + def.ID);
  Select(false);
  Refresh(owned);
}

void SummonerCustomItemCntr::Refresh(bool owned) {
  // An item without a price in either currency is treated like an owned one: no price panel and
  // the common style.
  bool isFree = gear.SC == 0 && gear.HC == 0;
  PnlOwned->SetActive(owned || isFree);
  PnlPrice->SetActive(!owned && !isFree);
  // Gems win if both prices are set: with HC 20 and SC 500, the cell shows 20 and the gem.
  ImgPriceIcon->SetSprite(gear.HC >= 1 ? ImgGem : ImgCoin);
  LblPrice->SetText(TextUtils::GetNumberWithSpacing(gear.HC >= 1 ? gear.HC : gear.SC));
  constexpr int epicPrice = 1200;  // In coins.
  const char* style = "card rare";
  // The order of the tests matters, as ownership hides the price tier and a gem price outranks any
  // coin price. Among items sold for coins, 1199 stays rare and 1200 becomes epic.
  if (owned || isFree) style = "card common";
  else if (gear.HC >= 1) style = "card legendary";
  else if (gear.SC >= epicPrice) style = "card epic";
  if (Ref<Engine::Image> background = Get<Engine::Image>()) background->SetStyle(style);
}

void SummonerCustomItemCntr::Select(bool state) {
  isSelected = state;
  ImgSelected->SetActive(state);
}

}  // namespace App::Ui
