#pragma once

#include <memory>

#include "engine/draw/pixels.h"
#include "engine/draw/texture.h"

namespace Quillon {

// Each pixel becomes the mean of its neighbours, first along the rows and then along the columns. It becomes opaque.
Engine::Pixels LinearBlur(Engine::Pixels image, int radius, int iterations = 1);

// Along one axis, and the pixel itself counts twice. Size 1 changes none.
Engine::Pixels BlurImage(const Engine::Pixels& image, int blurSize, bool horizontal);
Engine::Pixels FastBlur(Engine::Pixels image, int radius, int iterations, int width, int height);  // Scaled first.
Engine::Pixels ScaleTexture(const Engine::Pixels& source, int width, int height);

namespace ScreenshotHelper {
// What the main camera sees, so many pixels wide and blurred: what may lie behind a window. Whoever takes it keeps it.
std::unique_ptr<Engine::Sprite> TakeScreenshot(int width, int blurRadius, int blurIterations);
}  // namespace ScreenshotHelper

}  // namespace Quillon
