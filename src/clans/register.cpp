/*
 * Adds the component classes of the clan screens to the world's registry, then stores a sample
 * parameter for several clan windows. Each sample is a function under the window's name, so its
 * objects are only built when a tool asks for them. A sample has to return the type that its
 * window expects as a parameter.
 */
#include "clans/register.h"

#include "clans/active_clan_controller.h"
#include "clans/card_request_controller.h"
#include "clans/clan_info_window.h"
#include "clans/clan_mail_windows.h"
#include "clans/clan_password_window.h"
#include "clans/create_clan_controller.h"
#include "clans/donation_info.h"
#include "clans/join_clan_controller.h"
#include "clans/kick_member_window.h"
#include "clans/request_card_message.h"
#include "clans/search_clan_controller.h"
#include "ui/window_samples.h"

namespace App {

void RegisterClans(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<ClansContentController, ClanDetail, JoinClanController, SearchClanController, CreateClanController>();
  classes.Add<ClanPasswordWindowController, ActiveClanController, ClanBookmarkController, ClanController>();
  classes.Add<ClanMember, KickMemberController, ClanInfoController, ClanLeaderboardController, ClanEventController>();
  classes.Add<ClanChestEventController, ChatController, RequestCardMessage, CardRequestController>();
  classes.Add<DonationInfoController, ClanMessageController, ClanChestMessageController>();
  classes.Add<ClanDonationWindowController>();

  auto& samples = Lib::Ui::WindowSamples;  // Sample parameters that tools use to show these windows.
  samples["ClanPasswordWindow"] = [] {
    return ClanPasswordWindowController::PasswordData{.Clan = {.Key = "owls", .Name = "Night Owls"}};
  };
  // KickMemberController::Init casts its parameter to exactly this type and throws for any other,
  // so returning just a key or a name wouldn't work.
  samples["KickMemberWindow"] = [] { return Usr::Data::UserInfo{.Key = "bo", .Name = "Bo"}; };
  samples["ClanChestMessageWindow"] = [] { return ClanChestMsgData(); };
  samples["ClanMessageWindow"] = [] {
    // Created inside the function, so each call returns a message of its own and changes to one
    // don't show up in the next.
    auto message = std::make_shared<Usr::Data::ClanMessage>();
    message->ClanMsgType = "kicked";
    message->ClanName = "Night Owls";
    message->ClanIcon = "ClanFlag0";
    message->KickReason = "INACTIVITY";
    return ClamMsgData{message};
  };
  samples["ClanDonationWindow"] = [] {
    auto message = std::make_shared<Usr::Data::ClanDonationMessage>();
    // The numbers belong together: Hana's 4 and Bo's 2 add up to the 6 received cards, and the
    // reward below contains 6 copies as well.
    message->Received = 6;
    message->Donators.Set("Hana", 4);
    message->Donators.Set("Bo", 2);
    message->Reward.emplace().Units.Set("Archer1", 6);
    return DonationParams{message};
  };
}

}  // namespace App
