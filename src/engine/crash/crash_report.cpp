// The code in this file must not allocate memory after a crash. If the program crashed inside the allocator, the report
// would deadlock on the allocator's lock. libbacktrace and libiberty's demangler don't allocate memory, either.

#include "engine/crash/crash_report.h"

#define HAVE_DECL_BASENAME 1  // Otherwise libiberty declares basename differently from the C library.
#include <backtrace.h>
#include <cxxabi.h>
#include <dlfcn.h>
#include <libiberty/demangle.h>
#include <ucontext.h>
#include <unistd.h>
#include <unwind.h>

#include <algorithm>
#include <atomic>
#include <charconv>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <string_view>

#include "base/date.h"
#include "engine/system/clock.h"

namespace Engine {

namespace {

constexpr unsigned maxDuration = 10;  // In seconds. After that, the process ends even if the report is incomplete.

CrashReportSettings& settings = *new CrashReportSettings;  // Never destroyed, because a crash can still happen on exit.
backtrace_state* debugInfo = nullptr;
volatile std::sig_atomic_t crashSignal = 0;

void Print(std::string_view text) {
  // Errors are ignored: there may be no log file, or the disk may be full.
  for (int file : {STDERR_FILENO, settings.LogFile})
    [[maybe_unused]] ssize_t written = write(file, text.data(), text.size());
}

void PrintNumber(size_t number, int base = 10) {
  char digits[20];
  Print({digits, std::to_chars(digits, std::end(digits), number, base).ptr});
}

// Prints the demangled name of a C++ function or type. Prints other names as they are.
void PrintName(const char* symbol, int options = DMGL_NO_OPTS) {
  auto printPart = [](const char* text, size_t length, void*) { Print({text, length}); };
  if (!cplus_demangle_v3_callback(symbol, options, printPart, nullptr)) Print(symbol);
}

// The addresses of the functions on the stack, starting with the one that crashed. If the stack is very deep, usually
// due to infinite recursion, only the functions at both ends are kept: they show what repeats and how it started.
struct CallStack {
  static constexpr size_t MaxCount = 100;
  uintptr_t Addresses[MaxCount];
  size_t Count = 0;
  size_t OmittedCount = 0;  // Functions that were omitted from the middle of the stack.

  void Add(uintptr_t address) {
    if (Count == MaxCount) {
      std::copy(Addresses + MaxCount / 2 + 1, Addresses + MaxCount, Addresses + MaxCount / 2);
      Count--;
      OmittedCount++;
    }
    Addresses[Count++] = address;
  }
};

_Unwind_Reason_Code AddFunction(_Unwind_Context* context, void* stack) {
  auto& functions = *static_cast<CallStack*>(stack);
  int isInterrupted = 0;
  uintptr_t address = _Unwind_GetIPInfo(context, &isInterrupted);
  if (address == 0) return _URC_END_OF_STACK;
  if (isInterrupted) functions = {};  // This function crashed. Those before it belong to the signal handler.
  else address--;                     // From the return address back to the call, which may be on another line.
  functions.Add(address);
  return _URC_NO_REASON;
}

void IgnoreError(void*, const char*, int) {}

struct Function {
  const char* Symbol = nullptr;  // The full name, or null if it is unknown.
  int LineCount = 0;             // More than 1 if the compiler has inlined other functions at this address.
};

// Prints one line of the call stack. `name` is the short name from the debug information.
int PrintLine(void* data, uintptr_t address, const char* file, int line, const char* name) {
  auto& function = *static_cast<Function*>(data);
  bool isInlined = --function.LineCount > 0;                 // The last line is for the function itself.
  if (file && std::strstr(file, "/include/c++/")) return 0;  // Skip standard library functions.
  if (function.Symbol && !isInlined) name = function.Symbol;
  Print("  ");
  if (name) {
    PrintName(name);
  } else {
    Dl_info binary = {};
    dladdr(reinterpret_cast<void*>(address), &binary);
    Print("unknown function at 0x");
    PrintNumber(address - reinterpret_cast<uintptr_t>(binary.dli_fbase), 16);
    Print(" in ");
    Print(binary.dli_fname ? binary.dli_fname : "memory");
  }
  if (file) {
    while (std::strncmp(file, "../", 3) == 0) file += 3;  // Most paths are relative to the build folder.
    Print(" at ");
    Print(file);
    Print(":");
    PrintNumber(size_t(line));
  }
  Print("\n");
  return 0;
}

void PrintFunction(uintptr_t address) {
  Function function;
  auto setSymbol = [](void* data, uintptr_t, const char* symbol, uintptr_t, uintptr_t) {
    static_cast<Function*>(data)->Symbol = symbol;
  };
  backtrace_syminfo(debugInfo, address, setSymbol, IgnoreError, &function);
  auto countLine = [](void* data, uintptr_t, const char*, int, const char*) {
    static_cast<Function*>(data)->LineCount++;
    return 0;
  };
  backtrace_pcinfo(debugInfo, address, countLine, IgnoreError, &function);
  if (function.LineCount > 0) backtrace_pcinfo(debugInfo, address, PrintLine, IgnoreError, &function);
  else PrintLine(&function, address, nullptr, 0, nullptr);  // The program has no debug information.
}

void PrintCallStack() {
  CallStack stack;
  _Unwind_Backtrace(AddFunction, &stack);
  for (size_t i = 0; i < stack.Count; i++) {
    if (stack.OmittedCount > 0 && i == CallStack::MaxCount / 2) {
      Print("  ... ");
      PrintNumber(stack.OmittedCount);
      Print(" more ...\n");
    }
    PrintFunction(stack.Addresses[i]);
  }
}

// After a call through an invalid pointer, the stack can't be unwound, because there is no function at the current
// address. Goes back to the caller, whose address is on top of the stack.
void LeaveInvalidFunction([[maybe_unused]] const siginfo_t& signal, [[maybe_unused]] void* context) {
#ifdef __x86_64__
  auto& registers = static_cast<ucontext_t*>(context)->uc_mcontext.gregs;
  bool isAccessError = signal.si_signo == SIGSEGV && signal.si_code > 0;  // Not sent by another program.
  if (!isAccessError || signal.si_addr != reinterpret_cast<void*>(registers[REG_RIP])) return;
  // Subtract 1, because the return address is after the call and may belong to the next line.
  registers[REG_RIP] = *reinterpret_cast<greg_t*>(registers[REG_RSP]) - 1;
  registers[REG_RSP] += sizeof(greg_t);
#endif
}

// Ends the process as the signal would have done without a handler. Also called if the report takes too long.
void EndBySignal(int) {
  std::signal(crashSignal, SIG_DFL);
  sigset_t signals;  // The signal is blocked while OnCrash handles it.
  sigemptyset(&signals);
  sigaddset(&signals, crashSignal);
  pthread_sigmask(SIG_UNBLOCK, &signals, nullptr);
  raise(crashSignal);
}

void OnCrash(int signal, siginfo_t* details, void* context) {
  static std::atomic_flag isReporting;
  while (isReporting.test_and_set()) pause();  // Another thread is already reporting a crash and will end the process.
  crashSignal = signal;
  std::signal(SIGALRM, EndBySignal);
  alarm(maxDuration);

  char date[DateLength];
  WriteDate(date, Clock::UtcMilliseconds());
  Print({date, DateLength});
  Print(" Crash: ");
  Print(sigdescr_np(signal));
  Print(" (SIG");
  Print(sigabbrev_np(signal));
  Print(") in ");
  Print(settings.Program);
  Print("\n");
  LeaveInvalidFunction(*details, context);
  PrintCallStack();
  EndBySignal(signal);
}

[[noreturn]] void OnUncaughtException() {
  if (const std::type_info* type = abi::__cxa_current_exception_type()) {
    Print("Uncaught exception of type ");
    PrintName(type->name(), DMGL_TYPES);
    try {
      if (settings.HasExceptionMessage) throw;
    } catch (const std::exception& error) {
      Print(": ");
      Print(error.what());
    } catch (...) {  // Other exceptions have no message.
    }
    Print("\n");
  }
  std::abort();
}

}  // namespace

void ReportCrashes(const CrashReportSettings& newSettings) {
#ifdef __SANITIZE_ADDRESS__
  return;  // The sanitiser prints its own reports.
#endif
  settings = newSettings;
  debugInfo = backtrace_create_state(nullptr, true, IgnoreError, nullptr);
  std::set_terminate(OnUncaughtException);

  static char signalStack[1 << 20];  // After a stack overflow, the signal handler needs another stack.
  stack_t stack = {.ss_sp = signalStack, .ss_flags = 0, .ss_size = sizeof signalStack};
  sigaltstack(&stack, nullptr);

  struct sigaction action = {};
  action.sa_sigaction = OnCrash;
  action.sa_flags = SA_ONSTACK | SA_SIGINFO;
  // Block other signals during the report. SIGPIPE, for example, would end the process if nobody is reading stderr.
  sigfillset(&action.sa_mask);
  sigdelset(&action.sa_mask, SIGALRM);
  for (int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigaction(signal, &action, nullptr);
}

}  // namespace Engine
