#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/color.h"
#include "engine/draw/painter.h"
#include "engine/draw/pixels.h"

namespace Engine {

class TextureStreamer;

// The graphics card, or the software that stands in for it. Needs a current OpenGL ES 3.0 context.
class Graphics {
public:
  Graphics();
  ~Graphics();
  Graphics(const Graphics&) = delete;

  // Where the next pictures go: a render target, or none for the screen. Without a window the screen is a surface of
  // the given size.
  void SetScreen(int width, int height, bool hasWindow);
  void BindTarget(Texture* target = nullptr);
  void Clear(Color color);
  void ClearMasks();  // Keeps the colours.
  void Draw(const Painter& painter) { Draw(painter, painter); }
  void Draw(const Painter& whole, const Painter& shown);  // What needs no painting still keeps its place on the card.
  Pixels Read();                                          // What the present target shows.
  void Finish();  // A frame that no window shows. Until then the driver keeps all that it was told.

  int Width() const { return width; }
  int Height() const { return height; }
  // For benchmarks, since the program began.
  int DrawCalls = 0;
  double DriverSeconds = 0;   // That the driver worked for them.
  int PicturesUploaded = 0;   // Onto the card, as somebody saw them.
  int64_t BytesUploaded = 0;  // With their smaller copies.
  int MaxUnplaced = 0;        // That found no place in one frame.
  double UploadSeconds = 0;   // For these, by the clock.
  int64_t PixelsSeen = 0;     // Of all pictures that the last camera showed.
  bool CountsPixels = false;  // Whether it counts the next ones:
  double PixelsDrawn = 0;     // again for each picture that covers them.

  static void ReleaseSurface(uint32_t surface);

  static std::string DeviceName();  // "Mali-G78"
  static std::string ApiVersion();  // How it is spoken to: "OpenGL ES 3.2".

private:
  struct Target;
  void SetStencil(const Painter::Batch& batch);
  void SetProgram(const Painter::Batch& batch, const Painter& painter);
  void SetBlend(Blend blend);
  void FindVisiblePages(const Painter& painter);
  void UploadPictures(const Painter& painter);
  void CountPixels(const Painter& painter);
  void UploadVertices(const Painter& painter);
  void UploadEffects(const Painter::Batch& batch, const Painter& painter);
  void Clean(int layer);
  uint32_t MakeProgram(const char* switches);
  Target& MakeTarget(int width, int height);

  uint32_t textureArray = 0, clearFramebuffer = 0;
  std::unique_ptr<TextureStreamer> streamer;
  std::vector<uint8_t> baseMips;  // How often each page of the Stack may be halved, if it is seen,
  std::vector<int> visiblePages;  // and those that are.
  uint32_t plain = 0, colors = 0, spatial = 0, once = 0, layered = 0, mask = 0;
  int cutOffLocation = -1, layerModeLocation = -1;
  uint32_t backdropTexture = 0;  // A copy of the picture so far, for layers that look at it.
  uint32_t vertexBuffer = 0, indexBuffer = 0, effects = 0, vertexArray = 0;
  std::vector<Target> targets;
  uint32_t screen = 0;
  int screenWidth = 0, screenHeight = 0;
  int width = 0, height = 0;
  uint32_t frame = 0;  // What is drawn into.
  std::vector<Painter::Corner> vertices;
  std::vector<Material::Effect> batchEffects;
};

}  // namespace Engine
