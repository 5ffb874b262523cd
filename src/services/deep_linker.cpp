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
  if (scheme.size() < link.size() && !scheme.empty() && isalpha(uint8_t(scheme[0])) &&
      std::ranges::all_of(scheme, IsSchemeChar))
    return scheme;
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
  return true;
}

AppDeepLinker::Params AppDeepLinker::GetUriParams(std::string_view link) {
  Params params;
  size_t begin = link.find('?');
  if (begin == link.npos) return params;
  std::string_view rest = link.substr(begin + 1, link.find('#') - begin - 1);
  while (!rest.empty()) {
    size_t end = rest.find('&');
    std::string_view param = rest.substr(0, end);
    size_t equalsSign = param.find('=');
    std::string_view name = param.substr(0, equalsSign);
    bool isLast = end == rest.npos, endsWithSeparator = end + 1 == rest.size();
    if (equalsSign == param.npos || params.Contains(name) || endsWithSeparator) {
      throw Error("invalid link \"" + std::string(link) +
                  "\": expected one value for each parameter, as in \"?a=1&b=2\"");
    }
    std::string_view value = param.substr(equalsSign + 1);
    params.Set(name, std::string(value.substr(0, value.find('='))));
    rest = isLast ? "" : rest.substr(end + 1);
  }
  return params;
}

}  // namespace App
