#include <gtest/gtest.h>

#include "framework/hints.h"
#include "ui/level_loading_visual.h"
#include "ui_test.h"

namespace {

using App::Ui::ConnectToFbPanel, App::Ui::LevelLoadingVisual;

struct LoadingScreenTest : UiTest {
  LoadingScreenTest() {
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
  tapBoth();
  EXPECT_EQ(pressed, "");
  offer();
  tapBoth();
  EXPECT_EQ(pressed, "connect skip ");
  LevelLoadingVisual::HideFacebookConnect();
  tapBoth();
  EXPECT_EQ(pressed, "connect skip ");
}
