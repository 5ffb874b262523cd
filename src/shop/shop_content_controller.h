#pragma once

#include <any>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/canvas/scroll_view.h"
#include "shop/shop_content_loader.h"
#include "ui/main_frame.h"
#include "ui_common/shop_flow.h"

namespace App::Ui {

// The shop's scrollable page.
class ShopContentView final : public Lib::Ui::MainFrameMiddleView {
public:
  RequiredRef<Engine::Object> ShopContentPanel;  // Contains all parts of the page.
  RequiredRef<Engine::ScrollView> ScrollPanel;
  FIELDS_WITH_BASE(MainFrameMiddleView, ShopContentPanel, ScrollPanel)

  bool HoldScrollPos = false;  // If true, keeps the scroll position fixed. Set while the tutorial points at something.

  void AddCategory(Lib::Ui::Controller& panel, bool asFirstSibling);
  // Scrolls to `position`, where 1 is the top. If `position` is unset, scrolls to `category` instead. Returns false if
  // there is no such category.
  bool ScrollContent(std::optional<float> position, const std::string& category);
  // Scrolls to `category` within `duration` seconds.
  void ScrollInTime(const std::string& category, float duration, std::function<void()> onFinished);
  void EnableScroll(bool isEnabled);

  void Frame() override;

private:
  std::optional<float> FindScrollPosition(const std::string& category) const;

  std::optional<float> lastScrollOffset;
  std::string lastScrollCategory;
};

// The lobby's "ShopContent" section. Players who are sent here because they couldn't afford something start at the
// shelf they need. With a NotEnoughResFlow, they also return to where they came from after buying something from that
// shelf.
class ShopContentController final : public Lib::Ui::MainFrameMiddleController {
public:
  // The templates of the shelves, from top to bottom. The shelves are named after them.
  std::vector<Ref<Engine::Object>> Categories;
  Ref<Engine::Object> ShopPackCategoryRes;  // The template for special packs.
  Ref<Engine::Object> ShopCardRes;
  Ref<ShopPanel> OldSubsCntr, VipSubsCntr;  // The panels for the two kinds of subscriptions. Only one of them is shown.
  FIELDS(Categories, ShopPackCategoryRes, ShopCardRes, OldSubsCntr, VipSubsCntr)

  ShopContentLoader ContentLoader{*this};
  Ref<ShopPanel> SubscriptionCntr;
  bool ShopLoaded = false;
  bool IAPLoaded = false;  // True if the store has responded, even with an error.

  // Call these after a purchase.
  void OnCoinsBought();
  void OnGemsBought();
  void OnSubscriptionPurchase();
  ::Event<> CoinsBought;
  ::Event<> GemsBought;
  ::Event<> SubscriptionBought;

  // Scrolls to this category as soon as everything has been loaded and no tutorial is running.
  void SetScrollToCategory(const std::string& name) { scrollCategory = name; }
  // Called through UiMessageBox::OpenShop. `flow` contains a shared_ptr to a NotEnoughResFlow or is empty.
  static void OpenCategory(const std::string& category, const std::any& flow);
  Ref<ShopContentView> ShopView() const;

  void Load() override;
  void Refresh() override;
  void Close() override;
  void Frame() override;

private:
  void OnBought(const char* category, ::Event<>& boughtEvent);

  std::shared_ptr<NotEnoughResFlow> notEnoughFlow;
  double openedAt = 0;
  std::string scrollCategory;
};

}  // namespace App::Ui
