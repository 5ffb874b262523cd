/*
 * Keeps a table from model name to performance class and reads the model and pixel density from
 * the engine.
 */
#include "common/device_info.h"

#include "engine/system/device.h"

namespace App {

void DeviceInfo::SetDeviceClass(PerformanceClass perfClass, const std::vector<std::string>& devices) {
  // A model that is already listed moves to the new class, because the map holds one entry for
  // each name.
  for (const std::string& device : devices) classesByModel[device] = perfClass;
}

void DeviceInfo::RemoveDevicesFromClasses(const std::vector<std::string>& devices) {
  for (const std::string& device : devices) classesByModel.erase(device);
}

DeviceInfo::PerformanceClass DeviceInfo::GetClass(const std::string&) const { return PerformanceClass::Low; }

std::string DeviceInfo::Name() const { return Engine::Device.Model(); }
float DeviceInfo::DPI() const { return Engine::Device.DotsPerInch > 0 ? Engine::Device.DotsPerInch : 400; }

void KvDeviceInfoInit::Init(DeviceInfo& device) {
  device.SetDeviceClass(DeviceInfo::PerformanceClass::Low,
                        {"iPhone4S", "iPadMini1Gen", "iPodTouch5Gen", "iPhone5", "iPad2Gen", "iPad3Gen", "iPad4Gen"});
  // Stores the result, which Class() and IsDeviceBetterThan() then return without detecting again.
  device.DetectClass();
}

}  // namespace App
