#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

constexpr size_t EncryptionKeySize = 32;
std::string MakeEncryptionKey();
// Encrypts a string so that it isn't stored on the device as plain text. Uses AES-256-GCM and returns Base64.
std::string Encrypt(std::string_view text, std::string_view key);
// Decrypts a string returned by Encrypt. Returns nullopt if it wasn't encrypted with this key.
std::optional<std::string> Decrypt(std::string_view encrypted, std::string_view key);

}  // namespace Engine
