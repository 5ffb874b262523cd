#include "res/text_manager.h"

#include <algorithm>
#include <array>

#include "base/digest.h"
#include "base/text.h"
#include "engine/system/log.h"
#include "res/asset_bundles.h"
#include "res/resource_manager.h"

namespace Lib::Res {

namespace {

// In the order they are offered to players.
constexpr std::array<std::string_view, 43> Languages = {
    "Afrikaans",  "Arabic",   "Basque",  "Belarusian",    "Bulgarian",  "Catalan",           "Chinese",
    "Czech",      "Danish",   "Dutch",   "English",       "Estonian",   "Faroese",           "Finnish",
    "French",     "German",   "Greek",   "Hebrew",        "Hungarian",  "Icelandic",         "Indonesian",
    "Italian",    "Japanese", "Korean",  "Latvian",       "Lithuanian", "Norwegian",         "Polish",
    "Portuguese", "Romanian", "Russian", "SerboCroatian", "Slovak",     "Slovenian",         "Spanish",
    "Swedish",    "Thai",     "Turkish", "Ukrainian",     "Vietnamese", "ChineseSimplified", "ChineseTraditional",
    "Unknown"};

std::string TableName(std::string_view locale) { return std::string("Texts_").append(locale); }
std::string TablePath(std::string_view locale) { return "Texts/" + TableName(locale); }

// Returns the name of the asset bundle with the texts in this language, if it is on the device.
std::optional<std::string> FindCachedBundle(std::string_view locale) {
  Ref<ResourceManager> resources = ResourceManager::Current();
  if (!resources) return std::nullopt;  // Null in tools that only check the game's files.
  std::string name = Extensions::ToLower(TablePath(locale));
  auto found = resources->ABundles->ExistsAssetBundle(name, /*assetBundleOnly*/ true);
  return found && found->Cached ? std::optional(name) : std::nullopt;
}

void ReplaceAll(std::string& text, std::string_view searchedPart, std::string_view replacement) {
  size_t position = text.find(searchedPart);
  while (position != text.npos) {
    text.replace(position, searchedPart.size(), replacement);
    position = text.find(searchedPart, position + replacement.size());
  }
}

std::string ToPlaceholder(std::string_view token) {
  std::string placeholder(token);
  if (!placeholder.starts_with("{*")) placeholder.insert(0, "{*");
  if (!placeholder.ends_with("*}")) placeholder += "*}";
  return placeholder;
}

// Reads the next line, which may end with \n, \r or \r\n. Returns false at the end of the text.
bool ReadLine(std::string_view& text, std::string_view& line) {
  if (text.empty()) return false;
  size_t end = std::min(text.find_first_of("\r\n"), text.size());
  line = text.substr(0, end);
  text.remove_prefix(end);
  if (text.starts_with("\r\n")) text.remove_prefix(2);
  else if (!text.empty()) text.remove_prefix(1);
  return true;
}

}  // namespace

bool TextManager::IsTable(std::string_view text) { return text.starts_with("STR_"); }

std::string TextManager::GetText(std::string_view textId, const Tokens& tokens) const {
  if (!texts) return "?";
  const std::string* storedText = texts->Find(textId);
  if (!storedText) return "";
  std::string text = *storedText;
  for (const auto& [token, value] : tokens) ReplaceAll(text, "{*" + token + "*}", value);
  ReplaceAll(text, "\\n", "\n");  // Each text is stored on a single line.
  return text;
}

bool TextManager::HasText(std::string_view textId) const { return texts && texts->Contains(textId); }

std::string TextManager::GetTextId(std::string_view text) const {
  if (!texts || text.empty()) return "";
  std::string storedForm(text);  // Stored texts contain the escape sequence \n instead of a line break.
  ReplaceAll(storedForm, "\n", "\\n");
  for (std::string_view candidate : {text, std::string_view(storedForm)}) {
    for (const auto& [id, value] : *texts) {
      if (value == candidate) return id;
    }
  }
  return "";
}

void TextManager::Init(std::string locale, std::string_view defaultLocale, const Tokens& tokens) {
  compiledTokens.clear();
  for (const auto& [token, value] : tokens) compiledTokens.emplace_back(ToPlaceholder(token), value);
  if (Localizations.empty()) RefreshAvailableLocalizations();
  CurrentLocale = std::move(locale);
  if (!Load(CurrentLocale)) Load(defaultLocale);
}

// Adds the installed texts first, and then those from the server, which replace them. Both are needed, because a server
// that is older than the game doesn't have all texts.
bool TextManager::Load(std::string_view locale) {
  std::string installedTable = ReadInstalledTable(locale), serverTable = ReadServerTable(locale);
  if (installedTable.empty() && serverTable.empty()) return false;
  texts.emplace();
  // Use English for missing translations. Tables that ship with the game don't need this, because the build has already
  // filled their gaps with English texts.
  if (!assets.Has(TablePath(locale), ".txt")) AddTexts(ReadInstalledTable("English"));
  AddTexts(installedTable);
  AddTexts(serverTable);
  return true;
}

Engine::Coroutine TextManager::LoadAsync(std::string locale, std::function<void(bool)> onFinished) {
  return ResourceManager::Current()->LoadWithinBudget([=, this] { onFinished(Load(locale)); });
}

std::string TextManager::ReadInstalledTable(std::string_view locale) const {
  if (std::string path = TablePath(locale); assets.Has(path, ".txt")) return assets.Read(path, ".txt");
  std::optional<std::string> bundle = FindCachedBundle(locale);
  if (!bundle) return "";
  std::string table;
  std::function<void(std::shared_ptr<std::string>)> keepTable = [&](const auto& text) { table = *text; };
  Ref<Ab::AssetBundleManager> bundles = ResourceManager::Current()->ABundles;
  // Finishes immediately, because the bundle is on the device.
  Engine::Run(bundles, bundles->LoadAssetFromAssetBundleCoroutine(*bundle, *bundle, keepTable, /*onFailed*/ {}));
  bundles->UnloadBundle(*bundle, /*allObjects*/ true);
  return table;
}

std::string TextManager::ReadServerTable(std::string_view locale) const {
  if (std::ranges::find(Languages, locale) == Languages.end()) return "";
  std::string text = folder.Read(TableName(locale)).value_or("");
  return IsTable(text) ? text : "";
}

void TextManager::AddTexts(std::string_view table) {
  std::string_view id, text;
  while (ReadLine(table, id)) {  // Each key is followed by a line with its text.
    if (!ReadLine(table, text)) text = "";
    std::string value(text);
    for (const auto& [token, replacement] : compiledTokens) ReplaceAll(value, token, replacement);
    texts->Set(id, std::move(value));
  }
}

const std::vector<std::string>& TextManager::RefreshAvailableLocalizations() {
  Localizations.clear();
  for (std::string_view language : Languages) {
    if (assets.Has(TablePath(language), ".txt") || FindCachedBundle(language)) Localizations.emplace_back(language);
  }
  return Localizations;
}

std::string TextManager::GetMd5Hash(std::string_view locale) const {
  std::string text = ReadServerTable(locale);
  if (text.empty()) text = ReadInstalledTable(locale);
  return text.empty() ? "" : MD5::Md5Sum(text);
}

void TextManager::SaveLocalizationToCache(std::string_view locale, const std::string& data) {
  Engine::RunGuarded("saving the server's texts", [&] { folder.Write(TableName(locale), data); });
}

}  // namespace Lib::Res
