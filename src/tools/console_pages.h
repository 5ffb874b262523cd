#pragma once

#include <deque>
#include <string>
#include <vector>

#include "engine/system/log.h"
#include "res/object_pool.h"
#include "res/text_manager.h"
#include "tools/console.h"

namespace Dbg::Con {

// All that the engine and the game log, with a filter.
class DebugConsoleSubWindow final : public ConsoleSubWindow {
public:
  struct LogRecord {
    Engine::Severity Type = Engine::Severity::Log;
    std::string Text;
    std::string StackTrace;
    bool Full = false;  // Shown with its trace.
  };
  struct Row {
    size_t Index = 0;  // Of its record.
    std::string Text;
    float Height = 0;
  };

  std::vector<Row> Rows(Engine::DebugGui& gui) const;  // What the filter lets through, numbered from 1.

  void OnDraw(Engine::DebugGui& gui) override;

private:
  void OnInit() override;
  void OnLog(const std::string& text, const std::string& trace, Engine::Severity type);
  void DrawTools(Engine::DebugGui& gui, float contentHeight);
  void DrawScrollBar(Engine::DebugGui& gui, Rect track, float contentHeight);

  std::deque<LogRecord> logs;  // The latest ones.
  Vector2 scrollPosition;
  std::string filterMask;
  bool follow = false;
};

// Frames a second, now and on average.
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

// Changes the game's language at once.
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

// How full the pools of templates are.
class ObjectPoolSubWindow final : public ConsoleSubWindow {
public:
  Ref<Lib::Res::ObjectPool> DataProvider;

  std::vector<std::vector<std::string>> Table() const;  // Row by row, its captions first. None without a pool.
  void OnDraw(Engine::DebugGui& gui) override;

private:
  void OnInit() override { Size = {400, ParentRect.height}; }

  Vector2 scrollPosition;
};

}  // namespace Dbg::Con
