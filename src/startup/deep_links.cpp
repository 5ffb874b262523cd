/*
 * Maps links with the game's own scheme to actions. CreateCommands registers a handler for each
 * link name with the AppDeepLinker; the handlers read their arguments from the link's query and
 * either act at once or pass through runInLobby, which queues them until the lobby is open. The
 * two Resolve functions turn a link from the social network into one flat link and hand it to
 * LinkTo, which needs the commands to be registered by then. Many handlers keep a reference to the
 * UiContext, so it must outlive the linker's commands.
 */
#include "startup/deep_links.h"

#include "base/json.h"
#include "cards/card_info_param.h"
#include "cards/card_utils.h"
#include "data/data.h"
#include "data/user.h"
#include "engine/system/device.h"
#include "engine/system/url.h"
#include "net/account_actions.h"
#include "net/shop_actions.h"
#include "player/hud_helper.h"
#include "progress/event_window_opener.h"
#include "social/login_flow.h"
#include "tutorial/tutorial.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"

namespace App::DeepLink {

using Params = AppDeepLinker::Params;
namespace Windows = Ui::KvUiConfig::Window;

// Invite has to begin with Scheme, because the deferred link is rewritten to start with it and
// must then pass the scheme check in ResolveFacebookApplink.
static constexpr std::string_view Scheme = "vyx://", Invite = "vyx://invite";
// If the game was installed through an invitation, the invitation's link starts with this URL instead of `Invite`.
static constexpr std::string_view InviteApplink = "https://vyx.example/invite";

// For optional parameters. An absent one reads as "", which OpenHeroDetail and SetUserProfile
// ignore and GetShopCategory maps to the coins.
static std::string GetParam(const Params& params, std::string_view name) {
  const std::string* value = params.Find(name);
  return value ? *value : "";
}
// Throws only if the parameter is absent; an empty value passes. The result refers into `params`,
// so copy it if it's needed after the handler returns.
static const std::string& RequireParam(const Params& params, std::string_view name) {
  if (const std::string* value = params.Find(name)) return *value;
  throw Error("the link has no parameter \"" + std::string(name) + "\"");
}

// The match is exact and case-sensitive: "chests" gives "ChestShopCategory", while "", "Chests" or
// an unknown name falls through to the coins.
static std::string GetShopCategory(const std::string& category) {
  static constexpr std::pair<std::string_view, const char*> categories[] = {
      {"gems", "GemsShopCategory"}, {"chests", "ChestShopCategory"}, {"offers", "OffersShopCategory"}};
  for (const auto& [name, shopCategory] : categories) {
    if (category == name) return shopCategory;
  }
  return "CoinsShopCategory";
}

static void OpenHeroDetail(const Lib::Ui::UiContext& context, const std::string& heroId) {
  if (heroId.empty()) return;
  const Usr::Data::CardInfo* ownedCard = Player().FindCard(heroId);
  // A hero that the player doesn't own is shown as an enemy unit, and CardInfo keeps its default
  // value.
  Ui::CardInfoParam param{.UnitId = heroId, .EnemyUnit = !ownedCard, .UnitDefintion = &Player().Data.Units[heroId]};
  if (ownedCard) param.CardInfo = *ownedCard;
  context.WindowManager->OpenWindow(Windows::CardInfoWindow, param);
}

static void SetUserProfile(const std::string& bodyId) {
  if (bodyId.empty()) return;
  // The current name and sprite options are sent along unchanged, so that the request differs from
  // the current profile only in the body.
  const Usr::Data::UserProfile& profile = Player().Profile;
  Player().Actions->Accounts->UpdateUserAvatar(profile.Name, profile.Customization.SpriteOptions, bodyId,
                                               Ui::WithInputLock([] {}));
}

void CreateCommands(AppDeepLinker& deepLinker, const Lib::Ui::UiContext& context) {
  auto addCommand = [&](std::string_view name, AppDeepLinker::Command command) {
    deepLinker.AddCommand(std::string(Scheme) + std::string(name), std::move(command));
  };
  auto getMainFrame = [&context] { return context.UiManager->GetController<Lib::Ui::MainFrameController>(); };
  auto runInLobby = [&context](std::function<void()> command) {
    Lib::Ui::PopupQueue& popupQueue = context.UiManager->PopupQueue;
    // A queued command skips the tutorial reset below, which applies only if the lobby is already
    // open.
    if (!popupQueue.IsLobbyOpen()) return popupQueue.Add(std::move(command));
    // The link leads away from what the tutorial is explaining, so cancel that lesson. It starts again later.
    if (auto* tutorial = dynamic_cast<Tut::Tutorial*>(context.UiManager->Tutorial.Get())) tutorial->ResetCurrentStep();
    command();
  };
  auto addLobbyCommand = [&](std::string_view name, AppDeepLinker::Command command) {  // Waits until the lobby is open.
    // The helpers are captured by value, because the command outlives this function.
    addCommand(name, [getMainFrame, runInLobby, command = std::move(command)](const Params& params) {
      // Without a main frame the link is dropped, not queued. `params` is copied, since the
      // command may run long after the link was handled.
      if (getMainFrame()) runInLobby([command, params] { command(params); });
    });
  };
  // The handler keeps the bare pointer, so pass a string literal or another string that is never
  // freed. The same goes for addWindowLink.
  auto addSectionLink = [&](std::string_view name, const char* button) {
    addLobbyCommand(name, [getMainFrame, button](const Params&) { getMainFrame()->SetButtonActive(button); });
  };
  auto addWindowLink = [&](std::string_view name, const char* windowName) {
    addLobbyCommand(name, [&context, windowName](const Params&) { context.WindowManager->OpenWindow(windowName); });
  };

  addSectionLink("openarena", "QxArena");
  addSectionLink("openparty", "Cards");
  addSectionLink("openoptions", "Options");
  addSectionLink("openclan", "Clans");
  addWindowLink("openprofile", Windows::PlayerProfileWindow);
  addWindowLink("facebooklogin", Windows::FacebookLoginWindow);
  addLobbyCommand("openshop",
                  [](const Params& params) { Ui::HudHelper::OpenShop(GetShopCategory(GetParam(params, "category"))); });
  addLobbyCommand("openherodetail",
                  [&context](const Params& params) { OpenHeroDetail(context, GetParam(params, "HeroId")); });
  addLobbyCommand("openliveopsevent",
                  [](const Params& params) { Ui::EventWindowOpener::DeepLinkOpen(GetParam(params, "EventId")); });
  addLobbyCommand("setuserprofile", [](const Params& params) { SetUserProfile(GetParam(params, "bodyId")); });
  // Added without the lobby wrapper, so it also works outside the lobby. The same is true of
  // "invite" and of the request that "unlockoffer" sends.
  addCommand("openurl",
             [](const Params& params) { Engine::Device.OpenUrl(Engine::UrlDecode(RequireParam(params, "url"))); });
  addLobbyCommand("googleplaylogin",
                  [](const Params&) { Ui::SocialPlatformLoginFlow::Start([](Ui::LoginFlow::Result) {}); });
  addCommand("invite", [](const Params& params) {
    Player().Actions->Accounts->AcceptInvite(RequireParam(params, "inviter"), [](const Net::Api::EmptyResponse&) {});
  });
  // If several of these links are opened, `lastOfferId` ensures that only the latest one opens the shop.
  addCommand("unlockoffer", [runInLobby, lastOfferId = std::make_shared<std::string>()](const Params& params) {
    *lastOfferId = RequireParam(params, "offerId");
    Player().Actions->Shop->UnlockShopOffer(*lastOfferId,
                                            [runInLobby, lastOfferId](const Net::Api::UnlockOfferResponse& reply) {
                                              // Each reply compares itself with the shared string
                                              // as it is now. If links for "a" and then "b" were
                                              // opened, the reply for "a" finds "b" here and does
                                              // nothing.
                                              if (reply.UnlockedId == *lastOfferId)
                                                runInLobby([] { Ui::HudHelper::OpenShop("PackCategory"); });
                                            });
  });
}

// Opens a link that has another link embedded in its "target_url" or "al_applink_data" parameter. Replaces this
// parameter with the embedded link's parameters.
void ResolveFacebookApplink(const AppDeepLinker& deepLinker, const std::string& link) {
  if (!link.starts_with(Scheme)) return;
  Params params = AppDeepLinker::GetUriParams(link);
  std::string target;
  // "target_url" takes precedence; "al_applink_data" is only read without it. The value is decoded
  // into a copy before Remove, because `url` points into `params`.
  if (const std::string* url = params.Find("target_url")) {
    target = Engine::UrlDecode(*url);
    params.Remove("target_url");
  } else if (const std::string* data = params.Find("al_applink_data")) {
    // Decoded twice: first to get the JSON out of the query, then to get the link out of the JSON.
    target = Engine::UrlDecode(Json::Parse(Engine::UrlDecode(*data), "al_applink_data")["target_url"].Text());
    params.Remove("al_applink_data");
  }
  // Without a '?', find returns npos and the whole link is kept. The command comes from the outer
  // link; the embedded one contributes only its parameters.
  std::string resolvedLink = link.substr(0, link.find('?'));
  char separator = '?';
  for (const Params& paramList : {params, AppDeepLinker::GetUriParams(target)}) {
    for (const auto& [name, value] : paramList) {
      resolvedLink += separator + name + "=" + value;
      separator = '&';
    }
  }
  deepLinker.LinkTo(resolvedLink);
}

void ResolveFacebookDeferredApplink(const AppDeepLinker& deepLinker, const std::string& link) {
  if (!link.starts_with(InviteApplink)) return;
  // Only the prefix is replaced, so a query such as "?inviter=7" is carried over to the new link.
  ResolveFacebookApplink(deepLinker, std::string(Invite) + link.substr(InviteApplink.size()));
}

}  // namespace App::DeepLink
