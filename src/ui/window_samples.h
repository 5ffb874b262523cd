#pragma once

#include <any>
#include <functional>
#include <map>
#include <string>

namespace Lib::Ui {

// What each window is opened with by somebody who only wants to look at it. A folder adds those of its windows beside
// its classes, in register.cpp:
//
//   WindowSamples["CardInfoWindow"] = [] { return std::string("troll"); };
inline std::map<std::string, std::function<std::any()>> WindowSamples;

}  // namespace Lib::Ui
