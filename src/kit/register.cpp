#include "kit/register.h"

#include "kit/badges.h"
#include "kit/bookmarks.h"
#include "kit/chat_rows.h"
#include "kit/closes_window.h"
#include "kit/fly_up_and_fade.h"
#include "kit/localized_sprite_loader.h"
#include "kit/message_windows.h"
#include "kit/quit_window.h"
#include "kit/rarity_colors.h"
#include "kit/screen_helpers.h"
#include "kit/small_widgets.h"
#include "kit/story_board.h"
#include "kit/watch_ad_button.h"
#include "kit/web_view_window.h"
#include "ui/text_ext.h"
#include "ui/window_samples.h"

namespace App::Ui {

void RegisterKit(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<ClosesWindow>("ClosesWindow");
  classes.Add<RarityColors>("RarityColors");
  classes.Add<MessageController>("MessageController");
  classes.Add<QuestionController>("QuestionController");
  classes.Add<ConfirmationController>("ConfirmationController");
  classes.Add<QuitController>("QuitController");
  classes.Add<WebViewWindowController>("WebViewWindowController");

  classes.Add<NotificationIconBase>("NotificationIconBase");
  classes.Add<ObjectTimeDeactivator>("ObjectTimeDeactivator");
  classes.Add<OpenTimer>("OpenTimer");
  classes.Add<BookmarkPageController>("BookmarkPageController");
  classes.Add<BookmarkController>("BookmarkController");
  classes.Add<WindowBookmarkController>("WindowBookmarkController");
  classes.Add<BackgroundScaler>("BackgroundScaler");
  classes.Add<OnTablets>("OnTablets");
  classes.Add<OnLongPhones>("OnLongPhones");
  classes.Add<ContainerActivator>("ContainerActivator");
  classes.Add<ContentOpener>("ContentOpener");
  classes.Add<WatchAdButton>("WatchAdButton");
  classes.Add<SwitchController>("SwitchController");
  classes.Add<EnergyBarController>("EnergyBarController");
  classes.Add<TouchBlocker>("TouchBlocker");
  classes.Add<VisualFadeEffect>("VisualFadeEffect");
  classes.Add<ComicsBoard>("ComicsBoard");
  classes.Add<StoryBoard>("StoryBoard");
  classes.Add<FlyUpAndFade>("FlyUpAndFade");
  classes.Add<TextMessage>("TextMessage");
  classes.Add<LocalizedMessage>("LocalizedMessage");
  classes.Add<LocalizedSpriteLoader>("LocalizedSpriteLoader");

  auto& samples = Lib::Ui::WindowSamples;
  for (const char* window : {"MessageWindow", "ArenaMessageWindow", "ClanLockedWindow"})
    samples[window] = [] {
      return MessageParams{Lib::Ui::Translate("STR_LOCKED"),
                           Lib::Ui::Translate("STR_UNLOCK_AFTER_MISSION", {{"mission", "5"}})};
    };
  for (const char* window : {"QuestionWindow", "NotEnoughResourcesWindow"})
    samples[window] = [] { return QuestionParams{.LblQuestion = Lib::Ui::Translate("STR_WARNING_NOT_ENOUGH_COINS")}; };
  samples["ConfirmationWindow"] = [] {
    return ConfirmationParams{.Text = Lib::Ui::Translate("STR_AGREE_ON_BUYING_STAMINA", {{"value", "20"}})};
  };
  samples["WebViewWindow"] = [] { return std::string("https://example.com"); };
}

}  // namespace App::Ui
