#include "common/device_info.h"

#include "engine/system/device.h"

namespace App {

std::string DeviceInfo::Name() const { return Engine::Device.Model(); }
float DeviceInfo::DPI() const { return Engine::Device.DotsPerInch > 0 ? Engine::Device.DotsPerInch : 400; }

}  // namespace App
