/*
 * Crashes a child process in one way per case and compares its error output and the signal that
 * killed it with a table. The small functions at the top each cause one failure, and EXPECT_EXIT
 * runs them with reporting turned on. The patterns contain the names and nesting of these
 * functions, so renaming or merging them breaks the test.
 */
#include "engine/crash/crash_report.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <stdexcept>
#include <thread>

namespace {

struct Fighter {
  int Health;
};

// Volatile, so that the compiler doesn't notice the mistakes.
volatile int zero = 0, result = 0;
Fighter* volatile noFighter = nullptr;
void (*volatile noFunction)() = nullptr;

// Keeps a frame of its own, while ReadHealthInline may be merged into its caller; the first
// pattern wants both named.
[[gnu::noinline]] int ReadHealth(const Fighter* fighter) { return fighter->Health; }
int ReadHealthInline(const Fighter* fighter) { return 2 * ReadHealth(fighter); }
[[gnu::noinline]] int CallItself(int depth) {
  volatile int ownDepth = depth;  // Used after the call, so that the compiler can't replace the recursion with a loop.
  return zero == 0 ? CallItself(depth + 1) + ownDepth : 0;
}

void ReadNullPointer() { result = ReadHealthInline(noFighter); }
void CallNullPointer() { noFunction(); }
void RecurseEndlessly() { result = CallItself(0); }
void DivideByZero() { result = 100 / zero; }
void Abort() { std::abort(); }
void CrashOtherThread() { std::thread(ReadNullPointer).join(); }
void Throw() { throw std::runtime_error("the key is 1234"); }
// An exception can't leave a noexcept function, so std::terminate runs and the process ends with
// SIGABRT.
void ThrowWithoutCatch() noexcept { Throw(); }

}  // namespace

TEST(CrashReportTest, NamesSignalBuildAndFunctions) {
  struct {
    void (*Crash)();
    int Signal;
    const char* Report;
  } cases[] = {
      {ReadNullPointer, SIGSEGV,
       "Z Crash: Segmentation fault \\(SIGSEGV\\) in Test 1.2, commit abc\n"
       "  \\(anonymous namespace\\)::ReadHealth at [^\n]*crash_report_test.cpp:[0-9]+\n"
       "  [^\n]*ReadHealthInline at .*ReadNullPointer at .*\n  main"},
      {CallNullPointer, SIGSEGV, "SIGSEGV[^\n]*\n  [^\n]*::CallNullPointer at "},
      {RecurseEndlessly, SIGSEGV, "SIGSEGV[^\n]*\n  [^\n]*::CallItself.*[0-9]+ more.*::RecurseEndlessly.*\n  main"},
      {CrashOtherThread, SIGSEGV, "SIGSEGV[^\n]*\n  [^\n]*::ReadHealth.*::ReadNullPointer"},
      {DivideByZero, SIGFPE, "SIGFPE[^\n]*\n  [^\n]*::DivideByZero at "},
      {Abort, SIGABRT, "SIGABRT.*::Abort at "},
      {ThrowWithoutCatch, SIGABRT, "exception of type std::runtime_error\n.*SIGABRT.*::Throw at "},
  };
  // The comma expression runs in the child, so the test process itself never turns on reporting.
  for (auto& [crash, signal, report] : cases)
    EXPECT_EXIT((Engine::ReportCrashes({.Program = "Test 1.2, commit abc"}), crash()), testing::KilledBySignal(signal),
                report);
  // In the table's last pattern the line ends right after the type, so the message appears only if
  // asked for.
  EXPECT_EXIT((Engine::ReportCrashes({.Program = "Test", .HasExceptionMessage = true}), ThrowWithoutCatch()),
              testing::KilledBySignal(SIGABRT), "exception of type std::runtime_error: the key is 1234\n");
}
