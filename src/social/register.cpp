/*
 * Makes the social components known to a world and stores sample parameters for three windows.
 * Each sample is a function that builds its parameters when it is called. The parameters have to
 * be of the type that the window's Init expects: UserDetailsWindowController, for example, throws
 * an error if it gets anything else.
 */
#include "social/register.h"

#include "social/account_recovery_window.h"
#include "social/choose_profile_window.h"
#include "social/facebook_windows.h"
#include "social/friend_invites.h"
#include "social/member_item.h"
#include "social/user_details_window.h"
#include "ui/window_samples.h"

namespace App {

void RegisterSocial(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<MemberItem, UserDetailsWindowController, AccountRecoveryWindowController, FacebookLoginController>();
  classes.Add<FacebookFriendsController, FacebookSyncInfoController, ChooseProfileController>();
  classes.Add<FriendInviteFindItemController, EmailInputFieldController, EmailInviteController>();

  Lib::Ui::WindowSamples["FacebookSyncInfoWindow"] = [] {
    return FacebookSyncInfoController::FacebookSyncInfoParams();
  };
  Lib::Ui::WindowSamples["ExternalAccountChooseProfileWindow"] = [] {
    ChooseProfileController::Params params;
    params.PreviousName = "Hana";
    params.PreviousId = "P7";
    params.PreviousLevel = 7;
    params.PreviousUnits = {{"Archer1", 3, {}}, {"Knight1", 2, {}}};
    params.CurrentName = "Ann";
    params.CurrentId = "P8";
    params.CurrentLevel = 2;
    // Choosing a profile in the sample has no effect.
    params.OnProfileChosen = [](bool) {};
    return params;
  };
  Lib::Ui::WindowSamples["UserDetailsWindow"] = [] {
    Usr::Data::UserInfo somebody{.Key = "somebody",
                                 .ClanKey = "clan",
                                 .Id = "P7",
                                 .Name = "Hana",
                                 .IsOnline = true,
                                 .LastKnownLevel = 7,
                                 .TeamPower = 340};
    // Four units are below the limit of six above which UserDetailsWindowController shrinks its
    // cards.
    somebody.Units = {{"Archer1", 3, {}}, {"Knight1", 2, {}}, {"Troll1", 4, {}}, {"Healer1", 1, {}}};
    // Together with the clan key, LEADERBOARDS makes the clan info button visible. The kick button
    // stays hidden, because it needs CLANS and a clan leader.
    return UserDetailsWindowController::Params{.Info = somebody, .OpenFrom = OpenFrom::LEADERBOARDS};
  };
}

}  // namespace App
