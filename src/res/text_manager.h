#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/dictionary.h"
#include "base/ref.h"
#include "engine/core/assets.h"
#include "engine/core/coroutine.h"
#include "engine/system/data_folder.h"

namespace Lib::Res {

// All texts of the game in one language:
//
//   texts.GetText("STR_TEAM_POWER", {{"value", "25"}})  // Turns "Strength {*value*}" into "Strength 25".
//
// The texts are part of the game, or of an asset bundle such as "texts/texts_french" for languages that the game doesn't
// contain. The server can send newer texts, which are stored on the device and take precedence.
class TextManager : public Tracked {
public:
  using Tokens = std::vector<std::pair<std::string, std::string>>;

  TextManager(const Engine::Assets& assets, Engine::DataFolder& folder) : assets(assets), folder(folder) {}

  // Returns a text in the current language. Returns an empty string for an unknown key, and "?" if no texts have been
  // loaded.
  std::string GetText(std::string_view textId, const Tokens& tokens = {}) const;
  bool HasText(std::string_view textId) const;
  // For tools: returns the key of a text from the screen, or an empty string.
  std::string GetTextId(std::string_view text) const;

  // Loads the texts in the language `locale`, or in `defaultLocale` if there are none. `compiledTokens` are replaced in
  // all texts, for example by the icon for gems.
  void Init(std::string locale, std::string_view defaultLocale, const Tokens& compiledTokens);
  bool Load(std::string_view locale);  // Returns false and keeps the old texts if there are none in this language.
  // Like Load, but waits for the next frame if the time for loading in this frame is used up.
  Engine::Coroutine LoadAsync(std::string locale, std::function<void(bool isLoaded)> onFinished);
  std::string CurrentLocale;  // The language that was passed to Init, even if it has no texts.

  const std::vector<std::string>& RefreshAvailableLocalizations();
  // The languages that are part of the game, or of an asset bundle that is on the device.
  std::vector<std::string> Localizations;

  // For updates of the texts: the game sends the hash of its current table, and the server responds with its own table
  // if that is different. IsTable detects other responses, such as the login page of a hotel's network.
  static bool IsTable(std::string_view text);
  std::string GetMd5Hash(std::string_view locale) const;  // Empty if there is no table.
  void SaveLocalizationToCache(std::string_view locale, const std::string& data);

private:
  // Returns the table that is part of the game or of an asset bundle, or an empty string.
  std::string ReadInstalledTable(std::string_view locale) const;
  std::string ReadServerTable(std::string_view locale) const;  // Returns the table from the server, or an empty string.
  void AddTexts(std::string_view table);                       // Replaces existing texts.

  const Engine::Assets& assets;
  Engine::DataFolder& folder;
  std::optional<Lib::DbDictionary<std::string, std::string>> texts;
  Tokens compiledTokens;
};

}  // namespace Lib::Res
