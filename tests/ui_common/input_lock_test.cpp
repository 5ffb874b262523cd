/*
 * Checks that a handler made by WithInputLock keeps the loading indicator active until it is
 * answered or dropped, and that its callback is skipped once its screen is gone. The notes show
 * which callbacks ran.
 */
#include "ui_common/input_lock.h"

#include "net/action.h"
#include "ui_common_test.h"

using namespace App;
using Ui::WithInputLock, Ui::WithQuietInputLock;

namespace {

using Answer = Net::ActionResponse;

struct Screen final : Tracked {
  void Show(const std::string& news) { WorldTest::Note(news); }
};

struct InputLockTest : UiCommonTest {
  bool IsBusy() { return ui->SceneCanvas->NetActionLoading->IsActive(); }
  Answer fine{.Message = "fine"};
};

}  // namespace

TEST_F(InputLockTest, InputIsBlockedUntilResponse) {
  auto screen = std::make_unique<Screen>();
  Net::ResponseHandler<Answer> reply =
      WithInputLock(screen.get(), [&](const Answer& answer) { screen->Show(answer.Message); });
  EXPECT_TRUE(IsBusy());
  reply.OnSuccess(fine);
  EXPECT_FALSE(IsBusy());
  EXPECT_EQ(Notes(), "fine");
}

TEST_F(InputLockTest, InputIsUnblockedWhenScreenOrRequestIsGone) {
  auto screen = std::make_unique<Screen>();
  auto show = [&] { screen->Show("shown"); };

  // The callback would use an empty pointer if it ran after the reset below, so the lock has to
  // skip it and still end.
  Net::ResponseHandler<Answer> reply = WithInputLock(screen.get(), show);
  screen.reset();  // As if a link had opened another screen.
  EXPECT_TRUE(IsBusy());
  reply.OnSuccess(fine);
  EXPECT_FALSE(IsBusy());

  // This lock has no screen to watch, so destroying the unanswered handler has to end it.
  reply = {WithInputLock(show), [] {}};
  reply = {};  // As if the request had been too late, or the game had been restarted.
  EXPECT_FALSE(IsBusy());
  EXPECT_EQ(Notes(), "");
}

TEST_F(InputLockTest, InputIsBlockedUntilAllResponses) {
  Net::ResponseHandler<Answer> second;
  // The first callback sends another request, so its lock begins before the first one ends. Input
  // has to stay blocked without a gap.
  Net::ResponseHandler<Answer> first = WithInputLock([&] { second = WithInputLock([] { WorldTest::Note("both"); }); });
  Net::ResponseHandler<Answer> other = WithQuietInputLock([] {}, "other");
  first.OnSuccess(fine);
  other.OnSuccess(fine);
  EXPECT_TRUE(IsBusy());
  second.OnSuccess(fine);
  EXPECT_FALSE(IsBusy());
  EXPECT_EQ(Notes(), "both");
}
