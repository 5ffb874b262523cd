/*
 * Chooses the language, stores it in the settings and brings the loaded texts in line with it.
 * ChangeLanguage first uses the texts at hand and then hands over to ReloadTextsFilesFromServer,
 * which sends the hash of its texts and replaces them if a table comes back. Both raise
 * TextsChanged only after a successful Load.
 */
#include "res/localizator.h"

#include <algorithm>

#include "common/www_requests.h"
#include "engine/system/device.h"
#include "engine/system/log.h"

namespace App {

constexpr std::string_view LocaleKey = "Locale";
// Stores whether the game supported the device's language when InitLocalization last selected a language.
constexpr std::string_view IsSupportedKey = "IsLocaleSupported";

std::string Localizator::InitLocalization() {
  const std::vector<std::string>& supportedLanguages = texts.RefreshAvailableLocalizations();
  std::string deviceLanguage = Engine::Device.Language();
  bool isSupported = std::ranges::find(supportedLanguages, deviceLanguage) != supportedLanguages.end();
  // Keep the stored language unless support for the device's language has changed since it was saved.
  bool isChosen = dataSaver.HasKey(LocaleKey) && dataSaver.HasKey(IsSupportedKey);
  // If the device's language was unsupported, "English" and false were stored. Once the game
  // supports it, true no longer equals false, and the device's language replaces the stored one,
  // even if the player chose that.
  if (isChosen && dataSaver.GetBool(IsSupportedKey) == isSupported) return dataSaver.GetString(LocaleKey);
  std::string language = isSupported ? deviceLanguage : "English";
  dataSaver.Save(IsSupportedKey, isSupported);
  dataSaver.Save(LocaleKey, language);
  return language;
}

std::string Localizator::Language() const {
  return dataSaver.HasKey(LocaleKey) ? dataSaver.GetString(LocaleKey) : Engine::Device.Language();
}

Engine::Coroutine Localizator::ReloadTextsFilesFromServer(std::function<void(bool isNew)> onFinish) {
  bool isNew = false;
  // Copied before the wait, because Language() may return something else by the time the response
  // arrives.
  std::string language = Language();
  if (std::string hash = texts.GetMd5Hash(language); !hash.empty()) {
    auto request = WwwRequests::CreateServerGetRequest(server.Url + "/localization?lang=" + language + "&hash=" + hash);
    request.IsIdempotent = true;
    auto response = http.Start(std::move(request));
    co_await Engine::Until([&] { return response->IsDone; });
    std::string table;
    Engine::RunGuarded("The server's texts",
                       [&] { table = response->Error.empty() ? WwwRequests::GetResponse(*response) : ""; });
    if (Lib::Res::TextManager::IsTable(table)) {
      // Saved even if the player has switched languages since. Only Load and the event require
      // that the language is still the current one.
      texts.SaveLocalizationToCache(language, table);
      // The player may have chosen another language in the meantime.
      isNew = language == Language() && texts.Load(language);
      if (isNew) RefreshTexts(language);
    }
  }
  if (onFinish) onFinish(isNew);
}

Engine::Coroutine Localizator::ChangeLanguage(std::string language, std::function<void(bool isNew)> onFinish) {
  // Must come first: ReloadTextsFilesFromServer takes its language from this setting.
  dataSaver.Save(LocaleKey, language);
  if (texts.Load(language)) RefreshTexts(language);
  return ReloadTextsFilesFromServer(std::move(onFinish));
}

}  // namespace App
