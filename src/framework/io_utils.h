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

// Read a file, or download it if `path` is a URL. If the download fails, `callback` is passed null (bytes) or an empty
// string (text). Local files are read synchronously. If that fails, the error is logged and `callback` isn't called.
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

// Encode and save images: as JPEG if the name ends in ".jpg" or ".jpeg", otherwise as PNG. SaveTextureDataPNG always
// writes PNG. The Save functions return false if the file can't be written.
std::string EncodeTexture(const Engine::Pixels& image, std::string_view name);
bool SaveTextureData(const Engine::Pixels& image, const std::string& path);
bool SaveTextureDataPNG(const Engine::Pixels& image, const std::string& path);
// Reads an image from a file. Returns nullopt if the file doesn't exist or can't be decoded.
std::optional<Engine::Pixels> GetTextureData(const std::string& path);

}  // namespace IOUtils
