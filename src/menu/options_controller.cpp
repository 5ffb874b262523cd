/*
 * Connects the widgets of the options page to the game's settings, language, linked accounts and
 * developer tools. Created attaches the click handlers, Load sets the initial state, and Refresh
 * reads again what may have changed, such as the languages and logins. Slow operations finish in
 * callbacks, which update the labels or restart the game. Two flags, canSwitchText and
 * waitingForNet, keep a second language change or cheat from starting while one is running.
 */
#include "menu/options_controller.h"

#include <algorithm>

#include "common/experimentation.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "engine/system/device.h"
#include "engine/system/settings.h"
#include "framework/service_locator.h"
#include "net/account_actions.h"
#include "net/session.h"
#include "res/localizator.h"
#include "res/sound_manager.h"
#include "res/text_manager.h"
#include "services/services.h"
#include "social/facebook_windows.h"
#include "social/login_flow.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/options.h"
#include "ui/reset_callback.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/message_windows.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
namespace Windows = KvUiConfig::Window;

// Checks the context's user first, so without one the result is false and Player() isn't called.
static bool HasFeature(const Lib::Ui::UiContext& context, std::string_view feature) {
  return context.User && Player().HasFeature(feature);
}

void OptionsController::Created() {
  MainFrameMiddleController::Created();
  for (const Ref<SwitchController>& option : {SfxCntr, MusicCntr})
    option->Switched.Add<&OptionsController::OnSwitchClick>(this);
  BtnPrevLang->Clicked.Add(this, [this] { OnChangeLanguageClick(false); });
  BtnNextLang->Clicked.Add(this, [this] { OnChangeLanguageClick(true); });
  BtnFbLogin->Clicked.Add<&OptionsController::OnFacebookClick>(this);
  BtnGooglePlay->Clicked.Add<&OptionsController::OnGooglePlayClick>(this);
  BtnGooglePlayAchievements->Clicked.Add<&OptionsController::OnGoogleAchievementsClick>(this);
  // This handler and the next two use nothing from the controller, so they are added without
  // `this`.
  BtnFriendInvite->Clicked.Add([] { UiHelper::FriendInvite(); });
  BtnPrivacyPolicy->Clicked.Add([] { Engine::Device.OpenUrl(UiHelper::GetPageUrl("privacy")); });
  BtnTermsOfUse->Clicked.Add([] { Engine::Device.OpenUrl(UiHelper::GetPageUrl("terms")); });
  OpenWindowOnClick(BtnPrivacySettings, Windows::ConsentSettingsWindow);
  OpenWindowOnClick(BtnRecover, Windows::AccountRecoveryWindow);
  OpenWindowOnClick(BtnHelp, Windows::EmailSupportWindow);
  OpenWindowOnClick(PromoBtn, "PromoCodeWindow");
  BtnReset->Clicked.Add<&OptionsController::OnResetClick>(this);
  BtnUnlock->Clicked.Add<&OptionsController::OnUnlockClick>(this);
  BtnCash->Clicked.Add<&OptionsController::OnGimmeMoneyClick>(this);
  BtnPrevServer->Clicked.Add(this, [this] { OnSelectServerClick(false); });
  BtnNextServer->Clicked.Add(this, [this] { OnSelectServerClick(true); });
}

// The handler keeps the `window` pointer, not a copy of the text, so the name must outlive the
// button. The callers pass constants or a literal.
void OptionsController::OpenWindowOnClick(const Button& button, const char* window) {
  button->Clicked.Add(this, [this, window] { Context->WindowManager->OpenWindow(window); });
}

void OptionsController::Load() {
  const Engine::Settings& settings = *Context->DataSaver;
  // Init also gives each switch its type, by which OnSwitchClick tells the two apart.
  SfxCntr->Init(SwitchController::ST_SFX, settings.GetBool(Options::SfxEnabled));
  MusicCntr->Init(SwitchController::ST_MUSIC, settings.GetBool(Options::MusicEnabled));

  InitLanguage();
  InitFacebook();
  InitGooglePlay();
  BtnFriendInvite->Owner()->SetActive(HasFeature(*Context, Experimentation::AppInvites));
  // Shows the game's version and the server's name.
  LblServer->SetText(Context->Session->Services.ServerController.GetClientVersionTxt(/*withServerType*/ true));
  // Both developer panels depend on the same feature, and stay hidden if there is no user.
  for (const Ref<Engine::Object>& panel : {CheatPanel, ServerPanel})
    panel->SetActive(HasFeature(*Context, Experimentation::CheatEnabled));
  ShowServer(Context->Session->Services.ServerController.Name);
  // Only sets the button's action. Refresh activates the button and Close deactivates it.
  View->InitQuitButton([this] { Context->WindowManager->OpenWindow(Windows::QuitWindow); });
}

void OptionsController::Refresh() {
  InitLanguage();  // New languages may have been downloaded.
  InitFacebook();
  InitGooglePlay();
  View->ActivateQuitButton(true);
  canSwitchText = true;  // The language buttons work again, even if the last change hasn't finished.
  ShowServer(Context->Session->Services.ServerController.Name);
}

// Both switches share this handler. The new state is passed to GameOptions, while Load reads the
// saved values from the settings.
void OptionsController::OnSwitchClick(SwitchController& option) {
  if (option.Type() == SwitchController::ST_SFX) Context->GameOptions->SetSfx(option.On());
  else if (option.Type() == SwitchController::ST_MUSIC) Context->GameOptions->SetMusic(option.On());
}

// Languages

void OptionsController::InitLanguage() {
  // The saved language is looked up by name each time, because its index can change when languages
  // are added. If it is second in the list, currentLangIndex becomes 1.
  const std::vector<std::string>& languages = Context->TextManager->Localizations;
  std::string language = Context->DataSaver->GetString(KvUiConfig::DataKey::Locale);
  auto savedLanguage = std::ranges::find(languages, language);
  bool isKnown = savedLanguage != languages.end();
  currentLangIndex = isKnown ? int(savedLanguage - languages.begin()) : -1;
  // An unknown or missing language is displayed as English, but the index stays -1, so the first
  // click on "next" selects entry 0.
  ShowLanguage(isKnown ? language : "English");
  // With fewer than two languages there is nothing to switch to. This also keeps
  // OnChangeLanguageClick from being clicked with an empty list.
  for (const Button& button : {BtnPrevLang, BtnNextLang}) button->Owner()->SetActive(languages.size() > 1);
}

void OptionsController::OnChangeLanguageClick(bool isNext) {
  if (!canSwitchText) return;  // The texts for the last language change are still being loaded.
  const std::vector<std::string>& languages = Context->TextManager->Localizations;
  auto languageCount = int(languages.size());
  // Wraps around at both ends. With three languages, "next" goes from 2 to 3 and then to 0, and
  // "previous" goes from 0 to -1 and then to 2.
  currentLangIndex += isNext ? 1 : -1;
  if (currentLangIndex >= languageCount) currentLangIndex -= languageCount;
  if (currentLangIndex < 0) currentLangIndex += languageCount;
  // A copy, so that the name stays valid for ShowLanguage even if the change modifies the list.
  std::string language = languages.at(size_t(currentLangIndex));
  // Must be cleared before the change starts. If the callback ran immediately, clearing it
  // afterwards would block the buttons until the next Refresh.
  canSwitchText = false;
  Engine::Run(Context->UiManager,
              Context->Localizator->ChangeLanguage(language, IfAlive(this, [this] { canSwitchText = true; })));
  ShowLanguage(language);  // Called after the change, because the language's name may only exist in the new texts.
}

// A downloaded language may have neither a flag nor a translated name.
void OptionsController::ShowLanguage(const std::string& language) {
  auto flag = Engine::World::Current().Assets.Load<Engine::Sprite>("Sprites/LangFlags/flag_" + language);
  // Hides the image if there is no flag, rather than showing an empty one.
  ImgLangFlag->Owner()->SetActive(bool(flag));
  ImgLangFlag->SetSprite(flag);
  std::string nameKey = "STR_LANGUAGE_" + language;
  LblLanguage->SetText(Context->TextManager->HasText(nameKey) ? Translate(nameKey) : language);
}

// Linked accounts

void OptionsController::InitFacebook() {
  // The service is optional. Without it the login button is hidden, which is why OnFacebookClick
  // can use the network without a null check.
  auto network = Kelvar::AGame::Service<ISocialNetwork>();
  BtnFbLogin->Owner()->SetActive(bool(network));
  if (network)
    LblFacebook->SetText(Translate("STR_FACEBOOK") + ": " +
                         Translate(network->IsLoggedIn() ? "STR_LOGOUT" : "STR_LOGIN"));
}

static void RestartGame() { Game().Session->Services.Shell.Restart(); }

void OptionsController::OnFacebookClick() {
  auto network = Kelvar::AGame::Service<ISocialNetwork>();
  if (!network->IsLoggedIn()) {
    // Only the label has to be updated after a login. Logging out, in contrast, restarts the game.
    FacebookLoginController::FacebookLoginParams params{.OnLoginComplete = IfAlive(this, [this] { InitFacebook(); })};
    Context->WindowManager->OpenWindow(Windows::FacebookLoginWindow, params);
    return;
  }
  UiMessageBox::OpenYesNoMessage(
      Translate("STR_PLATFORM_LOGOUT_CONFIRMATION", {{"platform", Translate("STR_FACEBOOK")}}), "STR_LOGOUT",
      [network] {
        // Logs out of the network first and then tells the server, whose reply triggers the
        // restart. The handler captures the network instead of `this`, so it doesn't depend on the
        // controller.
        network->LogOut();
        Player().Actions->Accounts->ExternalAccountLogout("fb", WithInputLock(RestartGame));
      });
}

// Called on loading, on refreshing and after each login or logout, since the label names the
// action that the next click performs.
void OptionsController::InitGooglePlay() {
  bool isAvailable = bool(Kelvar::AGame::Service<IGameService>());
  for (const Button& button : {BtnGooglePlay, BtnGooglePlayAchievements}) button->Owner()->SetActive(isAvailable);
  const char* action = Context->SocialPlatformController->IsLoggedIn() ? "STR_LOGOUT" : "STR_LOGIN";
  LblGooglePlay->SetText(Translate("STR_SETTINGS_GOOGLEPLAY_BUTTON") + ": " + Translate(action));
}

void OptionsController::OnGooglePlayClick() {
  if (!Context->SocialPlatformController->IsLoggedIn()) return GoogleLogin();
  std::string question =
      Translate("STR_PLATFORM_LOGOUT_CONFIRMATION", {{"platform", Translate("STR_SETTINGS_GOOGLEPLAY_BUTTON")}});
  // Unlike a Facebook logout, this doesn't restart the game. Once the server has replied, only the
  // label is updated.
  auto logOut = [this] {
    Context->SocialPlatformController->Logout();
    Player().Actions->Accounts->ExternalAccountLogout("googleplaygames",
                                                      WithInputLock(this, [this] { InitGooglePlay(); }));
  };
  // The controller may be gone by the time the player answers, so the handler is wrapped in
  // IfAlive.
  UiMessageBox::OpenYesNoMessage(question, "STR_LOGOUT", IfAlive(this, logOut));
}

void OptionsController::OnGoogleAchievementsClick() {
  // Players who aren't logged in get the login instead. The achievements don't open by themselves
  // afterwards, because GoogleLogin only updates the label.
  if (Context->SocialPlatformController->IsLoggedIn()) Context->SocialPlatformController->OpenAchievements();
  else GoogleLogin();
}

void OptionsController::GoogleLogin() {
  SocialPlatformLoginFlow::Start(IfAlive(this, [this] { InitGooglePlay(); }));
}

// Developer tools

void OptionsController::OnResetClick() {
  ConfirmationParams params{.OkAction =
                                [] {
                                  // The saved state has to be deleted before the restart, so that
                                  // the game doesn't start with it again.
                                  ResetCallback::Do(Game());  // Deletes the login and the saved UI state.
                                  RestartGame();
                                },
                            .Text = Translate("STR_RESET"),
                            .ActionAfterCloseAnim = true};
  Context->WindowManager->OpenWindow(Windows::ConfirmationWindow, params);
}

void OptionsController::OnUnlockClick() {
  // Shares its flag with OnGimmeMoneyClick, so neither cheat can be started while the other is
  // waiting for its reply.
  if (waitingForNet) return;
  waitingForNet = true;                               // Stays set until the game restarts.
  constexpr bool unlockContent = true, inbox = true;  // ApplyCheat ignores `inbox`.
  Player().Actions->Accounts->ApplyCheat(unlockContent, inbox, WithInputLock(RestartGame));
  // Doesn't wait for the reply to the cheat; the tutorial is finished right after the request is
  // made.
  Context->UiManager->Tutorial->FinishTutorial();
}

void OptionsController::OnGimmeMoneyClick() {
  if (waitingForNet) return;
  waitingForNet = true;
  constexpr bool unlockContent = false, inbox = false;  // ApplyCheat ignores `inbox`.
  // No restart is needed here, so the reply clears the flag and the button can be used again.
  Player().Actions->Accounts->ApplyCheat(unlockContent, inbox, IfAlive(this, [this] { waitingForNet = false; }));
}

// Selects the next or previous server. Only one server is available, so it is always the same one.
void OptionsController::OnSelectServerClick(bool isNext) {
  const std::vector<std::string> servers = {Context->Session->Services.ServerController.Name};
  auto serverCount = int(servers.size());
  auto currentIndex = int(std::ranges::find(servers, currentServer) - servers.begin());
  int step = isNext ? 1 : serverCount - 1;  // Because of the modulo, adding serverCount - 1 moves one step back.
  // With a single server, the result is index 0 in both directions: (0 + 1) % 1 for the next and
  // (0 + 0) % 1 for the previous one.
  ShowServer(servers[size_t((currentIndex + step) % serverCount)]);
}

void OptionsController::ShowServer(const std::string& name) {
  currentServer = name;
  ServerName->SetText(name);
  // Changing servers is only offered if the displayed server isn't the one the session already
  // uses.
  BtnChangeServer->Owner()->SetActive(name != Context->Session->Services.ServerController.Name);
}

}  // namespace App::Ui
