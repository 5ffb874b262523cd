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

// Decodes an asset that isn't among the game's own files, such as a download or a file in an asset bundle. `name` is
// the asset's name, and identifies the file in error messages. Throws an Error if the bytes can't be decoded as a T.
template <class T>
std::shared_ptr<T> DecodeAsset(std::string bytes, std::string name) = delete;  // Not supported for other types.
template <>
std::shared_ptr<std::string> DecodeAsset(std::string bytes, std::string name);  // For text files and raw bytes.
template <>
std::shared_ptr<Engine::ImageFile> DecodeAsset(std::string bytes, std::string name);
template <>
std::shared_ptr<Engine::AudioClip> DecodeAsset(std::string bytes, std::string name);
template <>
std::shared_ptr<Ab::AssetBundle> DecodeAsset(std::string bytes, std::string name);

}  // namespace Lib::Res
