#pragma once

#include <memory>

#include "engine/draw/pixels.h"
#include "engine/draw/texture.h"

namespace Quillon {

// Replaces each pixel by the average of its neighbours, first horizontally and then vertically. The result is opaque.
Engine::Pixels LinearBlur(Engine::Pixels image, int radius, int iterations = 1);

// Blurs along one axis. Each pixel counts twice in its own average, except at the start of a line. With a size of 1,
// the image only becomes opaque.
Engine::Pixels BlurImage(const Engine::Pixels& image, int blurSize, bool horizontal);
// Scales the image to `width` and `height` before it blurs it.
Engine::Pixels FastBlur(Engine::Pixels image, int radius, int iterations, int width, int height);
Engine::Pixels ScaleTexture(const Engine::Pixels& source, int width, int height);

namespace ScreenshotHelper {
// Takes a blurred screenshot of what the main camera sees, for example as the background of a window. `width` is the
// width of the image in pixels. The caller owns the sprite.
std::unique_ptr<Engine::Sprite> TakeScreenshot(int width, int blurRadius, int blurIterations);
}  // namespace ScreenshotHelper

}  // namespace Quillon
