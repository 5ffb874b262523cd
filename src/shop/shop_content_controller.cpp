#include "shop/shop_content_controller.h"

#include <algorithm>

#include "common/experimentation.h"
#include "data/user.h"
#include "engine/canvas/layout.h"
#include "engine/core/frame_time.h"
#include "engine/core/tween.h"
#include "engine/system/clock.h"
#include "services/analytics_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Engine::Rectangle;
using Lib::Ui::UiManager;

// ---------- ShopContentView

void ShopContentView::AddCategory(Lib::Ui::Controller& panel, bool asFirstSibling) {
  panel.Owner()->SetParent(ShopContentPanel, Engine::KeepTransform::Local);
  panel.Owner()->SetLocalScale(1);
  panel.Owner()->SetSiblingIndex(asFirstSibling ? 0 : INT32_MAX);
}

void ShopContentView::EnableScroll(bool isEnabled) { ScrollPanel->Vertical = isEnabled; }

// Returns the scroll position that puts this category at the top of the view: 1 is the top of the page, 0 the bottom.
std::optional<float> ShopContentView::FindScrollPosition(const std::string& category) const {
  Ref<Engine::Object> panel = category.empty() ? nullptr : ShopContentPanel->FindPath(category);
  if (!panel) return std::nullopt;
  Engine::Layout::UpdateDirty();
  const Rectangle& page = *ShopContentPanel->Get<Rectangle>();
  float top = page.Area().Max().y, hiddenHeight = page.Size().y - ScrollPanel->Viewport->Size().y;
  float distanceFromTop = top - panel->LocalPosition().y - panel->Get<Rectangle>()->Area().Max().y;
  return hiddenHeight > 0 ? std::clamp(1 - distanceFromTop / hiddenHeight, 0.f, 1.f) : 1;
}

bool ShopContentView::ScrollContent(std::optional<float> position, const std::string& category) {
  lastScrollOffset = position;
  lastScrollCategory = category;
  std::optional<float> newPosition = position ? position : FindScrollPosition(category);
  if (newPosition) ScrollPanel->SetVerticalPosition(*newPosition);
  return newPosition.has_value();
}

void ShopContentView::ScrollInTime(const std::string& category, float duration, std::function<void()> onFinished) {
  lastScrollCategory = category;
  std::optional<float> position = FindScrollPosition(category);
  if (!position) return;
  bool wasScrollable = std::exchange(ScrollPanel->Vertical, false);
  auto setPosition = [this](float newPosition) {
    ScrollPanel->Vertical = true;  // The position can only be changed while scrolling is enabled.
    ScrollPanel->SetVerticalPosition(newPosition);
    ScrollPanel->Vertical = false;
  };
  Engine::Animate<float>(this, ScrollPanel->NormalizedPosition().y, *position, duration, setPosition)
      ->With(Engine::Ease::OutCubic)
      .Then([this, wasScrollable, onFinished] {
        ScrollPanel->Vertical = wasScrollable;
        if (onFinished) onFinished();
      });
}

void ShopContentView::Frame() {
  // Pass a copy, because ScrollContent changes `lastScrollCategory`.
  if (HoldScrollPos) ScrollContent(lastScrollOffset, std::string(lastScrollCategory));
}

// ---------- ShopContentController

Ref<ShopContentView> ShopContentController::ShopView() const { return Get<ShopContentView>(); }

void ShopContentController::Load() {
  double startTime = Engine::Clock::RealSeconds();
  ShopLoaded = IAPLoaded = false;
  openedAt = Engine::Time.Now;
  bool isVip = Player().HasFeature(Experimentation::VipSubscription);
  SubscriptionCntr = isVip ? VipSubsCntr : OldSubsCntr;
  for (const Ref<ShopPanel>& panel : {OldSubsCntr, VipSubsCntr}) {
    if (panel) panel->Owner()->SetActive(panel == SubscriptionCntr);
  }
  if (SubscriptionCntr) {
    SubscriptionCntr->InjectUiContext(Context);
    SubscriptionCntr->Shop = this;
    SubscriptionCntr->Load();
  }
  ContentLoader.Load();
  ShopLoaded = true;
  View->InitQuitButton([this] { Context->WindowManager->OpenWindow(KvUiConfig::Window::QuitWindow); });
  AnalyticsManager::Instance().TrackShopLoadTime(float(Engine::Clock::RealSeconds() - startTime));
}

void ShopContentController::Refresh() {
  ShopLoaded = IAPLoaded = false;
  openedAt = Engine::Time.Now;
  AnalyticsManager::Instance().Track(AnalyticsEvent::shop_opened);
  if (SubscriptionCntr) SubscriptionCntr->Refresh();
  ContentLoader.Refresh();
  ShopLoaded = true;
  View->ActivateQuitButton(true);
}

void ShopContentController::Close() {
  View->ActivateQuitButton(false);
  // Reset the flow first, because OnClose may open the shop again with another one.
  auto flow = std::exchange(notEnoughFlow, nullptr);
  if (flow && flow->OnClose) flow->OnClose();
}

static bool IsTutorialRunning() {
  const auto& tutorial = UiManager::Current()->Tutorial;
  return tutorial && tutorial->IsLessonActive();
}

// Scrolls to the requested category once everything has been loaded.
void ShopContentController::Frame() {
  constexpr double maxWait = 2;  // In seconds. The store may take half a minute to report an error.
  bool isReady = ShopLoaded && (IAPLoaded || Engine::Time.Now - openedAt > maxWait);
  if (scrollCategory.empty() || IsTutorialRunning()) return;
  bool isScrolling = ShopView()->ScrollPanel->Velocity != Vector2();
  if (isScrolling) return scrollCategory.clear();  // Don't interfere with the player's own scrolling.
  bool hasScrolled = isReady && ShopView()->ScrollContent({}, scrollCategory);
  if (hasScrolled) scrollCategory.clear();
}

void ShopContentController::OnBought(const char* category, ::Event<>& boughtEvent) {
  if (notEnoughFlow && notEnoughFlow->Category == category) {
    auto flow = std::exchange(notEnoughFlow, nullptr);
    if (flow->OnSuccess) flow->OnSuccess();
  }
  boughtEvent();
}
void ShopContentController::OnCoinsBought() { OnBought("CoinsShopCategory", CoinsBought); }
void ShopContentController::OnGemsBought() { OnBought("GemsShopCategory", GemsBought); }

void ShopContentController::OnSubscriptionPurchase() {
  if (SubscriptionCntr) SubscriptionCntr->OnSubscriptionPurchase();
  ContentLoader.OnSubscriptionPurchase();
  SubscriptionBought();
}

// Opens the shop at this category. If the player couldn't afford something, `flowParam` can contain a NotEnoughResFlow,
// which describes how they get back.
void ShopContentController::OpenCategory(const std::string& category, const std::any& flowParam) {
  auto* flow = std::any_cast<std::shared_ptr<NotEnoughResFlow>>(&flowParam);
  UiManager& ui = *UiManager::Current();
  Ref<Lib::Ui::MainFrameController> frame = ui.GetController<Lib::Ui::MainFrameController>();
  if (!frame) return;
  // Only these windows are closed below, because the tutorial may open another one when the shop appears.
  std::vector<Ref<Lib::Ui::WindowController>> openWindows = ui.WindowManager.Windows();
  std::function<void()> returnAction;  // Returns from the shop to the topmost window that has a ReturnAction.
  for (const Ref<Lib::Ui::WindowController>& window : openWindows) {
    if (auto action = window ? window->ReturnAction() : nullptr) returnAction = action;
  }
  frame->SetButtonActive("Shop");
  auto* shop = Engine::Cast<ShopContentController>(frame->GetMiddleContent().Get());
  if (!shop) return;  // The shop didn't open: the player can't leave the cards section until the team is full.
  if (flow) {
    (*flow)->Category = category;
    shop->notEnoughFlow = *flow;
  }
  ui.WindowManager.CloseWindows(openWindows, flow ? (*flow)->OpenFromWindows : std::vector<std::string>());
  if (returnAction) frame->ShowReturnBar(returnAction);
  // Scroll immediately, to avoid briefly showing the top of the page.
  if (!IsTutorialRunning()) shop->ShopView()->ScrollContent({}, category);
  shop->SetScrollToCategory(category);  // Scroll again when everything has been loaded.
}

}  // namespace App::Ui
