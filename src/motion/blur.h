#pragma once

#include <memory>

#include "engine/draw/pixels.h"
#include "engine/draw/texture.h"

namespace Quillon {

// Applies a box blur: averages each pixel with its neighbours, first horizontally and then vertically. The result is
// opaque.
Engine::Pixels LinearBlur(Engine::Pixels image, int radius, int iterations = 1);

// Blurs along one axis. The pixel itself counts twice in each average, unless it's the first one in its line. A
// `blurSize` of 1 doesn't blur the image, but still makes it opaque.
Engine::Pixels BlurImage(const Engine::Pixels& image, int blurSize, bool horizontal);
// Scales the image to `width` x `height` pixels before blurring it.
Engine::Pixels FastBlur(Engine::Pixels image, int radius, int iterations, int width, int height);
Engine::Pixels ScaleTexture(const Engine::Pixels& source, int width, int height);

namespace ScreenshotHelper {
// Takes a blurred screenshot of the main camera's view, for example as a window background. `width` is in pixels.
std::unique_ptr<Engine::Sprite> TakeScreenshot(int width, int blurRadius, int blurIterations);
}  // namespace ScreenshotHelper

}  // namespace Quillon
