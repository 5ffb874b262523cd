/*
 * Holds two independent profilers, both built on the variables in this namespace. The first turns
 * named stopwatches into a table of results, which can be saved or sent by email. The second
 * appends a line to a log file after each drawn frame. Nothing locks the shared variables, so all
 * calls should come from the same thread.
 */
#include "tools/profiler.h"

#include <fmt/chrono.h>
#include <fmt/format.h>

#include <chrono>
#include <ctime>
#include <fstream>
#include <map>
#include <optional>

#include "base/files.h"
#include "base/json.h"
#include "base/version.h"
#include "engine/core/world.h"
#include "engine/draw/scene_renderer.h"
#include "engine/system/device.h"
#include "tools/mail.h"

namespace Lib {
namespace {

struct Stopwatch {
  using Clock = std::chrono::steady_clock;
  Clock::time_point Start = Clock::now();
  std::optional<Clock::time_point> End;
  // Needs End, so call it only after the stopwatch has been stopped. Fractions are cut off: 1.9 ms
  // counts as 1.
  int64_t Milliseconds() const { return std::chrono::duration_cast<std::chrono::milliseconds>(*End - Start).count(); }
};

std::map<std::string, Stopwatch> stopWatches;
std::map<std::string, int64_t> results;
std::optional<Lib::Mail> mail;

std::string frameLogPath = "EngineProfiler.log";
std::ofstream frameLog;
Subscription frameSubscription = Subscription::None;

void WriteFrame() {
  Engine::SceneRenderer* renderer = Engine::SceneRenderer::Current();
  // UnscaledStep is in seconds, so a step of 0.0167 is logged as 16.70 ms.
  frameLog << fmt::format("{}, {:.2f} ms, {} drawn\n", Engine::Time.Frame, Engine::Time.UnscaledStep * 1000,
                          renderer ? renderer->DrawnCount : 0);
}

}  // namespace

// Replaces an existing stopwatch completely, which also clears its End. Otherwise a restarted
// measurement would keep its old time.
void KvProfiler::StartMeasure(const std::string& name) { stopWatches.insert_or_assign(name, Stopwatch()); }

void KvProfiler::StopMeasure(const std::string& name, bool remove, bool saveToLog) {
  auto entry = stopWatches.find(name);
  if (entry == stopWatches.end()) return;
  // Only the first stop sets the end. If a measurement is stopped after 120 ms without being
  // removed, stopping it again later still logs 120.
  if (!entry->second.End) entry->second.End = Stopwatch::Clock::now();
  if (saveToLog) results[name] = entry->second.Milliseconds();
  if (remove) stopWatches.erase(entry);
}

void KvProfiler::ClearLog() { results.clear(); }

std::string KvProfiler::WriteLog() {
  Json log = Json::Object();
  // A name that was measured several times appears once, with its latest time, and the names are
  // in alphabetical order.
  for (const auto& [name, milliseconds] : results) log.Set(name, milliseconds);
  return log.WriteIndented();
}

void KvProfiler::SaveLog() { IOUtils::Save(WriteLog(), "KvProfilerOutput.log"); }

KvProfiler::Log KvProfiler::GetLogHeader() {
  return {fmt::format("{:%Y-%m-%d}", fmt::localtime(std::time(nullptr))), Engine::Device.Model(),
          Version_Platform::Version() + ":" + std::to_string(Version_Platform::BundleCode())};
}

void KvProfiler::SetMail(const std::string& userName, const std::string& password, const std::string& smtp,
                         const std::string& host, int port) {
  mail = Lib::Mail::CreateClient({smtp, host, port}, {userName, password});
}

void KvProfiler::SendLog(const std::string& email) {
  if (mail) mail->Send("KvProfiler result for " + GetLogHeader().ToString(), WriteLog(), email);
}

// A log that is already open keeps its file. The new name applies the next time the profiler is
// enabled.
void KvProfiler::EngineProfilerSetLogFile(const std::string& fileName) { frameLogPath = fileName; }

void KvProfiler::EngineProfilerEnabled(bool enabled) {
  // The open file doubles as the on/off state, so enabling twice doesn't subscribe twice.
  if (enabled == frameLog.is_open()) return;
  Event<>& afterDraw = Engine::World::Current().AfterDraw;
  if (!enabled) {
    // Unsubscribes first, so that WriteFrame is no longer called once the file is closed.
    afterDraw.Remove(frameSubscription);
    frameLog.close();
    return;
  }
  frameLog.open(frameLogPath);
  // Thrown before subscribing. The file isn't open then, so the profiler still counts as disabled
  // and can be enabled again with another path.
  if (!frameLog) throw Error(fmt::format("The profiler can't write to \"{}\".", frameLogPath));
  frameSubscription = afterDraw.Add(WriteFrame);
}

}  // namespace Lib
