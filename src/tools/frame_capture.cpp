/*
 * Writes the screen to numbered PNG files by hooking into the event after each draw. Capture
 * switches the engine to a fixed capture rate, and Stop restores the rate that Started stored, so
 * Started has to run before either of them.
 */
#include "tools/frame_capture.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/files.h"
#include "engine/core/world.h"
#include "engine/draw/pixels.h"
#include "engine/draw/scene_renderer.h"

// Repeats pixels without smoothing: with a factor of 3, columns 0 to 2 all copy column 0 of the
// original.
static Engine::Pixels Enlarge(const Engine::Pixels& original, int factor) {
  constexpr int bytesPerPixel = 4;
  Engine::Pixels enlarged(original.Width * factor, original.Height * factor);
  for (int y = 0; y < enlarged.Height; y++) {
    for (int x = 0; x < enlarged.Width; x++)
      std::copy_n(original.At(x / factor, y / factor), bytesPerPixel, enlarged.At(x, y));
  }
  return enlarged;
}

void FrameCapture::Started() { savedCaptureFramerate = Engine::Time.CaptureRate; }

void FrameCapture::Capture(const std::string& targetFolder, int sizeFactor) {
  if (capturing) return;
  IOUtils::CreateFolder(targetFolder);
  Engine::Time.CaptureRate = FrameRate;
  folder = targetFolder;
  superSize = std::max(1, sizeFactor);
  capturing = true;
  Engine::World::Current().AfterDraw.Add<&FrameCapture::SaveFrame>(this);
}

void FrameCapture::Stop() {
  // Destroyed calls Stop, too. Without this check, it would overwrite the engine's capture rate
  // even if nothing was being captured.
  if (!capturing) return;
  Engine::Time.CaptureRate = savedCaptureFramerate;
  capturing = false;
  Engine::World::Current().AfterDraw.Remove<&FrameCapture::SaveFrame>(this);
}

void FrameCapture::SaveFrame() {
  Engine::SceneRenderer* renderer = Engine::SceneRenderer::Current();
  if (!renderer) return;
  if (!renderer->ShouldPaintScreen) renderer->PaintScreen();  // A headless game isn't drawn otherwise.
  Engine::Pixels pixels = renderer->Read();
  // Make the image opaque.
  for (size_t alphaIndex = 3; alphaIndex < pixels.Data.size(); alphaIndex += 4) pixels.Data[alphaIndex] = 255;
  // The number is the engine's frame counter, so the first image needn't be 0. Numbers above 9999
  // simply get longer.
  IOUtils::Save(Engine::EncodePng(superSize > 1 ? Enlarge(pixels, superSize) : pixels),
                fmt::format("{}/{:04} shot.png", folder, Engine::Time.Frame));
}
