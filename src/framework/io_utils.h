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

// Downloads the file if the path contains "://", and passes null or an empty text if that fails. Otherwise reads it
// from the disk without waiting for another frame. If that fails, the error is logged, and `callback` isn't called.
Engine::Coroutine ReadBytesFromPath(Engine::HttpClient& http, std::string path,
                                    std::function<void(const std::string* bytes)> callback);
Engine::Coroutine ReadTextFromPath(Engine::HttpClient& http, std::string path,
                                   std::function<void(const std::string& text)> callback);

// Convert records to indented JSON and back. Deserialize returns nullopt if the file doesn't exist.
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

// Images in files. The format is JPEG if the name ends in ".jpg" or ".jpeg", and PNG otherwise.
// SaveTextureDataPNG always writes PNG. Both functions that save an image return false if the file can't be written.
std::string EncodeTexture(const Engine::Pixels& image, std::string_view name);
bool SaveTextureData(const Engine::Pixels& image, const std::string& path);
bool SaveTextureDataPNG(const Engine::Pixels& image, const std::string& path);
// Reads an image from a file. Returns nullopt if there is no readable image.
std::optional<Engine::Pixels> GetTextureData(const std::string& path);

}  // namespace IOUtils
