// Simulates battles and players, to find out whether cards, levels and missions are balanced.

#include <fmt/core.h>

#include "base/files.h"
#include "base/numbers.h"
#include "play.h"

namespace {

constexpr const char* help =
    R"(balance cards [BATTLES [LEVEL]]     how often decks with each card win, in the hands of people of six habits: 50 % is as often as
                                    others; and which deck wins most
balance levels [BATTLES]            whether a card gets weaker with a level
balance players [PLAYERS [FIRST [BATTLES [DAYS [WHO]]]]]
                                    how new players get over the map, mission by mission, with so many battles a day;
                                    others with another FIRST, and with a WHO such as "children" nobody else

More of them take longer and tell it more exactly. JOBS=3 leaves room for others.
)";

}  // namespace

int main(int count, char** arguments) {
  auto number = [&](int i, int otherwise) {
    return i < count ? ParseInt(arguments[i]).value_or(otherwise) : otherwise;
  };
  std::string what = count > 1 ? arguments[1] : "";
  try {
    auto data = Db::JSONDataFactory().Create(IOUtils::LoadText(WORLD));
    if (what == "cards") CompareCards(*data, number(2, 4000), number(3, 6));
    else if (what == "levels") return CompareLevels(*data, number(2, 30)) ? 0 : 1;
    else if (what == "players")
      SimulatePlayers(*data, number(2, 8), number(3, 0), number(4, 25), number(5, 30), count > 6 ? arguments[6] : "");
    else {
      bool isAsked = what.empty() || what == "--help";
      fmt::print(isAsked ? stdout : stderr, "{}", help);
      return isAsked ? 0 : 1;
    }
    return 0;
  } catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());
    return 1;
  }
}
