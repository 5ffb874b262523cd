#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "base/fields.h"
#include "base/files.h"
#include "engine/core/coroutine.h"
#include "engine/draw/pixels.h"
#include "engine/system/http.h"

namespace IOUtils {

// From the web when the path has a "://", else from the disk, and then inside the first step. None when it failed.
Engine::Coroutine ReadBytesFromPath(Engine::HttpClient& http, std::string path,
                                    std::function<void(const std::string* bytes)> callback);
Engine::Coroutine ReadTextFromPath(Engine::HttpClient& http, std::string path,
                                   std::function<void(const std::string& text)> callback);

// Records as JSON for people. None when there is no such file.
template <class T>
std::string Serialize(const T& record) {
  return WriteRecord(record).WriteIndented();
}
template <class T>
void Serialize(const T& record, const std::string& path) {
  Save(Serialize(record), path);
}
template <class T>
std::optional<T> Deserialize(const std::string& path) {
  return ExistsFile(path) ? std::optional(ReadRecord<T>(Json::Parse(LoadText(path), path))) : std::nullopt;
}

// Pictures in files: JPEG when the name ends in ".jpg" or ".jpeg", else PNG. False when it can't be written.
std::string EncodeTexture(const Engine::Pixels& picture, std::string_view name);
bool SaveTextureData(const Engine::Pixels& picture, const std::string& path);
bool SaveTextureDataPNG(const Engine::Pixels& picture, const std::string& path);
std::optional<Engine::Pixels> GetTextureData(const std::string& path);  // None when there is no readable picture.

}  // namespace IOUtils
