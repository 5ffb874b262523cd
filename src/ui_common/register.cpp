/*
 * Adds the shared components and window controllers to a world's class registry, and provides
 * sample parameters for windows. The samples are stored by window name in a table outside the
 * world. Each is a function, so its texts are translated when it is called, not during
 * registration.
 */
#include "ui_common/register.h"

#include "ui/text_ext.h"
#include "ui/window_samples.h"
#include "ui_common/badges.h"
#include "ui_common/bookmarks.h"
#include "ui_common/chat_rows.h"
#include "ui_common/fly_up_and_fade.h"
#include "ui_common/localized_sprite_loader.h"
#include "ui_common/message_windows.h"
#include "ui_common/quit_window.h"
#include "ui_common/rarity_colors.h"
#include "ui_common/screen_helpers.h"
#include "ui_common/small_widgets.h"
#include "ui_common/story_board.h"
#include "ui_common/watch_ad_button.h"
#include "ui_common/web_view_window.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

void RegisterUiCommon(Engine::World& world) {
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<WindowCloser, RarityColors, MessageController, QuestionController, ConfirmationController>();
  classes.Add<QuitController, WebViewWindowController>();

  classes.Add<NotificationIconBase, ObjectTimeDeactivator, OpenTimer, BookmarkPageController, BookmarkController>();
  classes.Add<WindowBookmarkController, BackgroundScaler, OnTablets, OnHalfScreens, OnLongPhones, ContainerActivator>();
  classes.Add<ContentOpener, WatchAdButton, SwitchController, EnergyBarController, TouchBlocker, VisualFadeEffect>();
  classes.Add<ComicsBoard, StoryBoard, FlyUpAndFade, TextMessage, LocalizedMessage, LocalizedSpriteLoader>();

  // A sample must have the type that the window's Init casts to, such as MessageParams for
  // MessageController. Otherwise, the cast throws.
  auto& samples = Lib::Ui::WindowSamples;
  for (const char* window : {"MessageWindow", "ArenaMessageWindow", "ClanLockedWindow"})
    samples[window] = [] {
      return MessageParams{Lib::Ui::Translate("STR_LOCKED"),
                           Lib::Ui::Translate("STR_UNLOCK_AFTER_MISSION", {{"mission", "5"}})};
    };
  // The callbacks stay empty, which QuestionController checks before it calls them.
  for (const char* window : {"QuestionWindow", "NotEnoughResourcesWindow"})
    samples[window] = [] { return QuestionParams{.LblQuestion = Lib::Ui::Translate("STR_WARNING_NOT_ENOUGH_COINS")}; };
  samples["ConfirmationWindow"] = [] {
    return ConfirmationParams{.Text = Lib::Ui::Translate("STR_AGREE_ON_BUYING_STAMINA", {{"value", "20"}})};
  };
  // Converted explicitly, because a bare literal would be a const char*, which is a different type
  // inside a std::any.
  samples["WebViewWindow"] = [] { return std::string("https://example.com"); };
}

}  // namespace App::Ui
