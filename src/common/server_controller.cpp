/*
 * Builds the version text from the platform's version and bundle code, with the server's name
 * added on request.
 */
#include "common/server_controller.h"

#include <fmt/format.h>

#include "base/version.h"

namespace App {

std::string ServerController::GetClientVersionTxt(bool withServerType) const {
  std::string text = fmt::format("Ver. {}({})", Version_Platform::Version(), Version_Platform::BundleCode());
  return withServerType ? text + " - " + Name : text;
}

}  // namespace App
