#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// Keeps a text from those who read the device's files: AES-256 in GCM, as Base64.
constexpr size_t SealKeySize = 32;
std::string MakeSealKey();
std::string Seal(std::string_view text, std::string_view key);
std::optional<std::string> Unseal(std::string_view sealed, std::string_view key);  // None when it isn't of this key.

}  // namespace Engine
