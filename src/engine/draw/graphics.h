#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/color.h"
#include "engine/draw/painter.h"
#include "engine/draw/pixels.h"

namespace Engine {

// The graphics card, or the software that stands in for it. Needs a current OpenGL ES 3.0 context.
class Graphics {
public:
  Graphics();
  ~Graphics();
  Graphics(const Graphics&) = delete;

  // Where the next pictures go: a render target, or none for the screen. Without a window the screen is a surface of
  // the given size.
  void SetScreen(int width, int height, bool hasWindow);
  void Begin(Texture* target = nullptr);
  void Clear(Color color);
  void ClearDepth();  // Keeps the colours.
  void Draw(const Painter& painter);
  Pixels Read();  // What the present target shows.
  void Finish();  // A frame that no window shows. Until then the driver keeps all that it was told.

  int Width() const { return width; }
  int Height() const { return height; }
  int PagesOnCard() const { return int(pageAt.size()); }
  int DrawCalls = 0;   // Since the program began.
  double Seconds = 0;  // That the driver took for them.

  static void Forget(uint32_t surface);

  static std::string DeviceName();  // "Mali-G78"
  static std::string DeviceType();  // How it is spoken to: "OpenGL ES 3.2".

private:
  struct Target;
  void SetMasks(const Painter::Batch& batch);
  void SetProgram(const Painter::Batch& batch, const Painter& painter);
  void SetBlend(Blend blend);
  void UploadPages(const std::vector<bool>& used);
  int PlaceOf(int page);
  void ClearPlace(int place);
  void TellPlaces(uint32_t program);
  void GrowPages(int count);
  void SavePages();
  void UploadPicture(int place, int left, int top, const Pixels& pixels);
  uint32_t MakeProgram(const char* switches);
  Target& MakeTarget(int width, int height);

  uint32_t pages = 0;
  std::vector<int> pageAt;      // Of the Stack, at each place on the card; -1 where there is none.
  std::array<int, 256> places;  // The other way round.
  bool arePlacesTold = false;   // To the shaders.
  uint32_t plain = 0, colors = 0, across = 0, once = 0, layered = 0, mask = 0;
  int cutOff = -1, layerMode = -1;
  uint32_t below = 0;  // A copy of the picture so far, for layers that look at it.
  uint32_t corners = 0, indices = 0, effects = 0, layout = 0;
  std::vector<Target> targets;
  uint32_t screen = 0;
  int screenWidth = 0, screenHeight = 0;
  int width = 0, height = 0;
  std::vector<uint8_t> upload;
};

}  // namespace Engine
