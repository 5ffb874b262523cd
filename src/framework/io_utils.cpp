#include "framework/io_utils.h"

#include "engine/system/log.h"

namespace IOUtils {

using Engine::Pixels;

namespace {

bool TryToSave(std::string_view file, const std::string& path) {
  try {
    Save(file, path);
    return true;
  } catch (const Error& error) {
    Engine::Log(Engine::Severity::Error, error.what());
    return false;
  }
}

}  // namespace

Engine::Coroutine ReadBytesFromPath(Engine::HttpClient& http, std::string path,
                                    std::function<void(const std::string* bytes)> callback) {
  bool isUrl = path.find("://") != path.npos;
  if (!isUrl) {
    std::string bytes = LoadText(path);
    callback(&bytes);
    co_return;
  }
  std::shared_ptr<const Engine::HttpCall> call = http.Start({.Url = std::move(path)});
  co_await Engine::Until([&] { return call->IsDone; });
  callback(call->Error.empty() ? &call->Body : nullptr);
}

Engine::Coroutine ReadTextFromPath(Engine::HttpClient& http, std::string path,
                                   std::function<void(const std::string& text)> callback) {
  return ReadBytesFromPath(http, std::move(path), [callback = std::move(callback)](const std::string* bytes) {
    std::string text = bytes ? *bytes : "";
    if (text.starts_with("\xef\xbb\xbf")) text.erase(0, 3);  // Remove the byte order mark.
    callback(text);
  });
}

std::string EncodeTexture(const Pixels& image, std::string_view name) {
  bool isJpeg = name.ends_with(".jpg") || name.ends_with(".jpeg");
  return isJpeg ? Engine::EncodeJpeg(image) : Engine::EncodePng(image);
}

bool SaveTextureData(const Pixels& image, const std::string& path) {
  return TryToSave(EncodeTexture(image, path), path);
}

bool SaveTextureDataPNG(const Pixels& image, const std::string& path) {
  return TryToSave(Engine::EncodePng(image), path);
}

std::optional<Pixels> GetTextureData(const std::string& path) {
  if (!ExistsFile(path)) return std::nullopt;
  try {
    return Engine::DecodeImage(LoadText(path), path);
  } catch (const Error& error) {
    Engine::Log(Engine::Severity::Error, error.what());
    return std::nullopt;
  }
}

}  // namespace IOUtils
