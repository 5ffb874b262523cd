/*
 * Makes the shared interface components known to a world, and fills the table of sample parameters
 * from which windows can be shown without real game data. The classes go into the registry of the
 * given world, while the samples go into one table outside it.
 */
#include "kit/register.h"

#include "kit/badges.h"
#include "kit/bookmarks.h"
#include "kit/chat_rows.h"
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
#include "kit/window_closer.h"
#include "ui/text_ext.h"
#include "ui/window_samples.h"

namespace App::Ui {

void RegisterKit(Engine::World& world) {
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<WindowCloser, RarityColors, MessageController, QuestionController, ConfirmationController>();
  classes.Add<QuitController, WebViewWindowController>();

  classes.Add<NotificationIconBase, ObjectTimeDeactivator, OpenTimer, BookmarkPageController, BookmarkController>();
  classes.Add<WindowBookmarkController, BackgroundScaler, OnTablets, OnHalfScreens, OnLongPhones, ContainerActivator>();
  classes.Add<ContentOpener, WatchAdButton, SwitchController, EnergyBarController, TouchBlocker, VisualFadeEffect>();
  classes.Add<ComicsBoard, StoryBoard, FlyUpAndFade, TextMessage, LocalizedMessage, LocalizedSpriteLoader>();

  // A reference, so the entries land in the shared table and not in a copy. Each entry is a
  // function, so its texts are translated when a sample is asked for and not during registration.
  auto& samples = Lib::Ui::WindowSamples;
  // These three windows share one parameter type, so one sample serves them all. The mission
  // number is only an example that fills the placeholder in the text.
  for (const char* window : {"MessageWindow", "ArenaMessageWindow", "ClanLockedWindow"})
    samples[window] = [] {
      return MessageParams{Lib::Ui::Translate("STR_LOCKED"),
                           Lib::Ui::Translate("STR_UNLOCK_AFTER_MISSION", {{"mission", "5"}})};
    };
  for (const char* window : {"QuestionWindow", "NotEnoughResourcesWindow"})
    samples[window] = [] { return QuestionParams{.LblQuestion = Lib::Ui::Translate("STR_WARNING_NOT_ENOUGH_COINS")}; };
  // As with the message sample, the value fills a placeholder in the translated text.
  samples["ConfirmationWindow"] = [] {
    return ConfirmationParams{.Text = Lib::Ui::Translate("STR_AGREE_ON_BUYING_STAMINA", {{"value", "20"}})};
  };
  // Builds a std::string explicitly; with a bare literal the function would return a const char
  // pointer, which is another type.
  samples["WebViewWindow"] = [] { return std::string("https://example.com"); };
}

}  // namespace App::Ui
