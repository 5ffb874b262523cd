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

// The page that one scrolls through.
class ShopContentView final : public Lib::Ui::MainFrameMiddleView {
public:
  RequiredRef<Engine::Object> ShopContentPanel;  // Holds all parts, from the top.
  RequiredRef<Engine::ScrollView> ScrollPanel;
  FIELDS_WITH_BASE(MainFrameMiddleView, ShopContentPanel, ScrollPanel)

  bool HoldScrollPos = false;  // A lesson points at something: the page stays where it was last scrolled to.

  void AddCategory(Lib::Ui::Controller& panel, bool asFirstSibling);
  // 1 is the top. False when there is no such part.
  bool ScrollContent(std::optional<float> offset, const std::string& category);
  void ScrollInTime(const std::string& category, float duration, std::function<void()> onFinished);
  void EnableScroll(bool state);

  void Frame() override;

private:
  std::optional<float> FindOffset(const std::string& category) const;

  std::optional<float> lastScrollOffset;
  std::string lastScrollCategory;
};

// The lobby's section "ShopContent". Who comes because they couldn't pay is led to the right shelf, and back when they
// have bought something there.
class ShopContentController final : public Lib::Ui::MainFrameMiddleController {
public:
  std::vector<Ref<Engine::Object>> Categories;  // Templates of the page's parts, from the top. They go by their names.
  Ref<Engine::Object> ShopPackCategoryRes;      // Of a pack, which lies above them.
  Ref<Engine::Object> ShopCardRes;
  Ref<ShopPanel> OldSubsCntr, VipSubsCntr;  // One of them is shown.
  FIELDS(Categories, ShopPackCategoryRes, ShopCardRes, OldSubsCntr, VipSubsCntr)

  ShopContentLoader ContentLoader{*this};
  Ref<ShopPanel> SubscriptionCntr;
  bool ShopLoaded = false;
  bool IAPLoaded = false;  // The store has answered, whatever it said.

  // Whoever sold something says so here.
  void OnCoinsBought();
  void OnGemsBought();
  void OnSubscriptionPurchase();
  ::Event<> CoinsBought;
  ::Event<> GemsBought;
  ::Event<> SubscriptionBought;

  // Carried out as soon as everything is there, and no lesson wants the page for itself.
  void SetScrollToCategory(const std::string& name) { scrollCategory = name; }
  // UiMessageBox::OpenShop leads here. `flow` is a shared_ptr to a NotEnoughResFlow, or nothing.
  static void OpenCategory(const std::string& category, const std::any& flow);
  Ref<ShopContentView> ShopView() const;

  void Load() override;
  void Refresh() override;
  void Close() override;
  void Frame() override;

private:
  void OnBought(const char* category, ::Event<>& bought);

  std::shared_ptr<NotEnoughResFlow> notEnoughFlow;
  double openedAt = 0;
  std::string scrollCategory;
};

}  // namespace App::Ui
