#pragma once

#include <string>

// Generates unique IDs with 32 hexadecimal digits. The first half is random, the second half is a timestamp.
struct IDUtils {
  static std::string GeneratePseudoUUID();
};
