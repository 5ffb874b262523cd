#pragma once

#include <cstdint>
#include <string>

#include "engine/core/component_class.h"

namespace Engine {
class DebugGui;
}

namespace Lib::Res::Ab {

// A debug overlay that shows the download speed in a corner of the screen. Report all received bytes to UpdateData.
class DataWatcher final : public Engine::Component {
public:
  void Init(int intervalMilliseconds) { watchInterval = intervalMilliseconds; }  // How often the speed is computed.
  void UpdateData(int64_t bytesDownloaded);

  int64_t DownloadSpeed = 0;  // In bytes per millisecond.
  int64_t TotalBytesDownloaded = 0;
  std::string Text;  // The displayed text, for example "350 kB/s".

  void Created() override;
  void Frame() override;

private:
  void OnGui(Engine::DebugGui& gui) const;

  int watchInterval = 0;
  int64_t intervalBytes = 0;    // Received since the speed was last computed.
  int elapsedMilliseconds = 0;  // Time since then.
};

}  // namespace Lib::Res::Ab
