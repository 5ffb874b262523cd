#include "../cards/cards_test.h"
#include "framework/service_locator.h"
#include "player/register.h"
#include "services/fake_services.h"
#include "social/account_recovery_window.h"
#include "social/friend_invites.h"
#include "social/login_flow.h"
#include "social/register.h"
#include "social/user_details_window.h"

namespace {

struct SocialTest : CardsTest {
  SocialTest() {
    App::RegisterPlayer(world);
    App::RegisterSocial(world);
    ui->Context.Session = session.Session.get();
    session.Session->SetUserKey("me");
  }
  Ref<UserDetailsWindowController> OpenDetails(UserDetailsWindowController::Params params) {
    ui->WindowManager.CloseWindow("UserDetailsWindow", true);
    Frames(2);
    Ref<Lib::Ui::WindowController> window = ui->WindowManager.OpenWindow("UserDetailsWindow", params);
    Frames(2);
    return window->Get<UserDetailsWindowController>();
  }
};

TEST_F(SocialTest, DetailsWindowShowsAllowedActions) {
  struct Case {
    OpenFrom From;
    bool IsLeader;
    std::string Clan, Key;
    bool ShowsClan, ShowsKick;
  } cases[] = {{OpenFrom::CLANS, true, "owls", "bo", false, true},
               {OpenFrom::CLANS, true, "owls", "me", false, false},
               {OpenFrom::CLANS, false, "owls", "bo", false, false},
               {OpenFrom::LEADERBOARDS, false, "owls", "bo", true, false},
               {OpenFrom::LEADERBOARDS, false, "", "bo", false, false}};
  for (const Case& testCase : cases) {
    auto window = OpenDetails({.Info = {.Key = testCase.Key, .ClanKey = testCase.Clan, .Id = "P2", .Name = ""},
                               .OpenFrom = testCase.From,
                               .AmIClanLeader = testCase.IsLeader});
    EXPECT_EQ(window->BtnClanInfo->Owner()->IsActive(), testCase.ShowsClan);
    EXPECT_EQ(window->BtnKickFromClan->Owner()->IsActive(), testCase.ShowsKick);
    EXPECT_EQ(window->PnlClan->IsActive(), testCase.ShowsClan || testCase.ShowsKick);
    EXPECT_EQ(window->PlayerNameTxt->Text(), "Newcomer");
  }
}

TEST_F(SocialTest, CardsFillTheSlotsWithoutGaps) {
  auto window = OpenDetails(
      {.Info = {.Key = "bo", .Id = "P2", .Units = {{"A1", 2, {}}, {"NotInThisGame1", 1, {}}, {"A2", 1, {}}}}});
  EXPECT_EQ(window->Slots[0]->Card()->Id(), "A1");
  EXPECT_EQ(window->Slots[1]->Card()->Id(), "A2");
  EXPECT_FALSE(window->Slots[2]->Owner()->IsActive());
}

TEST(Invitations, ValidateEmailAddresses) {
  for (const char* valid : {"ann@owls.org", "a b@x.y", "a@x..y"})
    EXPECT_TRUE(EmailInviteController::VerifyEmailAddress(valid)) << valid;
  for (const char* invalid : {"", "ann", "@x.y", "a@b@c.d", "a@xy", "a@.xy", "a@xy."})
    EXPECT_FALSE(EmailInviteController::VerifyEmailAddress(invalid)) << invalid;
}

}  // namespace
