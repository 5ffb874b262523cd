#pragma once

#include <string>

// Ids that nobody else makes: 32 hexadecimal digits, the first half by chance, the second the time.
struct IDUtils {
  static std::string GeneratePseudoUUID();
};
