#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/dictionary.h"
#include "base/ref.h"

namespace App {

// Runs links into the game, wherever they come from: a message, an event, a quest, the web.
// "vyx://openshop?category=gems" is a command and what it is told.
class AppDeepLinker : public Tracked {
public:
  using Params = Lib::DbDictionary<std::string, std::string>;  // As they stand in the link, escaped.
  using Command = std::function<void(const Params& params)>;

  // "vyx://openshop". An Error for one that there is already.
  void AddCommand(std::string_view baseUri, Command command);

  // False for a link that leads out of the game. An unknown command does nothing; a link that is none is an Error.
  bool LinkTo(std::string_view link) const;
  static Params GetUriParams(std::string_view link);

private:
  Lib::DbDictionary<std::string, Command> commands;
};

}  // namespace App
