#include "services/deep_linker.h"

#include <algorithm>

#include "base/error.h"
#include "base/text.h"

namespace App {

static bool IsSchemeChar(char character) {
  return isalnum(uint8_t(character)) || character == '+' || character == '-' || character == '.';
}

static std::string_view SchemeOf(std::string_view link) {
  std::string_view scheme = link.substr(0, link.find(':'));
  bool hasColon = scheme.size() < link.size();
  bool isValid = !scheme.empty() && isalpha(uint8_t(scheme[0])) && std::ranges::all_of(scheme, IsSchemeChar);
  if (hasColon && isValid) return scheme;
  throw Error("invalid link \"" + std::string(link) + "\": expected a scheme, as in \"vyx://openshop\"");
}

void AppDeepLinker::AddCommand(std::string_view baseUri, Command command) {
  if (commands.Contains(baseUri)) throw Error("the link command " + std::string(baseUri) + " is defined twice");
  commands.Set(baseUri, std::move(command));
}

bool AppDeepLinker::LinkTo(std::string_view link) const {
  if (!Extensions::EqualsIgnoreCase(SchemeOf(link), "vyx")) return false;
  Params params = GetUriParams(link);
  if (const Command* command = commands.Find(link.substr(0, link.find('?')))) (*command)(params);
  return true;  // Even if the command is unknown, because the link doesn't lead out of the game.
}

AppDeepLinker::Params AppDeepLinker::GetUriParams(std::string_view link) {
  Params params;
  size_t questionMark = link.find('?');
  if (questionMark == link.npos) return params;
  size_t queryStart = questionMark + 1;
  size_t queryEnd = link.find('#');  // If there is no "#", the query extends to the end of the link.
  std::string query(link.substr(queryStart, queryEnd - queryStart));
  if (query.empty()) return params;
  query += '&';  // Now each parameter ends with a separator.
  for (size_t start = 0; start < query.size();) {
    size_t end = query.find('&', start);
    std::string param = query.substr(start, end - start);
    start = end + 1;
    size_t equalsSign = param.find('=');
    std::string name = param.substr(0, equalsSign);
    if (equalsSign == param.npos || params.Contains(name)) {
      throw Error("invalid link \"" + std::string(link) +
                  "\": expected one value for each parameter, as in \"?a=1&b=2\"");
    }
    std::string value = param.substr(equalsSign + 1);
    params.Set(name, value.substr(0, value.find('=')));  // Ignores a second "=" and anything after it.
  }
  return params;
}

}  // namespace App
