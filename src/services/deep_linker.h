#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/dictionary.h"
#include "base/ref.h"

namespace App {

// Handles deep links, for example from a message, an event, a quest or the web. A link such as
// "vyx://openshop?category=gems" consists of a command and its parameters.
class AppDeepLinker : public Tracked {
public:
  using Params = Lib::DbDictionary<std::string, std::string>;  // The values are still URL-encoded.
  using Command = std::function<void(const Params& params)>;

  // Registers the command of a deep link. `baseUri` is the link without its parameters, such as "vyx://openshop".
  // Throws an Error if the link already has a command.
  void AddCommand(std::string_view baseUri, Command command);

  // Runs the command of a link. Returns false if the link leads out of the game. Ignores unknown commands. Throws an
  // Error if the link is invalid.
  bool LinkTo(std::string_view link) const;
  static Params GetUriParams(std::string_view link);

private:
  Lib::DbDictionary<std::string, Command> commands;
};

}  // namespace App
