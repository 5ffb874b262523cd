/*
 * Checks the login offer and the two progress bars of the loading screen through the static
 * functions of LevelLoadingVisual. The login test taps fixed places and records which callbacks
 * ran, while the progress test compares a short description of the visible parts after each
 * change.
 */
#include <gtest/gtest.h>

#include "framework/hints.h"
#include "res/text_manager.h"
#include "ui/level_loading_visual.h"
#include "ui_test.h"

namespace {

using App::Ui::ConnectToFbPanel, App::Ui::LevelLoadingVisual;

struct LoadingScreenTest : UiTest {
  LoadingScreenTest() {
    // The classes are registered before Start, so that prefabs loaded from then on can use them.
    world.Classes.Add<LevelLoadingVisual, ConnectToFbPanel, Hints>();
    Start();
  }
};

}  // namespace

TEST_F(LoadingScreenTest, OffersLogin) {
  std::string pressed;
  auto offer = [&] {
    LevelLoadingVisual::ShowFacebookConnect([&] { pressed += "connect "; }, [&] { pressed += "skip "; });
  };
  auto tapBoth = [&] {
    Wait(1.5);  // Rapid taps are ignored.
    Tap(-210, -234);
    Wait(1.5);
    Tap(370, -234);
  };
  offer();  // Has no effect, because there is no loading screen yet.
  LevelLoadingVisual::Show({});
  // The early offer must not be kept and shown once the screen appears.
  tapBoth();
  EXPECT_EQ(pressed, "");
  offer();
  tapBoth();
  EXPECT_EQ(pressed, "connect skip ");
  LevelLoadingVisual::HideFacebookConnect();
  tapBoth();
  EXPECT_EQ(pressed, "connect skip ");
}

TEST_F(LoadingScreenTest, OnlyDownloadMovesItsBar) {
  Lib::Res::TextManager texts(world.Assets, folder);
  ui->Context.TextManager = &texts;
  LevelLoadingVisual::Show({.PrivacyPolicy = true});
  Ref<Engine::Object> window = ui->WindowManager.GetWindow("LoadingWindow")->Owner();
  auto describe = [&] {  // The progress and which parts are visible.
    auto screen = window->Get<LevelLoadingVisual>();
    std::string text;
    for (const Ref<Engine::Image>& fill : {screen->LoadingFill, screen->DownloadingFill})
      if (fill->Owner()->IsActive()) text += fill->Owner()->Name + " " + std::to_string(int(fill->Fill() * 100 + 0.5f));
    return text + (screen->PrivacyPolicyText->Owner()->IsActive() ? " privacy" : "");
  };
  LevelLoadingVisual::SetProgress(50, 50);
  EXPECT_EQ(describe(), "LoadingFill 50 privacy");
  // Half of 100 bytes, out of a total of 200, is 25%.
  LevelLoadingVisual::OnDownloadProgress(
      {.ABProgress = 0.5, .CurrentABBytes = 100, .TotalABCount = 2, .TotalBytesToDowload = 200});
  // This value isn't shown during the download, but it is kept and appears once the download has
  // finished.
  LevelLoadingVisual::SetProgress(60, 60);
  EXPECT_EQ(describe(), "DownloadingFill 25");
  LevelLoadingVisual::OnDownloadFinished();
  EXPECT_EQ(describe(), "LoadingFill 60 privacy");
}
