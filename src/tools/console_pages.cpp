/*
 * Implements the console's pages for the log, the frame rate, the language and the object pools.
 * They keep little more than their input and scroll positions, and build their contents anew on
 * each draw. The log page is the exception: from OnInit on, it collects records through a
 * subscription, even while it is closed. Its scroll position is shared by the list, the scroll
 * bar, the buttons and the follow mode.
 */
#include "tools/console_pages.h"

#include <algorithm>
#include <limits>

#include "base/text.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/draw/camera.h"
#include "ui/ui_manager.h"

namespace Dbg::Con {
namespace {

using Engine::DebugGui;

// Limits the memory used by the log and the work of building its rows on each draw.
constexpr size_t maxRecords = 2000;
constexpr float lineHeight = 50, uiScale = 2, listTop = 100;
const DebugGui::Style rowStyles[] = {{.Background = {0.3f, 0.3f, 0.3f, 0.8f}},
                                     {.Background = {0.5f, 0.5f, 0.5f, 0.8f}}};
const DebugGui::Style buttonStyle = {.Size = 35, .Background = {0.2f, 0.2f, 0.2f, 1}, .Align = Engine::AlignX::Center};

float Width() { return float(Engine::Screen.Width); }
float Height() { return float(Engine::Screen.Height); }
float LogTextWidth() { return Width() * 0.8f; }

// The colour depends on the index in the log, not on the visible row, so a record keeps its colour
// when the filter changes. The style is returned as a copy, because Wraps differs from record to
// record.
DebugGui::Style RowStyle(size_t index, bool isFull) {
  DebugGui::Style style = rowStyles[index % 2];
  style.Wraps = isFull;
  return style;
}

}  // namespace

void DebugConsoleSubWindow::OnInit() {
  Size = ParentRect.Size();
  Engine::Logged.Add<&DebugConsoleSubWindow::OnLog>(this);
}

void DebugConsoleSubWindow::OnLog(const std::string& text, const std::string& trace, Engine::Severity type) {
  logs.push_back({.Type = type, .Text = text, .StackTrace = trace});
  // Each call adds one record, so removing one is enough to keep the limit. The remaining records
  // move up: number 2 becomes number 1.
  if (logs.size() > maxRecords) logs.pop_front();
  // Scrolls to the end, because the position is clamped when the list is drawn.
  if (follow) scrollPosition.y = std::numeric_limits<float>::max();
}

std::vector<DebugConsoleSubWindow::Row> DebugConsoleSubWindow::Rows(DebugGui& gui) const {
  std::vector<Row> rows;
  for (size_t i = 0; i < logs.size(); i++) {
    Row row = {.Index = i, .Text = std::to_string(i + 1) + ": " + logs[i].Text, .Height = lineHeight};
    // The filter sees the number, too: "12:" finds record 12, but also 112. The stack trace is
    // appended later, so it isn't searched.
    if (!filterMask.empty() && !Extensions::Contains(row.Text, filterMask, /*ignoreCase*/ true)) continue;
    if (logs[i].Full) {
      row.Text += "\n" + logs[i].StackTrace;
      // Measured with the same width and style that OnDraw uses for the label. If they differed,
      // the text could overlap the next row or leave a gap.
      row.Height = std::max(lineHeight, gui.HeightOf(row.Text, LogTextWidth(), RowStyle(i, /*isFull*/ true)));
    }
    rows.push_back(std::move(row));
  }
  return rows;
}

void DebugConsoleSubWindow::OnDraw(DebugGui& gui) {
  // The rows are built first, because the scroll view needs the total height before any row is
  // drawn. A press on "+" or "-" therefore changes the row's height in the next draw.
  std::vector<Row> rows = Rows(gui);
  float fullScrollHeight = 0;
  for (const Row& row : rows) fullScrollHeight += row.Height;

  float barWidth = Width() * 0.07f;
  Rect listArea = {5, listTop, Size.x - 5 - barWidth, Size.y - listTop};
  DrawScrollBar(gui, {listArea.Max().x, listArea.y, barWidth, listArea.height}, fullScrollHeight);
  gui.BeginScroll(listArea, scrollPosition, {listArea.width, fullScrollHeight});
  float y = 0;
  for (const Row& row : rows) {
    LogRecord& record = logs[row.Index];
    gui.Label({0, y, LogTextWidth(), row.Height}, row.Text, RowStyle(row.Index, record.Full));
    if (gui.Button({Width() * 0.81f, y, Width() * 0.1f, row.Height}, record.Full ? "-" : "+", buttonStyle))
      record.Full = !record.Full;
    y += row.Height;
  }
  gui.EndScroll();
  // Has to come after the loop, because CLEAR empties `logs` while the rows still hold indexes
  // into it.
  DrawTools(gui, fullScrollHeight);
}

void DebugConsoleSubWindow::DrawScrollBar(DebugGui& gui, Rect track, float contentHeight) {
  gui.Box(track, {0.1f, 0.1f, 0.1f, 0.8f});
  // Without this, the clamp below could get an upper limit smaller than its lower one, and an
  // empty list would lead to a division by zero.
  if (contentHeight <= track.height) return;
  if (const Engine::Touch* finger = Engine::Input.Find(0)) {
    // Touch coordinates start at the bottom of the screen, GUI coordinates at the top.
    Vector2 position = {finger->Position.x - ParentRect.x, Height() - finger->Position.y - ParentRect.y};
    // The track is relative to the console's page area, which is why the area's origin was
    // subtracted from the touch position.
    if (track.Contains(position)) {
      // With a track of 900 pixels and contents of 4500, a touch 450 pixels down the track gives
      // 2250, and the scroll position becomes 1800.
      float touchedContentY = (position.y - track.y) / track.height * contentHeight;
      scrollPosition.y = touchedContentY - track.height / 2;  // Centres the touched part.
    }
  }
  // The stored position can be out of range: OnLog sets it to the largest float, and UP can take
  // it below zero. In the example above, the handle starts at 360 and is 180 high, so its centre
  // is at 450, under the finger.
  float handleTop = std::clamp(scrollPosition.y, 0.0f, contentHeight - track.height) / contentHeight * track.height;
  float handleHeight = track.height / contentHeight * track.height;
  gui.Box({track.x, track.y + handleTop, track.width, handleHeight}, {0.6f, 0.6f, 0.6f, 1});
}

void DebugConsoleSubWindow::DrawTools(DebugGui& gui, float contentHeight) {
  // Only the size is scaled, not `x`. The CLEAR button spans 300 to 460, and the bottom edge at 85
  // stays above listTop.
  auto buttonArea = [](float x, float width) { return Rect{x, 5, width * uiScale, 40 * uiScale}; };
  gui.TextField(buttonArea(5, 100), filterMask, /*maxLength*/ 25, buttonStyle);
  filterMask = Extensions::ToLower(filterMask);
  if (gui.Button(buttonArea(300, 80), "CLEAR", buttonStyle)) logs.clear();
  float pageHeight = Size.y - lineHeight;  // Keeps one line visible, so that the reader doesn't lose their place.
  // On a page lower than one line, pageHeight is negative, and UP would scroll down without the
  // limit.
  if (gui.Button(buttonArea(500, 80), "UP", buttonStyle)) scrollPosition.y -= std::max(0.0f, pageHeight);
  if (gui.Button(buttonArea(700, 80), "DOWN", buttonStyle)) scrollPosition.y += std::min(contentHeight, pageHeight);
  if (gui.Button(buttonArea(900, 130), follow ? "FOLLOW ON" : "FOLLOW OFF", buttonStyle)) follow = !follow;
}

void FpsSubWindow::OnInit() {
  Size = {80, 80};
  fpsMeter.Start();
}

void FpsSubWindow::OnDraw(DebugGui& gui) {
  fpsMeter.Count();
  gui.Label({0, 40, Size.x, 36}, std::to_string(fpsMeter.Fps) + " FPS", {.Size = 22, .Align = Engine::AlignX::Center});
}

void FpsSubWindow::FpsMeter::Start() {
  startTime = Engine::Time.UnscaledNow;
  nextTime = startTime + 1;
  fpsCounter = 0;
}

void FpsSubWindow::FpsMeter::Count() {
  // Frames are only counted until the second is over. Fps keeps the previous result in the
  // meantime, and is 0 during the first second.
  if (Engine::Time.UnscaledNow < nextTime) {
    fpsCounter++;
    return;
  }
  // Divides by the real duration, because the call that ends the interval can come late: 48
  // counted frames in 1.2 seconds give 40. The duration is at least about a second, so it can't be
  // zero.
  Fps = int(fpsCounter / (Engine::Time.UnscaledNow - startTime));
  Start();
}

void LocalizationSubWindow::OnDraw(DebugGui& gui) {
  if (!textManager) return;
  // The divisions are done on integers, so fractions of a pixel are dropped. At a height of 1080,
  // a button is 108 high and the next one starts 162 below it.
  auto width = float(Engine::Screen.Width / 5), height = float(Engine::Screen.Height / 10);
  float step = height + float(Engine::Screen.Height / 20);
  const std::vector<std::string>& languages = textManager->RefreshAvailableLocalizations();
  gui.BeginScroll({0, 0, Size.x, Size.y}, scrollPosition, {Size.x, ParentRect.y + 10 + step * float(languages.size())});
  float y = ParentRect.y + 10;
  for (const std::string& language : languages) {
    // Load only runs when the button is pressed, and the UI is only told about the language if
    // Load succeeded.
    if (gui.Button({ParentRect.x + 30, y, width, height}, language, buttonStyle) && textManager->Load(language)) {
      if (Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current()) ui->ShowLanguage(language);
    }
    y += step;
  }
  gui.EndScroll();
}

std::vector<std::vector<std::string>> ObjectPoolSubWindow::Table() const {
  // Leaves out the header as well, so the page stays blank.
  if (!DataProvider) return {};
  std::vector<std::vector<std::string>> rows = {{"Prefab", "Free", "Total", "Max"}};
  for (const auto& pool : DataProvider->Stats()) {
    rows.push_back({pool.Name, std::to_string(pool.Free), std::to_string(pool.Total), std::to_string(pool.Max)});
  }
  return rows;
}

void ObjectPoolSubWindow::OnDraw(DebugGui& gui) {
  // columnCount has to match the number of cells per row in Table(). It only sets the scrollable
  // width, so with a further column the last one might be out of reach.
  constexpr float cellWidth = 100, cellHeight = 30, columnCount = 4;
  const auto table = Table();
  Vector2 start = {ParentRect.x + 15, ParentRect.y + 15};
  gui.BeginScroll({0, 0, Size.x, Size.y}, scrollPosition,
                  {start.x + columnCount * cellWidth, start.y + cellHeight * float(table.size())});
  for (size_t row = 0; row < table.size(); row++) {
    for (size_t column = 0; column < table[row].size(); column++) {
      gui.Label({start.x + cellWidth * float(column), start.y + cellHeight * float(row), cellWidth - 5, cellHeight},
                table[row][column], {.Size = 18});
    }
  }
  gui.EndScroll();
}

}  // namespace Dbg::Con
