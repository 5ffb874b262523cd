/*
 * Checks the conversion between system language codes and language names, and which addresses may
 * be handed to the desktop.
 */
#include "engine/system/device.h"

#include <gtest/gtest.h>

#include "base/error.h"

TEST(Device, ConvertsLanguageCodes) {
  // The encoding after the dot is ignored. The region matters for Chinese, where TW selects the
  // traditional script and SG doesn't.
  for (auto [code, name] : {std::pair{"de_DE.UTF-8", "German"},
                            {"zh_TW", "ChineseTraditional"},
                            {"zh_SG", "Chinese"},
                            {"C.UTF-8", "English"},
                            {"pt", "Portuguese"},
                            {"tlh_QO", "Unknown"},
                            {"", "Unknown"}}) {
    EXPECT_EQ(Engine::LanguageName(code), name) << code;
  }
  EXPECT_EQ(Engine::LanguageCode("ChineseSimplified"), "zh_CN");
}

TEST(Device, OpensOnlyWebUrls) {
  // Local paths, other schemes, something that looks like a command line option and an empty
  // string must all be refused.
  for (const char* bad : {"file:///etc/passwd", "/usr/bin/true", "javascript:alert(1)", "--help", ""}) {
    EXPECT_THROW(Engine::OpenOnDesktop(bad), Error) << bad;
  }
  EXPECT_NO_THROW(Engine::Device.OpenUrl("https://example.org"));  // Without a window, only writes to the log.
}
