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

// All of the game's texts in one language:
//
//   texts.GetText("STR_TEAM_POWER", {{"value", "25"}})  // Turns "Strength {*value*}" into "Strength 25".
//
// The texts ship with the game. Additional languages can come from asset bundles such as "texts/texts_french". The
// server can send newer texts, which are cached on the device and take precedence.
class TextManager : public Tracked {
public:
  using Tokens = std::vector<std::pair<std::string, std::string>>;

  TextManager(const Engine::Assets& assets, Engine::DataFolder& folder) : assets(assets), folder(folder) {}

  // Returns the text for a key in the current language, an empty string if the key is unknown, or "?" if no texts have
  // been loaded.
  std::string GetText(std::string_view textId, const Tokens& tokens = {}) const;
  bool HasText(std::string_view textId) const;
  // For tools: returns the key of a text that is shown on the screen, or an empty string if there is none.
  std::string GetTextId(std::string_view text) const;

  // Loads the texts in the language `locale`, or in `defaultLocale` if there are none. `compiledTokens` are
  // placeholders that are replaced in all texts when they are loaded, for example with the gem icon.
  void Init(std::string locale, std::string_view defaultLocale, const Tokens& compiledTokens);
  bool Load(std::string_view locale);  // Returns false and keeps the old texts if there are none in this language.
  // Like Load, but waits for a later frame if this frame's time budget for loading is used up.
  Engine::Coroutine LoadAsync(std::string locale, std::function<void(bool isLoaded)> onFinished);
  std::string CurrentLocale;  // The language that was passed to Init, even if it has no texts.

  const std::vector<std::string>& RefreshAvailableLocalizations();
  // The languages whose texts ship with the game or are in an asset bundle on the device.
  std::vector<std::string> Localizations;

  // For text updates: the game sends the hash of its current table, and the server responds with its own table if it is
  // different. IsTable returns false for other responses, such as the login page of a public Wi-Fi network.
  static bool IsTable(std::string_view text);
  std::string GetMd5Hash(std::string_view locale) const;  // Empty if there is no table.
  void SaveLocalizationToCache(std::string_view locale, const std::string& data);

private:
  // Returns the table from the game's own files or from an asset bundle, or an empty string.
  std::string ReadInstalledTable(std::string_view locale) const;
  std::string ReadServerTable(std::string_view locale) const;  // Returns the table from the server, or an empty string.
  void AddTexts(std::string_view table);                       // Replaces existing texts.

  const Engine::Assets& assets;
  Engine::DataFolder& folder;
  std::optional<Lib::DbDictionary<std::string, std::string>> texts;
  Tokens compiledTokens;
};

}  // namespace Lib::Res
