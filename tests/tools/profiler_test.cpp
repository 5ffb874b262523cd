/*
 * Checks that the profiler keeps one time in milliseconds for each name, and that a mail subject
 * can't add header lines.
 */
#include "tools/profiler.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "base/json.h"
#include "tools/mail.h"

using Lib::KvProfiler;

TEST(Profiler, KeepsTheLatestTimeOfEachName) {
  KvProfiler::ClearLog();
  KvProfiler::StopMeasure("never started");
  EXPECT_EQ(Json::Parse(KvProfiler::WriteLog()), Json::Object());
  KvProfiler::StartMeasure("load");
  usleep(30'000);
  KvProfiler::StopMeasure("load", false);
  int first = Json::Parse(KvProfiler::WriteLog())["load"].Int();
  EXPECT_GE(first, 30);
  usleep(20'000);
  KvProfiler::StopMeasure("load");  // The measurement had already been stopped.
  EXPECT_EQ(Json::Parse(KvProfiler::WriteLog())["load"].Int(), first);
  KvProfiler::StartMeasure("load");
  KvProfiler::StopMeasure("load");
  // The new time replaces the old one of at least 30 ms instead of being added to it.
  EXPECT_LT(Json::Parse(KvProfiler::WriteLog())["load"].Int(), first);
}

TEST(Mail, SubjectCantInjectHeaders) {
  // Both characters of the line break become spaces, while a line break in the body becomes
  // "\r\n".
  EXPECT_EQ(Lib::Mail::Write("a@x", "b@x", "Phone\r\nBcc: c@x", "1\n2"),
            "From: <a@x>\r\nTo: <b@x>\r\nSubject: Phone  Bcc: c@x\r\nMIME-Version: 1.0\r\nContent-Type: text/plain; "
            "charset=utf-8\r\n\r\n1\r\n2\r\n");
}
