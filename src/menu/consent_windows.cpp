/*
 * Runs the windows for consent, legal documents and support. Both consent windows collect the
 * player's choices in a dictionary keyed by service name and pass it to SendConsent, then close
 * without waiting for the reply. The document window turns a file name into a file URL for its web
 * view, and the support window turns a button press into a prefilled mailto link. In the settings
 * and support windows, Init stores values that the click handlers read later, so it has to run
 * before a click.
 */
#include "menu/consent_windows.h"

#include "base/version.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "engine/system/device.h"
#include "engine/system/settings.h"
#include "engine/system/url.h"
#include "net/account_actions.h"
#include "net/session.h"
#include "services/analytics_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::Translate;
// The server's names for these services.
static constexpr auto PushService = "onesignal", AttributionService = "appsflyer";

static void SendConsent(const Lib::DbDictionary<std::string, bool>& consent) {
  Player().Actions->Accounts->UpdatePrivacyPolicy(consent, [](const Net::Api::EmptyResponse&) {});
}

void ConsentSettingsController::Created() {
  WindowController::Created();
  BtnAgree->Clicked.Add<&ConsentSettingsController::OnAgreeClick>(this);
}

void ConsentSettingsController::Init(const std::any&) {
  const Net::ConsentSettings& consent = Context->Session->Consent;
  hadMessages = consent.Has(PushService);
  hadAttribution = consent.Has(AttributionService);
  Setting1->Init(SwitchController::ST_CONSENT_PUSH_SERVICE, hadMessages);
  Setting2->Init(SwitchController::ST_CONSENT_ATTRIBUTION, hadAttribution);
}

void ConsentSettingsController::OnAgreeClick() {
  bool hasMessages = Setting1->On();
  bool hasAttribution = Setting2->On();
  if (hasAttribution != hadAttribution) AttributionLayer::SetEnabled(hasAttribution);
  // Both values are sent even if only one has changed. If neither has, the window just closes.
  if (hasMessages != hadMessages || hasAttribution != hadAttribution) {
    Lib::DbDictionary<std::string, bool> consent;
    consent.Set(PushService, hasMessages);
    consent.Set(AttributionService, hasAttribution);
    SendConsent(consent);
  }
  Context->WindowManager->CloseWindow(Name());
}

void EulaController::Init(const std::any& param) {
  // Throws std::bad_any_cast if the parameter isn't a std::string, so the caller can't leave it
  // out.
  auto fileName = std::any_cast<std::string>(param);
  if (fileName.find("Terms") != fileName.npos) LblTitle->SetText(Translate("STR_TERMS_OF_USE"));
  std::string folder = "Documents/" + Context->DataSaver->GetString(KvUiConfig::DataKey::Locale) + "/";
  // Splits the name at its last dot: "Terms.html" gives "Terms" and ".html". Without a dot, rfind
  // returns npos, which std::min reduces to the full length, so the extension is empty.
  size_t extensionStart = std::min(fileName.rfind('.'), fileName.size());
  std::filesystem::path file = Engine::World::Current().Assets.File(folder + fileName.substr(0, extensionStart),
                                                                    fileName.substr(extensionStart));
  WebViewWindowController::Init("file://" + file.string());
}

void PushNotifWindowController::Created() {
  WindowController::Created();
  BtnAgree->Clicked.Add(this, [this] { Close(true); });
  BtnDecline->Clicked.Add(this, [this] { Close(false); });
}

void PushNotifWindowController::Close(bool hasAgreed) {
  Lib::DbDictionary<std::string, bool> consent;
  // Declining is sent too, as false. The attribution service isn't part of this request.
  consent.Set(PushService, hasAgreed);
  SendConsent(consent);
  Context->WindowManager->CloseWindow(Name());
}

void EmailSupportController::Created() {
  WindowController::Created();
  BtnSendBug->Clicked.Add(this, [this] { SendEmail("BUG"); });
  BtnSendFeedback->Clicked.Add(this, [this] { SendEmail("ACCOUNT"); });  // This topic also covers general feedback.
  BtnSendPaymentIssue->Clicked.Add(this, [this] { SendEmail("PAYMENT"); });
}

void EmailSupportController::Init(const std::any& param) {
  // The pointer form of any_cast returns null instead of throwing, so a missing message becomes
  // "-".
  const auto* message = std::any_cast<std::string>(&param);
  supportString = message ? *message : "-";
}

void EmailSupportController::SendEmail(std::string_view topic) {
  // "BUG" leads to the texts STR_UI_SUPPORT_BUG_BODY and STR_UI_SUPPORT_BUG_SUBJECT, so a new
  // topic needs both.
  std::string key = "STR_UI_SUPPORT_" + std::string(topic);
  std::string body = Translate(key + "_BODY") + "\n\n\n\n\n________________\n" +
                     Translate("STR_UI_SUPPORT_DONT_MODIFY") + "\nsrc: " + supportString + "\n" + CollectMetaTag();
  // Subject and body must be encoded, because a raw "&" or line break in them would break up the
  // link.
  Engine::Device.OpenUrl("mailto:" + Context->Session->Services.ServerController.SupportMail + "?subject=" +
                         Engine::UrlEncode(Translate(key + "_SUBJECT")) + "&body=" + Engine::UrlEncode(body));
}

std::string EmailSupportController::CollectMetaTag() const {
  const Engine::DeviceState& device = Engine::Device;
  return "ID:" + Player().Profile.Id + " | Version:" + Version_Platform::GameVersion.ToBaseString() +
         " | OS:" + device.System() + " | Device:" + device.Model() +
         " | Language:" + Context->DataSaver->GetString(KvUiConfig::DataKey::Locale);
}

}  // namespace App::Ui
