#pragma once

#include <deque>
#include <string>
#include <vector>

#include "engine/system/log.h"
#include "res/object_pool.h"
#include "res/text_manager.h"
#include "tools/console.h"

namespace Dbg::Con {

// Shows the log of the engine and the game, which can be filtered.
class DebugConsoleSubWindow final : public ConsoleSubWindow {
public:
  struct LogRecord {
    Engine::Severity Type = Engine::Severity::Log;
    std::string Text;
    std::string StackTrace;
    bool Full = false;  // True if the stack trace is shown, too.
  };
  struct Row {
    size_t Index = 0;  // The index of the record in `logs`.
    std::string Text;
    float Height = 0;
  };

  // Returns the records that match the filter. Each text begins with the record's 1-based number.
  std::vector<Row> Rows(Engine::DebugGui& gui) const;

  void OnDraw(Engine::DebugGui& gui) override;

private:
  void OnInit() override;
  void OnLog(const std::string& text, const std::string& trace, Engine::Severity type);
  void DrawTools(Engine::DebugGui& gui, float contentHeight);
  void DrawScrollBar(Engine::DebugGui& gui, Rect track, float contentHeight);

  std::deque<LogRecord> logs;  // The latest records.
  Vector2 scrollPosition;
  std::string filterMask;
  bool follow = false;  // If true, the list scrolls to the end whenever a record is added.
};

// Shows the frames per second.
class FpsSubWindow final : public ConsoleSubWindow {
public:
  void OnDraw(Engine::DebugGui& gui) override;

private:
  void OnInit() override;

  struct FpsMeter {
    int Fps = 0;
    double nextTime = 0;
    double startTime = 0;
    int fpsCounter = 0;
    void Start();
    void Count();
  } fpsMeter;
};

// Changes the language of the running game.
class LocalizationSubWindow final : public ConsoleSubWindow {
public:
  using ConsoleSubWindow::Init;
  void Init(Ref<Lib::Res::TextManager> manager) { textManager = manager; }
  void OnDraw(Engine::DebugGui& gui) override;

private:
  void OnInit() override { Size = ParentRect.Size(); }

  Ref<Lib::Res::TextManager> textManager;
  Vector2 scrollPosition;
};

// Shows object pool usage.
class ObjectPoolSubWindow final : public ConsoleSubWindow {
public:
  Ref<Lib::Res::ObjectPool> DataProvider;

  // Returns a header row, followed by a row for each pool. Empty without a DataProvider.
  std::vector<std::vector<std::string>> Table() const;
  void OnDraw(Engine::DebugGui& gui) override;

private:
  void OnInit() override { Size = {400, ParentRect.height}; }

  Vector2 scrollPosition;
};

}  // namespace Dbg::Con
