#pragma once

#include <string>
#include <string_view>

namespace Engine {

bool IsPacked(std::string_view bytes);      // Begins as a gzip body does.
std::string Unpack(std::string_view gzip);  // An Error when it is cut off, damaged or grows beyond all measure.
std::string Pack(std::string_view text);

}  // namespace Engine
