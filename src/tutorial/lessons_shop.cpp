/*
 * Scrolls the open shop to its free items and highlights them: either the chest alone, or the
 * card, chest, coins and gems in turn. OpenCategory has to succeed first, because it sets the
 * shopView that the other steps dereference. In the longer lesson, the event of a collected item
 * leads to a scroll, and the callback of that scroll highlights the next item.
 */
#include "base/if_alive.h"
#include "data/globals.h"
#include "data/user.h"
#include "shop/shop_card_controller.h"
#include "shop/shop_content_controller.h"
#include "tutorial/conditions.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

// Tutorial lessons about the free items in the shop.
namespace App::Tut::Lessons {

using Lib::Ui::UiManager;
namespace Windows = Ui::KvUiConfig::Window;

namespace {

constexpr auto OffersCategory = "OffersShopCategory", ChestCategory = "ChestShopCategory",
               CoinsCategory = "CoinsShopCategory", GemsCategory = "GemsShopCategory";

const Db::Globals& GetGlobals() { return Player().Data.Globals; }

// Scrolls the shop to a category with a free item, and keeps it there.
class ShopLesson : public LessonScript {
public:
  using LessonScript::LessonScript;

protected:
  // Scrolls the shop to this category. Returns false if the shop isn't open.
  bool OpenCategory(const char* category) {
    CancelVersusWindow();
    Ref<Lib::Ui::MainFrameController> frame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
    auto* shop = frame ? Engine::Cast<Ui::ShopContentController>(frame->GetMiddleContent().Get()) : nullptr;
    if (!shop) return false;
    shopView = shop->ShopView();
    shopView->ScrollContent({}, category);
    // Part runs this cleanup both when the lesson ends and when it is reset, which releases the
    // hold that HighlightItem puts on the scroll position. It has its own reference to the view
    // and tests it, because the shop may be gone by then.
    lesson.AddCleanup([shopView = shopView] {
      if (!shopView) return;
      shopView->HoldScrollPos = false;
      shopView->EnableScroll(true);
    });
    return true;
  }

  void HighlightItem(const std::string& name, const char* text) {
    shopView->HoldScrollPos = true;
    Highlight({.Name = name, .WithoutMask = true, .Glow = "TutorialCardGlow"});
    if (!Target()) return Abort();  // The item isn't offered today.
    // If the highlighted object has no card among its parents, the check for a free item is
    // skipped and the caption is still shown.
    Ref<Ui::ShopCardController> card = Target()->FindInParents<Ui::ShopCardController>();
    if (card && !card->Data.IsFree) return Abort();  // The player has already taken it. It will be free again later.
    ShowCaption(text);
    lesson.AddCleanup([card] {
      if (card) card->Refresh();
    });
  }

  // Clears the previous item's highlight and caption, then locks the buttons until the scroll is
  // over. Only then does the next step run, so it can highlight an item in the category that has
  // just been reached.
  void ScrollTo(const char* category, Step next) {
    RemoveHighlight();
    CloseCaption();
    LockButtons();
    // HighlightItem set this hold for the previous item, and sets it again for the next one.
    shopView->HoldScrollPos = false;
    constexpr float duration = 1;
    auto onScrolled = [this, next = std::move(next)] {
      UnlockButtons();
      next();
    };
    // The lesson can end during this second, and the callback uses the script, so it is bound to
    // the script's lifetime.
    shopView->ScrollInTime(category, duration, IfAlive(this, onScrolled));
  }

  Ref<Ui::ShopContentView> shopView;
};

class FreeChestLesson final : public ShopLesson {
public:
  using ShopLesson::ShopLesson;
  void Begin() {
    if (OpenCategory(ChestCategory)) HighlightItem(GetGlobals().FreeChestId, "STR_TUT_FREE_CHEST");
    else Abort();
  }
};

// Leads the player to the free card, chest, coins and gems, one after the other.
class FreeItemsLesson final : public ShopLesson {
public:
  using ShopLesson::ShopLesson;
  void Begin() {
    if (!OpenCategory(OffersCategory)) return Abort();
    HighlightItem("FreeOfferCard", "STR_TUT_FREE_CARD");
    When({"ActionFinished", "FreeCardCollected"}, [this] {
      RemoveHighlight();
      CloseCaption();
      // ScrollTo locks the buttons too, but only 1.2 seconds later. Without this lock, the player
      // could tap something else during the wait.
      LockButtons();
      Engine::CoroutineHandle continuation = Engine::Run(UiManager::Current(), ContinueToChest());
      // The coroutine runs on the UiManager, not on the lesson, and uses this script after its
      // wait. It therefore has to be stopped when the lesson ends or is reset.
      lesson.AddCleanup([continuation]() mutable { continuation.Stop(); });
    });
  }

private:
  Engine::Coroutine ContinueToChest() {
    co_await Engine::Seconds(1.2F);  // Wait for the card name animation.
    ScrollTo(ChestCategory, [this] { OfferChest(); });
  }
  void OfferChest() {
    HighlightItem(GetGlobals().FreeChestId, "STR_TUT_FREE_CHEST");
    When({"ActionFinished", "FreeChestCollected"}, [this] {
      RemoveHighlight();
      CloseCaption();
      // Collecting the chest opens the way to a reward window, so the shop scrolls on only after
      // that window has closed.
      When({"WindowCloseFinisihed", Windows::ChestRewardWindow},
           [this] { ScrollTo(CoinsCategory, [this] { OfferCoins(); }); });
    });
  }
  void OfferCoins() {
    HighlightItem(GetGlobals().FreeCoinsId, "STR_TUT_FREE_COINS");
    // The click removes the highlight at once, while the next step waits for the separate event
    // that reports the coins as collected.
    When({"Click", GetGlobals().FreeCoinsId}, [this] {
      RemoveHighlight();
      CloseCaption();
    });
    When({"ActionFinished", "FreeCoinsCollected"}, [this] {
      auto offerGems = [this] {
        // No further step is registered after the gems, because a click on them is the end trigger
        // set in ShopFreeItems.
        ScrollTo(GemsCategory, [this] { HighlightItem(GetGlobals().FreeAndroidGemsId, "STR_TUT_FREE_GEMS"); });
      };
      // If the ad window has already closed, its close event is over and waiting for it would
      // stall the lesson, so the gems are offered directly.
      if (UiManager::Current()->WindowManager.IsOpen(Windows::ShopWatchAdWindow))
        When({"WindowCloseFinisihed", Windows::ShopWatchAdWindow}, offerGems);
      else offerGems();
    });
  }
};

}  // namespace

std::unique_ptr<Part> ShopFreeChest(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<FreeChestLesson>(step.Id);
  lesson->StartTriggers = {{"MainFrameSectionLoaded", step.Trigger}};
  lesson->Conditions = {FinishedMissionCondition(step.Condition1), ShopFreeChestCondition()};
  lesson->EndTriggers = {{"ActionFinished", "FreeChestCollected"}};
  return lesson;
}

std::unique_ptr<Part> ShopFreeItems(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<FreeItemsLesson>(step.Id);
  lesson->StartTriggers = {{"MainFrameSectionLoaded", step.Trigger}};
  lesson->Conditions = {FinishedMissionCondition(step.Condition1), ShopFreeItemsCondition()};
  lesson->EndTriggers = {{"Click", GetGlobals().FreeAndroidGemsId}};
  return lesson;
}

}  // namespace App::Tut::Lessons
