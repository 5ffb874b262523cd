#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/json.h"
#include "engine/system/data_folder.h"

namespace Engine {

// Persistent settings on this device, such as options, consents, the language and the player's login. The Save
// functions write the value to the settings file immediately.
class Settings {
public:
  explicit Settings(DataFolder& folder);

  void Save(std::string_view key, Json value);  // `value` is a string, a number or a boolean.
  void SaveSecret(std::string_view key, std::string_view text);
  // SetSecret and DeleteKey only change the value in memory. The change is written to the file on the next Save or
  // Flush.
  void SetSecret(std::string_view key, std::string_view text);
  void DeleteKey(std::string_view key);
  void DeleteAll();
  void Flush();

  // If the key doesn't exist or has a value of another type, these functions return "", 0 or false.
  bool HasKey(std::string_view key) const { return !values[key].IsAbsent(); }
  std::string GetString(std::string_view key) const;
  int GetInt(std::string_view key) const;
  float GetFloat(std::string_view key) const;
  bool GetBool(std::string_view key) const { return GetInt(key) == 1; }
  std::string GetSecret(std::string_view key);  // If the secret is still stored unencrypted, encrypts it.

  // True if the last attempt to write failed, for example because the disk is full. The game continues and retries on
  // the next Save or Flush.
  bool HasSaveFailed() const { return hasSaveFailed; }
  bool IsDamaged() const { return isDamaged; }  // True if part of the file was unreadable and its values were lost.
  // True if some secrets can no longer be read. The unreadable settings and the key are kept, so that the secrets may
  // still be recovered.
  bool HasLostSecrets() const { return hasLostSecrets; }

private:
  std::string DeviceKey();
  // Saves the encryption key if it is new. Call this before writing any values, because secrets are useless without the
  // key.
  bool EnsureKeySaved();

  void ReadValues(const std::string& text);
  void HandleDamage(const std::string& fileContent, const JsonError& error);
  void Set(std::string_view key, Json value);
  void WriteAll();
  bool TryWrite(const std::function<void()>& write);
  void SetAsideUnreadableSettings();

  DataFolder& folder;
  Json values;
  Json changes;  // Changes that haven't been written yet. Deleted keys are null.
  // Size of the changes that have been appended to the file. A change that would exceed MaxJournalSize replaces the
  // whole file instead.
  size_t journalSize = 0;
  std::string deviceKey;
  bool isKeyUnsaved = false;  // `deviceKey` is new and hasn't been written yet.
  bool hasSaveFailed = false;
  bool isDamaged = false;
  bool hasLostSecrets = false;
};

}  // namespace Engine
