#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/json.h"
#include "engine/system/data_folder.h"

namespace Engine {

// What the game remembers on this device from one run to the next: options, consents, the language, who the player
// is to the server. What is saved is on the device when the call returns.
class Settings {
public:
  explicit Settings(DataFolder& folder);

  void Save(std::string_view key, Json value);  // A text, a number, true or false.
  void SaveSecret(std::string_view key, std::string_view text);
  void SetSecret(std::string_view key,
                 std::string_view text);  // On the device with the next Save or Flush, all at once.
  void DeleteKey(std::string_view key);   // The same.
  void DeleteAll();
  void Flush();

  // What isn't there, or is of another kind, is "", 0 or false.
  bool HasKey(std::string_view key) const { return !values[key].IsAbsent(); }
  std::string GetString(std::string_view key) const;
  int GetInt(std::string_view key) const;
  float GetFloat(std::string_view key) const;
  bool GetBool(std::string_view key) const { return GetInt(key) == 1; }
  std::string GetSecret(std::string_view key);  // One that still lies there in the clear is sealed by this.

  // A full disk, or a folder that is closed to the game: it plays on, and saves as soon as it can.
  bool HasSaveFailed() const { return hasSaveFailed; }
  bool IsDamaged() const { return isDamaged; }  // A part of the file couldn't be read, whatever stood there.
  // There are secrets that the device's key doesn't open. They and the key were put aside, for whoever can rescue them.
  bool HasLostSecrets() const { return hasLostSecrets; }

private:
  std::string DeviceKey();
  bool EnsureKeySaved();  // What it has sealed is worth nothing without it, so it is the first to lie on the device.

  void Set(std::string_view key, Json value);
  void WriteAll();
  bool Try(const std::function<void()>& write);
  void Quarantine();

  DataFolder& folder;
  Json values;
  Json changes;            // What the device doesn't know yet; what is gone is null.
  size_t journalSize = 0;  // The length of the changes below the file's first object.
  std::string deviceKey;
  bool isKeyUnsaved = false;  // And not on the device yet.
  bool hasSaveFailed = false;
  bool isDamaged = false;
  bool hasLostSecrets = false;
};

}  // namespace Engine
