#include "engine/system/settings.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "base/numbers.h"
#include "engine/system/encryption.h"
#include "engine/system/log.h"

namespace Engine {

namespace {

constexpr std::string_view FileName = "settings.json";
constexpr std::string_view KeyFileName = "device.key";
constexpr std::string_view EncryptedPrefix = "sealed:";
constexpr size_t MaxJournalSize = 512 << 10;

}  // namespace

// The file begins with an object that contains all values. Each change since then is appended as another object,
// because appending takes a few microseconds, but replacing the file takes milliseconds.
Settings::Settings(DataFolder& folder) : folder(folder), values(Json::Object()), changes(Json::Object()) {
  std::string text = folder.Read(FileName).value_or("");
  if (text.empty()) journalSize = MaxJournalSize;  // There is no file yet, so the first change writes all values.
  for (size_t start = 0, end = 0; start < text.size(); start = end + 1) {
    end = std::min(text.find("\n{", start), text.size());
    try {
      ReadValues(text.substr(start, end - start));
      if (start > 0) journalSize += end - start;  // The first object isn't part of the journal.
    } catch (const JsonError& error) {
      HandleDamage(text, error);
    }
  }
  // If the file was damaged but still contains a secret, assume that none were lost.
  for (auto [key, value] : values) {
    bool isEncrypted = value.IsText() && value.Text().starts_with(EncryptedPrefix);
    if (isEncrypted) hasLostSecrets = false;
  }
}

void Settings::ReadValues(const std::string& text) {
  Json newValues = Json::Parse(text, FileName);
  if (!newValues.IsObject()) throw JsonError("expected an object");
  for (auto [key, value] : newValues) {
    if (value.IsNull()) values.Remove(key);
    else values.Set(key, Json(value));
  }
}

void Settings::HandleDamage(const std::string& fileContent, const JsonError& error) {
  // Keep a copy of the damaged file, so that the player's login can still be recovered.
  TryWrite([&] { folder.WritePrivate("settings.broken.json", fileContent); });
  Log(Severity::Error, std::string("Can't read some settings, so they are reset: ") + error.what());
  journalSize = MaxJournalSize;  // The next change replaces the file.
  isDamaged = true;
  hasLostSecrets = folder.Read(KeyFileName).has_value();  // If there is a key, something was encrypted with it.
}

void Settings::Save(std::string_view key, Json value) {
  Set(key, std::move(value));
  Flush();
}

void Settings::Set(std::string_view key, Json value) {
  if (value.IsBool()) value = value.Bool() ? 1 : 0;  // Store booleans as numbers, so that GetInt can read them, too.
  if (HasKey(key) && values[key] == value) return;
  changes.Set(key, value);
  values.Set(key, std::move(value));
}

void Settings::SaveSecret(std::string_view key, std::string_view text) {
  SetSecret(key, text);
  Flush();
}

void Settings::SetSecret(std::string_view key, std::string_view text) {
  Set(key, std::string(EncryptedPrefix) + Encrypt(text, DeviceKey()));
}

void Settings::DeleteKey(std::string_view key) {
  if (!HasKey(key)) return;
  changes.Set(key, Json());
  values.Remove(key);
}

void Settings::DeleteAll() {
  values = Json::Object();
  WriteAll();
}

std::string Settings::GetString(std::string_view key) const { return values[key].IsText() ? values[key].Text() : ""; }

int Settings::GetInt(std::string_view key) const { return values[key].IsNumber() ? Truncate(values[key].Double()) : 0; }

float Settings::GetFloat(std::string_view key) const { return values[key].IsNumber() ? values[key].Float() : 0; }

std::string Settings::GetSecret(std::string_view key) {
  std::string text = GetString(key);
  if (text.starts_with(EncryptedPrefix)) {
    if (std::optional<std::string> decrypted = Decrypt(text.substr(EncryptedPrefix.size()), DeviceKey()))
      return *decrypted;
    SetAsideUnreadableSettings();
    return "";
  }
  if (!text.empty()) {
    // Still in plain text, so encrypt it now. WriteAll replaces the file, which still contains the plain text.
    SaveSecret(key, text);
    WriteAll();
  }
  return text;
}

void Settings::Flush() {
  if (changes.Size() == 0 || !EnsureKeySaved()) return;
  std::string line = "\n" + changes.Write();
  if (journalSize + line.size() > MaxJournalSize) return WriteAll();
  if (!TryWrite([&] { folder.AppendPrivate(FileName, line); })) {
    journalSize = MaxJournalSize;  // The file may now end with an incomplete line, so replace it next time.
    return;
  }
  journalSize += line.size();
  changes = Json::Object();
}

void Settings::WriteAll() {
  if (!EnsureKeySaved() || !TryWrite([&] { folder.WritePrivate(FileName, values.Write()); })) return;
  journalSize = 0;
  changes = Json::Object();
}

bool Settings::TryWrite(const std::function<void()>& write) {
  try {
    write();
    hasSaveFailed = false;
  } catch (const std::exception& error) {
    bool isFirstFailure = !std::exchange(hasSaveFailed, true);
    if (isFirstFailure) Log(Severity::Error, error.what());
  }
  return !hasSaveFailed;
}

void Settings::SetAsideUnreadableSettings() {
  if (std::exchange(hasLostSecrets, true)) return;
  Log(Severity::Error,
      "Can't decrypt the secrets with this device's key. The old settings are kept in settings.json.unreadable.");
  TryWrite([&] { folder.Quarantine(FileName); });
  WriteAll();
}

std::string Settings::DeviceKey() {
  if (deviceKey.empty()) deviceKey = folder.Read(KeyFileName).value_or("");
  if (deviceKey.size() != EncryptionKeySize) {
    deviceKey = MakeEncryptionKey();
    isKeyUnsaved = true;
    EnsureKeySaved();
  }
  return deviceKey;
}

bool Settings::EnsureKeySaved() {
  if (!isKeyUnsaved) return true;
  return TryWrite([&] {
    folder.Quarantine(KeyFileName);  // Keeps a damaged key, so that its secrets may still be recovered.
    folder.WritePrivate(KeyFileName, deviceKey);
    isKeyUnsaved = false;
  });
}

}  // namespace Engine
