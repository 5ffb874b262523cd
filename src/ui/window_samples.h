#pragma once

#include <any>
#include <functional>
#include <map>
#include <string>

namespace Lib::Ui {

// Functions that create sample parameters for windows, by window name. Tools use them to open a single window. Each
// folder adds the samples for its windows where it registers its components:
//
//   WindowSamples["CardInfoWindow"] = [] { return CardInfoParam{.UnitId = "Canoneer1"}; };
inline std::map<std::string, std::function<std::any()>> WindowSamples;

}  // namespace Lib::Ui
