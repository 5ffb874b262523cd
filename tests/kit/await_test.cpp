/*
 * Checks when the busy indicator of network requests appears and disappears. The tests keep the
 * `Reply` that `Await` returns and play the server by calling `Done`, or drop it unanswered.
 */
#include "kit/await.h"

#include "kit_test.h"
#include "net/action.h"

using namespace App;
using Ui::Await, Ui::AwaitQuietly;

namespace {

using Answer = Net::ActionResponse;

struct Screen final : Tracked {
  void Show(const std::string& news) { WorldTest::Note(news); }
};

struct AwaitTest : KitTest {
  bool IsBusy() { return ui->SceneCanvas->NetActionLoading->IsActive(); }
  Answer fine{.Message = "fine"};
};

}  // namespace

TEST_F(AwaitTest, FingersAreOffUntilTheAnswerIsThere) {
  auto screen = std::make_unique<Screen>();
  Net::Reply<Answer> reply = Await(screen.get(), [&](const Answer& answer) { screen->Show(answer.Message); });
  EXPECT_TRUE(IsBusy());
  reply.Done(fine);
  EXPECT_FALSE(IsBusy());
  EXPECT_EQ(Notes(), "fine");
}

TEST_F(AwaitTest, NoWheelOutlivesWhatItWaitsFor) {
  auto screen = std::make_unique<Screen>();
  auto show = [&] { screen->Show("shown"); };

  Net::Reply<Answer> reply = Await(screen.get(), show);
  // `show` would now go through an empty pointer. `Await` was given the screen, so it must notice
  // its end and skip the callback, yet still stop the wheel.
  screen.reset();  // A link has led elsewhere.
  EXPECT_TRUE(IsBusy());
  reply.Done(fine);
  EXPECT_FALSE(IsBusy());

  reply = {Await(show), [] {}};
  reply = {};  // It was too late, or the game starts anew.
  EXPECT_FALSE(IsBusy());
  EXPECT_EQ(Notes(), "");
}

TEST_F(AwaitTest, WhoAsksTwiceWaitsForBoth) {
  Net::Reply<Answer> second;
  // The second request starts inside the first one's answer, so the wheel must stay until both are
  // done. The quiet request never counts.
  Net::Reply<Answer> first = Await([&] { second = Await([] { WorldTest::Note("both"); }); });
  Net::Reply<Answer> other = AwaitQuietly([] {}, "other");
  first.Done(fine);
  other.Done(fine);
  EXPECT_TRUE(IsBusy());
  second.Done(fine);
  EXPECT_FALSE(IsBusy());
  EXPECT_EQ(Notes(), "both");
}
