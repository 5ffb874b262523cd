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

// Renders with OpenGL ES 3.0, on the GPU or in software. Needs a current OpenGL context.
class Graphics {
public:
  Graphics();
  ~Graphics();
  Graphics(const Graphics&) = delete;

  // BindTarget selects a render target, or the screen if `target` is null. Without a window, the screen is an offscreen
  // surface of the size passed to SetScreen.
  void SetScreen(int width, int height, bool hasWindow);
  void BindTarget(Texture* target = nullptr);
  void Clear(Color color);
  void ClearMasks();  // Removes all masks and holes, but keeps the colours.
  void Draw(const Painter& painter) { Draw(painter, painter); }
  // Draws `culled`, a copy of `complete` without its invisible parts. The images in those parts are still kept in
  // texture memory.
  void Draw(const Painter& complete, const Painter& culled);
  Pixels Read();  // Returns the pixels of the current target.
  // Waits until everything has been drawn. Without a window, call this after each frame, because the driver would
  // otherwise queue the commands of many frames in memory.
  void Finish();

  int Width() const { return width; }
  int Height() const { return height; }
  // Statistics, most of them since the program started.
  int DrawCalls = 0;
  double DriverSeconds = 0;        // CPU time that this thread has spent on drawing, including the driver's work.
  int ImagesUploaded = 0;          // Images are uploaded when they become visible.
  int64_t BytesUploaded = 0;       // Including mipmaps.
  int MaxUnplaced = 0;             // The highest number of images in one view that didn't fit into texture memory.
  double UploadSeconds = 0;        // Wall-clock time, not CPU time.
  int64_t PixelsSeen = 0;          // The total size of all images shown by the last camera.
  bool ShouldCountPixels = false;  // Whether to count PixelsDrawn.
  double PixelsDrawn = 0;          // Includes overdraw: a pixel counts once for each image that is drawn there.

  static void ReleaseSurface(uint32_t surface);

  static std::string DeviceName();  // For example "Mali-G78".
  static std::string ApiVersion();  // For example "OpenGL ES 3.2".

private:
  struct Target;
  void SetStencil(const Painter::Batch& batch);
  void SetProgram(const Painter::Batch& batch, const Painter& painter);
  void SetBlend(Blend blend);
  void FindVisiblePages(const Painter& painter);
  void UploadImages(const Painter& painter);
  void CountPixels(const Painter& painter);
  void UploadVertices(const Painter& painter);
  void UploadEffects(const Painter::Batch& batch, const Painter& painter);
  void ClearLayer(int layer);
  uint32_t MakeProgram(const char* switches);
  Target& MakeTarget(int width, int height);

  uint32_t textureArray = 0, clearFramebuffer = 0;
  const int mipmapLevels;  // 1 without a GPU.
  std::unique_ptr<TextureStreamer> streamer;
  // For each image in TextureAtlas::Pages, how many times its size may be halved. 255 if the image isn't visible.
  std::vector<uint8_t> baseMips;
  std::vector<int> visiblePages;
  uint32_t plainProgram = 0, colorsProgram = 0, spatialProgram = 0, onceProgram = 0, layeredProgram = 0,
           maskProgram = 0;
  int cutOffLocation = -1, layerModeLocation = -1;
  uint32_t backdropTexture = 0;  // A copy of what has been drawn so far, for images with a LayerBlend.
  uint32_t vertexBuffer = 0, indexBuffer = 0, effectBuffer = 0, vertexArray = 0;
  std::vector<Target> targets;
  uint32_t screenSurface = 0;
  int screenWidth = 0, screenHeight = 0;
  int width = 0, height = 0;
  uint32_t framebuffer = 0;  // The framebuffer of the current target. 0 for the window.
  std::vector<Painter::GpuVertex> vertices;
  std::vector<Material::Effect> batchEffects;
};

}  // namespace Engine
