#include "engine/system/settings.h"

#include "base/numbers.h"
#include "engine/system/log.h"
#include "engine/system/seal.h"

namespace Engine {

namespace {

constexpr std::string_view FileName = "settings.json";
constexpr std::string_view KeyFileName = "device.key";
constexpr std::string_view SealedMark = "sealed:";

}  // namespace

Settings::Settings(DataFolder& folder) : folder(folder), values(Json::Object()) {
  std::optional<std::string> text = folder.Read(FileName);
  if (!text) return;
  try {
    Json read = Json::Parse(*text, FileName);
    if (!read.IsObject()) throw JsonError("expected an object");
    values = std::move(read);
  } catch (const JsonError& error) {
    // Somebody may still want to rescue the player's key from it.
    folder.WritePrivate("settings.broken.json", *text);
    Log(Severity::Error, std::string("The settings can't be read and start anew: ") + error.what());
  }
}

void Settings::Save(std::string_view key, Json value) {
  if (value.IsBool()) value = value.Bool() ? 1 : 0;
  isBehind |= !HasKey(key) || !(values[key] == value);
  values.Set(key, std::move(value));
  Flush();
}

void Settings::SaveSecret(std::string_view key, std::string_view text) {
  Save(key, std::string(SealedMark) + Seal(text, DeviceKey()));
}

void Settings::DeleteKey(std::string_view key) {
  isBehind |= HasKey(key);
  values.Remove(key);
}

void Settings::DeleteAll() {
  values = Json::Object();
  isBehind = true;
  Flush();
}

std::string Settings::GetString(std::string_view key) const { return values[key].IsText() ? values[key].Text() : ""; }

int Settings::GetInt(std::string_view key) const {
  return values[key].IsNumber() ? Truncate(values[key].Double()) : 0;
}

float Settings::GetFloat(std::string_view key) const { return values[key].IsNumber() ? values[key].Float() : 0; }

std::string Settings::GetSecret(std::string_view key) {
  std::string text = GetString(key);
  if (text.starts_with(SealedMark)) return Unseal(text.substr(SealedMark.size()), DeviceKey()).value_or("");
  if (!text.empty()) SaveSecret(key, text);
  return text;
}

void Settings::Flush() {
  if (isBehind) folder.WritePrivate(FileName, values.Write());
  isBehind = false;
}

std::string Settings::DeviceKey() {
  if (deviceKey.empty()) deviceKey = folder.Read(KeyFileName).value_or("");
  if (deviceKey.size() != SealKeySize) {
    deviceKey = MakeSealKey();
    folder.WritePrivate(KeyFileName, deviceKey);
  }
  return deviceKey;
}

}  // namespace Engine
