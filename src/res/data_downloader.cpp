/*
 * Downloads a file over HTTP, decodes it as the requested type and reports the outcome through one
 * of two callbacks. DataDownloader waits for the request, and Decode checks asset bundles against
 * the manifest before decoding them. LocalizedDataDownloader builds on this with up to two
 * downloads: first the file for the locale, then the default one.
 */
#include "res/data_downloader.h"

#include "base/digest.h"
#include "engine/system/http.h"
#include "res/asset_bundles.h"
#include "res/resource_manager.h"

namespace Lib::Res {

namespace {

// Names the type in Download's error message. The null default isn't used, because Download is
// only instantiated for the three types below.
template <class T>
constexpr const char* TypeName = nullptr;
template <>
constexpr const char* TypeName<Engine::ImageFile> = "Texture2";
template <>
constexpr const char* TypeName<Engine::AudioClip> = "AudioClip";
template <>
constexpr const char* TypeName<Ab::AssetBundle> = "AssetBundle";

template <class T>
std::shared_ptr<T> Decode(const std::string& bytes, const std::string& name) {
  if constexpr (std::is_same_v<T, Ab::AssetBundle>) {
    // The name has to be the one that was requested, so for localised bundles the manifest must
    // list the name including its locale suffix.
    if (MD5::Md5Sum(bytes) != ResourceManager::Current()->ABundles->GetRemoteBundleHash(name))
      throw Error("the manifest doesn't list an asset bundle " + name + " with this checksum");
  }
  return DecodeAsset<T>(bytes, name);
}

}  // namespace

template <class T>
Engine::Coroutine DataDownloader::Download(std::string name, Loaded<T> onFinished, Failed onFailed) {
  std::shared_ptr<const Engine::HttpCall> request =
      ResourceManager::Current()->Http->Start({.Url = Url + "/" + name, .IsIdempotent = true});
  co_await Engine::Until([&] { return request->IsDone; });
  std::string error = request->Error;
  std::shared_ptr<T> file;
  if (error.empty()) {
    try {
      file = Decode<T>(request->Body, name);
    } catch (const Error&) {
      // Replaces the text of the caught error, so a wrong checksum and undecodable bytes are
      // reported alike.
      error = std::string("Data downloaded but doesn't contain ") + TypeName<T>;
    }
  }
  // Called outside the try block, so that an Error thrown by `onFinished` isn't mistaken for a bad
  // file.
  if (file) onFinished(file);
  else onFailed(error);
}

// The template's body is only visible in this file, so another type needs a line here, a TypeName
// and a DecodeAsset specialisation.
template Engine::Coroutine DataDownloader::Download(std::string, Loaded<Engine::ImageFile>, Failed);
template Engine::Coroutine DataDownloader::Download(std::string, Loaded<Engine::AudioClip>, Failed);
template Engine::Coroutine DataDownloader::Download(std::string, Loaded<Ab::AssetBundle>, Failed);

}  // namespace Lib::Res

namespace App::Res {

std::string LocalizedDataDownloader::GetLocalizedName(std::string_view name, std::string_view locale) {
  // Without a dot, rfind returns npos and min turns it into the name's length, so the suffix goes
  // at the end: "intro" becomes "intro_French".
  size_t dot = std::min(name.rfind('.'), name.size());
  return std::string(name.substr(0, dot)).append("_").append(locale).append(name.substr(dot));
}

template <class T>
Engine::Coroutine LocalizedDataDownloader::Download(std::string name, std::string locale,
                                                    Lib::Res::Loaded<T> onFinished, Lib::Res::Failed onFailed) {
  auto hasFailed = std::make_shared<bool>(false);
  Lib::Res::Failed onFirstFailure = [=](const std::string&) { *hasFailed = true; };
  co_await DataDownloader::Download(GetLocalizedName(name, locale), onFinished, onFirstFailure);
  // The first download has called one of its callbacks by now, so the flag is final. Any failure
  // leads here, not just a missing file, and only the second error reaches `onFailed`.
  if (*hasFailed) co_await DataDownloader::Download(GetLocalizedName(name, "default"), onFinished, onFailed);
}

using Lib::Res::Failed;
using Lib::Res::Loaded;
template Engine::Coroutine LocalizedDataDownloader::Download(std::string, std::string, Loaded<Engine::ImageFile>,
                                                             Failed);
template Engine::Coroutine LocalizedDataDownloader::Download(std::string, std::string, Loaded<Engine::AudioClip>,
                                                             Failed);
template Engine::Coroutine LocalizedDataDownloader::Download(std::string, std::string,
                                                             Loaded<Lib::Res::Ab::AssetBundle>, Failed);

}  // namespace App::Res
