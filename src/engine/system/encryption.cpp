/*
 * Encrypts strings into a Base64 text that carries everything needed for decryption except the
 * key. The message consists of a 12-byte nonce, the ciphertext and a 16-byte tag. Decrypt takes it
 * apart by the same sizes, so changing the layout makes stored strings unreadable. Both directions
 * share one cipher routine.
 */
#include "engine/system/encryption.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>

#include "base/error.h"

namespace Engine {

namespace {

constexpr int NonceSize = 12;
constexpr int TagSize = 16;

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

// Throws instead of returning the zero bytes, because a predictable key or a repeated nonce would
// defeat the encryption.
std::string RandomBytes(size_t size) {
  std::string bytes(size, '\0');
  if (RAND_bytes(Bytes(bytes), int(size)) != 1) throw Error("Can't generate random numbers");
  return bytes;
}

// Encrypts or decrypts. `tag` is written when encrypting and checked when decrypting.
std::optional<std::string> RunCipher(bool isEncrypting, std::string_view input, std::string_view key,
                                     std::string_view nonce, std::string& tag) {
  std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
  std::string output(input.size(), '\0');
  int size = 0;
  EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce), isEncrypting);
  if (!isEncrypting) EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag.data());
  EVP_CipherUpdate(cipher.get(), Bytes(output), &size, Bytes(input), int(input.size()));
  // When decrypting, this step compares the tag, so a wrong key or changed data ends here and the
  // output is dropped.
  if (EVP_CipherFinal_ex(cipher.get(), Bytes(output) + size, &size) != 1) return std::nullopt;
  if (isEncrypting) EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag.data());
  return output;
}

}  // namespace

std::string MakeEncryptionKey() { return RandomBytes(EncryptionKeySize); }

std::string Encrypt(std::string_view text, std::string_view key) {
  // GCM requires a different nonce for each message with the same key.
  std::string nonce = RandomBytes(NonceSize);
  std::string tag(TagSize, '\0');
  std::string message = nonce + *RunCipher(/*isEncrypting*/ true, text, key, nonce, tag) + tag;
  // A text of 4 bytes gives a message of 32 bytes and (32 + 2) / 3 * 4 = 44 characters, plus the
  // null, which the resize removes.
  std::string base64((message.size() + 2) / 3 * 4 + 1, '\0');  // EVP_EncodeBlock also writes a null character.
  base64.resize(size_t(EVP_EncodeBlock(Bytes(base64), Bytes(message), int(message.size()))));
  return base64;
}

std::optional<std::string> Decrypt(std::string_view encrypted, std::string_view key) {
  std::string message(encrypted.size() / 4 * 3, '\0');
  if (key.size() != EncryptionKeySize || encrypted.empty() || encrypted.size() % 4 != 0) return std::nullopt;
  if (EVP_DecodeBlock(Bytes(message), Bytes(encrypted), int(encrypted.size())) < 0) return std::nullopt;
  // The decoder counts padding as zero bytes: 44 characters ending in one "=" decode to 33 bytes,
  // of which 32 are real. With "==", both lines apply.
  if (encrypted.ends_with("=")) message.pop_back();
  if (encrypted.ends_with("==")) message.pop_back();
  // An encrypted empty text has exactly 28 bytes. With fewer, the subtractions below would wrap
  // around.
  if (message.size() < NonceSize + TagSize) return std::nullopt;
  std::string tag = message.substr(message.size() - TagSize);
  std::string_view text = std::string_view(message).substr(NonceSize, message.size() - NonceSize - TagSize);
  return RunCipher(/*isEncrypting*/ false, text, key, std::string_view(message).substr(0, NonceSize), tag);
}

}  // namespace Engine
