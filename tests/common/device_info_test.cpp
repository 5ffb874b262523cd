/*
 * Tests how device models are assigned to performance classes and which class the current device
 * gets.
 */
#include "common/device_info.h"

#include <gtest/gtest.h>

using App::DeviceInfo;
using enum App::DeviceInfo::PerformanceClass;

TEST(DeviceInfo, ModelsBelongToOneClass) {
  DeviceInfo device;
  App::KvDeviceInfoInit::Init(device);
  EXPECT_EQ(device.ClassesByModel().size(), 7u);
  EXPECT_EQ(device.ClassesByModel().at("iPhone5"), Low);
  // Moves iPhone5 and adds Tablet, so 7 models become 8.
  device.SetDeviceClass(Mid, {"iPhone5", "Tablet"});
  EXPECT_EQ(device.ClassesByModel().size(), 8u);
  EXPECT_EQ(device.ClassesByModel().at("iPhone5"), Mid);
  // Names are case-sensitive, so "iphone4s" matches nothing.
  device.RemoveDevicesFromClasses({"iPhone5", "iphone4s"});
  EXPECT_FALSE(device.ClassesByModel().contains("iPhone5"));
  EXPECT_TRUE(device.ClassesByModel().contains("iPhone4S"));
}

TEST(DeviceInfo, AllDevicesAreInLowestClass) {
  DeviceInfo device;
  App::KvDeviceInfoInit::Init(device);
  // Not even this entry changes the detected class.
  device.SetDeviceClass(Hi, {device.Name()});
  device.DetectClass();
  EXPECT_EQ(device.Class(), Low);
  // An equal class counts as better.
  EXPECT_TRUE(device.IsDeviceBetterThan(Low));
  EXPECT_FALSE(device.IsDeviceBetterThan(Mid));
}
