/*
 * Runs three windows around Facebook: a login offer, a list of players and an introduction with a
 * downloaded banner. The list asks the server for players first and turns to a login only if the
 * response demands it; after a successful login it repeats the request. Responses can arrive after
 * a window has closed, so callbacks that use a controller are tied to it with IfAlive or
 * WithInputLock. Completion callbacks are taken out of the stored parameters before they are used,
 * so they can't be run twice from there.
 */
#include "social/facebook_windows.h"

#include "data/user.h"
#include "engine/core/templates.h"
#include "engine/system/settings.h"
#include "net/account_actions.h"
#include "net/session.h"
#include "social/leaderboard_utils.h"
#include "social/member_item.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;
using Net::Api::FindFacebookFriendsResponse;

void FacebookLoginController::Created() {
  WindowController::Created();
  BtnBack->Clicked.Add<&FacebookLoginController::Cancel>(this);
  BtnLogin->Clicked.Add<&FacebookLoginController::Login>(this);
}

void FacebookLoginController::Init(const std::any& param) {
  // A parameter of another type falls back to the defaults: no friends window and no callback.
  const auto* newParams = std::any_cast<FacebookLoginParams>(&param);
  loginParams = newParams ? *newParams : FacebookLoginParams();
}

void FacebookLoginController::Cancel() {
  Context->WindowManager->CloseWindow(Name());
  // std::exchange empties the stored callback before the call, so a second Cancel finds nothing to
  // run.
  if (auto onLoginComplete = std::exchange(loginParams.OnLoginComplete, nullptr))
    onLoginComplete(LoginFlow::Result::FAILED);
}

// Closes the window before the player is sent to Facebook.
void FacebookLoginController::Login() {
  // Takes the parameters out first: the window closes at once, so the login callback must work
  // from its own copy and not use this controller.
  FacebookLoginParams params = std::exchange(loginParams, {});
  constexpr bool immediately = true;
  Context->WindowManager->CloseWindow(Name(), immediately);
  FacebookLoginFlow::Start([params](LoginFlow::Result result) {
    if (result != LoginFlow::Result::OK) return;
    if (params.AutoFindFriend) {
      UiManager::Current()->WindowManager.OpenWindow("FacebookFriendsWindow");
      return;
    }
    UiMessageBox::OpenMessage("", Translate("STR_FB_LOGIN_SUCCESSFUL"), [onLoginComplete = params.OnLoginComplete] {
      if (onLoginComplete) onLoginComplete(LoginFlow::Result::OK);
    });
  });
}

void FacebookFriendsController::Created() {
  WindowController::Created();
  LblNoFriends->SetActive(false);
  BtnOk->Clicked.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
}

void FacebookFriendsController::LoadFriends() {
  Player().Actions->Accounts->FindFacebookFriends(
      WithInputLock(this, [this](const auto& response) { OnFriendsLoaded(response); }));
}

void FacebookFriendsController::OnFriendsLoaded(const FindFacebookFriendsResponse& response) {
  // One handler serves both ways to log in. Through OnLoginResult, OK leads back to LoadFriends,
  // which sends the request again.
  auto onResult = IfAlive(this, [this](LoginFlow::Result result) { OnLoginResult(result); });
  if (response.ResponseCode == response.RESPONSE_CODE_FACEBOOK_LOGIN_REQUIRED) {
    FacebookLoginController::FacebookLoginParams params{.OnLoginComplete = onResult};
    Context->WindowManager->OpenWindow(KvUiConfig::Window::FacebookLoginWindow, params);
  } else if (response.ResponseCode == response.RESPONSE_CODE_FACEBOOK_TOKEN_EXPIRED) {
    FacebookLoginFlow::Start(onResult);
  } else if (response.ResponseCode == response.RESPONSE_CODE_OK) {
    LblNoFriends->SetActive(response.Friends.empty());
    // Without this, a second load would add its items to those of the first.
    FriendsScrollView->ReleaseAll();
    int position = 0;
    for (const Usr::Data::UserInfo& friendInfo : response.Friends) {
      Ref<Engine::Object> item = Engine::Instantiate(FriendItemPrefab);
      item->Name = friendInfo.Id;
      FriendsScrollView->AddItem(*item);
      // The prefix increment makes positions start at 1, so three friends get 1, 2 and 3.
      item->Get<MemberItem>()->FillMember(
          ++position, friendInfo, [](const Usr::Data::UserInfo& user) { LeaderboardUtils::ShowUserDetail(user.Key); });
    }
    FriendsScrollView->Init();
  }
}

void FacebookFriendsController::OnLoginResult(LoginFlow::Result result) {
  if (result == LoginFlow::Result::OK) return LoadFriends();
  constexpr bool immediately = true;
  if (result == LoginFlow::Result::OTHER_ACCOUNT_LOADED)
    return Context->WindowManager->CloseWindow(Name(), immediately);
  UiMessageBox::OpenMessage("", Translate("STR_FACEBOOK_LOGIN_REQUIRED"),
                            IfAlive(this, [this] { Context->WindowManager->CloseWindow(Name()); }));
}

void FacebookSyncInfoController::Created() {
  WindowController::Created();
  BtnBack->Clicked.Add<&FacebookSyncInfoController::Leave>(this);
}

void FacebookSyncInfoController::Init(const std::any& param) {
  const auto* newParams = std::any_cast<FacebookSyncInfoParams>(&param);
  if (!newParams) throw Error("FacebookSyncInfoWindow needs FacebookSyncInfoParams as its parameter");
  infoParams = *newParams;
  // Recorded on opening, not on leaving, so the window counts as seen even if the banner never
  // arrives.
  Context->DataSaver->Save(KvUiConfig::DataKey::SeenSyncPvpInfo, true);
  // Banner and texts stay hidden behind the loading indicator until showBanner reveals them
  // together.
  ImgBanner->Owner()->SetActive(false);
  Texts->SetActive(false);
  NetLoadingGo->SetActive(true);
  LblDesc3->SetText(infoParams.Txt.empty() ? "" : Translate(infoParams.Txt));
  auto showBanner = IfAlive(this, [this](LocalizedSpriteLoader::SpritePtr image, bool) {
    // The controller keeps its own SpritePtr because SetSprite receives only the raw pointer.
    banner = image;
    ImgBanner->SetSprite(image.get());
    ImgBanner->Owner()->SetActive(true);
    Texts->SetActive(true);
    NetLoadingGo->SetActive(false);
  });
  // The loader gets Leave as its other callback, so that path closes the window and runs OnClose
  // just as the back button does.
  auto leave = IfAlive(this, [this] { Leave(); });
  std::string language = Context->DataSaver->GetString(KvUiConfig::DataKey::Locale);
  Engine::Run(this, Loader->Load(Context->Session->Services.ServerController.PicturesUrl(), "Events",
                                 "pub_mode_tutor.jpg", language, showBanner, leave));
}

void FacebookSyncInfoController::Leave() {
  Context->WindowManager->CloseWindow(Name());
  if (auto onClose = std::exchange(infoParams.OnClose, nullptr)) onClose();
}

}  // namespace App::Ui
