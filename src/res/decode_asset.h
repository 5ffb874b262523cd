#pragma once

#include <memory>
#include <string>

namespace Engine {
class AudioClip;
class ImageFile;
}  // namespace Engine

namespace Lib::Res {

namespace Ab {
class AssetBundle;
}

// Creates an asset from the content of a file that isn't part of the game, such as a download or a file in an asset
// bundle. `name` identifies the file in messages. Throws an Error if the file can't be read as a T.
template <class T>
std::shared_ptr<T> DecodeAsset(std::string bytes, std::string name) = delete;  // Not supported for other types.
template <>
std::shared_ptr<std::string> DecodeAsset(std::string bytes, std::string name);  // A text, or the bytes of any file.
template <>
std::shared_ptr<Engine::ImageFile> DecodeAsset(std::string bytes, std::string name);
template <>
std::shared_ptr<Engine::AudioClip> DecodeAsset(std::string bytes, std::string name);
template <>
std::shared_ptr<Ab::AssetBundle> DecodeAsset(std::string bytes, std::string name);

}  // namespace Lib::Res
