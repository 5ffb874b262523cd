#pragma once

#include "shop/shop_panel.h"

namespace App::Ui {

// A shelf whose things are new every day. When the day is over it asks the server for the next ones.
class DailyShopPanel : public ShopPanel {
public:
  RequiredRef<Engine::Label> LblTimer;
  FIELDS(LblTimer)

  void Load() override;
  void Refresh() override;
  void LanguageChanged(const std::string& locale) override;

protected:
  // Puts what the player is offered now on the cards that there are, and on new ones.
  virtual void CreateShopItems() = 0;

  Ref<ShopCategoryView> view;

private:
  void OnTimeTick();
  void ShowNew();
  int64_t GetNextRefreshTime() const;  // In Unix milliseconds.

  int64_t shownRefreshTime = 0;
  bool canRefresh = true;  // Else the server is being asked.
};

}  // namespace App::Ui
