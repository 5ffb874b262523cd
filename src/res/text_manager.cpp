#include "res/text_manager.h"

#include <algorithm>
#include <array>

#include "base/digest.h"
#include "engine/system/log.h"

namespace Lib::Res {

namespace {

// In the order in which they are offered to players.
constexpr std::array<std::string_view, 43> Languages = {
    "Afrikaans",  "Arabic",   "Basque",  "Belarusian",    "Bulgarian",  "Catalan",           "Chinese",
    "Czech",      "Danish",   "Dutch",   "English",       "Estonian",   "Faroese",           "Finnish",
    "French",     "German",   "Greek",   "Hebrew",        "Hungarian",  "Icelandic",         "Indonesian",
    "Italian",    "Japanese", "Korean",  "Latvian",       "Lithuanian", "Norwegian",         "Polish",
    "Portuguese", "Romanian", "Russian", "SerboCroatian", "Slovak",     "Slovenian",         "Spanish",
    "Swedish",    "Thai",     "Turkish", "Ukrainian",     "Vietnamese", "ChineseSimplified", "ChineseTraditional",
    "Unknown"};

std::string Name(std::string_view locale) { return std::string("Texts_").append(locale); }

void ReplaceAll(std::string& in, std::string_view searched, std::string_view replacement) {
  size_t position = in.find(searched);
  while (position != in.npos) {
    in.replace(position, searched.size(), replacement);
    position = in.find(searched, position + replacement.size());
  }
}

std::string ToPlaceholder(std::string_view token) {
  std::string placeholder(token);
  if (!placeholder.starts_with("{*")) placeholder.insert(0, "{*");
  if (!placeholder.ends_with("*}")) placeholder += "*}";
  return placeholder;
}

// Reads the next line, which may end with \n, \r or \r\n. Returns false at the end of the text.
bool ReadLine(std::string_view& from, std::string_view& line) {
  if (from.empty()) return false;
  size_t end = std::min(from.find_first_of("\r\n"), from.size());
  line = from.substr(0, end);
  from.remove_prefix(end);
  if (from.starts_with("\r\n")) from.remove_prefix(2);
  else if (!from.empty()) from.remove_prefix(1);
  return true;
}

}  // namespace

bool TextManager::IsTable(std::string_view text) { return text.starts_with("STR_"); }

std::string TextManager::GetText(std::string_view textId, const Tokens& tokens) const {
  if (!texts) return "?";
  const std::string* found = texts->Find(textId);
  if (!found) return "";
  std::string text = *found;
  for (const auto& [token, value] : tokens) ReplaceAll(text, "{*" + token + "*}", value);
  ReplaceAll(text, "\\n", "\n");
  return text;
}

bool TextManager::HasText(std::string_view textId) const { return texts && texts->Contains(textId); }

std::string TextManager::GetTextId(std::string_view text) const {
  if (!texts || text.empty()) return "";
  std::string stored(text);
  ReplaceAll(stored, "\n", "\\n");
  for (std::string_view searched : {text, std::string_view(stored)}) {
    for (const auto& [id, value] : *texts) {
      if (value == searched) return id;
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

// Needs both tables, because a server that is older than the game doesn't have all of its texts.
bool TextManager::Load(std::string_view locale) {
  std::string bundled = ReadBundledTable(locale), fromServer = ReadServerTable(locale);
  if (bundled.empty() && fromServer.empty()) return false;
  texts.emplace();
  Read(bundled);
  Read(fromServer);
  return true;
}

std::string TextManager::ReadBundledTable(std::string_view locale) const {
  std::string path = "Texts/" + Name(locale);
  return assets.Has(path, ".txt") ? assets.Read(path, ".txt") : "";
}

std::string TextManager::ReadServerTable(std::string_view locale) const {
  if (std::ranges::find(Languages, locale) == Languages.end()) return "";
  std::string text = folder.Read(Name(locale)).value_or("");
  return IsTable(text) ? text : "";
}

void TextManager::Read(std::string_view text) {
  for (std::string_view id, line; ReadLine(text, id);) {
    std::string value(ReadLine(text, line) ? line : "");
    for (const auto& [token, replacement] : compiledTokens) ReplaceAll(value, token, replacement);
    texts->Set(id, std::move(value));
  }
}

const std::vector<std::string>& TextManager::RefreshAvailableLocalizations() {
  Localizations.clear();
  for (std::string_view language : Languages) {
    if (assets.Has("Texts/" + Name(language), ".txt")) Localizations.emplace_back(language);
  }
  return Localizations;
}

std::string TextManager::GetMd5Hash(std::string_view locale) const {
  std::string text = ReadServerTable(locale);
  if (text.empty()) text = ReadBundledTable(locale);
  return text.empty() ? "" : MD5::Md5Sum(text);
}

void TextManager::SaveLocalizationToCache(std::string_view locale, const std::string& data) {
  Engine::RunGuarded("saving the server's texts", [&] { folder.Write(Name(locale), data); });
}

}  // namespace Lib::Res
