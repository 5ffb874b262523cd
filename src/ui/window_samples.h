#pragma once

#include <any>
#include <functional>
#include <map>
#include <string>

namespace Lib::Ui {

// Create examples of the parameters that windows expect, for tools that only want to show the window. Each folder adds
// the samples for its windows in register.cpp:
//
//   WindowSamples["CardInfoWindow"] = [] { return CardInfoParam{.UnitId = "Canoneer1"}; };
inline std::map<std::string, std::function<std::any()>> WindowSamples;

}  // namespace Lib::Ui
