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

static constexpr std::string_view Scheme = "vyx://", Invite = "vyx://invite";
static constexpr std::string_view InviteApplink =
    "https://vyx.example/invite";  // An invitation, as the social network passes it on.

static std::string Get(const Params& params, std::string_view name) {
  const std::string* value = params.Find(name);
  return value ? *value : "";
}
static const std::string& Require(const Params& params, std::string_view name) {
  if (const std::string* value = params.Find(name)) return *value;
  throw Error("the link doesn't say which \"" + std::string(name) + "\"");
}

static std::string ShopCategory(const std::string& category) {
  static constexpr std::pair<std::string_view, const char*> all[] = {
      {"gems", "GemsShopCategory"}, {"chests", "ChestShopCategory"}, {"offers", "OffersShopCategory"}};
  for (const auto& [name, shelf] : all) {
    if (category == name) return shelf;
  }
  return "CoinsShopCategory";
}

static void OpenHeroDetail(const Lib::Ui::UiContext& context, const std::string& heroId) {
  if (heroId.empty()) return;
  const Usr::Data::CardInfo* owned = Player().FindCard(heroId);
  Ui::CardInfoParam param{.UnitId = heroId, .EnemyUnit = !owned, .UnitDefintion = &Player().Data.Units[heroId]};
  if (owned) param.CardInfo = *owned;
  context.WindowManager->OpenWindow(Windows::CardInfoWindow, param);
}

static void SetUserProfile(const std::string& bodyId) {
  if (bodyId.empty()) return;
  const Usr::Data::UserProfile& profile = Player().Profile;
  Player().Actions->Accounts->UpdateUserAvatar(profile.Name, profile.Customization.SpriteOptions, bodyId,
                                               Ui::WithInputLock([] {}));
}

void CreateCommands(AppDeepLinker& deepLinker, const Lib::Ui::UiContext& context) {
  auto add = [&](std::string_view name, AppDeepLinker::Command run) {
    deepLinker.AddCommand(std::string(Scheme) + std::string(name), std::move(run));
  };
  auto frame = [&context] { return context.UiManager->GetController<Lib::Ui::MainFrameController>(); };
  auto whenInLobby = [&context](std::function<void()> run) {
    Lib::Ui::PopupQueue& surprises = context.UiManager->PopupQueue;
    if (!surprises.IsLobbyOpen()) return surprises.Add(std::move(run));
    // The link leads away from what the current lesson explains. The lesson is taught another time.
    if (auto* tutorial = dynamic_cast<Tut::Tutorial*>(context.UiManager->Tutorial.Get())) tutorial->ResetCurrentStep();
    run();
  };
  auto inLobby = [&](std::string_view name, AppDeepLinker::Command run) {  // Waits until the lobby is open.
    add(name, [frame, whenInLobby, run = std::move(run)](const Params& params) {
      if (frame()) whenInLobby([run, params] { run(params); });
    });
  };
  auto tab = [&](std::string_view name, const char* button) {
    inLobby(name, [frame, button](const Params&) { frame()->SetButtonActive(button); });
  };
  auto window = [&](std::string_view name, const char* opened) {
    inLobby(name, [&context, opened](const Params&) { context.WindowManager->OpenWindow(opened); });
  };

  tab("openarena", "QxArena");
  tab("openparty", "Cards");
  tab("openoptions", "Options");
  tab("openclan", "Clans");
  window("openprofile", Windows::PlayerProfileWindow);
  window("facebooklogin", Windows::FacebookLoginWindow);
  inLobby("openshop", [](const Params& params) { Ui::HudHelper::OpenShop(ShopCategory(Get(params, "category"))); });
  inLobby("openherodetail", [&context](const Params& params) { OpenHeroDetail(context, Get(params, "HeroId")); });
  inLobby("openliveopsevent",
          [](const Params& params) { Ui::EventWindowOpener::DeepLinkOpen(Get(params, "EventId")); });
  inLobby("setuserprofile", [](const Params& params) { SetUserProfile(Get(params, "bodyId")); });
  add("openurl", [](const Params& params) { Engine::Device.OpenUrl(Engine::UrlDecode(Require(params, "url"))); });
  inLobby("googleplaylogin", [](const Params&) { Ui::SocialPlatformLoginFlow::Start([](Ui::LoginFlow::Result) {}); });
  add("invite", [](const Params& params) {
    Player().Actions->Accounts->AcceptInvite(Require(params, "inviter"), [](const Net::Api::EmptyResponse&) {});
  });
  add("unlockoffer", [whenInLobby, wanted = std::make_shared<std::string>()](const Params& params) {
    *wanted = Require(params, "offerId");
    Player().Actions->Shop->UnlockShopOffer(*wanted, [whenInLobby, wanted](const Net::Api::UnlockOfferResponse& reply) {
      if (reply.UnlockedId == *wanted) whenInLobby([] { Ui::HudHelper::OpenShop("PackCategory"); });
    });
  });
}

// Replaces the link's target, which can be in one of two parameters, by the target's own parameters. The command gets
// them together with those of the link.
void ResolveFacebookApplink(const AppDeepLinker& deepLinker, const std::string& link) {
  if (!link.starts_with(Scheme)) return;
  Params params = AppDeepLinker::GetUriParams(link);
  std::string target;
  if (const std::string* plain = params.Find("target_url")) {
    target = Engine::UrlDecode(*plain);
    params.Remove("target_url");
  } else if (const std::string* data = params.Find("al_applink_data")) {
    target = Engine::UrlDecode(Json::Parse(Engine::UrlDecode(*data), "al_applink_data")["target_url"].Text());
    params.Remove("al_applink_data");
  }
  std::string resolved = link.substr(0, link.find('?'));
  char separator = '?';
  for (const Params& some : {params, AppDeepLinker::GetUriParams(target)}) {
    for (const auto& [name, value] : some) {
      resolved += separator + name + "=" + value;
      separator = '&';
    }
  }
  deepLinker.LinkTo(resolved);
}

void ResolveFacebookDeferredApplink(const AppDeepLinker& deepLinker, const std::string& link) {
  if (!link.starts_with(InviteApplink)) return;
  ResolveFacebookApplink(deepLinker, std::string(Invite) + link.substr(InviteApplink.size()));
}

}  // namespace App::DeepLink
