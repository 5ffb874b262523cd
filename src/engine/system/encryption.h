#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// Keeps a text from those who read the device's files: AES-256 in GCM, as Base64.
constexpr size_t EncryptionKeySize = 32;
std::string MakeEncryptionKey();
std::string Encrypt(std::string_view text, std::string_view key);
std::optional<std::string> Decrypt(std::string_view sealed, std::string_view key);  // None when it isn't of this key.

}  // namespace Engine
