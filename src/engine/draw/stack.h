#pragma once

#include <deque>
#include <future>
#include <string>
#include <vector>

#include "engine/draw/pixels.h"

namespace Engine {

// The pages that all pictures and letters share, as far as the processor knows them. Graphics takes over what is
// waiting here before it draws.
class Stack {
public:
  static Stack& Instance();

  static constexpr int PageSize = 2048;
  static constexpr int Levels = 4;  // Each half as large as the one before; pictures shrink to an eighth unharmed.
  static constexpr int Grid = 1 << (Levels - 1);  // So every picture begins on a pixel of the smallest level.

  struct Place {
    int Page = 0, Left = 0, Top = 0, Width = 0, Height = 0;
  };
  Place Take(int width, int height);
  void Free(const Place& place);
  void Put(int page, int left, int top, Pixels pixels);  // Alpha not multiplied in yet.
  int AddFilePage(std::string file);                     // Filled by the file when it's first drawn.
  void Expect(int page);  // Something on it will be drawn soon: another thread begins to read it.
  static Pixels ReadPage(const std::string& file);
  bool ReadsAhead = false;  // There is somebody who draws.

  struct Upload {
    int Page, Left, Top;
    Pixels Picture;
  };
  std::vector<Upload> Waiting;
  struct Page {
    std::string File;  // Of pictures that fill the page.
    bool IsRead = false;
    std::future<Pixels> Coming = {};
    int64_t LastSeen = 0;  // In which frame.
  };
  std::vector<Page> Pages;

private:
  struct Shelf {
    int Page, Top, Height, Filled;
  };
  std::vector<Shelf> shelves;
  std::vector<Place> free;
};

}  // namespace Engine
