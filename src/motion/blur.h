#pragma once

#include <memory>

#include "engine/draw/pixels.h"
#include "engine/draw/texture.h"

namespace Quillon {

// Replaces each pixel by the average of its neighbours, first horizontally and then vertically. The result is opaque.
Engine::Pixels LinearBlur(Engine::Pixels image, int radius, int iterations = 1);

// Blurs along one axis. The pixel itself counts twice, except at the start of a line. A size of 1 only makes the
// image opaque.
Engine::Pixels BlurImage(const Engine::Pixels& image, int blurSize, bool horizontal);
// Scales the image first.
Engine::Pixels FastBlur(Engine::Pixels image, int radius, int iterations, int width, int height);
Engine::Pixels ScaleTexture(const Engine::Pixels& source, int width, int height);

namespace ScreenshotHelper {
// Takes a blurred screenshot of what the main camera sees, for example as the background of a window. `width` is the
// width of the image in pixels. The caller owns the sprite.
std::unique_ptr<Engine::Sprite> TakeScreenshot(int width, int blurRadius, int blurIterations);
}  // namespace ScreenshotHelper

}  // namespace Quillon
