#pragma once

#include <memory>

#include "engine/draw/pixels.h"
#include "engine/draw/texture.h"

namespace Quillon {

// Applies a box blur: averages each pixel with its neighbours, first horizontally and then vertically. The result is
// opaque.
Engine::Pixels LinearBlur(Engine::Pixels image, int radius, int iterations = 1);

// Blurs along one axis. In each average, the pixel itself has twice the weight of its neighbours, unless it's the first
// pixel of its line. With a `blurSize` of 1, only makes the image opaque.
Engine::Pixels BlurImage(const Engine::Pixels& image, int blurSize, bool horizontal);
// Scales the image to `width` x `height` pixels before blurring it.
Engine::Pixels FastBlur(Engine::Pixels image, int radius, int iterations, int width, int height);
Engine::Pixels ScaleTexture(const Engine::Pixels& source, int width, int height);

namespace ScreenshotHelper {
// Takes a blurred screenshot of the main camera's view, for example as a window's background. `width` is in pixels.
std::unique_ptr<Engine::Sprite> TakeScreenshot(int width, int blurRadius, int blurIterations);
}  // namespace ScreenshotHelper

}  // namespace Quillon
