/*
 * Adds up reported bytes and, whenever the interval has passed, turns them into a speed and the
 * text that OnGui draws.
 */
#include "res/data_watcher.h"

#include "engine/canvas/debug_gui.h"
#include "engine/core/frame_time.h"

namespace Lib::Res::Ab {

void DataWatcher::Created() { Engine::DebugGui::Draw.Add<&DataWatcher::OnGui>(this); }

void DataWatcher::UpdateData(int64_t bytesDownloaded) {
  TotalBytesDownloaded += bytesDownloaded;
  intervalBytes += bytesDownloaded;
}

void DataWatcher::Frame() {
  elapsedMilliseconds += int(Engine::Time.UnscaledStep * 1000);
  // Beyond this line at least 1 ms has elapsed, provided the interval isn't negative, so the
  // division is valid. For example, 700000 bytes in 2000 ms give 350 bytes/ms, shown as 341 kB/s.
  if (elapsedMilliseconds <= watchInterval) return;
  DownloadSpeed = intervalBytes / elapsedMilliseconds;
  intervalBytes = 0;
  elapsedMilliseconds = 0;
  int64_t kilobytesPerSecond = DownloadSpeed * 1000 / 1024;
  Text = (kilobytesPerSecond == 0 ? "" : std::to_string(kilobytesPerSecond)) + " kB/s";
}

void DataWatcher::OnGui(Engine::DebugGui& gui) const {
  gui.Label({50, 10, 150, 100}, Text, {.Size = 20, .Text = {1, 1, 1, 1}});
}

}  // namespace Lib::Res::Ab
