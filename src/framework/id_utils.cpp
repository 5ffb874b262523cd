#include "framework/id_utils.h"

#include <fmt/format.h>

#include <random>

#include "engine/system/clock.h"

std::string IDUtils::GeneratePseudoUUID() {
  std::random_device random;
  std::string id = fmt::format("{:08X}{:08X}", random(), random());
  auto time = uint64_t(Engine::Clock::UtcMilliseconds());
  for (int byte = 0; byte < 8; byte++) id += fmt::format("{:02X}", time >> (8 * byte) & 0xFF);  // Little-endian.
  return id;
}
