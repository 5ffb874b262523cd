#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/dictionary.h"
#include "base/ref.h"
#include "engine/core/assets.h"
#include "engine/system/data_folder.h"

namespace Lib::Res {

// All that the player reads, in one language:
//
//   texts.GetText("STR_TEAM_POWER", {{"value", "25"}})   // "Strength {*value*}" is "Strength 25".
//
// The tables come with the game; the server may send others, which are kept on the device and laid over them.
class TextManager : public Tracked {
public:
  using Tokens = std::vector<std::pair<std::string, std::string>>;

  TextManager(const Engine::Assets& assets, Engine::DataFolder& folder) : assets(assets), folder(folder) {}

  // Empty for a key that there isn't, "?" as long as there is no table.
  std::string GetText(std::string_view textId, const Tokens& tokens = {}) const;
  bool HasText(std::string_view textId) const;
  std::string GetTextId(std::string_view text) const;  // Of what is seen on a screen; empty for none. For tools.

  // Reads the language's table, else the other one's. The tokens are the same in all texts, such as the icon of gems.
  void Init(std::string locale, std::string_view defaultLocale, const Tokens& compiledTokens);
  bool Load(std::string_view locale);  // False leaves the old table.
  std::string CurrentLocale;           // As it was asked for.

  const std::vector<std::string>& RefreshAvailableLocalizations();
  std::vector<std::string> Localizations;  // Those that come with the game.

  // How a newer table comes: the server is told which one is here, and sends another if it has one. Who sits in a hotel
  // may get the page to sign in there instead.
  static bool IsTable(std::string_view text);
  std::string GetMd5Hash(std::string_view locale) const;  // Empty for no table.
  void SaveLocalizationToCache(std::string_view locale, const std::string& data);

private:
  std::string ReadBundledTable(std::string_view locale) const;  // The table that came with the game. Empty for none.
  std::string ReadServerTable(std::string_view locale) const;   // The one from the server.
  void Read(std::string_view text);                             // Lays it over what is there.

  const Engine::Assets& assets;
  Engine::DataFolder& folder;
  std::optional<Lib::DbDictionary<std::string, std::string>> texts;
  Tokens compiledTokens;
};

}  // namespace Lib::Res
