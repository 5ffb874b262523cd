#pragma once

#include "shop/shop_panel.h"

namespace App::Ui {

// A shelf with daily offers. Requests new ones from the server when the day ends.
class DailyShopPanel : public ShopPanel {
public:
  RequiredRef<Engine::Label> LblTimer;
  FIELDS(LblTimer)

  void Load() override;
  void Refresh() override;
  void LanguageChanged(const std::string& locale) override;

protected:
  // Shows the current offers. Reuses the existing cards and adds more if necessary.
  virtual void CreateShopItems() = 0;

  Ref<ShopCategoryView> view;

private:
  void OnTimeTick();
  void ShowCurrentOffers();
  int64_t GetNextRefreshTime() const;  // In Unix milliseconds.

  int64_t shownRefreshTime = 0;
  bool canRefresh = true;  // False while new offers are being requested.
};

}  // namespace App::Ui
