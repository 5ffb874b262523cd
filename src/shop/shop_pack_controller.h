#pragma once

#include <functional>
#include <string>

#include "shop/shop_content_loader.h"
#include "shop/shop_pack_view.h"

namespace App::Ui {

// A pack that the server offers this player, usually for a limited time. Shown as a poster on the shop page.
// Tapping the poster opens the window that sells the pack.
class ShopPackController final : public ShopPanel {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnWhole;
  Ref<Lib::Ui::Comp::CButton> BtnInfo;
  RequiredRef<Engine::Label> LblTimer;
  Ref<Engine::Label> LblTitle;
  RequiredRef<Engine::Object> ContentParent;
  Ref<Engine::Object> NetLoadingGo;  // Shown until the image has been loaded.
  FIELDS(BtnWhole, BtnInfo, LblTitle, LblTimer, ContentParent, NetLoadingGo)

  void Show(ShopContentLoader::Pack offer);
  const ShopContentLoader::Pack& Pack() const { return pack; }

  void OnIAPLoaded() override;
  void OnTimeTick();
  void LanguageChanged(const std::string& locale) override;
  void Created() override;
  void Destroyed() override;

private:
  void CreateOffer();
  void InitPackViewData();
  void OnPackClick();

  ShopContentLoader::Pack pack;
  Ref<Engine::Object> content;
  std::string localizedPrice;
};

}  // namespace App::Ui
